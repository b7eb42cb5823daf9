#include <atomic>
#include <memory>
#include <thread>

#include <gtest/gtest.h>

#include "UserHome.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "plugin/MTInputs.h"
#include "plugin/MTOutputs.h"
#include "tests/datamodel/EventCounter.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::DataModel::Objects;
using Tests::Take;

namespace {

/// y = c, which counts its living copies, and those that died on a thread that had to free nothing.
class CCountedCurve : public Math::IFunction {
public:
    explicit CCountedCurve(double c) : m_value(c) { ++alive; }
    CCountedCurve(const CCountedCurve& other) : CCountedCurve(other.m_value) {}
    ~CCountedCurve() override {
        m_value = -1.0;
        --alive;
        if (mustNotFree)
            ++freedWrongly;
    }

    double GetValue(double) const override { return m_value; }
    const char* GetTypeId() const override { return "{00000000-0000-0000-0000-000000000002}"; }
    CCountedCurve* Clone() const override { return new CCountedCurve(*this); }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }

    static inline std::atomic<int> alive{0};
    static inline std::atomic<int> freedWrongly{0};
    static inline thread_local bool mustNotFree = false;

private:
    double m_value;
};

/// A property with a number.
class CNumberValue : public CEmptyDynamicPropertyValue {
public:
    explicit CNumberValue(int number) : number(number) { ++alive; }
    ~CNumberValue() override { --alive; }
    IDynamicPropertyValue* Clone() const override { return new CNumberValue(number); }
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        const auto* value = dynamic_cast<const CNumberValue*>(&other);
        return value && value->number == number;
    }

    static inline std::atomic<int> alive{0};
    const int number;
};

template <class Info, class IInfo>
using TInfos = CoreUtilities::TDynamicCollection<Info, IInfo, Containers::IConstVector<IInfo>>;

double ValueOf(const DataModel::TICaptureObjectFactory<const Math::IFunction&, IConstCurveInfo>& input) {
    return std::unique_ptr<Math::IFunction>(input.GetValue())->GetValue(0.0);
}

}

TEST(MTInputs, StartWithTheirDefaults) {
    System::CCriticalSection lock;
    TInfos<CStringInfo, IConstStringInfo> strings(2);
    strings.GetItem(1).SetDefaultValue("text");
    const CMTInputStrings inputs(strings, &lock);
    EXPECT_EQ(inputs.GetCount(), 2);
    EXPECT_EQ(Take(inputs.Get(0).GetValue()), "");
    EXPECT_EQ(Take(inputs.Get(1).GetValue()), "text");
    EXPECT_TRUE(inputs.GetItem(1).IsChanged());

    TInfos<CCustomPropertyInfo, IConstCustomPropertyInfo> properties(2);
    const CNumberValue number(5);
    properties.GetItem(1) = CCustomPropertyInfo(&number);
    const CMTInputCustomProperties propertyInputs(properties, &lock);
    const std::unique_ptr<IDynamicPropertyValue> first(propertyInputs.Get(0).GetValue());
    const std::unique_ptr<IDynamicPropertyValue> second(propertyInputs.Get(1).GetValue());
    EXPECT_TRUE(first->IsEqual(CEmptyDynamicPropertyValue()));
    EXPECT_TRUE(second->IsEqual(number));
}

TEST(MTInputs, TellOnlyOfNewTexts) {
    CMTInputStrings inputs(TInfos<CStringInfo, IConstStringInfo>(1), nullptr);
    auto& input = inputs.GetItem(0);
    CEventCounter changes(input.GetValueChangedEvent());
    input.ClearChanged();
    input.SetValue("");
    EXPECT_EQ(changes.Take(), 0);
    EXPECT_FALSE(input.IsChanged());
    // An absent text is not an empty one, but an input has no other form for it.
    input.SetValue(nullptr);
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(Take(input.GetValue()), "");
    input.AdoptValue(Core::CCharString("new").Duplicate());
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_TRUE(input.IsChanged());
    EXPECT_EQ(Take(input.GetValue()), "new");
}

