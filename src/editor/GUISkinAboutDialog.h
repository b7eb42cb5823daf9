#pragma once

#include "core/CharString.h"
#include "datamodel/ProductInfo.h"
#include "editor/GUISkinWindow.h"
#include "gui/osx/Window.h"

namespace Nexel::AppEngine {

/// The window that says what the product is, by a skin of its own. That one gets the product's texts as the variables SOFTWARE_NAME,
/// SOFTWARE_VERSION, SOFTWARE_COPYRIGHT and SOFTWARE_COMMENT, and the action "CloseWindow". Escape closes the window, too.
class CGUISkinAboutDialog : public GUI::CWindow, private GUI::CWidgetEventsTarget {
public:
    explicit CGUISkinAboutDialog(const char* skinPath);
    ~CGUISkinAboutDialog() override;

    // Before the window is created.

    void SetProductInfo(const DataModel::Objects::IConstProductInfo& info) { m_productInfo.Assign(info); }
    /// A further variable for the skin.
    void SetSkinVariable(const char* name, const char* value) { m_skin.GetPresetVariables().SetAttribute(name, value); }

    /// Fails when the skin can't be loaded.
    bool CreateIn(GUI::NativeObject* owner) override { return CreateToolPanel(owner); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

private:
    bool OnCreate(const GUI::IEvent& event) override;
    void OnSkinResized();
    void CloseWindow() { DestroySystemObject(); }

    Core::CCharString m_skinPath;
    DataModel::Objects::CProductInfo m_productInfo{"", "", "", "", ""};
    Core::TCommand<CGUISkinAboutDialog> m_onSkinResized{this, &CGUISkinAboutDialog::OnSkinResized};
    CGUISkinWindow m_skin;
};

}
