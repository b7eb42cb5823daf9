#include "graphics/Image.h"

#include "graphics/NativeBitmap.h"

namespace Nexel::Graphics {

CImage::CImage(Quartz::Ref<Quartz::Image> image) : m_holder(new CNativeImageHolder{std::move(image)}) {}

CImage::CImage(CNativeImageHolder& holder) : m_holder(&holder) {
    ++holder.count;
}

CImage::~CImage() {
    if (--m_holder->count == 0)
        delete m_holder;
}

Core::C2DSize CImage::GetSize() const {
    return GetImageSize(GetNativeImage());
}

int CImage::GetBitsPerPixel() const {
    return GetImageBitsPerPixel(GetNativeImage());
}

ISharedImage* CSharedImage::Share() const {
    return new CSharedImage(GetHolder());
}

int CSharedImage::GetRefCount() const {
    return GetHolder().count;
}

}
