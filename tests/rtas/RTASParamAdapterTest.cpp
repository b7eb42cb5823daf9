#include "rtas/RTASParamAdapter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>
#include <string>
#include <vector>

#include "audio/MIDICCSetting.h"
#include "datamodel/EnumToText.h"
#include "datamodel/ParamValueToText.h"
#include "math/PositionMappers.h"
#include "math/ValueType.h"
#include "platform/rtas/Codes.h"
#include "platform/rtas/Process.h"
#include "rtas/RTASPluginControl.h"

using namespace Nexel::DataModel::Objects;
using namespace NexelExt::RTASPlugin;

namespace {

using Log = std::vector<std::string>;

/// A process whose host writes down what it hears.
class RecordingProcess : public CProcess {
public:
    RecordingProcess() {
        m_services.setControlValue = [](void* host, std::int32_t control, std::int32_t value) { Write(host, "set", control, value); };
        m_services.touchControl = [](void* host, std::int32_t control) { Write(host, "touch", control, 0); };
        m_services.releaseControl = [](void* host, std::int32_t control) { Write(host, "release", control, 0); };
        SRTASConnection connection{};
        connection.host = this;
        Connect(&m_services, connection);
    }

    std::int32_t OnControlValueChanged(std::int32_t control, std::int32_t value) override {
        Write(this, "changed", control, value);
        return kRTASSuccess;
    }

    Log Take() { return std::exchange(m_log, {}); }

private:
    static void Write(void* host, const char* what, std::int32_t control, std::int32_t value) {
        static_cast<RecordingProcess*>(host)->m_log.push_back(std::string(what) + " " + std::to_string(control) + " " +
                                                              std::to_string(value));
    }

    SRTASHostServices m_services{};
    Log m_log;
};

class RTASParamAdapter : public testing::Test {
protected:
    void Bind(const CParamInfo& info) {
        m_setting.SetMin(info.GetMin());
        m_setting.SetMax(info.GetMax());
        m_adapter.Bind(m_process, 7, info, m_setting);
    }

    std::string GetName(bool isOutput, int length) {
        char name[64];
        std::memset(name, 'x', sizeof name);
        CRTASPluginControl(m_adapter, isOutput).GetControlName(name, length);
        return name;
    }

    RecordingProcess m_process;
    Nexel::Audio::Plugin::CMIDICCSetting m_setting;
    CRTASParamAdapter m_adapter;
};

struct Counter : Nexel::Core::ICommand {
    void Execute() override { ++count; }
    int count = 0;
};

}

TEST_F(RTASParamAdapter, TellsTheHostOnceAndIgnoresItsEcho) {
    Bind({kReal, -10, 10, 0, "Gain", "dB", ""});
    Counter changes;
    m_adapter.GetValueChangedEvent().AddListener(changes);

    m_adapter.SetValue(0);
    m_adapter.SetValue(std::nan(""));
    EXPECT_EQ(m_process.Take(), Log());
    m_adapter.SetValue(10);
    EXPECT_EQ(m_process.Take(), Log{"set 7 2147483647"});
    EXPECT_EQ(changes.count, 1);
    m_adapter.SetHostValue(INT32_MAX);
    EXPECT_EQ(changes.count, 1);

    m_adapter.SetHostValue(0);
    EXPECT_NEAR(m_adapter.GetValue(), 0.0, 1e-8);
    EXPECT_EQ(changes.count, 2);
    EXPECT_EQ(m_process.Take(), Log()) << "automation comes from the host";

    m_adapter.SetValueFromProcessor(-std::numeric_limits<double>::infinity());
    EXPECT_EQ(m_adapter.GetValue(), -10);
    EXPECT_EQ(m_process.Take(), Log{"changed 7 -2147483648"});
    m_adapter.SetValue(-11);
    EXPECT_EQ(m_process.Take(), Log()) << "it is at that end already";
}