TEST(MTInputs, TakeEveryOtherFunctionForNewAndOwnWhatTheyAdopt) {
    {
        CMTInputCurves inputs(TInfos<CCurveInfo, IConstCurveInfo>(1), nullptr);
        auto& input = inputs.GetItem(0);
        CEventCounter changes(input.GetValueChangedEvent());
        auto* curve = new CCountedCurve(1.0);
        input.AdoptValue(curve);
        EXPECT_EQ(changes.Take(), 1);
        input.SetValue(*curve);
        input.AdoptValue(curve);
        EXPECT_EQ(changes.Take(), 0);
        EXPECT_EQ(CCountedCurve::alive, 1);
        input.SetValue(CCountedCurve(1.0));
        EXPECT_EQ(changes.Take(), 1);
        EXPECT_EQ(CCountedCurve::alive, 1);
        EXPECT_EQ(ValueOf(input), 1.0);
    }
    EXPECT_EQ(CCountedCurve::alive, 0);
}

TEST(MTInputs, KeepAnEqualPropertyAndFreeTheOneTheyWereGiven) {
    {
        CMTInputCustomProperties inputs(TInfos<CCustomPropertyInfo, IConstCustomPropertyInfo>(1), nullptr);
        auto& input = inputs.GetItem(0);
        input.AdoptValue(new CNumberValue(1));
        CEventCounter changes(input.GetValueChangedEvent());
        input.AdoptValue(new CNumberValue(1));
        EXPECT_EQ(changes.Take(), 0);
        EXPECT_EQ(CNumberValue::alive, 1);
    }
    EXPECT_EQ(CNumberValue::alive, 0);
}

TEST(MTInputs, FreeAReplacedValueOnlyWhenNobodyHoldsItAndOnTheRightThread) {
    {
        CMTInputCurves inputs(TInfos<CCurveInfo, IConstCurveInfo>(1), nullptr);
        auto& input = inputs.GetItem(0);
        input.AdoptValue(new CCountedCurve(1.0));
        auto* held = input.AcquireValueItem();
        input.AdoptValue(new CCountedCurve(2.0));
        input.PurgeReleaseList();
        EXPECT_EQ(held->Get().GetValue(0.0), 1.0);
        held->Release();
        EXPECT_EQ(CCountedCurve::alive, 2);
        input.PurgeReleaseList();
        EXPECT_EQ(CCountedCurve::alive, 1);

        std::thread([&] { input.SetReleaseThread(System::CThread::GetCurrentThreadHandle()); }).join();
        input.AdoptValue(new CCountedCurve(3.0));
        input.PurgeReleaseList();
        EXPECT_EQ(CCountedCurve::alive, 2);
        input.SetReleaseThread(0);
        input.PurgeReleaseList();
        EXPECT_EQ(CCountedCurve::alive, 1);
    }
    EXPECT_EQ(CCountedCurve::alive, 0);
}

TEST(MTInputs, HaveOneGestureAtATime) {
    CMTInputCurves inputs(TInfos<CCurveInfo, IConstCurveInfo>(1), nullptr);
    auto& input = inputs.Get(0);
    CEventCounter begins(input.GetBeginCaptureEvent()), ends(input.GetEndCaptureEvent());
    input.EndCapture();
    input.BeginCapture();
    input.BeginCapture();
    EXPECT_TRUE(input.IsCaptured());
    input.EndCapture();
    EXPECT_EQ(begins.Take(), 1);
    EXPECT_EQ(ends.Take(), 1);
}

