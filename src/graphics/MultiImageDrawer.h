#pragma once

#include "graphics/2DGraphicsBase.h"
#include "graphics/ImageCatalog.h"

namespace Nexel::Graphics {

/// Shows one picture of several, chosen by its index. Changes of the catalog ask for no redraw.
class CMultiImageDrawer : public C2DGraphicsBase {
public:
    CDynamicImageCatalog& GetCatalog() { return m_catalog; }
    const CDynamicImageCatalog& GetCatalog() const { return m_catalog; }

    void SetImageIndex(int index) { Change(m_index, index); }
    int GetImageIndex() const { return m_index; }
    Core::C2DSize GetMaxImageSize() const { return m_catalog.GetMaxImageSize(); }
    void FitSizeToImages() { SetSize(GetMaxImageSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override { return m_catalog.HitTest(m_index, point); }
    bool IsTransparent() const override { return m_catalog.IsTransparent(m_index); }

private:
    CDynamicImageCatalog m_catalog;
    int m_index = 0;
};

}
