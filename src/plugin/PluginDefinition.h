#pragma once

#include <cstdint>

#include "plugin/AudioPluginDescription.h"

/// Who the product is. Every product supplies these functions in one source file of its own, which is linked into its
/// bundle only, together with the entry of platform/rtas/PlugInEntry.h. Codes have four characters, the first in the
/// highest byte. Any thread.
namespace Nexel::Audio::Plugin {

/// A new processor, for the caller to delete.
DSP::IFilter* CreateFilter();
/// A new editor, for the caller to delete; null for a product without one.
ICustomPluginGUI* CreateCustomGUI();

const DSP::IConstFilterProductInfo* GetProductInfo();
const IPackageInfo* GetPackageInfo();
/// In Hz.
double GetDefaultOutputDataRefreshRate();
CPluginSettingsRecord GetPluginSettingsRecord();

/// The product among the host's plug-ins.
std::uint32_t GetPluginGroupCode();
/// Only products with a single channel layout are asked for it.
bool GetExtraEffectTypeFlag();
/// The maker as the host knows it, and the saved state's mark in sessions.
std::uint32_t GetPluginCode();
std::uint32_t GetManufacturerCode();
const char* GetBundleIdentifierPrefix();
void GetPluginUID(unsigned char (&uid)[16]);

}
