#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"

namespace Nexel::Audio::PluginHost {

/// Whether an editor can really be of that size, in pixels. What claims more is not believed.
constexpr bool IsPossibleEditorSize(const Core::C2DSize& size) {
    constexpr int kLargestSide = 1 << 14;
    return size.width >= 0 && size.width <= kLargestSide && size.height >= 0 && size.height <= kLargestSide;
}

/// The window that an editor gets which can't draw into a view: it lies over the view and is seen when that is. Follow the window around
/// the view with a CShowHideNotifier. Main thread.
class CHostedEditorWindow {
public:
    CHostedEditorWindow() = default;
    ~CHostedEditorWindow() { Close(); }
    CHostedEditorWindow(const CHostedEditorWindow&) = delete;
    CHostedEditorWindow& operator=(const CHostedEditorWindow&) = delete;

    /// Hidden at first.
    void Open(GUI::NativeObject* view, const Core::C2DSize& size);
    void Close();
    bool IsOpen() const { return m_window; }
    /// What the editor gets: the window system's number, or an object of ours when there is none. Null when it couldn't be made.
    void* GetEditorHandle();

    void FitToView();
    void FollowVisibility();

private:
    void Show(bool visible);

    Foundation::Ref<> m_window;
    GUI::NativeObject* m_view = nullptr;
};

}
