#pragma once

#include "audio/IFilter.h"

// The processors' vocabulary: parameters, outputs, meters and curves as hosts, presets and skins address them, by index
// and name. Built once for all processors, when the first one asks.

namespace PluginsFilters {

using ParamInfos = Nexel::Audio::DSP::IFilter::Infos<Nexel::DataModel::Objects::IConstParamInfo>;
using CurveInfos = Nexel::Audio::DSP::IFilter::Infos<Nexel::DataModel::Objects::IConstCurveInfo>;

/// The order is that of `ParamIndex`.
template <int Channels>
const ParamInfos& GetInputParamsInfo();

/// For each channel its gain reduction and total gain, then the limiter's gain.
template <int Channels>
const ParamInfos& GetOutputParamsInfo();

/// For each channel input, held input, output and held output.
template <int Channels>
const ParamInfos& GetMetersInfo();

/// The response curve, then for each channel its current response and its history.
template <int Channels>
const CurveInfos& GetOutputCurvesInfo();

/// "Side Chain", "Downmix" and "No Side Chain".
template <int Channels>
const Nexel::Audio::DSP::IProcessInfo& GetDynamicsProcessInfo();

const Nexel::Audio::DSP::IConstFilterProductInfo& GetDynamicsProductInfo();

}
