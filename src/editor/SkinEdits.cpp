#include "editor/SkinEdits.h"

#include "core/ThreadInvokerSerializer.h"
#include "datamodel/IHistoryManager.h"
#include "editor/SkinState.h"
#include "gui/AskUser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/model/RemovedItems.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

using DataModel::CChangeCause;
using DataModel::ECause;

CSkinEdits::CSkinEdits(CGUISkinData& skin, const CSkinState& state, System::CThreadInvokerSerializer& modelInvoker,
                       System::IThreadInvoker& invoker)
    : m_skin(skin), m_state(state), m_modelInvoker(modelInvoker), m_invoker(invoker) {
    m_skin.GetBeginCaptureEvent().AddListener(m_onBegin);
    m_skin.GetEndCaptureEvent().AddListener(m_onEnd);
}

CSkinEdits::~CSkinEdits() {
    m_skin.GetBeginCaptureEvent().RemoveListener(&m_onBegin);
    m_skin.GetEndCaptureEvent().RemoveListener(&m_onEnd);
    CChangeCause::EndGesture(m_onWrite);
    SetHistoryManager(nullptr);
}

void CSkinEdits::SetHistoryManager(Serialization::IHistoryManager* history) {
    if (m_history)
        m_history->GetStateAddedEvent().RemoveListener(&m_onStep);
    m_history = history;
    if (m_history)
        m_history->GetStateAddedEvent().AddListener(m_onStep);
}

bool CSkinEdits::IsGoingOn() const {
    return m_skin.IsCaptured() && m_hasChanged;
}

void CSkinEdits::OnChange() {
    const ECause cause = CChangeCause::Get();
    if (cause > m_userUpTo || (cause == ECause::Caller && !m_skin.IsCaptured()))
        return;
    m_hasChanged = true;
    if (cause != ECause::Caller)
        m_invoker.InvokeAsync(new Core::TCommand(this, &CSkinEdits::OnLateChange), true);
}

void CSkinEdits::OnLateChange() {
    if (!m_skin.IsCaptured())
        OnEnd();
}

void CSkinEdits::OnBegin() {
    if (CChangeCause::Get() < ECause::Timer) {
        // Where the glides of the last gesture lead belongs to that one.
        EndGlides();
        OnEnd();
        // While another thread restores a state, the history would wait for that. A click alone is not worth it.
        if (m_skin.GetModel().IsEnabled())
            UpdateHistory();
    }
    if (m_skin.IsCaptured())
        CChangeCause::BeginGesture(m_onWrite);
}

void CSkinEdits::BeginAnew() {
    OnStep();
    if (m_skin.IsCaptured())
        CChangeCause::BeginGesture(m_onWrite);
}

void CSkinEdits::OnWrite() {
    // Others may have changed something since the gesture began.
    UpdateHistory();
    m_userUpTo = ECause::Timer;
}

void CSkinEdits::OnEnd() {
    CChangeCause::EndGesture(m_onWrite);
    if (m_userUpTo == ECause::Timer)
        m_userUpTo = ECause::Later;
    if (!m_hasChanged.exchange(false))
        return;
    m_committedEvent.Notify();
    if (m_history && !m_history->IsRestoring())
        m_history->AddState();
}

void CSkinEdits::OnStep() {
    m_hasChanged = false;
    m_userUpTo = ECause::User;
}

void CSkinEdits::UpdateHistory() {
    if (m_history && !m_history->IsRestoring())
        m_history->UpdateState();
}

void CSkinEdits::EndGlides() {
    // They would go on where another thread has just restored something else.
    if (m_state.IsWaiting())
        return;
    // What is posted comes earlier than usual: the click may have come from an item that goes.
    const CRemovedItems::CWait wait;
    const GUI::CAskLater later;
    m_skin.GetModel().GetGlides().End();
    m_modelInvoker.RunPosted();
    OnLateChange();
}

}
