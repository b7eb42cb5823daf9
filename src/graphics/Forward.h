#pragma once

#include "core/Forward.h"
#include "platform/quartz/Forward.h"

namespace Nexel::Graphics {

struct CRGBColor;

class IDrawSurface;
class IAdaptedDrawSurface;
class CDrawSurface;
class CBitmapSurface;

class IBitmap;
class ISharedBitmap;
class IRGBPixelAccess;
class CBitmap;
class CSharedBitmap;
class CDIBBitmap;
class CBitmapAdapter;

class IImage;
class ISharedImage;
class CImage;
class CSharedImage;

class ISimple2DRegion;
class CSimple2DRegion;

class IConst2DSize;
class I2DSize;
class I2DDrawer;
class I2DGraphics;
class C2DGraphicsBase;
class C2DRectangleGraphics;
class C2DEmptyGraphics;
class CColorDrawer;

class IFontDescription;
class IFont;
class CFontDescription;
class CFont;
class CSharedFont;
class CFontManager;

struct CTextFormat;
class CTextDrawer;

class CImageElement;
class CImageCatalog;
class CDynamicImageCatalog;
class CImageGraphics;
class CMultiImageDrawer;
class CMultiFilmStripDrawer;

class CGraphicResourcesManager;
class CHSVGradient;

}

namespace Nexel::GUI::OpenGL {

class I3DObject;
class C3DObjectBase;
class C3DCompositeObject;
class C3DGrid;
class C3DXYZCurves;
class C3DColorSurface;

}

namespace Nexel::DataModel::GUIWidgets {

class CMultiBitmapLinearDrawer;
class CPushableImageWidgetGraphics;

}
