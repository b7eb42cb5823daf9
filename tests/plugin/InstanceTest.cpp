#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "plugin/ICustomPluginGUI.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

std::unique_ptr<Math::IFunction> ReadCurve(const CInstanceHost& host) {
    return std::unique_ptr<Math::IFunction>(host.instance.GetConnections().GetOutputCurves()->Get(0).GetValue());
}

double ReadMeter(const CInstanceHost& host) {
    return host.instance.GetConnections().GetPrivateOutputParams()->Get(0).GetValue();
}

}

TEST(PluginInstance, ListsItsBypassBeforeTheProcessorsParameters) {
    CInstanceHost host(new CToyFilter);
    const auto& infos = host.instance.GetInputParamsInfo();
    ASSERT_EQ(infos.GetCount(), 6);
    EXPECT_STREQ(infos.Get(0).GetName(), "Bypass");
    char* text = nullptr;
    infos.Get(0).GetValueToText().ValueToText(1.0, text);
    EXPECT_STREQ(text, "On");
    delete[] text;
    EXPECT_EQ(infos.Get(1).GetDefaultValue(), 1.0);
}

TEST(PluginInstance, RampsParameterChangesOverTheNextBlock) {
    CInstanceHost host(new CToyFilter);
    host.AudioInit();
    const auto render = [&] {
        std::fill(host.left.begin(), host.left.end(), 1.0f);
        host.ProcessSamples(100, false);
    };
    render();
    EXPECT_EQ(host.left[0], 1.0f);

    // The bypass has no say in the processor's values.
    host.params.Get(0).SetValue(1.0);
    host.params.Get(1).SetValue(2.0);
    render();
    EXPECT_EQ(host.left[0], 1.0f);
    EXPECT_NEAR(host.left[50], 1.5f, 1e-6f);
    EXPECT_NEAR(host.left[99], 1.99f, 1e-6f);
    render();
    EXPECT_EQ(host.left[0], 2.0f);
    EXPECT_EQ(host.left[99], 2.0f);
}

TEST(PluginInstance, HandsEveryInputOverAfterAudioInitAndOnlyChangesLater) {
    auto* processor = new CTestProcessor;
    CInstanceHost host(processor);
    host.AudioInit();
    EXPECT_EQ(processor->text, "default text");
    EXPECT_EQ(processor->params[1], 0.2);
    host.Process();
    const int updates = processor->inputUpdates;
    host.Process();
    EXPECT_EQ(processor->inputUpdates, updates);

    const IPluginGUIConnections& connections = host.instance.GetConnections();
    connections.GetInputStrings()->Get(0).SetValue("another text");
    connections.GetInputCurves()->Get(0).SetValue(Math::CAffineFunction(2.0, 3.0));
    host.Process();
    EXPECT_EQ(processor->text, "another text");
    EXPECT_EQ(processor->inputCurveAt1, 5.0);
    EXPECT_GT(processor->inputUpdates, updates);
}

TEST(PluginInstance, PublishesOutputsAtTheRefreshRate) {
    CInstanceHost host(new CTestProcessor);
    host.AudioInit();
    const double meter = ReadMeter(host);
    const double curve = ReadCurve(host)->GetValue(0.0);
    std::string published;
    for (int block = 0; block < 8; ++block)
        published += host.Process() ? 'x' : '.';
    EXPECT_EQ(published, "x.x.x.x.");
    EXPECT_EQ(ReadMeter(host), meter + 4.0);
    EXPECT_EQ(ReadCurve(host)->GetValue(0.0), curve + 4.0);

    // A change of the user's settings holds at once.
    host.config.GetDefaultSettings().SetOutputRefreshRate(1000.0);
    EXPECT_TRUE(host.Process());
    EXPECT_TRUE(host.Process());
}

TEST(PluginInstance, GivesOutCurvesThatOutliveTheProcessor) {
    CInstanceHost host;
    host.params.Get(1 + PluginsFilters::UpThreshold).SetValue(-20.0);
    host.params.Get(1 + PluginsFilters::UpRatio).SetValue(0.5);
    host.AudioInit();
    host.Process();
    const std::unique_ptr<Math::IFunction> current(host.instance.GetConnections().GetOutputCurves()->Get(1).GetValue());
    EXPECT_NEAR(ReadMeter(host), -6.02, 0.2);

    host.params.Get(1 + PluginsFilters::UpRatio).SetValue(0.0);
    host.Process(1000);
    EXPECT_NEAR(ReadCurve(host)->GetValue(-10.0), 0.0, 1e-9);
    host.instance.Shutdown();
    EXPECT_NEAR(current->GetValue(-10.0), -5.0, 1e-9);
    EXPECT_EQ(current->GetValue(0.0), -120.0) << "the sound has not come so far";
}

