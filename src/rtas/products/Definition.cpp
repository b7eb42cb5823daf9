#include <algorithm>

#include "audio/FilterProductInfo.h"
#include "editor/AudioPluginSkinGUI.h"
#include "platform/rtas/Codes.h"
#include "platform/rtas/PlugInEntry.h"
#include "plugin/PackageInfo.h"
#include "plugin/PluginDefinition.h"
#include "rtas/RTASEffectProcess.h"
#include "rtas/products/Product.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr char kMaker[] = "Tarvel Audio";

const DSP::CFilterProductInfo g_productInfo(kMaker, kProduct.name, "4.1", "Copyright 2026 Tarvel Audio", "", DSP::DynamicsProduct,
                                            kProduct.shortName);
const CPackageInfo g_packageInfo(kMaker, "Tarvel's Dadizedu 4", kProduct.variant);

}

DSP::IFilter* CreateFilter() {
    return kProduct.createProcessor();
}
ICustomPluginGUI* CreateCustomGUI() {
    return CreatePluginSkinGUI();
}
const DSP::IConstFilterProductInfo* GetProductInfo() {
    return &g_productInfo;
}
const IPackageInfo* GetPackageInfo() {
    return &g_packageInfo;
}
double GetDefaultOutputDataRefreshRate() {
    return 50.0;
}

CPluginSettingsRecord GetPluginSettingsRecord() {
    CPluginSettingsRecord settings;
    settings.guiFlag1 = true;
    return settings;
}

std::uint32_t GetPluginGroupCode() {
    return kProduct.groupCode;
}
bool GetExtraEffectTypeFlag() {
    return false;
}
std::uint32_t GetPluginCode() {
    return FourCharCode("tkvr");
}
std::uint32_t GetManufacturerCode() {
    return FourCharCode("Trvq");
}
const char* GetBundleIdentifierPrefix() {
    return "com.tarvelaudio";
}
void GetPluginUID(unsigned char (&uid)[16]) {
    std::copy(std::begin(kProduct.uid), std::end(kProduct.uid), uid);
}

CProcessGroup* CreateRTASProcessGroup() {
    return NexelExt::RTASPlugin::CreateProcessGroup();
}

}
