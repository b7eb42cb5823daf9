#include "SkinEngine/elements/PopupMenuWidget.h"

#include "gui/AskUser.h"
#include "gui/IWindow.h"
#include "gui/OS.h"
#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::AppEngine {

bool CPopupMenuWidget::Create(GUI::ILightWidget& parent) {
    m_lightWidget = &parent;
    m_widget = nullptr;
    return true;
}

bool CPopupMenuWidget::Create(GUI::IWidget& parent) {
    m_lightWidget = nullptr;
    m_widget = &parent;
    return true;
}

bool CPopupMenuWidget::Create(GUI::IWindow& parent) {
    GUI::IWidget* content = parent.GetContentWidget();
    return content && Create(*content);
}

void CPopupMenuWidget::Popup() {
    GUI::AskUser(m_life, [this] {
        const GUI::IWidget* widget = m_lightWidget ? m_lightWidget->GetHostWidget() : m_widget;
        if (widget)
            m_menu.Show(*widget, GUI::OS::GetCursorPosition());
    });
}

void CPopupMenuWidget::Disconnect() {
    m_menu.DetachItems(true);
    m_widget = nullptr;
    m_lightWidget = nullptr;
}

}
