#pragma once

#include "gui/osx/WindowBase.h"

namespace Nexel::GUI {

/// Presents a window that somebody else made. It has the window's messages come here by giving it another class, and goes when the
/// window closes. Made by `GetOrCreateWindowOfNSWindow`.
class CWindowAdapter : public CWindowBase, public IObjectAdapter {
public:
    /// The native window must not have a window object.
    explicit CWindowAdapter(NativeObject* window);
    ~CWindowAdapter() override;

    /// None when the window has no adapter. For any thread.
    static CWindowAdapter* Find(NativeObject* window);

    void Detach() override;

protected:
    void OnNativeDestroy(INativeEvent& event) override;

private:
    /// The native window gets its own class back.
    void Release();

    Foundation::Class* m_originalClass;
};

/// A native window without a window object gets an adapter, which lives until the window closes.
IWindow* GetOrCreateWindowOfNSWindow(NativeObject* window);

}
