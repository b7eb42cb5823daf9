#include <gtest/gtest.h>

#include <limits>
#include <memory>

#include "EventCounter.h"
#include "core/Enable.h"
#include "core/Geometry.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValueWrapper.h"

namespace Nexel::DataModel {
namespace {

using Core::C2DSize;

enum class EAlign { Left = 12 };

class CCell {
public:
    virtual ~CCell() = default;
    virtual bool IsShown() const { return m_shown; }
    void SetShown(bool shown) { m_shown = shown; }
    int GetSpacing() const { return m_spacing; }
    void SetSpacing(int spacing) { m_spacing = spacing; }
    EAlign GetAlign() const { return static_cast<EAlign>(m_align); }
    void SetAlign(int align) { m_align = align; }
    float GetFlex() const { return m_flex; }
    void SetFlex(float flex) { m_flex = flex; }
    double GetOpacity() { return m_opacity; }
    bool SetOpacity(double opacity) { return (m_opacity = opacity) > 0; }
    C2DSize GetSize() const { return m_size; }
    void SetSize(const C2DSize& size) { m_size = size; }
    const char* GetName() const { return m_name; }
    void SetName(const char* name) { m_name = name; }

private:
    bool m_shown = false;
    int m_spacing = 0;
    int m_align = 12;
    float m_flex = 0;
    double m_opacity = 0;
    C2DSize m_size{1, 2};
    const char* m_name = "cell";
};

TEST(CaptureValueWrapper, ConvertsEveryKindOfProperty) {
    CCell cell;
    TCaptureValueWrapper shown(&cell, &CCell::IsShown, &CCell::SetShown);
    TCaptureValueWrapper spacing(&cell, &CCell::GetSpacing, &CCell::SetSpacing);
    TCaptureValueWrapper align(&cell, &CCell::GetAlign, &CCell::SetAlign);
    TCaptureValueWrapper flex(&cell, &CCell::GetFlex, &CCell::SetFlex);
    TCaptureValueWrapper opacity(&cell, &CCell::GetOpacity, &CCell::SetOpacity);
    TCaptureValueWrapper height(&cell, FieldOf(&CCell::GetSize, &C2DSize::height),
                                FieldOf(&CCell::GetSize, &CCell::SetSize, &C2DSize::height));
    EXPECT_EQ(align.GetValue(), 12);
    EXPECT_EQ(height.GetValue(), 2);

    constexpr double kIntMax = std::numeric_limits<int>::max();
    constexpr double kIntMin = std::numeric_limits<int>::min();
    // clang-format off
    const struct {
        ICaptureParam& param;
        double written, read;
    } cases[] = {
        {shown, 0.5, 1},      {shown, -0.0, 0},        {shown, -3, 1},
        {spacing, 2.9, 2},    {spacing, -2.9, -2},     {spacing, 1e300, kIntMax},
        {spacing, -1e300, kIntMin}, {spacing, std::numeric_limits<double>::quiet_NaN(), 0},
        {align, 13.9, 13},    {flex, 0.1, 0.1f},       {opacity, 5.1, 5.1},
        {height, 7.5, 7},
    };
    // clang-format on
    for (const auto& c : cases) {
        c.param.SetValue(c.written);
        EXPECT_EQ(c.param.GetValue(), c.read) << c.written;
    }
    EXPECT_EQ(cell.GetSize(), C2DSize(1, 7));

    TCaptureValueWrapper name(&cell, &CCell::GetName, &CCell::SetName);
    EXPECT_STREQ(name.GetValue(), "cell");
    name.SetValue("new");
    EXPECT_STREQ(cell.GetName(), "new");
}

TEST(CaptureValueWrapper, FiresByItselfOnlyWhenTheSourceDoesNot) {
    Core::CEnable enable;
    TCaptureValueWrapper followed(&enable, &Core::IEnable::IsEnabled, &Core::IEnable::SetEnabled, &enable.GetEnableChangeEvent());
    TCaptureValueWrapper silent(&enable, &Core::IEnable::IsEnabled, &Core::IEnable::SetEnabled);
    CEventCounter followedChanged(followed.GetValueChangedEvent());
    CEventCounter silentChanged(silent.GetValueChangedEvent());
    for (int i = 0; i < 2; ++i) {
        followed.SetValue(0);
        silent.SetValue(0);
    }
    EXPECT_EQ(followedChanged.Take(), 1);
    EXPECT_EQ(silentChanged.Take(), 2);
}

TEST(CaptureValueWrapper, PassesGesturesOn) {
    Objects::CCaptureParam param;
    const auto wrap = [&](auto begin, auto end, bool followed) {
        return std::make_unique<TCaptureValueWrapper<double>>(&param, &ICaptureParam::GetValue, &ICaptureParam::SetValue, nullptr,
                                                              begin, end, followed ? &param.GetBeginCaptureEvent() : nullptr,
                                                              followed ? &param.GetEndCaptureEvent() : nullptr);
    };
    const struct {
        const char* what;
        std::unique_ptr<TCaptureValueWrapper<double>> wrapper;
        bool reachesSource;
    } cases[] = {
        {"alone", wrap(nullptr, nullptr, false), false},
        {"events only", wrap(nullptr, nullptr, true), false},
        {"operations only", wrap(&ICaptureParam::BeginCapture, &ICaptureParam::EndCapture, false), true},
        {"both", wrap(&ICaptureParam::BeginCapture, &ICaptureParam::EndCapture, true), true},
    };
    for (const auto& c : cases) {
        CEventCounter begun(c.wrapper->GetBeginCaptureEvent()), ended(c.wrapper->GetEndCaptureEvent());
        c.wrapper->EndCapture();
        c.wrapper->BeginCapture();
        c.wrapper->BeginCapture();
        EXPECT_TRUE(c.wrapper->IsCaptured()) << c.what;
        EXPECT_EQ(param.IsCaptured(), c.reachesSource) << c.what;
        c.wrapper->EndCapture();
        c.wrapper->EndCapture();
        EXPECT_FALSE(c.wrapper->IsCaptured() || param.IsCaptured()) << c.what;
        EXPECT_EQ(begun.Take(), 1) << c.what;
        EXPECT_EQ(ended.Take(), 1) << c.what;
    }
}

TEST(CaptureValueWrapper, LivesOnWithoutItsSource) {
    auto param = std::make_unique<Objects::CCaptureParam>();
    param->GetWritableInfo().SetMax(10);
    TCaptureValueWrapper wrapper(param.get(), &ICaptureParam::GetValue, &ICaptureParam::SetValue, &param->GetValueChangedEvent(),
                                 &ICaptureParam::BeginCapture, &ICaptureParam::EndCapture, &param->GetBeginCaptureEvent(),
                                 &param->GetEndCaptureEvent());
    wrapper.GetWritableInfo() = Objects::CParamInfo(2, 0, 10, 5, "", "", "");
    CEventCounter changed(wrapper.GetValueChangedEvent()), ended(wrapper.GetEndCaptureEvent());
    wrapper.BeginCapture();
    wrapper.SetValue(3);
    EXPECT_EQ(changed.Take(), 1);

    wrapper.Disconnect();
    EXPECT_FALSE(wrapper.IsCaptured());
    EXPECT_EQ(ended.Take(), 0);
    EXPECT_EQ(param->GetValue(), 3);
    param.reset();
    EXPECT_EQ(wrapper.GetValue(), 5);
    wrapper.SetValue(4);
    EXPECT_EQ(changed.Take(), 1);
    wrapper.BeginCapture();
    wrapper.EndCapture();
    EXPECT_EQ(ended.Take(), 1);
    wrapper.Disconnect();

    EXPECT_STREQ(TConstCaptureValueWrapper(static_cast<CCell*>(nullptr), &CCell::GetName).GetValue(), "");
}

}
}
