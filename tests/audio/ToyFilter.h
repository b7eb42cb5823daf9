#pragma once

#include "audio/AudioStream.h"
#include "audio/BaseCoreDSPFilter.h"
#include "audio/FilterBypassManager.h"
#include "audio/FilterProductInfo.h"
#include "audio/FilterPropertiesVariations.h"
#include "audio/IMIDITarget.h"
#include "audio/ProcessInfo.h"
#include "core/DynamicCollection.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"

#include <string>
#include <vector>

namespace Nexel::Tests {

using namespace Audio::DSP;

/// A gain (parameter 0, from 0 to 2, 1 at first) whose sound comes out some samples later. Parameters 1 to 4 do nothing.
class CToyFilter : public CBaseCoreDSPFilter {
public:
    explicit CToyFilter(int latency = 0, int inputs = 2, int outputs = 2) : m_processInfo(inputs, outputs) {
        using namespace DataModel::Objects;
        m_latency = latency;
        m_tailSize = latency;
        CoreUtilities::TDynamicCollection<CParamInfo, IConstParamInfo> params(5);
        for (int i = 0; i < params.GetCount(); ++i)
            params.GetItem(i) = CParamInfo(2, 0.0, 2.0, i == 0 ? 1.0 : 0.2, "Param", "", "");
        SetInputParamsInfo(params);
        CoreUtilities::TDynamicCollection<CStringInfo, IConstStringInfo> strings(1);
        strings.GetItem(0).SetDefaultValue("default text");
        SetInputStringsInfo(strings);
        CoreUtilities::TDynamicCollection<CCurveInfo, IConstCurveInfo> curves(2);
        SetInputCurvesInfo(curves);
    }

