#pragma once

#include "core/Geometry.h"
#include "graphics/Forward.h"

namespace Nexel::Graphics {

/// A picture to draw with. It may be empty: size (0, 0), and nothing is drawn.
class IImage {
public:
    virtual ~IImage() = default;

    virtual const Quartz::Image* GetNativeImage() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
};

class ISharedImage : public virtual IImage {
public:
    /// Another handle on the same picture; the caller deletes it.
    virtual ISharedImage* Share() const = 0;
    virtual int GetRefCount() const = 0;
};

}
