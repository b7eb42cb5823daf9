#pragma once

#include <cstdint>

#include "audio/FilterProductInfo.h"
#include "audio/ProcessInfo.h"
#include "core/CharString.h"
#include "platform/rtas/EffectType.h"
#include "platform/rtas/ProcessGroup.h"

namespace NexelExt::RTASPlugin {

/// The bundle as the host sees it: the maker, the product's names, and an effect type for each channel layout.
class CRTASProcessGroup : public CEffectGroupMIDI {
public:
    /// `create` makes a new instance of the plug-in. The descriptions are copied.
    CRTASProcessGroup(std::uint32_t groupCode, CEffectTypeRTAS::CreationFunction create,
                      const Nexel::Audio::DSP::IConstFilterProductInfo& productInfo,
                      const Nexel::Audio::DSP::IProcessInfo& processInfo, std::int32_t version);
    ~CRTASProcessGroup() override;

protected:
    void DeclareEffectTypes() override;

private:
    void AddEffectType(int configurationIndex, int variant);
    void ConfigureEffectType(CEffectTypeRTAS& type) const;

    CEffectTypeRTAS::CreationFunction m_create;
    std::uint32_t m_groupCode;
    Nexel::Audio::DSP::CFilterProductInfo m_productInfo;
    Nexel::Audio::DSP::CProcessInfo m_processInfo;
};

/// The long name and four short ones, one a line, for displays of 31, 16, 12, 8 and 4 characters.
Nexel::Core::CCharString BuildHostNames(const Nexel::Audio::DSP::IConstFilterProductInfo& productInfo);

/// The host's number for a layout of so many channels. Some counts have a second layout, which is variant 1.
std::int32_t GetStemFormat(int channels, int variant);

}
