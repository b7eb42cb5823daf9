#include "gui/DefaultButtonManager.h"

#include <algorithm>

namespace Nexel::GUI {

CDefaultButtonManager::CButtonFocusCommand::CButtonFocusCommand(CDefaultButtonManager& manager, IButton& button)
    : m_manager(manager), m_button(button) {
    m_button.GetFocusEventProvider().AddListener(this);
}

CDefaultButtonManager::CButtonFocusCommand::~CButtonFocusCommand() {
    m_button.GetFocusEventProvider().RemoveListener(static_cast<const Core::ICommand*>(this));
}

void CDefaultButtonManager::AddButton(IButton* button) {
    m_buttons.emplace_back(*this, *button);
}

bool CDefaultButtonManager::Knows(const IButton* button) const {
    return std::any_of(m_buttons.begin(), m_buttons.end(), [button](const auto& entry) { return entry.GetButton() == button; });
}

void CDefaultButtonManager::RemoveButton(IButton* button) {
    const auto found = std::find_if(m_buttons.begin(), m_buttons.end(),
                                    [button](const auto& entry) { return entry.GetButton() == button; });
    if (found != m_buttons.end())
        m_buttons.erase(found);
    if (!Knows(m_defaultButton))
        m_defaultButton = nullptr;
}

void CDefaultButtonManager::Clear() {
    m_buttons.clear();
    m_defaultButton = nullptr;
}

void CDefaultButtonManager::SetDefaultButton(IButton* button) {
    if (button) {
        if (!Knows(button))
            AddButton(button);
        if (m_defaultButton)
            m_defaultButton->SetDefault(false);
        button->SetDefault(true);
    }
    m_defaultButton = button;
}

}
