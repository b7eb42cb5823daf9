#pragma once

#include <string>
#include <vector>

#include "platform/appkit/Control.h"
#include "platform/appkit/Window.h"

namespace AppKit {

/// A message that a person must answer; NSAlert.
///
/// `setMessageText:` (the headline), `setInformativeText:`, `setAlertStyle: int` (0 warning, 1 information, 2 critical),
/// `addButtonWithTitle:`, `window`, and `int runModal`, which answers 1000 for the first button, 1001 for the second and so on;
/// another value when something else has ended it. Without buttons it has one of its own. Return presses the first one, Escape the
/// only one or "Cancel". Where there is no display, its texts go to the standard error output and it ends at once.
class Alert final : public Object {
public:
    static constexpr const char* kClassName = "NSAlert";
    static constexpr int kFirstButton = 1000;

    Alert();
    ~Alert();

    void SetMessage(Object* text);
    void SetInformation(Object* text);
    void SetStyle(int style) { m_style = style; }
    Object* AddButton(Object* title);
    Object* GetWindow() const;
    int RunModal();
    void OnButton(Object* sender);

    /// The one that waits for an answer now, or null.
    static Alert* GetOpen();
    const std::string& GetMessage() const { return m_message; }
    const std::string& GetInformation() const { return m_information; }
    const std::vector<Ref<Button>>& GetButtons() const { return m_buttons; }

private:
    std::string m_message;
    std::string m_information;
    int m_style = 0;
    std::vector<Ref<Button>> m_buttons;
    Ref<Panel> m_panel;
};

}
