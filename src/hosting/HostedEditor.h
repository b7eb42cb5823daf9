#pragma once

#include <atomic>
#include <cstdint>
#include <thread>
#include <vector>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "gui/osx/ShowHideNotifier.h"
#include "hosting/Forward.h"
#include "platform/foundation/Object.h"
#include "plugin/IPluginEditor.h"

namespace Nexel::Audio::PluginHost {

/// The editor of a plug-in of another format: its size, and a window for those that can't draw into a view. Each format adds the calls
/// into its plug-ins, and calls `Close` in its destructor. Main thread.
class CHostedEditor : public virtual Plugin::IPluginEditor {
public:
    CHostedEditor(const CHostedEditor&) = delete;
    CHostedEditor& operator=(const CHostedEditor&) = delete;

    /// None while it is closed.
    Core::C2DSize GetSize() const final { return m_size; }
    Core::IEventProvider& GetSizeChangeEvent() const final { return m_sizeChangeEvent; }
    bool Open(void* parentView) final;
    void Close() final;
    void SetSize(const Core::C2DSize&) final {}
    void Idle() final;

    /// What it has loaded and registered elsewhere may call its code for as long as the process runs: the module has to stay.
    bool HasBeenOpen() const { return m_hasBeenOpen; }

    /// Whether the calling thread is the one that it is open on.
    bool IsOpenHere() const { return m_thread.load() == std::this_thread::get_id(); }

    /// The size that the plug-in says it has, on any thread: from others than the editor's it counts at the next `Idle`. One that no
    /// screen has is not believed.
    void Resize(std::int64_t width, std::int64_t height);

    /// Many plug-ins tell of new values only. What changes in the editor while a mouse button is held becomes a gesture. Any thread.
    void OnValueChange(CHostedParam& param);

protected:
    CHostedEditor();

    // What the formats add.

    virtual bool OpenPluginView(GUI::NativeObject* parentView) = 0;
    /// Only after one that has opened, as the next one.
    virtual void ClosePluginView() = 0;
    virtual void IdlePluginView() {}
    /// Has the parameters remember their values: before the view opens, and then again and again.
    virtual void RememberValues() {}
    /// When it has closed.
    virtual void ForgetValues() {}

    /// For `OpenPluginView`: a window that lies on the parent view and is seen when that is. Answers what the plug-in gets: the
    /// window system's number, or an object of ours when tests keep windows off the screen.
    void* OpenChildWindow();

private:
    void ApplySize(const Core::C2DSize& size);
    void FitChildWindow();
    void ShowChildWindow(bool visible);
    void FollowVisibility();
    void EndDrag();

    mutable Core::CEventProvider m_sizeChangeEvent;
    Core::C2DSize m_size;
    bool m_isOpen = false;
    bool m_hasBeenOpen = false;
    GUI::NativeObject* m_parentView = nullptr;
    /// The one that it was opened on; none while it is closed.
    std::atomic<std::thread::id> m_thread;
    /// From other threads: the width in the upper half and the height in the lower one, or 0.
    std::atomic<std::uint32_t> m_wantedSize{0};
    std::vector<CHostedParam*> m_dragged;
    Foundation::Ref<> m_childWindow;
    Core::TCommand<CHostedEditor> m_onShowHide{this, &CHostedEditor::FollowVisibility};
    GUI::CShowHideNotifier m_notifier;
};

}
