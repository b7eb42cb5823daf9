#pragma once

#include <string>
#include <vector>

#include "gui/DropDownList.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/lightwidgets/TextLightWidget.h"
#include "gui/osx/Button.h"
#include "gui/osx/Window.h"

namespace Nexel::GUI::Dialogs {

/// Asks the user to choose one of several texts. Say what it shows, then create it, then `DoModal`.
class CDropDownDialog : public CWindow, public CWidgetEventsTarget {
public:
    CDropDownDialog();
    ~CDropDownDialog() override;

    void SetMessage(const char* text);
    void AddItem(const char* text);

    bool CreateIn(NativeObject* owner) override { return CreateDialogWindow(owner); }
    /// Returns when the dialog is closed. True when the user has pressed "Ok"; then `index` is the chosen text's.
    bool DoModal(int& index);

    IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const IEvent& event) override;

private:
    void LayOut(IWidget& content);
    void Accept() { Close(true); }
    void Cancel() { Close(false); }
    void Close(bool accepted);

    Core::TCommand<CDropDownDialog> m_onOk{this, &CDropDownDialog::Accept};
    Core::TCommand<CDropDownDialog> m_onCancel{this, &CDropDownDialog::Cancel};
    LightWidgets::CTextLightWidget m_message{true};
    CLightWidgetAdapter m_messageAdapter{&m_message, false};
    Widgets::CDropDownList m_list;
    Widgets::CButton m_okButton;
    Widgets::CButton m_cancelButton;
    bool m_accepted = false;
    std::vector<std::string> m_items;
    int m_selected = -1;
};

}
