#include "datamodel/IncrementalHistoryManager.h"

#include "datamodel/IncrementalMemDataObject.h"

namespace Nexel::Serialization {

CIncrementalHistoryManager::CIncrementalHistoryManager(ISerializable* object) : m_object(object) {
    m_attributes.SetAttribute("ApplicativeContext", "Undo");
}

CIncrementalHistoryManager::~CIncrementalHistoryManager() {
    Clear();
}

void CIncrementalHistoryManager::SetRecordedObject(ISerializable* object) {
    Clear();
    m_object = object;
}

bool CIncrementalHistoryManager::CanUndo() const {
    return m_current > 0;
}

bool CIncrementalHistoryManager::CanRedo() const {
    return m_current + 1 < static_cast<int>(m_states.size());
}

void CIncrementalHistoryManager::AddState() {
    if (!m_object || m_maxStates == 0)
        return;
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();

    auto state = std::make_unique<CIncrementalMemDataObject>(m_current < 0 ? nullptr : m_states[m_current].get(), false,
                                                             &m_attributes);
    m_object->Serialize(*state);
    if (state->IsUnchanged())
        return;

    m_states.resize(m_current + 1);
    m_states.push_back(std::move(state));
    ++m_current;
    if (m_maxStates > 0 && m_current >= m_maxStates) {
        m_states[1]->SetPrevious(nullptr);
        m_states.pop_front();
        --m_current;
    }

    m_stateAddedEvent.Notify();
    if (!couldUndo && CanUndo())
        m_canUndoChangeEvent.Notify();
    if (couldRedo)
        m_canRedoChangeEvent.Notify();
}

void CIncrementalHistoryManager::UpdateState() {
    if (!m_object)
        return;
    if (m_current < 0) {
        AddState();
        return;
    }
    CIncrementalMemDataObject& state = *m_states[m_current];
    state.Clear();
    state.ResetUnchanged();
    m_object->Serialize(state);
}

void CIncrementalHistoryManager::Undo() {
    if (!CanUndo() || !m_object)
        return;
    const bool couldRedo = CanRedo();
    m_restoring = true;
    Restore(m_current - 1);
    if (!CanUndo())
        m_canUndoChangeEvent.Notify();
    if (!couldRedo)
        m_canRedoChangeEvent.Notify();
    m_restoring = false;
}

void CIncrementalHistoryManager::Redo() {
    if (!CanRedo() || !m_object)
        return;
    const bool couldUndo = CanUndo();
    m_restoring = true;
    Restore(m_current + 1);
    if (!CanRedo())
        m_canRedoChangeEvent.Notify();
    if (!couldUndo)
        m_canUndoChangeEvent.Notify();
    m_restoring = false;
}

void CIncrementalHistoryManager::Restore(int state) {
    // What has changed since the last step is no step of its own, but belongs to the state that is left. Written as a successor of the
    // entered one, that shares with it whatever is the same now.
    CIncrementalMemDataObject& entered = *m_states[state];
    auto left = std::make_unique<CIncrementalMemDataObject>(&entered, false, &m_attributes);
    m_object->Serialize(*left);

    // A stream of its own: what the object sets off while it reads may update or drop the states.
    CIncrementalMemDataObject stream(&m_attributes);
    if (m_restoreFlattened)
        CIncrementalMemDataObject::BuildDifference(*left, entered, stream);
    else
        stream.ShareValues(entered);

    left->SetPrevious(m_current > 0 ? m_states[m_current - 1].get() : nullptr);
    if (CanRedo())
        m_states[m_current + 1]->SetPrevious(left.get());
    m_states[m_current] = std::move(left);
    m_current = state;
    m_object->DeSerialize(stream);
}

void CIncrementalHistoryManager::Clear() {
    const bool couldRedo = CanRedo();
    const bool couldUndo = CanUndo();
    m_states.clear();
    m_current = -1;
    if (couldRedo)
        m_canRedoChangeEvent.Notify();
    if (couldUndo)
        m_canUndoChangeEvent.Notify();
}

}
