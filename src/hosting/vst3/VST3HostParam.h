#pragma once

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <vector>

#include "hosting/HostedParam.h"
#include "hosting/vst3/VST3HostObjects.h"

namespace Nexel::Audio::VST3Host {

/// The way to a controller, shared by all that may outlive it: null once the plug-in goes.
using CControllerLink = std::shared_ptr<VST3::IEditController*>;

/// What a plug-in gives as a value from 0 to 1, as far as that is one.
inline double LimitNormalized(double value) {
    return value > 0.0 ? std::min(value, 1.0) : 0.0;
}

/// In the values that the plug-in shows to its user. The controller is asked for them; the audio side gets them with its next block.
class CVST3HostParamAdapter : public PluginHost::CHostedParam {
public:
    /// `slot`: where the audio side finds the value, from 0 to 1.
    void Bind(const CControllerLink& controller, const VST3::ParameterInfo& info, std::atomic<double>& slot);
    void Detach() { m_slot = nullptr; }

    double GetValue() const override;
    void SetValue(double value) override;
    /// The same without any event.
    void SetSilently(double value);
    /// The plug-in's own change. It may come out of `SetValue`, which tells of it itself.
    void OnPluginChange();

private:
    void Store(VST3::IEditController& controller, double normalized);

    CControllerLink m_controller;
    VST3::ParamID m_id = 0;
    std::atomic<double>* m_slot = nullptr;
    std::atomic<int> m_notifications{0};
};

/// Presents the controller's parameters up to the last one that can be automated. The tables hold all of them.
class CVST3HostParamsAdapter : public PluginHost::THostedParams<CVST3HostParamAdapter> {
public:
    /// More than any plug-in has.
    static constexpr int kMaxParams = 1 << 16;

    /// The link may hold none.
    explicit CVST3HostParamsAdapter(const CControllerLink& controller);

    /// Before the controller goes.
    void Detach();

    int GetValueCount() const { return static_cast<int>(m_ids.size()); }
    /// From 0 to 1, for the audio side.
    std::atomic<double>& GetValue(int index) { return m_values[index]; }
    VST3::ParamID GetID(int index) const { return m_ids[index]; }
    /// -1 when there is none.
    int FindValue(VST3::ParamID id) const;
    /// Null when it can't be automated.
    CVST3HostParamAdapter* FindParam(VST3::ParamID id);
    /// Of the parameter by which the host bypasses the plug-in; -1 when there is none.
    int GetBypassIndex() const { return m_bypassIndex; }

private:
    std::unique_ptr<std::atomic<double>[]> m_values;
    std::vector<VST3::ParamID> m_ids;
    std::map<VST3::ParamID, int> m_indices;
    std::map<VST3::ParamID, int> m_automatable;
    int m_bypassIndex = -1;
};

/// Hears from the controller what the user does in the plug-in's editor, on any thread.
class CVST3ComponentHandler : public TVST3Object<VST3::IComponentHandler, VST3::IUnitHandler, VST3::IComponentHandler2> {
public:
    explicit CVST3ComponentHandler(CVST3HostParamsAdapter& params) : m_params(&params) {}

    /// Before the parameters go. The plug-in may keep the handler.
    void Detach() { m_params = nullptr; }

    VST3::tresult beginEdit(VST3::ParamID id) override;
    VST3::tresult performEdit(VST3::ParamID id, double valueNormalized) override;
    VST3::tresult endEdit(VST3::ParamID id) override;
    VST3::tresult restartComponent(std::int32_t) override { return VST3::kResultOk; }
    VST3::tresult notifyUnitSelection(std::int32_t) override { return VST3::kResultOk; }
    VST3::tresult notifyProgramListChange(std::int32_t, std::int32_t) override { return VST3::kResultOk; }
    VST3::tresult setDirty(bool) override { return VST3::kResultOk; }
    VST3::tresult requestOpenEditor(const char*) override { return VST3::kNotImplemented; }
    VST3::tresult startGroupEdit() override { return VST3::kResultOk; }
    VST3::tresult finishGroupEdit() override { return VST3::kResultOk; }

private:
    CVST3HostParamAdapter* FindParam(VST3::ParamID id) const;

    std::atomic<CVST3HostParamsAdapter*> m_params;
};

}
