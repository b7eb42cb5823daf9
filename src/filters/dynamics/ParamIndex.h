#pragma once

namespace PluginsFilters {

/// The processors' input parameters in host order. The mono processor ends after `PostGain`.
enum ParamIndex {
    PreGain,
    LowCut,
    HighCut,
    SideChainListen,
    SideChainInput,
    SideChainLowCut,
    SideChainHighCut,
    Oversample,
    Attack,
    Hold,
    Release,
    AttackShape,
    ReleaseShape,
    RmsAverage,
    VcaOpto,
    PeakRms,
    UpThreshold,
    UpKnee,
    UpRatio,
    UpDepth,
    DownThreshold,
    DownKnee,
    DownRatio,
    DownDepth,
    EnableHistory,
    HistoryLength,
    HistoryReset,
    MakeupGain,
    AutoGain,
    DryWet,
    LimiterOn,
    HardSoft,
    LimiterRelease,
    PostGain,
    StereoMode,
    StereoLink,
    EnableChannel1,
    EnableChannel2,
    MonoParamCount = StereoMode,
    StereoParamCount = EnableChannel2 + 1
};

template <int Channels>
inline constexpr int paramCount = Channels == 1 ? MonoParamCount : StereoParamCount;

}
