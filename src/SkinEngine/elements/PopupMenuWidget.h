#pragma once

#include "core/IDisconnect.h"
#include "core/Life.h"
#include "gui/IWidget.h"
#include "gui/osx/Menu.h"

namespace Nexel::AppEngine {

/// A menu of a skin. `Create` only says over which widget it will open.
class CPopupMenuWidget : public virtual GUI::IChildCreate, public virtual Core::IDisconnect {
public:
    GUI::CPopupMenu& GetMenu() { return m_menu; }

    bool Create(GUI::ILightWidget& parent) override;
    bool Create(GUI::IWidget& parent) override;
    bool Create(GUI::IWindow& parent) override;

    /// Opens it at the mouse and returns when it is closed (but see GUI::AskUser).
    void Popup();

    /// The menu stays as it is, but no longer touches what its items stand for.
    void Disconnect() override;

private:
    GUI::CPopupMenu m_menu;
    GUI::IWidget* m_widget = nullptr;
    GUI::ILightWidget* m_lightWidget = nullptr;
    Core::CLife m_life;
};

}
