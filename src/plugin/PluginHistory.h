#pragma once

#include "core/CriticalSection.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// The undo history of an instance, whose states are whole ones: no other thread loads a preset while one is written or restored, and
/// what glides is where that leads.
class CPluginHistory : public Serialization::CIncrementalHistoryManager {
public:
    CPluginHistory(CAudioPluginInternalsBase& instance, Core::ILock& loadLock);

    void Undo() override;
    void Redo() override;
    void UpdateState() override;
    /// Glides may still be on their way: the next `UpdateState`, `Undo` or `Redo` records where they lead.
    void AddState() override;

private:
    CAudioPluginInternalsBase& m_instance;
    Core::ILock& m_loadLock;
};

}
