#include "filters/dynamics/DynamicsInfo.h"

#include "audio/FilterProductInfo.h"
#include "audio/ProcessInfo.h"
#include "core/DynamicCollection.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/EnumToText.h"
#include "datamodel/FunctionPositionMapper.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/ParamValueToText.h"
#include "datamodel/RatioPositionMapper.h"
#include "datamodel/RatioToText.h"
#include "filters/dynamics/ParamIndex.h"
#include "math/Function.h"

#include <memory>
#include <vector>

namespace PluginsFilters {

using namespace Nexel::DataModel::Objects;
using namespace Nexel::Audio::DSP;
namespace Library = Nexel::Math::FunctionsLibrary;
using Nexel::Math::TFunction;

namespace {

enum EValueType { Switch = 0, Integer = 1, Real = 2, Trigger = 3 };

// Every description owns its converter and its mapper.

IParamValueToText* Text(const char* format) {
    return new CParamValueToText(format, false, "{value}");
}
IParamValueToText* Labels(const char* labels) {
    return new CEnumToText(labels, 0);
}
IParamValueToText* Ratio() {
    return new CRatioToText("%.2f");
}
CParamValueToText* OffAt(double end, CParamValueToTextWithOffText* text) {
    text->SetOffValue(end);
    return text;
}
IParamValueToText* Depth() {
    return OffAt(60, new CParamValueToTextWithOffCeiling(59.9999, "%.1f", "oo", false, "{value}"));
}

IParamValueToText* Frequency(CParamValueToText* text) {
    text->SetSignificantDigits(3);
    text->SetDropTrailingZeros(true);
    text->SetAddSpaceAfterValue(true);
    return text;
}
IParamValueToText* LowFrequency() {
    return Frequency(OffAt(5, new CParamValueToTextWithOffThreshold(5.01, "%.2f", "--", true, "{value}")));
}
IParamValueToText* HighFrequency() {
    return Frequency(OffAt(22000, new CParamValueToTextWithOffCeiling(21999.99, "%.2f", "--", true, "{value}")));
}

IParamPositionMapper* Logarithmic(double min, double max) {
    return new CLogPositionMapper(Real, min, max);
}

/// The higher the order, the more of the way goes to small values.
IParamPositionMapper* Exponential2(double min, double max) {
    return new CFunctionPositionMapper(Real, min, max, TFunction<&Library::NormExp2>::GetInstance().Clone(),
                                       TFunction<&Library::NormLog2>::GetInstance().Clone());
}
IParamPositionMapper* Exponential3(double min, double max) {
    return new CFunctionPositionMapper(Real, min, max, TFunction<&Library::NormExp3>::GetInstance().Clone(),
                                       TFunction<&Library::NormLog3>::GetInstance().Clone());
}

template <class Info, class IInfo>
std::unique_ptr<const IFilter::Infos<IInfo>> Collect(const std::vector<Info>& infos) {
    using Infos = Nexel::CoreUtilities::TCollection<Info, IInfo, IFilter::Infos<IInfo>>;
    auto result = std::make_unique<Infos>(int(infos.size()));
    for (std::size_t i = 0; i < infos.size(); ++i)
        result->SetItem(int(i), std::make_unique<Info>(infos[i]));
    return result;
}

std::vector<CParamInfo> MakeInputParams() {
    // This default has always been a single-precision number.
    constexpr double defaultAttack = 0.1f;
    const char* const off = "Off;On";
    const char* const enabled = "Disabled;Enabled";
    return {
        {Real, -20, 20, 0, "Pre-Gain", "dB", "Input gain", Text("%+.1f")},
        {Real, 5, 15000, 5, "Low Cut", "Hz", "", LowFrequency(), Logarithmic(5, 15000)},
        {Real, 100, 22000, 22000, "High Cut", "Hz", "", HighFrequency(), Logarithmic(100, 22000)},
        {Switch, 0, 1, 0, "SC Listen", "", "Listen to side chain signal", Labels(off)},
        {Switch, 0, 1, 0, "SC Input", "", "SC Input", Labels("Internal;External")},
        {Real, 5, 15000, 5, "SC Low Cut", "Hz", "", LowFrequency(), Logarithmic(5, 15000)},
        {Real, 100, 22000, 22000, "SC High Cut", "Hz", "", HighFrequency(), Logarithmic(100, 22000)},
        {Integer, 0, 2, 0, "Oversample", "", "", Labels("None;2x;4x")},
        {Real, 0, 2000, defaultAttack, "Attack", "ms", "", Text("%.1f"), Exponential3(0, 2000)},
        {Real, 0, 2000, 0, "Hold", "ms", "", Text("%.1f"), Exponential3(0, 2000)},
        {Real, 0, 2000, 400, "Release", "ms", "", Text("%.1f"), Exponential3(0, 2000)},
        {Real, -100, 100, 0, "Attack Shape", "%", "", Text("%+.0f")},
        {Real, -100, 100, 0, "Release Shape", "%", "", Text("%+.0f")},
        {Real, 1, 2000, 500, "RMS Average", "ms", "", Text("%.1f"), Exponential2(1, 2000)},
        {Real, 0, 100, 0, "VCA-Opto", "%", "Compressor Mode", Text("%.0f")},
        {Real, 0, 100, 0, "Peak-RMS", "%", "Enevelope detection mode", Text("%.0f")},
        {Real, -60, 0, 0, "Up Threshold", "dB", "Threshold for the limiter", Text("%.1f")},
        {Real, 0, 30, 0, "Up Knee", "dB", "Knee for the limiter", Text("%.0f")},
        {Real, 0, 2, 1, "Up Ratio", "", "Compression ratio", Ratio(), new CRatioPositionMapper(2, 0, nullptr, nullptr)},
        {Real, 0, 60, 60, "Up Depth", "dB", "depth of the limiter", Depth()},
        {Real, -60, 0, -60, "Down Threshold", "dB", "Threshold for the expander", Text("%.1f")},
        {Real, 0, 30, 0, "Down Knee", "dB", "Knee for the expansion", Text("%.0f")},
        {Real, 0, 30, 1, "Down Ratio", "", "Expanding ratio", Ratio(), new CRatioPositionMapper(0, 30, nullptr, Exponential2(0, 1))},
        {Real, 0, 60, 60, "Down Depth", "dB", "depth of the expansion", Depth()},
        {Switch, 0, 1, 0, "Enable History", "", "", Labels(off)},
        {Real, 1, 1000, 10, "History Length", "s", "", Text("%.0f"), Logarithmic(1, 1000)},
        {Trigger, 0, 1, 0, "History Reset", "", ""},
        {Real, -60, 60, 0, "Makeup Gain", "dB", "post compression stage gain", Text("%+.1f")},
        {Switch, 0, 1, 1, "Auto-Gain", "", "auto set output gain", Labels(off)},
        {Real, 0, 100, 100, "Dry-Wet", "%", "amount of wet signal", Text("%.0f")},
        {Switch, 0, 1, 0, "Limiter On", "", "enable/disable brickwall", Labels(off)},
        {Real, 0, 100, 0, "Hard-Soft", "%", "", Text("%.0f")},
        {Real, 0, 1000, 600, "Lim Release", "ms", "", Text("%.0f")},
        {Real, -20, 20, 0, "Post Gain", "dB", "", Text("%+.1f")},
        {Switch, 0, 1, 0, "Stereo Mode", "", "Left-Right or Mid-Side", Labels("L-R;Mid-Side")},
        {Integer, 0, 6, 3, "Stereo Link", "", "Channels link", Labels("None;Average;Min;Max;Flip;Ch1: L/M;Ch2: R/S")},
        {Integer, 0, 1, 1, "Enable Ch1", "", "Enable Effect", Labels(enabled)},
        {Integer, 0, 1, 1, "Enable Ch2", "", "Enable Effect", Labels(enabled)},
    };
}

CParamInfo GainOutput(const char* name) {
    return {Real, -60, 60, 0, name, "dB", "", Text("%+.1f")};
}

CParamInfo Meter(const char* name) {
    return {Real, -60, 0, -60, name, "dB", "", Text("%+.1f")};
}

CCurveInfo Response(const char* name, double defaultLevel) {
    return {name, "", CParamInfo(Real, -84, 12, defaultLevel, "input", "dB", ""),
            CParamInfo(Real, -84, 12, defaultLevel, "output", "dB", "")};
}

CCurveInfo History(const char* name) {
    return {name, "", CParamInfo(Real, -60, 60, 0, "", "", ""), CParamInfo(Real, 0, 1, 0, "Count", "", "")};
}

}

template <int Channels>
const ParamInfos& GetInputParamsInfo() {
    static const auto infos = [] {
        std::vector<CParamInfo> all = MakeInputParams();
        return Collect<CParamInfo, IConstParamInfo>({all.begin(), all.begin() + paramCount<Channels>});
    }();
    return *infos;
}

template <int Channels>
const ParamInfos& GetOutputParamsInfo() {
    static const auto infos = [] {
        std::vector<CParamInfo> all;
        if constexpr (Channels == 1)
            all = {GainOutput("GR"), GainOutput("Total Gain")};
        else
            all = {GainOutput("GR(1)"), GainOutput("Total Gain(1)"), GainOutput("GR(2)"), GainOutput("Total Gain(2)")};
        all.push_back({Real, -60, 0, 0, "Limiter Gain", "dB", "", Text("%.1f")});
        return Collect<CParamInfo, IConstParamInfo>(all);
    }();
    return *infos;
}

template <int Channels>
const ParamInfos& GetMetersInfo() {
    static const auto infos = [] {
        std::vector<CParamInfo> all = {Meter("Input(1)"), Meter("Max Input(1)"), Meter("Output(1)"), Meter("Max Output(1)"),
                                       Meter("Input(2)"), Meter("Max Input(2)"), Meter("Output(2)"), Meter("Max Output(2)")};
        return Collect<CParamInfo, IConstParamInfo>({all.begin(), all.begin() + 4 * Channels});
    }();
    return *infos;
}

template <int Channels>
const CurveInfos& GetOutputCurvesInfo() {
    static const auto infos = [] {
        // The name with the R is what presets and skins know.
        std::vector<CCurveInfo> all = {Response("Dynamics response", 0), Response("Current response(1)", -90),
                                       History("Gain History(1)"), Response("Current response(R2)", -90), History("Gain History(2)")};
        return Collect<CCurveInfo, IConstCurveInfo>({all.begin(), all.begin() + 1 + 2 * Channels});
    }();
    return *infos;
}

template <int Channels>
const IProcessInfo& GetDynamicsProcessInfo() {
    static const CProcessInfo info = [] {
        const CBusInfo buses[] = {CBusInfo("Main", Channels), CBusInfo("Side Chain", Channels)};
        const CIOConfiguration configurations[] = {
            CIOConfiguration(2 * Channels, Channels, "Side Chain", nullptr, nullptr, 2, 0, buses),
            CIOConfiguration(2 * Channels, Channels, "Downmix"),
            CIOConfiguration(Channels, Channels, "No Side Chain"),
        };
        return CProcessInfo(3, configurations, 0);
    }();
    return info;
}

const IConstFilterProductInfo& GetDynamicsProductInfo() {
    static const CFilterProductInfo info("Tarvel Audio", "Dynamics", "2.0", "Copyright (c) Tarvel Audio", "", UnspecifiedProduct, "");
    return info;
}

template const ParamInfos& GetInputParamsInfo<1>();
template const ParamInfos& GetInputParamsInfo<2>();
template const ParamInfos& GetOutputParamsInfo<1>();
template const ParamInfos& GetOutputParamsInfo<2>();
template const ParamInfos& GetMetersInfo<1>();
template const ParamInfos& GetMetersInfo<2>();
template const CurveInfos& GetOutputCurvesInfo<1>();
template const CurveInfos& GetOutputCurvesInfo<2>();
template const IProcessInfo& GetDynamicsProcessInfo<1>();
template const IProcessInfo& GetDynamicsProcessInfo<2>();

}