// The audio thread takes changed values and lets go of them, an editor sets and reads them, a worker cleans up.
TEST(MTInputs, NeverFreeAnythingOnTheAudioThread) {
    CCountedCurve::freedWrongly = 0;
    {
        System::CCriticalSection lock;
        CMTInputCurves inputs(TInfos<CCurveInfo, IConstCurveInfo>(2), &lock);
        constexpr int kChanges = 5000;
        std::atomic<bool> ended{false};
        std::atomic<int> nonsense{0};

        std::thread audio([&] {
            CCountedCurve::mustNotFree = true;
            Core::RefCountItemPtr<const Math::IFunction&> taken[2];
            while (!ended) {
                {
                    Core::CAutoLock hold(lock);
                    for (int i = 0; i < 2; ++i) {
                        auto& input = inputs.GetItem(i);
                        if (!input.IsChanged())
                            continue;
                        auto* item = input.AcquireValueItem();
                        taken[i].Set(item);
                        item->Release();
                        input.ClearChanged();
                    }
                }
                for (const auto& value : taken)
                    if (value.GetItem() && !(value.GetItem()->Get().GetValue(0.0) >= 0.0))
                        ++nonsense;
            }
        });
        std::thread worker([&] {
            while (!ended) {
                inputs.GetItem(0).PurgeReleaseList();
                inputs.GetItem(1).PurgeReleaseList();
            }
        });
        std::thread otherEditor([&] {
            for (int i = 0; i < kChanges; ++i)
                inputs.Get(1).SetValue(CCountedCurve(i));
        });
        for (int i = 0; i < kChanges; ++i) {
            inputs.GetItem(i % 2).AdoptValue(new CCountedCurve(i));
            if (!(ValueOf(inputs.Get(1)) >= 0.0))
                ++nonsense;
        }
        otherEditor.join();
        ended = true;
        audio.join();
        worker.join();
        EXPECT_EQ(nonsense, 0);
    }
    EXPECT_EQ(CCountedCurve::freedWrongly, 0);
    EXPECT_EQ(CCountedCurve::alive, 0);
}

TEST(MTOutputs, ShowTheProcessorsObjectsAndGiveOutCopies) {
    System::CCriticalSection lock;
    const CCountedCurve processors[] = {CCountedCurve(1.0), CCountedCurve(2.0)};
    Containers::TPointersValueVector<const Math::IFunction> values;
    values.GetPointers().SetSize(1);
    values.GetPointers()[0] = &processors[0];
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty> dirty(1);

    CMTOutputCurves outputs(TInfos<CCurveInfo, IConstCurveInfo>(1), values, &lock);
    CEventCounter changes(outputs.Get(0).GetValueChangedEvent());
    // Every output is announced once.
    outputs.NotifyPendingChanges();
    outputs.NotifyPendingChanges();
    EXPECT_EQ(changes.Take(), 1);

    const std::unique_ptr<Math::IFunction> copy(outputs.Get(0).GetValue());
    values.GetPointers()[0] = &processors[1];
    outputs.ShareDirtyValues(values, dirty);
    outputs.NotifyPendingChanges();
    EXPECT_EQ(changes.Take(), 0);
    dirty.Get(0).SetDirty();
    {
        Core::CAutoLock hold(lock);
        outputs.ShareDirtyValues(values, dirty);
        EXPECT_EQ(changes.Take(), 0);
    }
    outputs.NotifyPendingChanges();
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_FALSE(dirty.Get(0).IsDirty());
    EXPECT_EQ(copy->GetValue(0.0), 1.0);
    EXPECT_EQ(std::unique_ptr<Math::IFunction>(outputs.Get(0).GetValue())->GetValue(0.0), 2.0);
}

TEST(MTOutputs, KnowAnAbsentText) {
    Containers::ValueVector<const char*> values(1);
    CMTOutputStrings outputs(TInfos<CStringInfo, IConstStringInfo>(1), values, nullptr);
    EXPECT_EQ(outputs.Get(0).GetValue(), nullptr);
    outputs.GetItem(0).SetValue("own");
    EXPECT_EQ(Take(outputs.Get(0).GetValue()), "own");
    outputs.GetItem(0).ShareValue("shared");
    EXPECT_EQ(Take(outputs.Get(0).GetValue()), "shared");
}
