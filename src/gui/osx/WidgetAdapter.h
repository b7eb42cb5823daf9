#pragma once

#include "gui/osx/WidgetBase.h"

namespace Nexel::GUI {

/// Presents a view that somebody else made as a widget. It has the view's messages come here by giving it another class, and goes
/// with the view. Made by `GetOrCreateWidgetOfView`.
class CWidgetAdapter : public CWidgetBase, public IObjectAdapter {
public:
    /// The view must not have a widget.
    explicit CWidgetAdapter(NativeObject* view);
    ~CWidgetAdapter() override;

    /// None when the view has no adapter. For any thread.
    static CWidgetAdapter* Find(NativeObject* view);

    void Detach() override;
    void SetBufferingMode(int) override {}
    /// Takes the view out of its parent. The adapter stays with it until its last release.
    void DestroySystemObject() override;

protected:
    void OnNativeDestroy(INativeEvent& event) override;

private:
    /// The view gets its own class back.
    void Release();

    Foundation::Class* m_originalClass;
};

}
