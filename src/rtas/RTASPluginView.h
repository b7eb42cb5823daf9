#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/Geometry.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"
#include "platform/rtas/PlugInView.h"
#include "plugin/Forward.h"
#include "rtas/Forward.h"

namespace NexelExt::RTASPlugin {

/// The editor's place in the host's window. It draws nothing: the editor's own window covers it.
class CRTASPluginView : public CCustomView {
public:
    void DrawContents(const SRTASRect&) override {}
};

/// Keeps a plug-in's editor in a window of ours that lies over the host's, and tells the host when the editor changes its
/// size. Keys that the editor doesn't take go on to the host, whose shortcuts so keep working. Main thread only.
class CRTASPluginViewHelper {
public:
    /// Both must outlive it.
    CRTASPluginViewHelper(Nexel::Audio::Plugin::ICustomPluginGUI& editor, CProcess& process);
    ~CRTASPluginViewHelper();
    CRTASPluginViewHelper(const CRTASPluginViewHelper&) = delete;
    CRTASPluginViewHelper& operator=(const CRTASPluginViewHelper&) = delete;

    /// Only a skin that is loaded knows its size, so a closed editor is opened for this, where nobody sees it.
    SRTASRect GetViewRect();

    /// Opens the editor in the host's window, or moves it there; no port closes it. False when it could not be opened.
    bool SetHostPort(const SRTASPort* port);

    /// False while the editor is in no window.
    bool GetPicture(SRTASPicture& picture);

private:
    bool Open(const SRTASPort& port);
    void Close();
    void OnEditorSizeChanged();
    void OnEditorOpacityChanged();

    Nexel::Audio::Plugin::ICustomPluginGUI& m_editor;
    CProcess& m_process;
    Foundation::Ref<> m_spareView;
    const std::unique_ptr<CMyRTASWindow> m_window;
    /// Stands for the host's window among ours.
    Foundation::Ref<> m_hostWindow;
    /// Whether the editor is in `m_window`.
    bool m_isOpen = false;
    Nexel::Core::C2DSize m_lastSize;
    std::vector<std::uint32_t> m_pixels;

    Nexel::Core::TCommand<CRTASPluginViewHelper> m_sizeListener{this, &CRTASPluginViewHelper::OnEditorSizeChanged};
    Nexel::Core::TCommand<CRTASPluginViewHelper> m_opacityListener{this, &CRTASPluginViewHelper::OnEditorOpacityChanged};
};

}
