#pragma once

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::Serialization {

/// Undo and redo. A state is what the object looked like after a change: the first one recorded is the base, and
/// undoing goes back to the state before the current one. What has changed without being recorded goes with the state that is left,
/// and comes back with it. Nothing here does harm when it can't be done.
class IHistoryManager {
public:
    virtual bool CanRedo() const = 0;
    virtual bool CanUndo() const = 0;
    virtual void Redo() = 0;
    virtual void Undo() = 0;

    /// Records the object as it is now and drops what could be redone. Does nothing when nothing changed.
    virtual void AddState() = 0;

    /// Takes the object as it is now for the current state; later states stay.
    virtual void UpdateState() = 0;
    virtual void Clear() = 0;

    /// True while undo or redo changes the object and fires the events here: such changes are not recorded again.
    virtual bool IsRestoring() const = 0;

    virtual Core::IEventProvider& GetCanRedoChangeEvent() const = 0;
    virtual Core::IEventProvider& GetCanUndoChangeEvent() const = 0;
    virtual ~IHistoryManager() = default;
    virtual Core::IEventProvider& GetStateAddedEvent() const = 0;
};

}
