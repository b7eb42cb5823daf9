#include "platform/appkit/OpenGL.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/appkit/View.h"
#include "platform/foundation/NativeClass.h"
#include "platform/quartz/Context.h"
#include "platform/quartz/Image.h"

namespace AppKit {

namespace {

const NativeClass<OpenGLPixelFormat> formatClass("NSObject", {Method<&OpenGLPixelFormat::Init>("initWithAttributes:")});

// clang-format off
const NativeClass<OpenGLContext> contextClass("NSObject",
    {
        Method<&OpenGLContext::Init>("initWithFormat:shareContext:"),
        Method<&OpenGLContext::MakeCurrent>("makeCurrentContext"),
        Method<&OpenGLContext::SetView>("setView:"),
        Method<&OpenGLContext::GetView>("view"),
        Method<&OpenGLContext::ClearDrawable>("clearDrawable"),
        Method<&OpenGLContext::Update>("update"),
        Method<&OpenGLContext::Flush>("flushBuffer"),
    },
    {Method("clearCurrentContext", +[](Object*, Selector) { OpenGLContext::ClearCurrent(); })});
// clang-format on

/// Needs no window system: everything is drawn into memory. Null when the machine has no OpenGL.
EGLDisplay GetDisplay() {
    static const EGLDisplay display = [] {
        const EGLDisplay found = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        return found && eglInitialize(found, nullptr, nullptr) ? found : EGL_NO_DISPLAY;
    }();
    return display;
}

}

Object* OpenGLPixelFormat::Init(const int* attributes) {
    int depth = 0, samples = 0;
    for (const int* each = attributes; each && *each != kGLEnd; ++each) {
        if (*each == kGLDepthSize)
            depth = *++each;
        else if (*each == kGLSamples)
            samples = *++each;
        else if (*each == kGLSampleBuffers)
            ++each;
    }
    // More than 24 bits is more than most have, and nobody sees the difference.
    const EGLint wanted[] = {EGL_SURFACE_TYPE,
                             EGL_PBUFFER_BIT,
                             EGL_RENDERABLE_TYPE,
                             EGL_OPENGL_BIT,
                             EGL_RED_SIZE,
                             8,
                             EGL_GREEN_SIZE,
                             8,
                             EGL_BLUE_SIZE,
                             8,
                             EGL_DEPTH_SIZE,
                             std::min(depth, 24),
                             EGL_SAMPLES,
                             samples,
                             EGL_NONE};
    EGLint count = 0;
    if (GetDisplay() && eglChooseConfig(GetDisplay(), wanted, &m_configuration, 1, &count) && count > 0)
        return this;
    Release(this);
    return nullptr;
}

OpenGLContext::~OpenGLContext() {
    if (!m_context)
        return;
    if (eglGetCurrentContext() == m_context)
        ClearCurrent();
    eglDestroySurface(GetDisplay(), m_surface);
    eglDestroyContext(GetDisplay(), m_context);
}

Object* OpenGLContext::Init(Object* object, Object* shared) {
    const OpenGLPixelFormat* const format = Cast<OpenGLPixelFormat>(object);
    const OpenGLContext* const other = Cast<OpenGLContext>(shared);
    if (format && eglBindAPI(EGL_OPENGL_API)) {
        m_configuration = format->GetConfiguration();
        m_context = eglCreateContext(GetDisplay(), m_configuration, other ? other->m_context : EGL_NO_CONTEXT, nullptr);
    }
    if (m_context) {
        Update();
        return this;
    }
    Release(this);
    return nullptr;
}

void OpenGLContext::MakeCurrent() {
    eglMakeCurrent(GetDisplay(), m_surface, m_surface, m_context);
}

void OpenGLContext::ClearCurrent() {
    if (GetDisplay())
        eglMakeCurrent(GetDisplay(), EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
}

void OpenGLContext::SetView(Object* view) {
    m_view = Cast<View>(view);
    Update();
}

void OpenGLContext::Update() {
    const Size size = Send<Rect>(m_view, "bounds"_sel).size;
    const int width = std::max(static_cast<int>(std::lround(size.width)), 1);
    const int height = std::max(static_cast<int>(std::lround(size.height)), 1);
    if (m_surface && width == m_width && height == m_height)
        return;
    const EGLint wanted[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    const EGLSurface surface = eglCreatePbufferSurface(GetDisplay(), m_configuration, wanted);
    if (!surface)
        return;
    const EGLSurface previous = std::exchange(m_surface, surface);
    m_width = width;
    m_height = height;
    if (eglGetCurrentContext() == m_context)
        MakeCurrent();
    if (previous)
        eglDestroySurface(GetDisplay(), previous);
}

void OpenGLContext::Flush() {
    Quartz::Context* const target = GetDrawingContext();
    if (!target || !m_view)
        return;
    const EGLContext current = eglGetCurrentContext();
    const EGLSurface currentSurface = eglGetCurrentSurface(EGL_DRAW);
    MakeCurrent();
    std::vector<unsigned> pixels(static_cast<std::size_t>(m_width) * m_height);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, m_width, m_height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, pixels.data());
    if (current != m_context)
        eglMakeCurrent(GetDisplay(), currentSurface, currentSurface, current);

    // Nothing of the view's background shines through, and the lowest row comes first.
    for (unsigned& pixel : pixels)
        pixel |= 0xff000000;
    for (int row = 0; row < m_height / 2; ++row)
        std::swap_ranges(pixels.begin() + row * m_width, pixels.begin() + (row + 1) * m_width,
                         pixels.begin() + (m_height - 1 - row) * m_width);
    if (const Quartz::Ref<Quartz::Image> image = Quartz::Image::Create(m_width, m_height, Quartz::GetARGBLayout(m_width),
                                                                       pixels.data()))
        target->DrawImage(*image, {0, 0, double(m_width), double(m_height)});
}

}
