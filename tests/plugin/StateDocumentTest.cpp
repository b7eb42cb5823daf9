#include <gtest/gtest.h>

#include "core/IDynamicPropertyValue.h"
#include "tests/core/CommaLocale.h"
#include "tests/core/LambdaCommand.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

std::string ReadText(const CInstanceHost& host) {
    return std::unique_ptr<char[]>(host.instance.GetConnections().GetInputStrings()->Get(0).GetValue()).get();
}

double ReadCurveAt(const CInstanceHost& host, double x) {
    return std::unique_ptr<Math::IFunction>(host.instance.GetConnections().GetInputCurves()->Get(0).GetValue())->GetValue(x);
}

/// A state with one number in it.
class CInternalState : public Serialization::ISerializable {
public:
    bool Serialize(Serialization::IWriteDataStream& stream) const override { return stream.WriteInt("number", number); }
    bool DeSerialize(Serialization::IReadDataStream& stream) override { return stream.ReadInt("number", number); }

    std::int32_t number = 1;
};

}

TEST(StateDocument, HasTheSameTextEverywhere) {
    CCommaLocale locale;
    CInstanceHost host;
    const std::string text = host.Save();
    EXPECT_EQ(text.find("<?xml version=\"1.0\" encoding=\"UTF-8\"?><Preset version=\"4\" progName=\"Default Settings\" "
                        "MIDIInputDefault=\"1\" MIDIOutputDefault=\"1\"><inputParams count=\"39\" p0=\"0\" p1=\"0\" "
                        "p2=\"5\" p3=\"22000\""),
              0u)
        << text;
    EXPECT_NE(text.find(" p9=\"0.10000000149011611938\""), std::string::npos) << text;
    EXPECT_NE(text.find("/><inputStrings/><inputCurves/><inputSurfaces/><inputCustomProperties/><model/></Preset>"), std::string::npos)
        << text;
}

TEST(StateDocument, BringsEveryValueBack) {
    CCommaLocale locale;
    CInternalState internalState;
    const auto makeProcessor = [&] {
        auto* processor = new CTestProcessor;
        processor->internalState = &internalState;
        return processor;
    };
    CInstanceHost host(makeProcessor());
    for (int i = 0; i < host.params.GetCount(); ++i)
        host.params.Get(i).SetValue(1.0 / (i + 1));
    const IPluginGUIConnections& connections = host.instance.GetConnections();
    connections.GetInputStrings()->Get(0).SetValue("a <\"text\"> & more");
    connections.GetInputCurves()->Get(0).SetValue(Math::CAffineFunction(1.0 / 3.0, 2.0));
    connections.GetMIDIInputDefault()->SetValue(false);
    connections.GetMIDIController()->GetInputSettings().Get(2).SetNumber(74);
    internalState.number = 5;
    const std::string saved = host.Save();

    internalState.number = 0;
    CInstanceHost other(makeProcessor());
    ASSERT_TRUE(other.Load(saved));
    for (int i = 0; i < host.params.GetCount(); ++i)
        EXPECT_EQ(other.params.Get(i).GetValue(), 1.0 / (i + 1)) << i;
    EXPECT_EQ(ReadText(other), "a <\"text\"> & more");
    EXPECT_EQ(ReadCurveAt(other, 3.0), 3.0);
    EXPECT_EQ(other.instance.GetMIDIController().GetInputSettings().Get(2).GetNumber(), 74);
    EXPECT_EQ(internalState.number, 5);
    EXPECT_EQ(other.Save(), saved);
}

TEST(StateDocument, ReplacesWhatIsMissingOrUnusableByDefaults) {
    struct {
        const char* value;
        double expected;
    } const cases[] = {
        {"", 1.0},           {"p1=\"0.25\"", 0.25}, {"p1=\"1e9\"", 2.0}, {"p1=\"-7\"", 0.0},    {"p1=\"loud\"", 1.0},
        {"p1=\"nan\"", 1.0}, {"p1=\"\"", 1.0},      {"p1=\"inf\"", 1.0}, {"p1=\"1e999\"", 1.0},
    };
    for (const auto& test : cases) {
        CInstanceHost host(new CToyFilter);
        host.params.Get(1).SetValue(0.7);
        host.params.Get(0).SetValue(1.0);
        ASSERT_TRUE(host.Load(std::string("<Preset version=\"4\"><inputParams ") + test.value + "/></Preset>"));
        EXPECT_EQ(host.params.Get(1).GetValue(), test.expected) << test.value;
        EXPECT_EQ(host.params.Get(0).GetValue(), 0.0);
    }
}

