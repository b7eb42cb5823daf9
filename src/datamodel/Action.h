#pragma once

#include <vector>

#include "core/Enable.h"
#include "core/EventProvider.h"
#include "core/Ownership.h"
#include "datamodel/IAction.h"
#include "datamodel/ObjectInfo.h"

namespace Nexel::DataModel::Objects {

class CActionInfo : public CObjectInfo, public virtual IActionInfo {
public:
    CActionInfo(const char* name, const char* comment);
    ~CActionInfo() override;
    CActionInfo(const CActionInfo&) = delete;
    CActionInfo& operator=(const CActionInfo&) = delete;

    const Graphics::I2DGraphics* GetGraphic() const override;
    void StoreGraphic(const Graphics::I2DGraphics* graphic, DeleteGraphic deleteGraphic) override;

private:
    const Graphics::I2DGraphics* m_graphic = nullptr;
    DeleteGraphic m_deleteGraphic = nullptr;
};

/// The action over a command. Its command may replace or remove itself, and delete the action, while it runs: an owned
/// command lives until the outermost run is over.
class CAction : public Core::CEnable, public virtual IConstActionWrapper {
public:
    /// Without a command the action does nothing.
    explicit CAction(Core::ICommand* command = nullptr, bool owned = false);
    ~CAction() override;
    CAction(const CAction&) = delete;
    CAction& operator=(const CAction&) = delete;

    void SetCommand(Core::ICommand* command, bool owned);

    /// Forgets the command. Another one may follow.
    void Disconnect() override;

    void Execute() override;
    bool IsRunning() const override;
    Core::IEventProvider& GetRunEvent() const override;
    const IConstActionInfo& GetInfo() const override;
    CActionInfo& GetWritableInfo();

private:
    /// Lives on the stack of the outermost Execute.
    struct SRun {
        std::vector<Core::TOwnership<Core::ICommand>> replacedCommands;
        bool actionDeleted = false;
    };

    CActionInfo m_info;
    Core::TOwnership<Core::ICommand> m_command;
    mutable Core::CEventProvider m_runEvent;
    SRun* m_run = nullptr;
};

}
