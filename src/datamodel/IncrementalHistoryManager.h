#pragma once

#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "core/NamedAttributes.h"
#include "datamodel/IHistoryManager.h"

#include <deque>
#include <memory>

namespace Nexel::Serialization {

class CIncrementalMemDataObject;

/// The undo history of one serializable object. Every state is a whole snapshot, but consecutive ones share what did
/// not change. The object's streams carry the attribute "ApplicativeContext" = "Undo".
/// Belongs to one thread; the events fire there, synchronously.
class CIncrementalHistoryManager : public IHistoryManager {
public:
    /// The object is not owned and may be null.
    explicit CIncrementalHistoryManager(ISerializable* object);
    ~CIncrementalHistoryManager() override;
    CIncrementalHistoryManager(const CIncrementalHistoryManager&) = delete;
    CIncrementalHistoryManager& operator=(const CIncrementalHistoryManager&) = delete;

    /// -1 for no limit, which is the start, 0 to record nothing. A lower limit drops nothing at once.
    void SetMaxStatesCount(int count) { m_maxStates = count; }

    /// When set, undo and redo hand the object an incremental stream of what differs between the two states; otherwise
    /// the whole state.
    void SetRestoreFlattenedStates(bool flattened) { m_restoreFlattened = flattened; }

    /// Forgets all states of the object recorded until now.
    void SetRecordedObject(ISerializable* object);

    bool CanRedo() const override;
    bool CanUndo() const override;
    void Redo() override;
    void Undo() override;
    void AddState() override;
    void UpdateState() override;
    void Clear() override;
    bool IsRestoring() const override { return m_restoring; }
    Core::IEventProvider& GetCanRedoChangeEvent() const override { return m_canRedoChangeEvent; }
    Core::IEventProvider& GetCanUndoChangeEvent() const override { return m_canUndoChangeEvent; }
    Core::IEventProvider& GetStateAddedEvent() const override { return m_stateAddedEvent; }

private:
    void Restore(int state);

    std::deque<std::unique_ptr<CIncrementalMemDataObject>> m_states;
    int m_current = -1;
    ISerializable* m_object;
    mutable Core::CEventProvider m_canUndoChangeEvent;
    mutable Core::CEventProvider m_canRedoChangeEvent;
    mutable Core::CEventProvider m_stateAddedEvent;
    Containers::CNamedAttributes m_attributes;
    int m_maxStates = -1;
    bool m_restoreFlattened = false;
    bool m_restoring = false;
};

}
