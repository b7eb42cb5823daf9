#pragma once

#include "datamodel/CaptureText.h"
#include "datamodel/ICaptureObject.h"
#include "gui/osx/TextEditBoxBase.h"
#include "gui/osx/Window.h"
#include "gui/WidgetEventsTarget.h"

namespace Nexel::DataModel::GUIWidgets {

/// A small window to edit one text. Create it, then `RunModal`: that returns when Return has been pressed, which takes the new text,
/// or when the window is closed otherwise, which leaves the old one.
class CGUISysStringFineEditDialog : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    /// The string must outlive it.
    explicit CGUISysStringFineEditDialog(ICaptureString& string);
    ~CGUISysStringFineEditDialog() override;

    /// Of the text field, in pixels. Before it is created.
    void SetTextWidth(int width) { m_box.SetSize({width, m_box.GetSize().height}); }

    bool CreateIn(GUI::NativeObject* owner) override { return CreateToolPanel(owner); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IEvent& event) override;

private:
    void Accept();

    ICaptureString& m_string;
    CCaptureText m_typed;
    GUI::Widgets::CTextEditBoxBase m_box{m_typed};
    Core::TCommand<CGUISysStringFineEditDialog> m_onReturn{this, &CGUISysStringFineEditDialog::Accept};
};

}
