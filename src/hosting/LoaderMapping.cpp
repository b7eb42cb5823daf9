// The loader's connections: which of our controls a parameter of the hosted plug-in has, and where its MIDI goes.

#include <algorithm>
#include <numeric>

#include "datamodel/IParamInfo.h"
#include "datamodel/IStringInfo.h"
#include "gui/IWidget.h"
#include "gui/osx/MessageBox.h"
#include "hosting/LoaderLearning.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "hosting/WriteWithGesture.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"

namespace Nexel::Audio::PluginHost {

using Core::CCharString;
using DataModel::ICaptureParam;
using PluginParamIndex = CParamsMappingTable::PluginParamIndex;

Containers::IVector<ICaptureParam>& CLoadAudioPluginAction::GetPluginParams() const {
    return GetPlugin()->GetAudioProcessor().GetParameters();
}

CParamsMappingTable CLoadAudioPluginAction::GetMappingTable() const {
    const auto* table = m_mapping ? Runtime::QueryObject<CParamsMappingTable>(m_mapping->GetValue()) : nullptr;
    return table ? *table : CParamsMappingTable();
}

bool CLoadAudioPluginAction::AssignParameterInTable(CParamsMappingTable& table, int parameter) {
    auto& entries = table.GetEntries();
    // A skin with more controls may have left a longer table.
    const int controls = static_cast<int>(m_controls.size());
    int free = -1;
    bool removed = false;
    for (int i = 0; i < entries.GetCount(); ++i) {
        PluginParamIndex& entry = entries[i];
        if (entry.pluginPropIndex == m_pluginIndex && (parameter == -1 || entry.paramIndex == parameter)) {
            entry.Reset();
            removed = true;
        } else if (free < 0 && i < controls && entry.IsUnassigned()) {
            free = i;
        }
    }
    if (removed || parameter == -1)
        return true;
    if (free < 0) {
        if (entries.GetCount() >= controls)
            return false;
        free = entries.GetCount();
        entries.Resize(free + 1);
    }
    entries[free] = {m_pluginIndex, parameter};
    MoveControlTo(free, parameter);
    return true;
}

void CLoadAudioPluginAction::MoveControlTo(int control, int parameter) {
    if (!m_controls[control] || !IsPluginLoaded() || parameter >= GetPluginParams().GetCount())
        return;
    ICaptureParam& param = GetPluginParams().Get(parameter);
    ICaptureParam& target = *m_controls[control].object;
    target.BeginCapture();
    CopyPosition(param, target);
    target.EndCapture();

    CCharString message(param.GetInfo().GetName());
    message.Append(" mapped to ");
    message.Append(target.GetInfo().GetName());
    ShowMessage(message.GetString());
}

void CLoadAudioPluginAction::ShowMessage(const char* text) {
    if (m_message)
        WriteWithGesture(*m_message.object, text);
}

bool CLoadAudioPluginAction::EditMapping(const std::function<bool(CParamsMappingTable&)>& edit) {
    if (!m_mapping)
        return false;
    const CUndoStep step(m_environment.changeBracket);
    m_mapping->BeginCapture();
    const CParamsMappingTable before = GetMappingTable();
    CParamsMappingTable table = before;
    const bool complete = edit(table);
    if (!table.IsEqual(before))
        m_mapping->SetValue(table);
    m_mapping->EndCapture();
    return complete;
}

bool CLoadAudioPluginAction::AssignParameter(int parameter) {
    return EditMapping([&](CParamsMappingTable& table) { return AssignParameterInTable(table, parameter); });
}

bool CLoadAudioPluginAction::AssignOnly(const std::vector<int>& parameters) {
    return EditMapping([&](CParamsMappingTable& table) {
        AssignParameterInTable(table, -1);
        return std::all_of(parameters.begin(), parameters.end(),
                           [&](int each) { return each < 0 || AssignParameterInTable(table, each); });
    });
}

void CLoadAudioPluginAction::ToggleParamAssignment(int parameter) {
    if (m_mapping && !AssignParameter(parameter) && m_widget)
        GUI::OSX::ShowErrorMessage(m_widget->GetNativeHandle(), "Could not map parameter: all controls are already assigned.",
                                   "Parameter Mapping Failed");
}

void CLoadAudioPluginAction::MapAllParams() {
    std::vector<int> all(GetPluginParams().GetCount());
    std::iota(all.begin(), all.end(), 0);
    if (AssignOnly(all))
        return;
    if (m_message)
        ShowMessage("Not enough controls for all parameters.");
    else if (m_widget)
        GUI::OSX::ShowWarningMessage(m_widget->GetNativeHandle(), "All parameters could not be mapped: not enough controls available.",
                                     "Not Enough Controls for All Parameters");
}

void CLoadAudioPluginAction::ToggleLearnMode() {
    m_learnMode = !m_learnMode;
    if (m_learnMode)
        StartLearning();
    else
        StopLearning();
}

void CLoadAudioPluginAction::StartLearning() {
    if (!m_learners.empty() || !IsPluginLoaded() || !m_mapping || m_pluginIndex < 0)
        return;
    Containers::IVector<ICaptureParam>& params = GetPluginParams();
    for (int i = 0; i < params.GetCount(); ++i)
        m_learners.push_back(std::make_unique<CParamLearner>(*this, i, params.Get(i), m_invoker));
    const CParamsMappingTable table = GetMappingTable();
    for (const PluginParamIndex& entry : table.GetEntries())
        if (entry.pluginPropIndex == m_pluginIndex && entry.paramIndex >= 0 && entry.paramIndex < params.GetCount())
            m_learners[entry.paramIndex]->SetLearning(false);
}

void CLoadAudioPluginAction::StopLearning() {
    DeleteLater(m_invoker, m_learners);
}

void CLoadAudioPluginAction::CParamLearner::Learn() {
    if (!m_learning)
        return;
    const CUndoStep step(m_loader.m_environment.changeBracket);
    // That reaches this learner, too: see RefreshMappedParameters.
    m_learning = !m_loader.AssignParameter(m_index);
    if (m_learning)
        m_loader.ShowMessage("Mapping failed: no control available.");
}

void CLoadAudioPluginAction::RemoveMappedParameters() {
    for (const auto& learner : m_learners)
        learner->SetLearning(true);
    DeleteLater(m_invoker, m_mappedParameters);
    if (!m_mapping)
        return;
    const CParamsMappingTable table = GetMappingTable();
    for (int i = 0; i < static_cast<int>(m_controls.size()); ++i) {
        if (i < table.GetEntries().GetCount() && !table.GetEntries()[i].IsUnassigned())
            continue;
        if (i < static_cast<int>(m_controlNames.size()) && m_controlNames[i])
            WriteWithGesture(*m_controlNames[i].object, m_controlNames[i]->GetInfo().GetDefaultValue());
        if (i < static_cast<int>(m_controlsEnabled.size()) && m_controlsEnabled[i])
            WriteWithGesture(*m_controlsEnabled[i].object, 0.0);
    }
}

void CLoadAudioPluginAction::RefreshMappedParameters() {
    RemoveMappedParameters();
    if (!IsPluginLoaded() || !m_mapping)
        return;
    Containers::IVector<ICaptureParam>& params = GetPluginParams();
    const CParamsMappingTable table = GetMappingTable();
    const int count = std::min(table.GetEntries().GetCount(), static_cast<int>(m_controls.size()));
    for (int i = 0; i < count; ++i) {
        const PluginParamIndex& entry = table.GetEntries()[i];
        if (entry.IsUnassigned() || entry.pluginPropIndex != m_pluginIndex || entry.paramIndex >= params.GetCount() || !m_controls[i])
            continue;
        ICaptureParam& param = params.Get(entry.paramIndex);
        m_mappedParameters.push_back(std::make_unique<CMappedParameter>(param, *m_controls[i].object, m_invoker));
        if (param.IsCaptured())
            m_mappedParameters.back()->OnBeginCapture();
        if (!m_learners.empty())
            m_learners[entry.paramIndex]->SetLearning(false);
        if (i < static_cast<int>(m_controlNames.size()) && m_controlNames[i])
            WriteWithGesture(*m_controlNames[i].object, param.GetInfo().GetName());
        if (i < static_cast<int>(m_controlsEnabled.size()) && m_controlsEnabled[i])
            WriteWithGesture(*m_controlsEnabled[i].object, 1.0);
    }
}

void CLoadAudioPluginAction::ConnectMIDI(bool input, int port, int channel, bool connect) {
    const auto* present = m_routing ? Runtime::QueryObject<CMIDIRoutingTable>(m_routing->GetValue()) : nullptr;
    CMIDIRoutingTable table = present ? *present : CMIDIRoutingTable();
    const auto make = [&](int number) {
        return input ? CMIDIRoutingTable::MIDIConnection(CMIDIRoutingTable::Port, number, CMIDIRoutingTable::Plugin, m_pluginIndex,
                                                         channel)
                     : CMIDIRoutingTable::MIDIConnection(CMIDIRoutingTable::Plugin, m_pluginIndex, CMIDIRoutingTable::Port, number, 0);
    };
    bool changed = false;
    if (!connect) {
        changed = table.Disconnect(make(port));
    } else if (port >= 0) {
        changed = table.Connect(make(port));
    } else {
        const int ports = static_cast<int>((input ? m_inputPorts : m_outputPorts).size());
        for (int i = 0; i < ports; ++i)
            changed = table.Connect(make(i)) || changed;
    }
    const CUndoStep step(m_environment.changeBracket);
    if (changed && m_routing)
        WriteWithGesture(*m_routing.object, table);
}

}
