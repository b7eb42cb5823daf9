#include <gtest/gtest.h>

#include <atomic>
#include <limits>
#include <optional>
#include <string>
#include <thread>
#include <utility>

#include "EventCounter.h"
#include "core/ITimerProvider.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureCustomProperty.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/CaptureText.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "datamodel/MTCaptureParam.h"
#include "math/Constant.h"

namespace Nexel::DataModel::Objects {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

TEST(CaptureParam, MovesWithinItsRange) {
    CCaptureParam param;
    CEventCounter changed(param.GetValueChangedEvent());
    CEventCounter set(param.GetValueSetEvent());
    param.SetValue(3.0);
    EXPECT_EQ(param.GetValue(), 0.0);
    EXPECT_EQ(set.Take(), 1);

    // An inverted range gives its maximum.
    param.GetWritableInfo().SetMin(20.0);
    EXPECT_EQ(changed.Take(), 0);
    param.GetWritableInfo().SetMax(22000.0);
    EXPECT_EQ(param.GetValue(), 20.0);
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(set.Take(), 0);

    const struct {
        double written, value;
        int changes;
    } cases[] = {{440.0, 440.0, 1}, {440.0, 440.0, 0}, {-1.0, 20.0, 1}, {1e9, 22000.0, 1}, {kNaN, 22000.0, 0}};
    for (const auto& c : cases) {
        param.SetValue(c.written);
        EXPECT_EQ(param.GetValue(), c.value);
        EXPECT_EQ(changed.Take(), c.changes);
        EXPECT_EQ(set.Take(), 1);
    }
}

TEST(Capture, GesturesChangeTheStateBeforeTheyFire) {
    CCaptureParam param;
    std::string log;
    CEventCounter begin(param.GetBeginCaptureEvent(), [&] { log += param.IsCaptured() ? "B" : "?"; });
    CEventCounter end(param.GetEndCaptureEvent(), [&] { log += param.IsCaptured() ? "?" : "E"; });
    ICaptureParam& capture = param;
    capture.EndCapture();
    capture.BeginCapture();
    capture.BeginCapture();
    capture.EndCapture();
    capture.EndCapture();
    EXPECT_EQ(log, "BE");
}

TEST(Capture, ObjectValuesAreClonesAndAlwaysFire) {
    CCaptureCurve curve;
    EXPECT_EQ(curve.GetValue().GetValue(0.3), 0.3);
    CEventCounter curveChanged(curve.GetValueChangedEvent());
    const Math::IFunction* before = &curve.GetValue();
    curve.SetValue(curve.GetValue());
    EXPECT_NE(&curve.GetValue(), before);
    EXPECT_EQ(curve.GetValue().GetValue(0.3), 0.3);
    curve.SetValue(Math::CConstantFunction(2.0));
    EXPECT_EQ(curve.GetValue().GetValue(0.3), 2.0);
    EXPECT_EQ(curveChanged.Take(), 2);

    const Math::CConstantFunction borrowed(5.0);
    EXPECT_EQ(&CConstCaptureCurve(&borrowed, false).GetValue(), &borrowed);

    EXPECT_EQ(CCaptureSurface().GetValue().GetValue(1.0, 2.0), 1.5);
    EXPECT_TRUE(CCaptureCustomProperty().GetValue().IsEqual(CEmptyDynamicPropertyValue()));
}

TEST(Capture, TextsDifferInWhenTheyFire) {
    CCaptureString string;
    CEventCounter stringChanged(string.GetValueChangedEvent());
    CCaptureText text("a");
    CEventCounter textChanged(text.GetValueChangedEvent());
    for (const char* value : {"a", "a", "b"}) {
        string.SetValue(value);
        text.SetValue(value);
    }
    EXPECT_EQ(stringChanged.Take(), 2);
    EXPECT_EQ(textChanged.Take(), 3);
    text.SetValue(text.GetValue());
    EXPECT_STREQ(text.GetValue(), "b");
    string.SetValue(nullptr);
    string.SetValue("");
    EXPECT_EQ(stringChanged.Take(), 1);
    EXPECT_STREQ(string.GetValue(), "");
}

TEST(ConstantToCaptureParamAdapter, ReadsTheConstantLive) {
    Math::CConstant constant(1.0);
    const CConstantToCaptureParamAdapter adapter(&constant, false);
    constant.SetValue(2.0);
    EXPECT_EQ(adapter.GetValue(), 2.0);
    EXPECT_EQ(CConstantToCaptureParamAdapter(nullptr, false).GetValue(), 0.0);
}

/// A timer that the test drives by hand.
class CHandTimer : public System::ITimerProvider {
public:
    void StartTimer(int milliseconds, Core::ICommand* command) override {
        m_period = milliseconds;
        m_command = command;
    }
    void StopTimer(Core::ICommand* command, bool) override {
        if (command == m_command)
            m_command = nullptr;
    }
    void Tick() { m_command->Execute(); }

