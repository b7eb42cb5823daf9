#pragma once

#include <list>

#include "core/ICommand.h"
#include "gui/IButton.h"

namespace Nexel::GUI {

/// Knows which of a window's buttons Return presses: the one it was told, then the one whose keyboard focus has changed last.
/// Remove buttons before they are gone.
class CDefaultButtonManager {
public:
    CDefaultButtonManager() = default;
    virtual ~CDefaultButtonManager() { Clear(); }
    CDefaultButtonManager(const CDefaultButtonManager&) = delete;
    CDefaultButtonManager& operator=(const CDefaultButtonManager&) = delete;

    void AddButton(IButton* button);
    void RemoveButton(IButton* button);
    void Clear();

    /// Adds the button if it isn't known. With none, the button that was the default one keeps its look.
    void SetDefaultButton(IButton* button);
    IButton* GetDefaultButton() const { return m_defaultButton; }

private:
    class CButtonFocusCommand : public Core::ICommand {
    public:
        CButtonFocusCommand(CDefaultButtonManager& manager, IButton& button);
        ~CButtonFocusCommand() override;

        void Execute() override { m_manager.SetDefaultButton(&m_button); }
        const IButton* GetButton() const { return &m_button; }

    private:
        CDefaultButtonManager& m_manager;
        IButton& m_button;
    };

    bool Knows(const IButton* button) const;

    std::list<CButtonFocusCommand> m_buttons;
    IButton* m_defaultButton = nullptr;
};

}
