#pragma once

#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivstunits.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <vector>

#include "hosting/Forward.h"
#include "hosting/HostedParam.h"
#include "hosting/vst3/VST3HostObjects.h"

namespace Nexel::Audio::VST3Host {

/// The way to a controller, shared by all that may outlive it: null once the plug-in goes.
using CControllerLink = std::shared_ptr<std::atomic<Vst::IEditController*>>;

/// What a plug-in gives as a value from 0 to 1, as far as that is one.
inline double LimitNormalized(double value) {
    return value > 0.0 ? std::min(value, 1.0) : 0.0;
}

/// A value from 0 to 1 on its way to the plug-in's audio side. What that has now is unknown: it may have changed it by itself.
struct SValueSlot {
    enum class EState {
        Delivered,
        Waiting,
        /// It went with a call without samples, which some plug-ins pass over.
        Offered,
    };

    /// To the audio side only.
    void Send(double normalized) {
        value = normalized;
        state = EState::Waiting;
    }
    /// To both halves.
    void Write(Vst::IEditController& controller, double normalized);
    /// The controller's value. Some take a new one only from their audio side: until then it is the one on its way.
    double Read(Vst::IEditController& controller) const;

    Vst::ParamID id = Vst::kNoParamId;
    /// The parameter's.
    std::int32_t flags = Vst::ParameterInfo::kIsReadOnly;
    std::atomic<double> value{0.0};
    /// What the controller went on showing after the last `Write`; negative when it followed.
    std::atomic<double> outdated{-1.0};
    std::atomic<EState> state{EState::Delivered};
};

/// In the values that the plug-in shows to its user. The controller is asked for them; the audio side gets them with its next block.
class CVST3HostParamAdapter : public PluginHost::CHostedParam {
public:
    void Bind(const CControllerLink& controller, const Vst::ParameterInfo& info, SValueSlot& slot);

    double GetValue() const override;
    void SetValue(double value) override;
    /// The same without any event.
    void SetSilently(double value);
    /// The plug-in's own change. It may come out of `SetValue`, which tells of it itself.
    void OnPluginChange();

private:
    /// None when the value is the plug-in's alone to change.
    Vst::IEditController* GetControllerForWrite() const;
    void Store(Vst::IEditController& controller, double normalized);
    void StoreValue(double value) override { SetSilently(value); }

    CControllerLink m_controller;
    Vst::ParamID m_id = 0;
    SValueSlot* m_slot = nullptr;
    std::atomic<int> m_notifications{0};
};

/// Presents the controller's parameters up to the last one that can be automated. The tables hold all of them.
class CVST3HostParamsAdapter : public PluginHost::THostedParams<CVST3HostParamAdapter> {
public:
    /// More than any plug-in has.
    static constexpr int kMaxParams = 1 << 16;

    /// The link may hold none.
    explicit CVST3HostParamsAdapter(const CControllerLink& controller);

    int GetValueCount() const { return static_cast<int>(m_slots.size()); }
    SValueSlot& GetSlot(int index) { return m_slots[index]; }
    const SValueSlot& GetSlot(int index) const { return m_slots[index]; }
    /// -1 when there is none.
    int FindValue(Vst::ParamID id) const;
    /// Null when it can't be automated.
    CVST3HostParamAdapter* FindParam(Vst::ParamID id);
    /// Of the parameter by which the host bypasses the plug-in; -1 when there is none.
    int GetBypassIndex() const { return m_bypassIndex; }

    /// When the audio side has the same ones.
    void TakeControllerValues();
    /// When the controller has changed values by itself, as for a program: the audio side may not know.
    void SendControllerValues();

private:
    CControllerLink m_controller;
    std::vector<SValueSlot> m_slots;
    std::map<Vst::ParamID, int> m_indices;
    std::map<Vst::ParamID, int> m_automatable;
    int m_bypassIndex = -1;
};

/// Hears from the controller what the user does in the plug-in's editor, on any thread.
class CVST3ComponentHandler : public TVST3Object<Vst::IComponentHandler, Vst::IUnitHandler, Vst::IComponentHandler2> {
public:
    explicit CVST3ComponentHandler(CVST3HostParamsAdapter& params) : m_params(&params) {}

    /// Before the parameters go. The plug-in may keep the handler.
    void Detach() { m_params = nullptr; }
    /// Null before it goes.
    void SetEditor(PluginHost::CHostedEditor* editor) { m_editor = editor; }

    tresult beginEdit(Vst::ParamID id) override;
    tresult performEdit(Vst::ParamID id, double valueNormalized) override;
    tresult endEdit(Vst::ParamID id) override;
    tresult restartComponent(std::int32_t flags) override;
    tresult notifyUnitSelection(Vst::UnitID) override { return kResultOk; }
    tresult notifyProgramListChange(std::int32_t, std::int32_t) override { return kResultOk; }
    tresult setDirty(Steinberg::TBool) override { return kResultOk; }
    tresult requestOpenEditor(const char*) override { return Steinberg::kNotImplemented; }
    tresult startGroupEdit() override { return kResultOk; }
    tresult finishGroupEdit() override { return kResultOk; }

private:
    CVST3HostParamAdapter* FindParam(Vst::ParamID id) const;

    std::atomic<CVST3HostParamsAdapter*> m_params;
    std::atomic<PluginHost::CHostedEditor*> m_editor{nullptr};
};

}
