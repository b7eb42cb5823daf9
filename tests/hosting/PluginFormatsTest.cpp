// What holds for hosted plug-ins of every format.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <iterator>
#include <memory>
#include <ostream>
#include <set>
#include <sstream>
#include <thread>

#include "datamodel/IncrementalHistoryManager.h"
#include "hosting/au/AUComponents.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/PluginFormat.h"
#include "platform/appkit/Driver.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IPluginEditor.h"
#include "tests/core/Streams.h"
#include "tests/hosting/TestModule.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Audio {
namespace {

using Serialization::FromXml;
using Serialization::ToXml;

struct SFormatCase {
    const char* name;
    const PluginHost::SPluginFormat& (*get)();
    const char* file;
    /// In the list of the file's plug-ins: one with an editor.
    int index;
};

void PrintTo(const SFormatCase& format, std::ostream* stream) {
    *stream << format.name;
}

class PluginFormats : public testing::TestWithParam<SFormatCase> {
protected:
    ~PluginFormats() override { AUHost::SetAUPluginsFolder(nullptr); }

    AppKit::Driver driver;
};

TEST_P(PluginFormats, CloseOnTheMainThreadAndStayInMemoryAfterTheirEditor) {
    const SFormatCase& format = GetParam();
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 400, 300});
    for (const bool shown : {false, true}) {
        const CModuleFolder folder;
        const std::string path = folder.Add(format.file, format.file);
        AUHost::SetAUPluginsFolder(folder.GetPath());
        {
            CTestModule module(std::filesystem::relative(path, TEST_PLUGINS).c_str());
            std::unique_ptr<PluginHost::CAudioPluginPropertyValue> value = format.get().createValue();
            ASSERT_TRUE(format.get().listPlugins(path.c_str()).at(format.index).load(*value));
            if (Plugin::IPluginEditor* editor = value->GetPluginItem()->Get()->GetEditor(); shown) {
                ASSERT_TRUE(editor->Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
                editor->Close();
            }
            module.TakeCalls();
            std::thread([&] { value.reset(); }).join();
            EXPECT_EQ(module.TakeCalls(), "");
            driver.Wait(0.1);
            EXPECT_NE(module.TakeCalls(), "");
        }
        EXPECT_EQ(IsInMemory(path), shown) << "what an editor has loaded with it may still call it";
    }
}

INSTANTIATE_TEST_SUITE_P(, PluginFormats,
                         testing::Values(SFormatCase{"VST", VSTHost::GetPluginFormat, "Tools.vst", 1},
                                         SFormatCase{"VST3", VST3Host::GetPluginFormat, "Rack.vst3", 1},
                                         SFormatCase{"AU", AUHost::GetPluginFormat, "Units.component", 0}),
                         [](const auto& info) { return info.param.name; });

/// What an object writes, value by value; the order may change.
std::multiset<std::string> GetValues(const Serialization::ISerialize& object) {
    std::string xml = ToXml(object);
    std::replace_if(
        xml.begin(), xml.end(), [](char character) { return std::strchr("</>", character); }, ' ');
    std::istringstream text(xml);
    return {std::istream_iterator<std::string>(text), {}};
}

/// The states are kept for plug-ins that aren't there.
TEST(MissingPlugins, GetBackWhatUndoLeaves) {
    const struct {
        const char* why;
        const PluginHost::SPluginFormat& (*getFormat)();
        const char* first;
        const char* second;
    } cases[] = {
        {"some parameters", VSTHost::GetPluginFormat,
         R"(<r path="/gone/A" pluginID="5" savedState="1" pluginName="A"><plugin5 version="2" bypassed="0" uniqueID="5" p0="0" p1="0")"
         R"( p2="0" p3="0" programNumber="0" programName="Soft"/></r>)",
         R"(<r path="/gone/A" pluginID="5" savedState="1" pluginName="A"><plugin5 version="2" bypassed="1" uniqueID="5" p0="0" p1="1")"
         R"( p2="0" p3="1" programNumber="1" programName="Soft"/></r>)"},
        {"another plug-in of the same name", VSTHost::GetPluginFormat,
         R"(<r path="/gone/A" pluginID="5" savedState="1" pluginName="Gain"><plugin5 version="2" bypassed="0" uniqueID="5" chunk="QQ=="/></r>)",
         R"(<r path="/gone/B" pluginID="6" savedState="1" pluginName="Gain"><plugin6 version="2" bypassed="0" uniqueID="6" chunk="QQ=="/></r>)"},
        {"one half's state", VST3Host::GetPluginFormat,
         R"(<r path="/gone/A" pluginID="00112233445566778899AABBCCDDEEFF" savedState="1" pluginName="A">)"
         R"(<plugin00112233445566778899AABBCCDDEEFF version="1" bypassed="0" chunk="QQ==" controllerChunk="QQ=="/></r>)",
         R"(<r path="/gone/A" pluginID="00112233445566778899AABBCCDDEEFF" savedState="1" pluginName="A">)"
         R"(<plugin00112233445566778899AABBCCDDEEFF version="1" bypassed="0" chunk="QQ==" controllerChunk="Qg=="/></r>)"},
        {"the bypass and the wiring", AUHost::GetPluginFormat,
         R"(<r type="au" pluginName="A" pluginID.type="1" pluginID.subType="2" pluginID.manufacturer="3" savedState="1">)"
         R"(<plugin1_3_2 version="1" bypassed="0" auId.type="1" auId.subType="2" auId.manufacturer="3" chunk="QQ=="/></r>)",
         R"(<r type="au" pluginName="A" pluginID.type="1" pluginID.subType="2" pluginID.manufacturer="3" savedState="1">)"
         R"(<ioMap inputsCount="1" outputsCount="-1"><inputsMap inCount="1" in0="1"/></ioMap>)"
         R"(<plugin1_3_2 version="1" bypassed="1" auId.type="1" auId.subType="2" auId.manufacturer="3" chunk="QQ=="/></r>)"},
    };
    for (const auto& [why, getFormat, first, second] : cases) {
        SCOPED_TRACE(why);
        const std::unique_ptr<PluginHost::CAudioPluginPropertyValue> value = getFormat().createValue();
        Serialization::CIncrementalHistoryManager history(value.get());
        history.SetRestoreFlattenedStates(true);
        EXPECT_TRUE(FromXml(first, *value));
        history.AddState();
        const auto before = GetValues(*value);
        EXPECT_TRUE(FromXml(second, *value));
        history.AddState();
        const auto after = GetValues(*value);
        EXPECT_NE(before, after);
        history.Undo();
        EXPECT_EQ(GetValues(*value), before);
        history.Redo();
        EXPECT_EQ(GetValues(*value), after);
    }
}

}
}
