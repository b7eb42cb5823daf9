#pragma once

#include "core/CriticalSection.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// The undo history of an instance, whose states are whole ones: no other thread loads a preset while one is written or restored, and
/// nothing is on its way to another value.
class CPluginHistory : public Serialization::CIncrementalHistoryManager {
public:
    CPluginHistory(CAudioPluginInternalsBase& instance, Core::ILock& loadLock);

    void Undo() override;
    void Redo() override;
    void UpdateState() override;
    /// What a gesture has set may only begin to glide now. Whoever leaves this state brings it up to date.
    void AddState() override;

private:
    CAudioPluginInternalsBase& m_instance;
    Core::ILock& m_loadLock;
};

}