TEST_F(RTASParamAdapter, TellsLateEchoesFromAutomation) {
    Bind({kReal, -10, 10, 0, "Gain", "dB", ""});
    for (double value : {10, -10, 10, 5})
        m_adapter.SetValue(value);
    const std::int32_t five = m_adapter.ValueToHostValue(5);
    for (std::int32_t echo : {INT32_MAX, INT32_MIN, INT32_MAX}) {
        EXPECT_EQ(m_adapter.SetHostValue(echo), five) << "what the host has to show";
        EXPECT_EQ(m_adapter.GetValue(), 5);
    }
    m_adapter.SetHostValue(INT32_MIN);
    EXPECT_EQ(m_adapter.GetValue(), -10) << "that one has been echoed";
    m_adapter.SetHostValue(five);
    EXPECT_EQ(m_adapter.GetValue(), m_adapter.HostValueToValue(five)) << "after automation no echo is waited for";

    // More than it can remember.
    for (int i = 0; i <= 5000; ++i)
        m_adapter.SetValue(i % 7);
    for (int i = 0; i <= 5000; ++i)
        m_adapter.SetHostValue(m_adapter.ValueToHostValue(i % 7));
    EXPECT_NEAR(m_adapter.GetValue(), 5000 % 7, 1e-8);
}

TEST_F(RTASParamAdapter, StaysWhereARangeOfItsSettingMeansNothing) {
    Bind({kReal, 5, 15000, 5, "Low Cut", "Hz", "", nullptr, new CLogPositionMapper(kReal, 5, 15000)});
    m_setting.SetMin(0);
    m_adapter.SetHostValue(0);
    EXPECT_EQ(m_adapter.GetValue(), 5);
}

TEST_F(RTASParamAdapter, MakesOneGestureOfRepeatedCalls) {
    Bind({kReal, -10, 10, 0, "Gain", "dB", ""});
    Counter begins, ends;
    m_adapter.GetBeginCaptureEvent().AddListener(begins);
    m_adapter.GetEndCaptureEvent().AddListener(ends);
    m_adapter.EndCapture();
    m_adapter.BeginCapture();
    m_adapter.BeginCapture();
    EXPECT_TRUE(m_adapter.IsCaptured());
    m_adapter.EndCapture();
    m_adapter.EndCapture();
    EXPECT_EQ(m_process.Take(), (Log{"touch 7 0", "release 7 0"}));
    EXPECT_EQ(begins.count + ends.count, 2);
}

TEST_F(RTASParamAdapter, ControlsCountTheirSteps) {
    for (const auto& [type, steps] : {std::pair(kTwoState, 2), {kInteger, 25}, {kReal, 1024}, {kTrigger, 2}}) {
        Bind({type, -12, 12, 0, "Steps", "", ""});
        EXPECT_EQ(CRTASPluginControl(m_adapter, false).GetStepCount(), steps);
    }
}

TEST_F(RTASParamAdapter, ControlsMarkOutputsWhereThereIsRoom) {
    Bind({kReal, -60, 0, 0, "GR(1)", "dB", ""});
    EXPECT_EQ(GetName(true, 13), "OUT:GR(1)");
    EXPECT_EQ(GetName(true, 12), "GR(1)");
    EXPECT_EQ(GetName(false, 13), "GR(1)");
    EXPECT_EQ(GetName(false, 3), "GR(");
}

TEST_F(RTASParamAdapter, ControlsReadWhatTheyShow) {
    Bind({kReal, -60, 0, 0, "Threshold", "dB", "", new CParamValueToText("%.1f", false, "{value}")});
    const CRTASPluginControl threshold(m_adapter, false);
    char text[32];
    threshold.GetValueText(text, 31, 0);
    EXPECT_STREQ(text, "-30.0 dB");
    std::int32_t value = 1;
    EXPECT_EQ(threshold.ParseValueText(text, value), kRTASSuccess);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(threshold.ParseValueText("loud", value), kRTASTextNotUnderstood);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(threshold.ParseValueText("1", value), kRTASValueOutsideRange);
    EXPECT_EQ(value, INT32_MAX);

    Bind({kInteger, 0, 2, 0, "Oversample", "", "", new CEnumToText("None;2x;4x", 0)});
    const CRTASPluginControl oversample(m_adapter, false);
    for (const auto& [written, expected] : {std::pair("2x", 0), {"none", INT32_MIN}, {"2", INT32_MAX}}) {
        EXPECT_EQ(oversample.ParseValueText(written, value), kRTASSuccess) << written;
        EXPECT_EQ(value, expected) << written;
    }
}