TEST(StateDocument, ReadsOldVersions) {
    struct {
        const char* document;
        const char* text;
        int internalNumber;
    } const cases[] = {
        // Without a group for the texts they stay; before version 3 there was none.
        {"<Preset version=\"4\"/>", "changed", 9},
        {"<Preset version=\"4\"><inputStrings count=\"1\"/></Preset>", "default text", 9},
        {"<Preset version=\"3\"><inputStrings count=\"1\" s0=\"read\"/><internalDSPState number=\"3\"/></Preset>", "read", 9},
        {"<Preset version=\"4\"><inputStrings count=\"1\" s0=\"read\"/><internalDSPState number=\"3\"/></Preset>", "read", 3},
        {"<Preset version=\"2\"><inputStrings count=\"1\" s0=\"read\"/></Preset>", "default text", 9},
        {"<Preset/>", "default text", 9},
    };
    for (const auto& test : cases) {
        CInternalState internalState;
        internalState.number = 9;
        auto* processor = new CTestProcessor;
        processor->internalState = &internalState;
        CInstanceHost host(processor);
        host.instance.GetConnections().GetInputStrings()->Get(0).SetValue("changed");
        host.params.Get(1).SetValue(0.7);
        ASSERT_TRUE(host.Load(test.document));
        EXPECT_EQ(ReadText(host), test.text) << test.document;
        EXPECT_EQ(internalState.number, test.internalNumber) << test.document;
        EXPECT_EQ(host.params.Get(1).GetValue(), 1.0);
        const std::unique_ptr<char[]> name(host.instance.GetPresetsManager().GetCurrentPresetName());
        EXPECT_STREQ(name.get(), "Default");
    }
}

TEST(StateDocument, SettingsOfItsOwnReplaceTheUsersDefaults) {
    CInstanceHost host(new CToyFilter);
    IMIDICCSetting& setting = host.instance.GetMIDIController().GetInputSettings().Get(1);
    const auto setDefault = [&](int number) {
        CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> defaults(2);
        defaults.GetItem(1).SetNumber(number);
        host.config.GetDefaultSettings().SetInputCCSettings(defaults);
    };
    setDefault(20);
    EXPECT_EQ(setting.GetNumber(), 20);

    ASSERT_TRUE(host.Load("<Preset version=\"4\" MIDIInputDefault=\"0\"><MIDIInputSettings settingCount=\"9\">"
                          "<setting1 version=\"3\" number=\"31\"/></MIDIInputSettings></Preset>"));
    EXPECT_EQ(setting.GetNumber(), 31);
    setDefault(21);
    EXPECT_EQ(setting.GetNumber(), 31);

    // What the document keeps beside the flag doesn't count.
    ASSERT_TRUE(host.Load("<Preset version=\"4\" MIDIInputDefault=\"1\"><MIDIInputSettings settingCount=\"9\">"
                          "<setting1 version=\"3\" number=\"32\"/></MIDIInputSettings></Preset>"));
    EXPECT_EQ(setting.GetNumber(), 21);
}

TEST(StateDocument, UndoBringsBackOnlyWhatChanged) {
    CInstanceHost host(new CTestProcessor);
    Serialization::IHistoryManager& history = host.instance.GetHistoryManager();
    const IPluginGUIConnections& connections = host.instance.GetConnections();
    int gestures = 0;
    CLambdaCommand onGesture([&] { ++gestures; });
    host.params.Get(2).GetBeginCaptureEvent().AddListener(onGesture);

    host.params.Get(1).SetValue(0.5);
    connections.GetInputCurves()->Get(0).SetValue(Math::CAffineFunction(1.0, 1.0));
    history.AddState();
    host.params.Get(1).SetValue(0.75);
    connections.GetInputCurves()->Get(0).SetValue(Math::CAffineFunction(1.0, 5.0));
    connections.GetInputStrings()->Get(0).SetValue("new");
    history.AddState();

    history.Undo();
    EXPECT_EQ(host.params.Get(1).GetValue(), 0.5);
    EXPECT_EQ(ReadCurveAt(host, 1.0), 2.0);
    EXPECT_EQ(ReadText(host), "default text");
    history.Redo();
    EXPECT_EQ(host.params.Get(1).GetValue(), 0.75);
    EXPECT_EQ(ReadCurveAt(host, 1.0), 6.0);
    EXPECT_EQ(ReadText(host), "new");
    EXPECT_EQ(gestures, 0);
    const std::unique_ptr<char[]> name(host.instance.GetPresetsManager().GetCurrentPresetName());
    EXPECT_STREQ(name.get(), "Default Settings");
}

TEST(StateDocument, StaysEmptyWhenTheProductSavesNothing) {
    CPluginSettingsRecord settings;
    settings.saveState = false;
    CInstanceHost host(new CToyFilter, nullptr, nullptr, nullptr, settings);
    EXPECT_EQ(host.Save(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?><Preset/>");
}
