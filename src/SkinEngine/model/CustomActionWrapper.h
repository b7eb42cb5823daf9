#pragma once

#include <memory>

#include "core/Command.h"
#include "datamodel/Action.h"
#include "SkinEngine/model/ICustomAction.h"

namespace Nexel::AppEngine {

/// A custom action as an action of the model.
class CCustomActionWrapper : public DataModel::Objects::CAction {
public:
    explicit CCustomActionWrapper(std::unique_ptr<ICustomAction> action);
    ~CCustomActionWrapper() override;

    /// Disconnects the custom action, which can be connected again.
    void Disconnect() override;

    void RunCustomAction();

private:
    std::shared_ptr<ICustomAction> m_action;
    Core::TCommand<CCustomActionWrapper> m_run;
};

}
