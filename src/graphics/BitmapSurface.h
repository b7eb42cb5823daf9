#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"

namespace Nexel::Graphics {

/// A surface on a bitmap context. `GetBitmap` gives the bitmap, and `GetTranslation` counts in its pixels.
class CBitmapSurface : public CDrawSurface {
public:
    explicit CBitmapSurface(Quartz::Ref<Quartz::Context> context);
    ~CBitmapSurface() override;

    Core::C2DVector GetTranslation() const override;
    IBitmap* GetBitmap() override { return &m_bitmap; }
    const IBitmap* GetBitmap() const override { return &m_bitmap; }
    Quartz::Ref<Quartz::Context> DetachContext() override;

private:
    CBitmapAdapter m_bitmap;
};

/// The surface for a bitmap context. It writes lines and points into the pixels itself: those at whole coordinates exactly and
/// opaque, the others anti-aliased. The caller deletes it; the pixels stay. None when the context is no bitmap.
CBitmapSurface* CreateBitmapSurface(Quartz::Ref<Quartz::Context> context);

}