TEST(PluginInstance, DelaysCurvesButNotMetersWhileSomebodyReadsThem) {
    auto* processor = new CTestProcessor;
    CInstanceHost host(processor);
    host.AudioInit();
    const double meter = ReadMeter(host);
    const double curve = processor->curve.b;

    std::atomic<bool> reading{false}, finish{false};
    processor->curve.onClone = [&] {
        reading = true;
        while (!finish)
            std::this_thread::yield();
    };
    std::thread reader([&] { ReadCurve(host); });
    while (!reading)
        std::this_thread::yield();
    EXPECT_TRUE(host.Process());
    EXPECT_EQ(ReadMeter(host), meter + 1.0);
    EXPECT_EQ(processor->curve.b, curve);
    finish = true;
    reader.join();
    processor->curve.onClone = nullptr;

    EXPECT_FALSE(host.Process());
    EXPECT_EQ(ReadCurve(host)->GetValue(0.0), curve + 1.0);
}

TEST(PluginInstance, WorkerTakesOverAfterOneAndAHalfSecondsWithoutBlocks) {
    CRenderWatch watch;
    const auto ticksUntilTakeOver = [&] {
        for (int tick = 1; tick < 100; ++tick)
            if (watch.TryTakeOver()) {
                watch.Release();
                return tick;
            }
        return 0;
    };
    EXPECT_EQ(ticksUntilTakeOver(), 30);
    EXPECT_EQ(ticksUntilTakeOver(), 1);
    watch.Begin();
    watch.End();
    // The first tick after a block only sees that there was one.
    EXPECT_EQ(ticksUntilTakeOver(), 31);
}

TEST(PluginInstance, WorkerPublishesWhenBlocksStopComing) {
    CManualClock clock;
    std::atomic<int> notifications{0};
    CLambdaCommand notification([&] { ++notifications; });
    auto* processor = new CTestProcessor;
    CInstanceHost host(processor, nullptr, nullptr, &notification);
    host.AudioInit();
    host.params.Get(2).SetValue(1.5);
    while (notifications < 3)
        std::this_thread::yield();
    EXPECT_GT(ReadMeter(host), 2.0);
}

TEST(PluginInstance, LetsGoOfEditorAndModelBeforeTheProcessorGoes) {
    /// Reads an output of the processor until the last moment.
    class CEditor : public ICustomPluginGUI {
    public:
        explicit CEditor(std::string& log) : m_log(log) {}
        ~CEditor() override { m_log += "deleted "; }

        void SetConnections(const IPluginGUIConnections* connections) override {
            m_log += connections ? "connected " : "disconnected ";
            if (connections)
                m_curve = &connections->GetOutputCurves()->Get(0);
            else
                delete m_curve->GetValue();
        }
        bool Open(void*) override { return false; }
        void Close() override {}
        void Show(bool) override {}
        void SetBounds(const Core::C2DRectangle&) override {}
        void Redraw() override {}
        Core::C2DSize GetSize() const override { return {}; }
        const char* GetInfoText() const override { return ""; }
        void* GetNativeView() const override { return nullptr; }
        Core::IEventProvider& GetSizeChangeEvent() const override { return m_event; }
        Core::IEventProvider& GetStateChangeEvent() const override { return m_event; }
        double GetOpacity() const override { return 1.0; }
        Core::IEventProvider& GetOpacityChangeEvent() const override { return m_event; }
        void BeginModelUpdate() override { m_log += "begin "; }
        void EndModelUpdate() override { m_log += "end "; }
        bool AddActionFactory(const char*, AppEngine::ICustomActionFactory*, bool) override { return false; }
        bool AddCustomWidgetFactory(const char*, AppEngine::ICustomWidgetFactory*, bool) override { return false; }
        void SetSkinConstant(const char*, const char*) override {}
        bool Serialize(Serialization::IWriteDataStream& stream) const override { return stream.WriteInt("skin", 7); }
        bool DeSerialize(Serialization::IReadDataStream& stream) override {
            std::int32_t skin = 0;
            stream.ReadInt("skin", skin);
            m_log += "skin" + std::to_string(skin) + " ";
            return true;
        }

        mutable Core::CEventProvider m_event;

    private:
        std::string& m_log;
        const IOutputCurve* m_curve = nullptr;
    };

    std::string log;
    int stateChanges = 0;
    CLambdaCommand onStateChange([&] { ++stateChanges; });
    {
        auto* editor = new CEditor(log);
        CInstanceHost host(new CTestProcessor, editor);
        host.instance.GetStateChangeEvent().AddListener(onStateChange);
        editor->m_event.Notify();
        host.instance.GetConnections().GetInputStrings()->Get(0).SetValue("new");
        EXPECT_EQ(stateChanges, 2);

        const std::string state = host.Save();
        EXPECT_NE(state.find("<GUI skin=\"7\"/></Preset>"), std::string::npos) << state;
        host.Load(state);
        host.Load("<Preset version=\"4\"/>");

        host.instance.Shutdown();
        host.instance.Shutdown();
    }
    EXPECT_EQ(log, "connected begin skin7 end begin skin0 end disconnected deleted ");
}
