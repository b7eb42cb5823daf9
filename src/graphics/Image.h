#pragma once

#include "graphics/IImage.h"
#include "platform/quartz/Image.h"

namespace Nexel::Graphics {

/// What all handles on one picture share. Not for several threads at once.
struct CNativeImageHolder {
    Quartz::Ref<Quartz::Image> image;
    int count = 1;
};

class CImage : public virtual IImage {
public:
    explicit CImage(Quartz::Ref<Quartz::Image> image = nullptr);
    explicit CImage(CNativeImageHolder& holder);
    ~CImage() override;
    CImage(const CImage&) = delete;
    CImage& operator=(const CImage&) = delete;

    const Quartz::Image* GetNativeImage() const override { return m_holder->image.Get(); }
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;

protected:
    CNativeImageHolder& GetHolder() const { return *m_holder; }

private:
    CNativeImageHolder* m_holder;
};

class CSharedImage : public CImage, public virtual ISharedImage {
public:
    using CImage::CImage;

    ISharedImage* Share() const override;
    int GetRefCount() const override;
};

}
