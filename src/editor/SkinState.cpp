#include "editor/SkinState.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/IDataStream.h"
#include "datamodel/ChangeCause.h"
#include "gui/AskUser.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

using DataModel::CChangeCause;
using DataModel::ECause;

namespace {

constexpr int kVersion = 2;

}

void CSkinState::StandInFor(const Core::CCharString& missing) {
    Core::CAutoLock hold(m_lock);
    m_isStandIn = !missing.IsEmpty();
    if (m_isStandIn)
        m_path = missing;
}

void CSkinState::Start(const Core::CCharString& path) {
    const bool isSame = m_isStandIn || std::exchange(m_path, path) == path;
    if (IsUpdating())
        return;
    const SSaved saved = Take();
    {
        const GUI::CAskLater later;
        m_model.LoadState(saved.values, false);
    }
    if (saved.isWaiting ? saved.isOfSkin : isSame)
        return Wake();
    const unsigned writes = CChangeCause::GetSavedWrites();
    std::vector<double> inputs = GetInputs();
    m_model.SetEnabled(true);
    // The host may change them at the same time.
    const bool hasSetUp = CChangeCause::GetSavedWrites() != writes && GetInputs() != inputs;
    Core::CAutoLock hold(m_lock);
    if (hasSetUp)
        m_untouched.clear();
    else
        m_untouched.insert(std::move(inputs));
}

void CSkinState::Stop() {
    // The inputs already belong to a state that only the next skin gets.
    if (IsWaiting())
        return;
    const GUI::CAskLater later;
    std::vector<double> inputs = GetInputs();
    for (std::size_t i = 0; i < inputs.size(); ++i)
        if (auto* input = FindInput(i))
            input->UpdateFromSource();
    m_invoker.RunPosted();
    Capture();
    Core::CAutoLock hold(m_lock);
    if (!m_saved.isWaiting && !m_isStandIn)
        m_saved.inputs.swap(inputs);
}

void CSkinState::Capture() const {
    if (!m_invoker.IsInvokerThread() || !m_window.IsLoaded())
        return;
    CModelState values;
    m_model.SaveState(values);
    Core::CAutoLock hold(m_lock);
    if (!m_saved.isWaiting && !m_isStandIn) {
        m_saved.values = std::move(values);
        m_saved.isOfSkin = true;
    }
}

CSkinState::SSaved CSkinState::GetSaved() const {
    Core::CAutoLock hold(m_lock);
    return m_saved;
}

bool CSkinState::IsWaiting() const {
    Core::CAutoLock hold(m_lock);
    return m_saved.isWaiting;
}

CSkinState::SSaved CSkinState::Take() {
    std::vector<double> inputs = GetInputs();
    Core::CAutoLock hold(m_lock);
    // A skin that has never started may still set the plug-in up later, as long as nobody has changed that.
    if (m_isStandIn && !std::exchange(m_saved.isOfSkin, true))
        m_untouched = {std::move(inputs)};
    SSaved saved = m_saved;
    m_saved.isWaiting = false;
    if (m_isStandIn) {
        saved.values.Clear();
        saved.isIncremental = true;
    }
    return saved;
}

DataModel::Objects::CConstCaptureParamTimerProxy* CSkinState::FindInput(std::size_t index) const {
    const std::string name = "dsp.input" + std::to_string(index);
    return dynamic_cast<DataModel::Objects::CConstCaptureParamTimerProxy*>(
        GetDynamicObject<DataModel::IConstCaptureParam>(m_model.GetObjects(), name.c_str(), false));
}

std::vector<double> CSkinState::GetInputs() const {
    std::vector<double> values;
    for (int i = 0; m_inputs && i < m_inputs->GetCount(); ++i)
        values.push_back(m_inputs->Get(i).GetValue());
    return values;
}

bool CSkinState::IsSetUp() const {
    const std::vector<double> inputs = GetInputs();
    Core::CAutoLock hold(m_lock);
    if (!m_saved.isOfSkin)
        m_untouched = {inputs};
    return !m_untouched.contains(inputs);
}

bool CSkinState::Serialize(Serialization::IWriteDataStream& stream) const {
    Capture();
    const SSaved saved = GetSaved();
    const bool ok = stream.WriteInt("version", kVersion);
    // An empty state is that of a plug-in that has at most been looked at: the first skin may set it up.
    const bool hasNothing = saved.values.IsEmpty() && IsSetUp();
    return (hasNothing || stream.WriteObject("state", saved.values)) && ok;
}

bool CSkinState::DeSerialize(Serialization::IReadDataStream& stream) {
    ReadState(stream);
    ApplyState();
    return true;
}

void CSkinState::BeginUpdate() {
    Capture();
    Core::CAutoLock hold(m_lock);
    ++m_updates;
    if (!std::exchange(m_saved.isWaiting, true))
        m_saved.isIncremental = true;
}

void CSkinState::EndUpdate() {
    std::vector<double> inputs = GetInputs();
    Core::CAutoLock hold(m_lock);
    m_saved.inputs.swap(inputs);
    --m_updates;
}

bool CSkinState::IsUpdating() const {
    Core::CAutoLock hold(m_lock);
    return m_updates > 0;
}

void CSkinState::ReadState(const Serialization::IReadDataStream& stream) {
    const bool isIncremental = stream.IsIncremental();
    // Presets leave it as it is whether a skin has been there.
    const bool tellsOfSkin = !isIncremental && stream.HasValue("version");
    SSaved saved;
    if (isIncremental) {
        Capture();
        saved = GetSaved();
    } else {
        saved.isOfSkin = tellsOfSkin ? !stream.HasValue("state") : GetSaved().isOfSkin;
    }
    if (!stream.ReadObject("state", saved.values) && !isIncremental)
        saved.values.Clear();
    saved.isOfSkin = saved.isOfSkin || !saved.values.IsEmpty();
    // A whole state that the skin has not seen yet remains a whole one.
    saved.isIncremental = isIncremental && (!saved.isWaiting || saved.isIncremental);
    saved.isWaiting = true;
    std::vector<double> inputs = GetInputs();
    Core::CAutoLock hold(m_lock);
    if (tellsOfSkin && saved.isOfSkin)
        m_untouched.erase(inputs);
    else if (tellsOfSkin)
        m_untouched.insert(std::move(inputs));
    m_saved = std::move(saved);
}

void CSkinState::ApplyState() {
    if (!m_window.IsLoaded())
        return;
    const SSaved saved = Take();
    if (!saved.isWaiting)
        return;
    const GUI::CAskLater later;
    const bool wasEnabled = m_model.IsEnabled();
    m_model.SetEnabled(false);
    m_model.LoadState(saved.values, saved.isIncremental);
    if (wasEnabled)
        Wake();
}

void CSkinState::Wake() {
    const GUI::CAskLater later;
    // The inputs that the host has changed since then are shown afterwards.
    const std::vector<double> before = GetSaved().inputs, inputs = GetInputs();
    std::vector<DataModel::Objects::CConstCaptureParamTimerProxy*> changed;
    for (std::size_t i = 0; i < std::min(before.size(), inputs.size()); ++i)
        if (auto* input = inputs[i] != before[i] ? FindInput(i) : nullptr) {
            input->ShowEarlierValue(before[i]);
            input->EnableUpdates(false);
            changed.push_back(input);
        }
    {
        const CChangeCause restored(ECause::State);
        m_model.SetEnabled(true);
        m_invoker.RunPosted();
    }
    const CChangeCause missed(ECause::Missed);
    for (auto* input : changed) {
        input->EnableUpdates(true);
        input->UpdateFromSource();
    }
    m_invoker.RunPosted();
}

}