    int m_period = 0;
    Core::ICommand* m_command = nullptr;
};

class CCaptureParamTimerProxyTest : public testing::Test {
protected:
    CCaptureParamTimerProxyTest() {
        m_source.GetWritableInfo().SetMax(10.0);
        m_source.SetValue(1.0);
        m_proxy.emplace(m_source, m_timer);
        m_value.emplace(m_proxy->GetValueChangedEvent(), [this] { m_log += "V"; });
        m_begin.emplace(m_proxy->GetBeginCaptureEvent(), [this] { m_log += "B"; });
        m_end.emplace(m_proxy->GetEndCaptureEvent(), [this] { m_log += "E"; });
    }

    std::string Tick() {
        m_timer.Tick();
        return std::exchange(m_log, "");
    }

    CMTCaptureParam m_source;
    CHandTimer m_timer;
    std::optional<CCaptureParamTimerProxy> m_proxy;
    std::string m_log;
    std::optional<CEventCounter> m_value, m_begin, m_end;
};

TEST_F(CCaptureParamTimerProxyTest, PublishesOncePerTickInOrder) {
    EXPECT_EQ(m_proxy->GetValue(), 1.0);
    EXPECT_EQ(Tick(), "");
    m_source.BeginCapture();
    for (int i = 0; i < 10; ++i)
        m_source.SetValue(i);
    EXPECT_EQ(m_proxy->GetValue(), 1.0);
    EXPECT_EQ(Tick(), "BV");
    EXPECT_EQ(m_proxy->GetValue(), 9.0);
    m_source.SetValue(2.0);
    m_source.EndCapture();
    EXPECT_EQ(Tick(), "VE");
    m_source.BeginCapture();
    m_source.EndCapture();
    EXPECT_EQ(Tick(), "");
}

TEST_F(CCaptureParamTimerProxyTest, PollingComparesValues) {
    m_source.SetValue(2.0);
    m_source.SetValue(1.0);
    EXPECT_EQ(Tick(), "V");
    m_proxy->SetPolling(true);
    m_source.SetValue(2.0);
    m_source.SetValue(1.0);
    EXPECT_EQ(Tick(), "");

    // Polling needs no event of the source.
    static_cast<System::CMTEventProvider&>(m_source.GetValueChangedEvent()).EnableNotifications(false);
    m_source.SetValue(3.0);
    EXPECT_EQ(Tick(), "V");
    EXPECT_EQ(m_proxy->GetValue(), 3.0);
}

TEST_F(CCaptureParamTimerProxyTest, PausesAndCatchesUp) {
    m_proxy->SetPaused(true);
    m_source.BeginCapture();
    m_source.SetValue(2.0);
    EXPECT_EQ(Tick(), "");
    m_proxy->SetPaused(false);
    m_proxy->EnableUpdates(false);
    EXPECT_EQ(Tick(), "B");
    m_proxy->EnableUpdates(true);
    EXPECT_EQ(Tick(), "V");

    m_proxy->SetRefreshTime(20);
    EXPECT_EQ(m_timer.m_period, 20);
    m_value.reset();
    m_begin.reset();
    m_end.reset();
    m_proxy.reset();
    EXPECT_EQ(m_timer.m_command, nullptr);
    m_source.SetValue(5.0);
}

TEST_F(CCaptureParamTimerProxyTest, WritesGoStraightToTheSource) {
    CEventCounter sourceEnd(m_source.GetEndCaptureEvent());
    m_proxy->BeginCapture();
    m_proxy->SetValue(50.0);
    EXPECT_EQ(std::exchange(m_log, ""), "BV");
    EXPECT_EQ(m_source.GetValue(), 10.0);
    EXPECT_EQ(m_proxy->GetValue(), 50.0);
    EXPECT_EQ(Tick(), "");
    m_proxy->SetValue(50.0);
    m_proxy->EndCapture();
    EXPECT_EQ(std::exchange(m_log, ""), "E");
    EXPECT_EQ(sourceEnd.Take(), 1);

    // The proxy does not know of this gesture yet, and ends it all the same.
    m_source.BeginCapture();
    m_proxy->EndCapture();
    EXPECT_FALSE(m_source.IsCaptured());
    EXPECT_EQ(m_log, "");
}

// Another thread changes the source while the proxy is writing to it.
TEST_F(CCaptureParamTimerProxyTest, NoticesChangesThatArriveDuringItsOwnWrite) {
    std::thread host;
    CEventCounter sourceChanged(m_source.GetValueChangedEvent(), [&] {
        if (host.joinable() || m_source.GetValue() != 4.0)
            return;
        host = std::thread([&] { m_source.SetValue(7.0); });
        while (m_source.GetValue() != 7.0)
            std::this_thread::yield();
    });
    m_proxy->SetValue(4.0);
    host.join();
    m_log.clear();
    EXPECT_EQ(Tick(), "V");
    EXPECT_EQ(m_proxy->GetValue(), 7.0);
}

TEST(MTCaptureParam, DescriptionNeverMovesTheValue) {
    CMTCaptureParam param;
    CEventCounter changed(param.GetValueChangedEvent());
    param.SetValue(5.0);
    param.GetWritableInfo() = CParamInfo(2, 2.0, 8.0, 3.0, "", "", "");
    EXPECT_EQ(param.GetValue(), 0.0);
    EXPECT_EQ(changed.Take(), 0);
    param.SetValue(0.0);
    EXPECT_EQ(param.GetValue(), 2.0);
    param.SetValue(2.0);
    EXPECT_EQ(changed.Take(), 1);
}

// An editor's thread follows and edits what an audio thread writes.
TEST(MTCaptureParam, IsFollowedAcrossThreads) {
    constexpr int kWrites = 20000;
    CMTCaptureParam source;
    source.GetWritableInfo().SetMax(kWrites);
    std::atomic<bool> done{false};
    std::thread writer([&] {
        for (int i = 1; i <= kWrites; ++i) {
            if (i % 100 == 1)
                source.BeginCapture();
            source.SetValue(i);
            if (i % 100 == 0)
                source.EndCapture();
        }
        done = true;
    });

    CHandTimer timer;
    double last = -1.0;
    while (!done) {
        CConstCaptureParamTimerProxy passing(source, timer);
        timer.Tick();
        EXPECT_GE(passing.GetValue(), last);
        last = passing.GetValue();
    }
    CCaptureParamTimerProxy proxy(source, timer);
    writer.join();
    timer.Tick();
    EXPECT_EQ(proxy.GetValue(), kWrites);
    EXPECT_FALSE(proxy.IsCaptured());

    // Two writers: whoever comes last is what both sides show in the end.
    std::thread host([&] {
        for (int i = 0; i < kWrites; ++i)
            source.SetValue(i % 1000);
    });
    for (int i = 0; i < kWrites; ++i) {
        proxy.SetValue(1000 + i % 1000);
        if (i % 16 == 0)
            timer.Tick();
    }
    host.join();
    timer.Tick();
    EXPECT_EQ(proxy.GetValue(), source.GetValue());
}

}
}
