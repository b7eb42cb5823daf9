#include "datamodel/Action.h"

#include <utility>

namespace Nexel::DataModel::Objects {

CActionInfo::CActionInfo(const char* name, const char* comment) : CObjectInfo(name, comment) {}

CActionInfo::~CActionInfo() {
    CActionInfo::StoreGraphic(nullptr, nullptr);
}

const Graphics::I2DGraphics* CActionInfo::GetGraphic() const {
    return m_graphic;
}

void CActionInfo::StoreGraphic(const Graphics::I2DGraphics* graphic, DeleteGraphic deleteGraphic) {
    const Graphics::I2DGraphics* old = std::exchange(m_graphic, graphic);
    const DeleteGraphic deleteOld = std::exchange(m_deleteGraphic, deleteGraphic);
    if (deleteOld && old != graphic)
        deleteOld(old);
}

CAction::CAction(Core::ICommand* command, bool owned) : m_info(nullptr, nullptr), m_command(command, owned) {}

CAction::~CAction() {
    if (!m_run)
        return;
    m_run->actionDeleted = true;
    m_run->replacedCommands.push_back(std::move(m_command));
}

void CAction::SetCommand(Core::ICommand* command, bool owned) {
    if (m_run && command != m_command.GetObject())
        m_run->replacedCommands.push_back(std::move(m_command));
    m_command.Set(command, owned);
}

void CAction::Disconnect() {
    SetCommand(nullptr, false);
}

void CAction::Execute() {
    if (!IsEnabled() || !m_command.GetObject())
        return;

    SRun ownRun;
    const bool outermost = !m_run;
    if (outermost) {
        m_run = &ownRun;
        m_runEvent.Notify();
        if (ownRun.actionDeleted)
            return;
    }

    // A listener may have replaced the command, or removed it.
    const SRun& run = *m_run;
    if (Core::ICommand* command = m_command.GetObject())
        command->Execute();
    if (run.actionDeleted || !outermost)
        return;

    m_run = nullptr;
    m_runEvent.Notify();
}

bool CAction::IsRunning() const {
    return m_run;
}
Core::IEventProvider& CAction::GetRunEvent() const {
    return m_runEvent;
}
const IConstActionInfo& CAction::GetInfo() const {
    return m_info;
}
CActionInfo& CAction::GetWritableInfo() {
    return m_info;
}

}
