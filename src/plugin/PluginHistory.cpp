#include "plugin/PluginHistory.h"

#include "plugin/AudioPluginInternalsBase.h"

namespace Nexel::Audio::Plugin {

CPluginHistory::CPluginHistory(CAudioPluginInternalsBase& instance, Core::ILock& loadLock)
    : CIncrementalHistoryManager(&instance), m_instance(instance), m_loadLock(loadLock) {}

void CPluginHistory::Undo() {
    m_instance.EndGlides();
    const Core::CAutoLock loading(m_loadLock);
    CIncrementalHistoryManager::Undo();
}

void CPluginHistory::Redo() {
    m_instance.EndGlides();
    const Core::CAutoLock loading(m_loadLock);
    CIncrementalHistoryManager::Redo();
}

void CPluginHistory::UpdateState() {
    m_instance.EndGlides();
    const Core::CAutoLock loading(m_loadLock);
    CIncrementalHistoryManager::UpdateState();
}

void CPluginHistory::AddState() {
    const Core::CAutoLock loading(m_loadLock);
    CIncrementalHistoryManager::AddState();
}

}
