#pragma once

#include "platform/appkit/Forward.h"
#include "platform/foundation/Object.h"

namespace AppKit {

/// What a pixel format is asked for: a list of these, some followed by a number, that ends with kGLEnd.
enum EOpenGLAttribute {
    kGLEnd = 0,
    kGLAccelerated,
    kGLDoubleBuffer,
    kGLNoRecovery,
    kGLDepthSize,     ///< bits, at least
    kGLSampleBuffers, ///< 1 for smooth edges
    kGLSamples,       ///< for each pixel, at least
};

/// NSOpenGLPixelFormat: `initWithAttributes:` (const int*), which answers null when there is no such format.
class OpenGLPixelFormat final : public Object {
public:
    static constexpr const char* kClassName = "NSOpenGLPixelFormat";

    Object* Init(const int* attributes);
    void* GetConfiguration() const { return m_configuration; }

private:
    void* m_configuration = nullptr;
};

/// Draws a view with OpenGL, in the version that still has matrices and `glBegin`; NSOpenGLContext.
///
/// | message | |
/// |---|---|
/// | `initWithFormat:shareContext:` | null without a format, or when the machine has no OpenGL |
/// | `makeCurrentContext`; class: `clearCurrentContext` | for the calling thread |
/// | `setView:`, `view`, `clearDrawable` | the view isn't retained: take it away before it goes |
/// | `update` | after the view has changed its size |
/// | `flushBuffer` | within `drawRect:`: puts what was drawn into the window's picture |
class OpenGLContext final : public Object {
public:
    static constexpr const char* kClassName = "NSOpenGLContext";

    ~OpenGLContext();

    Object* Init(Object* format, Object* shared);
    void MakeCurrent();
    static void ClearCurrent();
    void SetView(Object* view);
    Object* GetView() const { return m_view; }
    void ClearDrawable() { SetView(nullptr); }
    void Update();
    void Flush();

private:
    void* m_configuration = nullptr;
    void* m_context = nullptr;
    void* m_surface = nullptr; ///< pixels of the view's size; one without a view
    int m_width = 0;
    int m_height = 0;
    Object* m_view = nullptr;
};

}
