#include "gui/osx/opengl/OpenGLWidgetBase.h"

#include <GL/gl.h>

#include "gui/osx/NativeView.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/OpenGL.h"
#include "platform/appkit/View.h"

namespace Nexel::GUI::OpenGL {

using namespace AppKit;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;

namespace {

Ref<> CreateFormat() {
    constexpr int smoothest[] = {kGLAccelerated, kGLDoubleBuffer, kGLNoRecovery, kGLDepthSize, 32, kGLSampleBuffers, 1, kGLSamples, 4,
                                 kGLEnd};
    constexpr int smooth[] = {kGLAccelerated, kGLDoubleBuffer, kGLNoRecovery, kGLDepthSize, 32, kGLSampleBuffers, 1, kGLSamples, 2,
                              kGLEnd};
    constexpr int plain[] = {kGLAccelerated, kGLDoubleBuffer, kGLDepthSize, 32, kGLEnd};
    for (const int* attributes : {smoothest, smooth, plain}) {
        NativeObject* made = Class::Find("NSOpenGLPixelFormat")->CreateInstance();
        if (NativeObject* format = Send<NativeObject*>(made, "initWithAttributes:"_sel, attributes))
            return Ref<>::Adopt(format);
    }
    return nullptr;
}

const char* GetGLText(GLenum name) {
    return reinterpret_cast<const char*>(glGetString(name));
}

}

COpenGLWidgetBase::~COpenGLWidgetBase() {
    Send(m_context.Get(), "clearDrawable"_sel);
}

Class* COpenGLWidgetBase::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = CWidget::CreateNativeClass(baseClass, role);
    if (created)
        created->AddMethod(
            "lockFocus"_sel, +[](NativeObject* self, Selector selector) {
                Private::COSXNativeEvent event(self, selector);
                auto* widget = static_cast<COpenGLWidgetBase*>(OSX::GetWidgetBaseOfView(self));
                if (!widget) {
                    event.CallDefault(OSX::GetPlatformClass(self, "CWidgetBase_OnFrameChanged:"_sel));
                    return;
                }
                widget->DefaultProc(event);
                widget->AttachView();
            });
    return created;
}

bool COpenGLWidgetBase::Create(IWidget& parent) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Class::Find(View::kClassName), "COpenGLWidgetBase"))
        return false;
    CreateContext();
    return true;
}

void COpenGLWidgetBase::CreateContext() {
    const OSX::CAutoreleasePool pool;
    const Ref<> format = CreateFormat();
    NativeObject* made = Class::Find("NSOpenGLContext")->CreateInstance();
    m_context = Ref<>::Adopt(Send<NativeObject*>(made, "initWithFormat:shareContext:"_sel, format, nullptr));
    if (!m_context)
        return;
    MakeCurrent();
    m_vendor = GetGLText(GL_VENDOR);
    m_renderer = GetGLText(GL_RENDERER);
    m_version = GetGLText(GL_VERSION);
    ClearCurrent();
}

void COpenGLWidgetBase::MakeCurrent() {
    Send(m_context.Get(), "makeCurrentContext"_sel);
}

void COpenGLWidgetBase::ClearCurrent() {
    Send(Class::Find("NSOpenGLContext"), "clearCurrentContext"_sel);
}

void COpenGLWidgetBase::InitCurrent() {
    MakeCurrent();
    InitGL();
    ClearCurrent();
}

void COpenGLWidgetBase::AttachView() {
    if (!m_context)
        return;
    if (Send<NativeObject*>(m_context.Get(), "view"_sel) != m_native) {
        Send(m_context.Get(), "setView:"_sel, m_native);
        InitCurrent();
    }
    Send(m_context.Get(), "update"_sel);
}

void COpenGLWidgetBase::OnFrameChanged() {
    const Core::CLifeWatch life(m_linkLife);
    CWidget::OnFrameChanged();
    if (life.IsOver() || !m_context)
        return;
    Send(m_context.Get(), "update"_sel);
    InitCurrent();
}

void COpenGLWidgetBase::NotifyOpen(const IEvent& event) {
    CWidget::NotifyOpen(event);
    Send(m_context.Get(), "update"_sel);
}

void COpenGLWidgetBase::OnDraw(Private::COSXNativeDrawEvent&) {
    if (!m_context)
        return;
    MakeCurrent();
    DrawGL();
    Send(m_context.Get(), "flushBuffer"_sel);
    ClearCurrent();
}

void COpenGLWidgetBase::OnSystemObjectDestroyed(INativeEvent& event) {
    // It doesn't retain the view.
    Send(m_context.Get(), "clearDrawable"_sel);
    CWidget::OnSystemObjectDestroyed(event);
}

}
