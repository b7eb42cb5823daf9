#include "hosting/vst3/VST3HostParam.h"

#include <algorithm>
#include <cmath>

#include "datamodel/ValueTexts.h"
#include "hosting/HostedEditor.h"
#include "math/ValueType.h"

namespace Nexel::Audio::VST3Host {

using Vst::IEditController;
using Vst::ParamID;

namespace {

IEditController* GetController(const CControllerLink& link) {
    return link ? link->load() : nullptr;
}

double ToPlain(const CControllerLink& link, ParamID id, double normalized) {
    IEditController* controller = GetController(link);
    const double value = controller ? controller->normalizedParamToPlain(id, normalized) : 0.0;
    return std::isfinite(value) ? value : 0.0;
}

double ToNormalized(const CControllerLink& link, ParamID id, double value) {
    IEditController* controller = GetController(link);
    return controller ? LimitNormalized(controller->plainParamToNormalized(id, value)) : 0.0;
}

/// The plug-in's own scale.
class CVST3PositionMapper : public DataModel::Objects::IParamPositionMapper {
public:
    CVST3PositionMapper(const CControllerLink& controller, ParamID id) : m_controller(controller), m_id(id) {}

    double ValueToPosition(double value) const override { return ToNormalized(m_controller, m_id, value); }
    double PositionToValue(double position) const override { return ToPlain(m_controller, m_id, position); }
    IParamPositionMapper* Clone() const override { return new CVST3PositionMapper(*this); }

private:
    CControllerLink m_controller;
    ParamID m_id;
};

class CParamTexts : public DataModel::Objects::IParamValueToText {
public:
    CParamTexts(const CControllerLink& controller, ParamID id, int valueType)
        : m_controller(controller), m_id(id), m_valueType(valueType) {}

