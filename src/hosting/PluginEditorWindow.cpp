#include "hosting/PluginEditorWindow.h"

#include "core/ITimerProvider.h"
#include "datamodel/IProductInfo.h"

namespace Nexel::Audio::PluginHost {

namespace {

constexpr int kIdlePeriod = 50;

}

CPluginEditorWindow::~CPluginEditorWindow() {
    CPluginEditorWindow::DestroySystemObject();
    ForgetEditor();
}

bool CPluginEditorWindow::SetEditor(Plugin::IPluginEditor* editor, const DataModel::Objects::IConstProductInfo* info,
                                    GUI::NativeObject* owner) {
    if (m_editor) {
        DestroySystemObject();
        ForgetEditor();
    }
    m_editor = editor;
    if (!editor)
        return false;

    editor->GetSizeChangeEvent().AddListener(m_onEditorSize);
    SetTitle("Loading...");
    const bool created = CreateIn(owner);
    m_pluginName = info ? info->GetName() : "Plug-In";
    ShowTitle();
    return created;
}

void CPluginEditorWindow::ForgetEditor() {
    if (m_editor)
        m_editor->GetSizeChangeEvent().RemoveListener(&m_onEditorSize);
    m_editor = nullptr;
}

bool CPluginEditorWindow::SetTitlePrefix(const char* prefix) {
    if (m_titlePrefix == prefix)
        return false;
    m_titlePrefix = prefix;
    ShowTitle();
    return true;
}

void CPluginEditorWindow::ShowTitle() {
    Core::CCharString title(m_titlePrefix);
    title.Append(m_pluginName);
    SetTitle(title.GetString());
}

void CPluginEditorWindow::DestroySystemObject() {
    // The editor still needs its view to go properly.
    CloseEditor();
    CFrameWindow::DestroySystemObject();
}

bool CPluginEditorWindow::OpenEditor() {
    GUI::IWidget* content = GetContentWidget();
    if (!m_editor || !content || !m_editor->Open(content->GetNativeHandle()))
        return false;
    FollowEditorSize();
    if (System::ITimerProvider* timers = GetTimerProvider()) {
        timers->StartTimer(kIdlePeriod, &m_onIdle);
        m_timerRuns = true;
    }
    return true;
}

void CPluginEditorWindow::CloseEditor() {
    if (m_timerRuns)
        GetTimerProvider()->StopTimer(&m_onIdle, false);
    m_timerRuns = false;
    if (m_editor)
        m_editor->Close();
}

void CPluginEditorWindow::FollowEditorSize() {
    // A closed editor has none.
    const Core::C2DSize size = m_editor->GetSize();
    GUI::IWidget* content = GetContentWidget();
    if (content && size.width > 0 && size.height > 0)
        content->SetSize(size);
}

void CPluginEditorWindow::RunEditorIdle() {
    if (m_editor)
        m_editor->Idle();
}

}
