#pragma once

#include "core/CriticalSection.h"
#include "datamodel/IncrementalHistoryManager.h"

namespace Nexel::Audio::Plugin {

/// The undo history of an instance, whose states are whole ones: no other thread loads a preset while one is written or restored.
class CPluginHistory : public Serialization::CIncrementalHistoryManager {
public:
    CPluginHistory(Serialization::ISerializable& instance, Core::ILock& loadLock)
        : CIncrementalHistoryManager(&instance), m_loadLock(loadLock) {}

    void Undo() override {
        const Core::CAutoLock loading(m_loadLock);
        CIncrementalHistoryManager::Undo();
    }
    void Redo() override {
        const Core::CAutoLock loading(m_loadLock);
        CIncrementalHistoryManager::Redo();
    }
    void AddState() override {
        const Core::CAutoLock loading(m_loadLock);
        CIncrementalHistoryManager::AddState();
    }
    void UpdateState() override {
        const Core::CAutoLock loading(m_loadLock);
        CIncrementalHistoryManager::UpdateState();
    }

private:
    Core::ILock& m_loadLock;
};

}
