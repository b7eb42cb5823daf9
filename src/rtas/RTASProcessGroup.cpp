#include "rtas/RTASProcessGroup.h"

#include <iterator>
#include <memory>

#include "audio/IOConfigurationMatching.h"
#include "core/Abbreviation.h"
#include "platform/rtas/Codes.h"
#include "platform/appkit/Teardown.h"
#include "plugin/IODescription.h"
#include "plugin/PluginDefinition.h"

namespace NexelExt::RTASPlugin {

using namespace Nexel::Audio;
using Nexel::Core::CCharString;

namespace {

constexpr std::int32_t kEffectKind = 6;
constexpr std::int32_t kCommonProperties[] = {8, 48, 55, 60};
constexpr std::int32_t kMostChannels = 8;

/// What hosts sort their menus by.
std::int32_t GetCategory(int productCode) {
    constexpr std::int32_t categories[] = {0, 2, 8192, 1, 8192, 32, 0, 2048, 2048};
    return productCode >= 0 && productCode < static_cast<int>(std::size(categories)) ? categories[productCode] : 0;
}

/// Hosts tell layouts by themselves, and so their names leave them out. Only a mono product keeps a mark.
CCharString RemoveLayout(const char* name, const char* monoMark) {
    CCharString result(name);
    for (const char* stereo : {" (Stereo)", "(Stereo)"})
        result.Replace(stereo, "");
    for (const char* mono : {" (Mono)", "(Mono)"})
        result.Replace(mono, monoMark);
    for (const char* dual : {" (Dual)", "(Dual)"})
        result.Replace(dual, " Dual");
    return result;
}

bool FitsVariant(int channels, int variant) {
    return variant == 0 ? channels <= kMostChannels : channels == 4 || channels == 6 || channels == 7;
}

bool FitVariant(const Nexel::Containers::IVector<DSP::IBusInfo>& buses, int variant) {
    for (int i = 0; i < buses.GetCount(); ++i) {
        if (!FitsVariant(buses.Get(i).GetChannelsCount(), variant))
            return false;
    }
    return true;
}

bool FitsVariant(const DSP::IIOConfiguration& configuration, int variant) {
    if (configuration.GetInputBuses().GetCount() > 0 || configuration.GetOutputBuses().GetCount() > 0)
        return FitVariant(configuration.GetInputBuses(), variant) && FitVariant(configuration.GetOutputBuses(), variant);
    int inputs = 0, outputs = 0;
    Plugin::GetDefaultChannelCounts(configuration, inputs, outputs);
    return FitsVariant(inputs, variant) && FitsVariant(outputs, variant);
}

}

CRTASProcessGroup::CRTASProcessGroup(std::uint32_t groupCode, CEffectTypeRTAS::CreationFunction create,
                                     const DSP::IConstFilterProductInfo& productInfo, const DSP::IProcessInfo& processInfo,
                                     std::int32_t version)
    : m_create(create), m_groupCode(groupCode), m_productInfo(productInfo), m_processInfo(processInfo) {
    SetManufacturer(m_productInfo.GetManufacturer(), Plugin::GetPluginCode());
    SetPluginNames(BuildHostNames(m_productInfo).GetString(), version);
}

CRTASProcessGroup::~CRTASProcessGroup() {
    // Instances may be waiting for a pass of the event loop that never comes.
    AppKit::Teardown::RunPending();
}

void CRTASProcessGroup::DeclareEffectTypes() {
    for (int index : Plugin::ListDistinctIOConfigurations(m_processInfo)) {
        for (int variant : {0, 1}) {
            if (FitsVariant(DSP::GetIOConfiguration(m_processInfo, index), variant))
                AddEffectType(index, variant);
        }
    }
}

void CRTASProcessGroup::AddEffectType(int configurationIndex, int variant) {
    const DSP::IIOConfiguration& configuration = DSP::GetIOConfiguration(m_processInfo, configurationIndex);
    int inputs = 0, outputs = 0;
    Plugin::GetMainChannelCounts(configuration, inputs, outputs);

    const std::uint32_t code = Nexel::CoreUtilities::IntToFourCharCode(configurationIndex * 10 + variant);
    auto type = std::make_unique<CEffectTypeRTAS>(code, m_groupCode, GetCategory(m_productInfo.GetProductCode()));
    ConfigureEffectType(*type);
    type->SetStemFormats(GetStemFormat(inputs, variant), GetStemFormat(outputs, variant), 0);
    if (configuration.GetInputBuses().GetCount() > 1)
        type->AddProperty(kRTASPropertySideChain);
    if (configuration.GetOutputBuses().GetCount() > 1)
        type->AddProperty(kRTASPropertyAuxiliaryOutputs);
    AddType(type.release());
}

void CRTASProcessGroup::ConfigureEffectType(CEffectTypeRTAS& type) const {
    type.SetNames(GetPluginNames().c_str());
    type.SetKind(kEffectKind);
    for (std::int32_t property : kCommonProperties)
        type.AddProperty(property);
    type.SetCreationFunction(m_create);
}

CCharString BuildHostNames(const DSP::IConstFilterProductInfo& productInfo) {
    const auto shorten = [](const CCharString& name, int length) {
        return Nexel::CoreUtilities::AbbreviateString(name, length, nullptr, true);
    };
    CCharString names = shorten(RemoveLayout(productInfo.GetName(), " M"), 31);
    const CCharString shortName = RemoveLayout(productInfo.GetShortName(), "");
    for (int length : {16, 12, 8, 4}) {
        names.Append("\n");
        names.Append(shorten(shortName, length));
    }
    return names;
}

std::int32_t GetStemFormat(int channels, int variant) {
    constexpr std::int32_t formats[2][kMostChannels + 1] = {
        {kRTASStemNone, kRTASStemMono, kRTASStemStereo, 2, 3, 5, 6, 8, 10},
        {kRTASStemUnknown, kRTASStemUnknown, kRTASStemUnknown, kRTASStemUnknown, 4, kRTASStemUnknown, 7, 9, kRTASStemUnknown},
    };
    return channels >= 0 && channels <= kMostChannels ? formats[variant][channels] : std::int32_t{kRTASStemUnknown};
}

}
