#include "tests/rtas/TestDefinition.h"

#include "plugin/PackageInfo.h"
#include "plugin/PluginDefinition.h"

// A product for the adapter's tests. Its processor is the test's own.

std::function<Nexel::Audio::DSP::IFilter*()> Nexel::Tests::createTestFilter;
std::function<Nexel::Audio::Plugin::ICustomPluginGUI*()> Nexel::Tests::createTestEditor;

namespace Nexel::Audio::Plugin {

DSP::IFilter* CreateFilter() {
    return Tests::createTestFilter ? Tests::createTestFilter() : new Tests::CToyFilter;
}
ICustomPluginGUI* CreateCustomGUI() {
    return Tests::createTestEditor ? Tests::createTestEditor() : nullptr;
}

const DSP::IConstFilterProductInfo* GetProductInfo() {
    static const DSP::CFilterProductInfo info("Maker", "Toy(Stereo)", "1", "", "", DSP::DynamicsProduct, "Toy");
    return &info;
}

const IPackageInfo* GetPackageInfo() {
    static const CPackageInfo info("Maker", "Toy", "Test");
    return &info;
}

double GetDefaultOutputDataRefreshRate() {
    return 50.0;
}
CPluginSettingsRecord GetPluginSettingsRecord() {
    return {};
}
std::uint32_t GetPluginGroupCode() {
    return 0x746f7920;
}
std::uint32_t GetPluginCode() {
    return 0x746b7672;
}

}
