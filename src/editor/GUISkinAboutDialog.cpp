#include "editor/GUISkinAboutDialog.h"

#include "datamodel/ActionWrapper.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

CGUISkinAboutDialog::CGUISkinAboutDialog(const char* skinPath) : CWidgetEventsTarget(m_nativeEventsHandler), m_skinPath(skinPath) {
    m_skin.GetSizeEvent().AddListener(m_onSkinResized);
    SetCloseOnEscape(true);
}

CGUISkinAboutDialog::~CGUISkinAboutDialog() {
    m_skin.GetSizeEvent().RemoveListener(&m_onSkinResized);
    m_skin.Close();
}

bool CGUISkinAboutDialog::OnCreate(const GUI::IEvent& event) {
    GUI::IWidget* content = GetContentWidget();
    if (!CWidgetEventsTarget::OnCreate(event) || !content)
        return false;
    // That of the last time has outlived its window.
    m_skin.Close();
    Core::CCharString title("About ");
    title.Append(m_productInfo.GetName());
    SetTitle(title.GetString());

    SetSkinVariable("SOFTWARE_NAME", m_productInfo.GetName());
    SetSkinVariable("SOFTWARE_VERSION", m_productInfo.GetVersion());
    SetSkinVariable("SOFTWARE_COPYRIGHT", m_productInfo.GetCopyright());
    SetSkinVariable("SOFTWARE_COMMENT", m_productInfo.GetComment());
    using CCloseAction = DataModel::Objects::TConstAsyncActionWrapper<CGUISkinAboutDialog>;
    m_skin.GetSkinUI().GetSkinModel().AddAction(
        "CloseWindow", new CCloseAction(GetThreadInvoker(), this, &CGUISkinAboutDialog::CloseWindow), nullptr, true);
    return m_skin.Open(*content, m_skinPath.GetString(), true);
}

void CGUISkinAboutDialog::OnSkinResized() {
    if (!IsSystemObjectCreated())
        return;
    if (GUI::IWidget* content = GetContentWidget())
        content->SetSize(m_skin.GetSize());
}

}