    IFilter* Clone() const override { return new CToyFilter(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override { return m_productInfo; }
    const IProcessInfo& GetProcessInfo() const override { return m_processInfo; }
    bool HandlesBypass() const override { return handlesBypass; }
    bool KeepProcessingSilence() const override { return keepProcessingSilence; }

    void SetLatency(int latency) { m_latency = latency; }
    void SetTailSize(int size) { m_tailSize = size; }
    double GetSampleRate() const { return m_sampleRate; }
    int GetInputChannels() const { return m_inputChannels; }
    int GetOutputChannels() const { return m_outputChannels; }
    bool IsBypassed() const { return m_bypassed; }

    /// What reached the filter, in order: "p" parameters, "s" a skipped block, "b" a block, "r" a reset. Off for speed.
    std::string calls;
    bool logsCalls = true;
    std::vector<double> params;
    int midiEvents = 0;
    bool handlesBypass = false;
    bool keepProcessingSilence = false;
    CProcessInfo m_processInfo;

protected:
    void SetSampleRate(const CAudioInitParams& init) override {
        params.assign(5, 0.0);
        m_delay.assign(static_cast<std::size_t>(m_outputChannels), std::vector<float>(static_cast<std::size_t>(m_latency)));
        m_position = 0;
        calls.reserve(100000);
        (void)init;
    }
    void OnParamsChanged(const Values<double>& values) override {
        Log('p');
        for (int i = 0; i < values.GetCount(); ++i)
            params[static_cast<std::size_t>(i)] = values.Get(i);
    }
    void OnReset() override {
        Log('r');
        for (std::vector<float>& line : m_delay)
            line.assign(line.size(), 0.0f);
    }
    void OnSilentBlock(int) override { Log('s'); }

    void ProcessBlock(const CProcessContext& context) override {
        Log('b');
        if (context.midiInput) {
            midiEvents += context.midiInput->GetCount();
            if (context.midiOutput)
                context.midiOutput->SendEvents(*context.midiInput);
        }
        double step = 0.0;
        if (context.paramsChanges) {
            UpdateInputs(context.paramsChanges->GetActiveProperties());
            if (context.paramsChanges->GetVariations(ParamsKind).GetCount() > 0)
                step = context.paramsChanges->GetVariations(ParamsKind).Get(0).Get(0);
        }
        std::size_t position = m_position;
        for (int channel = 0; channel < m_outputChannels; ++channel) {
            const IAudioStream& input = std::as_const(*context.inputs).Get(std::min(channel, m_inputChannels - 1));
            IAudioStream& output = context.outputs->Get(channel);
            const float* from = input.GetSamples();
            float* to = output.GetSamplesForWrite();
            std::vector<float>& line = m_delay[static_cast<std::size_t>(channel)];
            double gain = params[0];
            position = m_position;
            for (int i = 0; i < context.frameCount; ++i) {
                float sample = from[i * input.GetStride()] * static_cast<float>(gain);
                gain += step;
                if (!line.empty()) {
                    std::swap(sample, line[position]);
                    position = position + 1 == line.size() ? 0 : position + 1;
                }
                to[i * output.GetStride()] = sample;
            }
        }
        m_position = position;
        if (context.paramsChanges)
            UpdateInputs(context.paramsChanges->GetPendingProperties());
    }

private:
    void Log(char call) {
        if (logsCalls)
            calls += call;
    }

    CFilterProductInfo m_productInfo{"Maker", "Toy", "1.0", "", "", EffectProduct, ""};
    std::vector<std::vector<float>> m_delay;
    std::size_t m_position = 0;
};

/// Runs sound through a filter behind its bypass manager, as a host adapter does, in place and in blocks.
class CToyHost {
public:
    explicit CToyHost(CToyFilter& filter, int maxBlockSize = 512, double fadeTime = 10.0, double sampleRate = 44100.0)
        : m_filter(filter) {
        m_variations.InitDefaults(filter, 1);
        CAudioInitParams params;
        params.resetState = true;
        params.maxBlockSize = maxBlockSize;
        filter.AudioInit(sampleRate, params);
        m_variations.ApplyPendingChanges();
        manager.Initialize(&filter, sampleRate, maxBlockSize);
        manager.SetFadeTime(fadeTime);
    }

    void SetParam(int index, double value) {
        m_variations.GetPendingProperties().GetParamsValues().Set(index, value);
        m_variations.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(index).SetDirty();
        m_changed = true;
    }

    /// One block. The result is that of `ProcessSilentInput`, or true for a block with sound.
    bool Process(CAudioStream* channels, int channelsCount, int frameCount, bool silent = false) {
        CAudioStreams streams(channels, channelsCount);
        context.inputs = silent ? nullptr : &streams;
        context.outputs = &streams;
        context.frameCount = frameCount;
        context.paramsChanges = nullptr;
        if (m_changed) {
            m_variations.PrepareVariations(frameCount);
            context.paramsChanges = &m_variations;
        }
        manager.SetBypass(bypassed);
        bool processorRan = true;
        if (silent)
            processorRan = manager.ProcessSilentInput(context);
        else
            manager.Process(context);
        if (m_changed)
            m_variations.ApplyPendingChanges();
        m_changed = false;
        return processorRan;
    }

    /// A mono sound on both channels; returns the first one.
    std::vector<float> Render(const std::vector<float>& input, int blockSize = 64) {
        std::vector<float> left = input;
        std::vector<float> right = input;
        for (std::size_t start = 0; start < input.size(); start += static_cast<std::size_t>(blockSize)) {
            const int frames = std::min(blockSize, static_cast<int>(input.size() - start));
            CAudioStream channels[2];
            channels[0].PointAt(left.data() + start, frames);
            channels[1].PointAt(right.data() + start, frames);
            Process(channels, 2, frames);
        }
        return left;
    }

    CFilterBypassManager manager;
    bool bypassed = false;
    CProcessContext context;

private:
    CToyFilter& m_filter;
    CFilterPropertiesVariations m_variations;
    bool m_changed = false;
};

}
