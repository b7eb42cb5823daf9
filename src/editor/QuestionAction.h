#pragma once

#include "gui/AskUser.h"
#include "SkinEngine/model/BaseCustomAction.h"

namespace Nexel::AppEngine {

/// An action that waits for the user.
class CQuestionAction : public CBaseCustomAction {
public:
    void Execute() final {
        GUI::AskUser(m_life, [this] { Ask(); });
    }

private:
    virtual void Ask() = 0;

    Core::CLife m_life;
};

}
