#include "core/Value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <memory>
#include <string>

#include "core/Enable.h"
#include "tests/core/LambdaCommand.h"

using namespace Nexel::Core;
using Nexel::Tests::CLambdaCommand;

namespace {

/// Counts the notifications of an event.
class CEventCount {
public:
    explicit CEventCount(IEventProvider& event) : m_event(event) { m_event.AddListener(&m_listener); }
    ~CEventCount() { m_event.RemoveListener(&m_listener); }

    /// How many came since the last call.
    int Take() { return std::exchange(m_count, 0); }

private:
    IEventProvider& m_event;
    int m_count = 0;
    CLambdaCommand m_listener{[this] { ++m_count; }};
};

class CShape {
public:
    explicit CShape(int sides) : m_sides(sides) { ++s_alive; }
    ~CShape() { --s_alive; }
    CShape* Clone() const { return new CShape(m_sides); }
    int GetSides() const { return m_sides; }

    static inline int s_alive = 0;

private:
    int m_sides;
};

TEST(Value, NumbersNotifyRealChangesOnly) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    struct {
        double from, to;
        bool changes;
    } const cases[] = {{3.0, 3.0, false}, {3.0, 4.0, true}, {1.0, nan, false}, {nan, 1.0, false}, {0.0, -0.0, false}};
    for (const auto& [from, to, changes] : cases) {
        TValue<double> value(from);
        CEventCount events(value.GetValueChangedEvent());
        value.SetValue(to);
        EXPECT_EQ(events.Take(), changes ? 1 : 0) << from << " to " << to;
        const double expected = changes ? to : from;
        EXPECT_TRUE(value.GetValue() == expected || std::isnan(expected)) << from << " to " << to;
    }
}

TEST(Value, ListenersSeeTheNewValue) {
    TValue<bool, Nexel::System::CMTEventProvider> value(false);
    bool seen = false;
    CLambdaCommand listener([&] { seen = value.GetValue(); });
    value.GetValueChangedEvent().AddListener(&listener);
    value.SetValue(true);
    EXPECT_TRUE(seen);
}

TEST(Value, NoTextAndTheEmptyTextDiffer) {
    TValue<const char*> value;
    CEventCount events(value.GetValueChangedEvent());
    const std::string gain = "gain";
    struct {
        const char* text;
        int notifications;
    } const steps[] = {{"", 1}, {"", 0}, {nullptr, 1}, {nullptr, 0}, {"gain", 1}, {gain.c_str(), 0}};
    for (const auto& [text, notifications] : steps) {
        value.SetValue(text);
        EXPECT_EQ(events.Take(), notifications);
    }
    // From the value's own text.
    value.SetValue(value.GetValue() + 2);
    EXPECT_STREQ(value.GetValue(), "in");
}

TEST(Value, ObjectsAreClonedAtEverySet) {
    {
        const CShape triangle(3);
        TValue<const CShape&> value(&triangle, false);
        CEventCount events(value.GetValueChangedEvent());
        value.SetValue(triangle);
        const CShape* first = &value.GetValue();
        EXPECT_NE(first, &triangle);
        value.SetValue(value.GetValue());
        EXPECT_EQ(value.GetValue().GetSides(), 3);
        EXPECT_EQ(events.Take(), 2);
        EXPECT_EQ(CShape::s_alive, 2);
    }
    EXPECT_EQ(CShape::s_alive, 0);
}

TEST(ValueFactory, HandsOutCopies) {
    TValueFactory<const char*> text;
    EXPECT_EQ(text.GetValue(), nullptr);
    text.SetValue("gain");
    const std::unique_ptr<char[]> first(text.GetValue());
    const std::unique_ptr<char[]> second(text.GetValue());
    EXPECT_NE(first.get(), second.get());
    EXPECT_STREQ(first.get(), "gain");

    TValueFactory<const CShape&> shape;
    EXPECT_EQ(shape.GetValue(), nullptr);
    shape.AdoptValue(new CShape(4));
    EXPECT_EQ(std::unique_ptr<CShape>(shape.GetValue())->GetSides(), 4);
}

TEST(Enable, NotifiesChangesOnly) {
    CEnable enable;
    CEventCount events(enable.GetEnableChangeEvent());
    enable.SetEnabled(true);
    EXPECT_EQ(events.Take(), 0);
    enable.SetEnabled(false);
    EXPECT_EQ(events.Take(), 1);
    EXPECT_FALSE(enable.IsEnabled());
}

}
