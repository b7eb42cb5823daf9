#pragma once

#include "core/CharString.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::OpenGL {

/// A widget that draws with OpenGL, in a context of its own. The context is the current one only while derived classes set it up and
/// draw. Without OpenGL on the machine it stays empty.
class COpenGLWidgetBase : public CWidget {
public:
    ~COpenGLWidgetBase() override;

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    // About the machine's OpenGL; empty before the widget is created.

    const char* GetGLVendor() const { return m_vendor.GetString(); }
    const char* GetGLRenderer() const { return m_renderer.GetString(); }
    const char* GetGLVersion() const { return m_version.GetString(); }

protected:
    /// For what doesn't change from picture to picture; again for each new size.
    virtual void InitGL() = 0;
    virtual void DrawGL() = 0;

    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    void OnFrameChanged() override;
    void NotifyOpen(const IEvent& event) override;
    void OnDraw(Private::COSXNativeDrawEvent& event) override;
    void OnSystemObjectDestroyed(INativeEvent& event) override;

private:
    void CreateContext();
    void MakeCurrent();
    static void ClearCurrent();
    void InitCurrent();
    /// The view is about to be drawn.
    void AttachView();

    Foundation::Ref<> m_context;
    Core::CCharString m_vendor;
    Core::CCharString m_version;
    Core::CCharString m_renderer;
};

}
