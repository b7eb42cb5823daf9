#include "editor/SkinEdits.h"

#include <algorithm>

#include "core/ThreadInvokerSerializer.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/IHistoryManager.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

using DataModel::CChangeCause;
using DataModel::ECause;

CSkinEdits::CSkinEdits(CGUISkinData& skin, System::CThreadInvokerSerializer& modelInvoker, System::IThreadInvoker& invoker)
    : m_skin(skin), m_modelInvoker(modelInvoker), m_invoker(invoker) {
    m_skin.GetBeginCaptureEvent().AddListener(m_onBegin);
    m_skin.GetEndCaptureEvent().AddListener(m_onEnd);
}

CSkinEdits::~CSkinEdits() {
    m_skin.GetBeginCaptureEvent().RemoveListener(&m_onBegin);
    m_skin.GetEndCaptureEvent().RemoveListener(&m_onEnd);
    CChangeCause::SetBeforeEdit(nullptr);
}

bool CSkinEdits::IsGoingOn() const {
    return m_skin.IsCaptured() && m_change == EChange::Users;
}

void CSkinEdits::OnChange() {
    const ECause cause = CChangeCause::Get();
    if (cause >= ECause::Foreign) {
        EChange none = EChange::None;
        m_change.compare_exchange_strong(none, EChange::Others);
        return;
    }
    m_change = EChange::Users;
    if (cause == ECause::Later && m_changesLater)
        m_invoker.InvokeAsync(new Core::TCommand(this, &CSkinEdits::OnLateChange), true);
}

void CSkinEdits::OnLateChange() {
    if (m_changesLater && !m_skin.IsCaptured())
        OnEnd();
}

void CSkinEdits::OnBegin() {
    if (CChangeCause::Get() < ECause::Foreign)
        UpdateHistory();
    m_change = EChange::None;
    m_changesLater = false;
    CChangeCause::SetBeforeEdit(&m_beforeEdit);
}

void CSkinEdits::OnEnd() {
    CChangeCause::SetBeforeEdit(nullptr);
    m_changesLater = m_change.exchange(EChange::None) != EChange::Users;
    if (m_changesLater)
        return;
    m_committedEvent.Notify();
    if (m_history && !m_history->IsRestoring())
        m_history->AddState();
}

void CSkinEdits::UpdateHistory() {
    // While another thread restores a state, the history would wait for that.
    if (m_history && !m_history->IsRestoring() && m_skin.GetModel().IsEnabled())
        m_history->UpdateState();
}

void CSkinEdits::EndGlides() {
    EChange change = m_change;
    m_skin.GetModel().GetGlides().End([&](const std::function<void()>& move) {
        m_change = EChange::None;
        move();
        m_modelInvoker.RunPosted();
        change = std::max<EChange>(change, m_change);
        return m_change != EChange::None;
    });
    m_change = change;
    // It belongs to the gesture that has started the glide.
    if (m_changesLater && m_change == EChange::Users)
        OnEnd();
}

}