    void ValueToText(double value, char*& text) const override {
        IEditController* controller = GetController(m_controller);
        Vst::String128 shown{};
        if (controller && controller->getParamStringByValue(m_id, ToNormalized(m_controller, m_id, value), shown) == kResultOk)
            text = ToUTF8(shown).Duplicate();
        else
            DataModel::Objects::ValueToText(value, text, m_valueType);
    }
    bool TextToValue(const char* text, double& value) const override {
        IEditController* controller = GetController(m_controller);
        Vst::String128 typed{};
        double normalized = 0.0;
        if (!controller || !text)
            return false;
        ToUTF16(text, typed);
        if (controller->getParamValueByString(m_id, typed, normalized) != kResultOk)
            return false;
        value = ToPlain(m_controller, m_id, normalized);
        return true;
    }
    IParamValueToText* Clone() const override { return new CParamTexts(*this); }

private:
    CControllerLink m_controller;
    ParamID m_id;
    int m_valueType;
};

}

void SValueSlot::Write(IEditController& controller, double normalized) {
    const double before = controller.getParamNormalized(id);
    Send(normalized);
    controller.setParamNormalized(id, normalized);
    outdated = controller.getParamNormalized(id) == before ? before : -1.0;
}

double SValueSlot::Read(IEditController& controller) const {
    const double shown = LimitNormalized(controller.getParamNormalized(id));
    return state != EState::Delivered && shown == outdated ? value.load() : shown;
}

void CVST3HostParamAdapter::Bind(const CControllerLink& controller, const Vst::ParameterInfo& info, SValueSlot& slot) {
    using namespace DataModel::Objects;
    m_controller = controller;
    m_id = info.id;
    m_slot = &slot;
    const int valueType = info.stepCount == 1 ? kTwoState : info.stepCount > 1 ? kInteger : kReal;
    const Core::CCharString title = ToUTF8(info.title), units = ToUTF8(info.units);
    GetWritableInfo() = CParamInfo(valueType, ToPlain(controller, m_id, 0.0), ToPlain(controller, m_id, 1.0),
                                   ToPlain(controller, m_id, info.defaultNormalizedValue), title.GetString(), units.GetString(),
                                   title.GetString(), new CParamTexts(controller, m_id, valueType),
                                   new CVST3PositionMapper(controller, m_id));
}

double CVST3HostParamAdapter::GetValue() const {
    IEditController* controller = GetController(m_controller);
    return controller && m_slot ? ToPlain(m_controller, m_id, m_slot->Read(*controller)) : 0.0;
}

IEditController* CVST3HostParamAdapter::GetControllerForWrite() const {
    return m_slot && !(m_slot->flags & Vst::ParameterInfo::kIsReadOnly) ? GetController(m_controller) : nullptr;
}

void CVST3HostParamAdapter::Store(IEditController& controller, double normalized) {
    ++m_notifications;
    m_slot->Write(controller, normalized);
    --m_notifications;
}

void CVST3HostParamAdapter::SetValue(double value) {
    IEditController* controller = GetControllerForWrite();
    if (!controller || !std::isfinite(value))
        return;
    const double normalized = ToNormalized(m_controller, m_id, value);
    if (normalized == m_slot->Read(*controller))
        return;
    Store(*controller, normalized);
    OnPluginChange();
}

void CVST3HostParamAdapter::SetSilently(double value) {
    if (IEditController* controller = GetControllerForWrite())
        Store(*controller, ToNormalized(m_controller, m_id, value));
}

void CVST3HostParamAdapter::OnPluginChange() {
    if (++m_notifications == 1)
        NotifyValueChanged();
    --m_notifications;
}

CVST3HostParamsAdapter::CVST3HostParamsAdapter(const CControllerLink& link) : m_controller(link) {
    IEditController* controller = GetController(link);
    if (!controller)
        return;
    const int count = std::clamp(controller->getParameterCount(), 0, kMaxParams);
    m_slots = std::vector<SValueSlot>(count);
    std::vector<Vst::ParameterInfo> infos(count);
    int shown = 0;
    for (int i = 0; i < count; ++i) {
        Vst::ParameterInfo& info = infos[i];
        if (controller->getParameterInfo(i, info) != kResultOk)
            continue;
        m_slots[i].id = info.id;
        m_slots[i].flags = info.flags;
        m_indices[info.id] = i;
        if (info.flags & Vst::ParameterInfo::kIsBypass && m_bypassIndex < 0)
            m_bypassIndex = i;
        if (!(info.flags & Vst::ParameterInfo::kCanAutomate))
            continue;
        m_automatable[info.id] = i;
        shown = i + 1;
    }
    SetSize(shown);
    // One that couldn't be described only keeps its place.
    for (int i = 0; i < shown; ++i)
        if (FindValue(m_slots[i].id) == i)
            GetItem(i).Bind(link, infos[i], m_slots[i]);
    TakeControllerValues();
}

void CVST3HostParamsAdapter::TakeControllerValues() {
    for (const auto& [id, index] : m_indices) {
        m_slots[index].state = SValueSlot::EState::Delivered;
        m_slots[index].value = m_slots[index].Read(**m_controller);
    }
}

void CVST3HostParamsAdapter::SendControllerValues() {
    IEditController* controller = GetController(m_controller);
    if (!controller)
        return;
    for (SValueSlot& slot : m_slots) {
        // A program would take back what was edited since.
        if (slot.flags & (Vst::ParameterInfo::kIsReadOnly | Vst::ParameterInfo::kIsProgramChange))
            continue;
        if (const double value = slot.Read(*controller); value != slot.value)
            slot.Send(value);
    }
}

int CVST3HostParamsAdapter::FindValue(ParamID id) const {
    const auto found = m_indices.find(id);
    return found == m_indices.end() ? -1 : found->second;
}

CVST3HostParamAdapter* CVST3HostParamsAdapter::FindParam(ParamID id) {
    const auto found = m_automatable.find(id);
    return found == m_automatable.end() ? nullptr : &GetItem(found->second);
}

CVST3HostParamAdapter* CVST3ComponentHandler::FindParam(ParamID id) const {
    CVST3HostParamsAdapter* params = m_params;
    return params ? params->FindParam(id) : nullptr;
}

tresult CVST3ComponentHandler::beginEdit(ParamID id) {
    if (CVST3HostParamAdapter* param = FindParam(id))
        param->BeginEdit();
    return kResultOk;
}

tresult CVST3ComponentHandler::endEdit(ParamID id) {
    if (CVST3HostParamAdapter* param = FindParam(id))
        param->EndCapture();
    return kResultOk;
}

tresult CVST3ComponentHandler::restartComponent(std::int32_t flags) {
    CVST3HostParamsAdapter* params = m_params;
    if (params && flags & Vst::kParamValuesChanged)
        params->SendControllerValues();
    return kResultOk;
}

tresult CVST3ComponentHandler::performEdit(ParamID id, double valueNormalized) {
    CVST3HostParamsAdapter* params = m_params;
    const int index = params ? params->FindValue(id) : -1;
    if (index < 0 || !std::isfinite(valueNormalized))
        return kResultOk;
    params->GetSlot(index).Send(LimitNormalized(valueNormalized));
    if (CVST3HostParamAdapter* param = params->FindParam(id)) {
        if (PluginHost::CHostedEditor* editor = m_editor)
            editor->OnValueChange(*param);
        param->OnPluginChange();
    }
    return kResultOk;
}

}
