#include "graphics/Bitmap.h"

#include <cstring>

#include "graphics/BitmapSurface.h"
#include "graphics/DIBIterators.h"
#include "graphics/Image.h"
#include "graphics/NativeBitmap.h"

namespace Nexel::Graphics {

namespace {

template <class CIterator>
class TDIBPixelAccess : public virtual IRGBPixelAccess {
public:
    TDIBPixelAccess(void* pixels, std::size_t bytesPerRow)
        : m_pixels(static_cast<std::uint8_t*>(pixels)), m_bytesPerRow(bytesPerRow) {}

    CRGBColor GetPixel(const Core::C2DPoint& point) const override { return CIterator::GetColor(GetRow(point.y), point.x); }
    void SetPixel(const Core::C2DPoint& point, const CRGBColor& color) override {
        CIterator::Write(GetRow(point.y), point.x, CIterator::ToPen(color));
    }

private:
    std::uint8_t* GetRow(int y) const { return m_pixels + static_cast<std::size_t>(y) * m_bytesPerRow; }

    std::uint8_t* m_pixels;
    std::size_t m_bytesPerRow;
};

void ReleaseSharedBitmapData(void* holder, void*) {
    static_cast<CBitmapHolder*>(holder)->ReleaseUser();
}

/// An image on the holder's pixels that is one more user of them.
Quartz::Ref<Quartz::Image> CreateSharedBitmapImage(CBitmapHolder& holder) {
    Quartz::Ref<Quartz::Image> image = CreateImageFromBitmapContext(holder.GetContext(), ReleaseSharedBitmapData, &holder);
    if (image)
        holder.AddUser();
    return image;
}

}

CBitmapHolder::~CBitmapHolder() {
    if (m_ownsContext)
        DeletePixelBuffer(nullptr, GetBitmapContextData(m_context.Get()));
}

void CBitmapHolder::AddUser() {
    ++m_shareCount;
    m_shareEvent.Notify();
}

void CBitmapHolder::ReleaseUser() {
    --m_shareCount;
    m_shareEvent.Notify();
    if (m_shareCount == 0)
        delete this;
}

CBitmap::CBitmap(Quartz::Ref<Quartz::Context> context) : m_holder(new CBitmapHolder(std::move(context))) {}

CBitmap::CBitmap(CBitmapHolder& holder) : m_holder(&holder) {
    holder.AddUser();
}

CBitmap::~CBitmap() {
    m_holder->ReleaseUser();
}

Quartz::Context* CBitmap::GetNativeBitmap() const {
    return m_holder->GetContext();
}

Core::C2DSize CBitmap::GetSize() const {
    return GetBitmapContextSize(GetNativeBitmap());
}

int CBitmap::GetBitsPerPixel() const {
    return GetBitmapContextBitsPerPixel(GetNativeBitmap());
}

const void* CBitmap::GetBits() const {
    return GetBitmapContextData(GetNativeBitmap());
}

void* CBitmap::GetBits() {
    return GetBitmapContextData(GetNativeBitmap());
}

IDrawSurface* CBitmap::CreateDrawSurface() const {
    return CreateBitmapSurface(GetNativeBitmap());
}

void CBitmap::Clear() {
    if (void* pixels = GetBits())
        std::memset(pixels, 0, GetNativeBitmap()->GetBytesPerRow() * static_cast<std::size_t>(GetSize().height));
}

ISharedImage* CBitmap::CreateImage() const {
    return new CSharedImage(CreateSharedBitmapImage(*m_holder));
}

IRGBPixelAccess* CBitmap::CreatePixelAccess() const {
    void* pixels = GetBitmapContextData(GetNativeBitmap());
    if (!pixels)
        return nullptr;
    return WithIterator(
        GetNativeBitmap()->GetBitsPerPixel(),
        [&](auto iterator) -> IRGBPixelAccess* {
            return new TDIBPixelAccess<decltype(iterator)>(pixels, GetNativeBitmap()->GetBytesPerRow());
        },
        static_cast<IRGBPixelAccess*>(nullptr));
}

void CBitmap::Attach(Quartz::Ref<Quartz::Context> context) {
    m_holder->ReleaseUser();
    m_holder = new CBitmapHolder(std::move(context));
}

ISharedBitmap* CSharedBitmap::Share() const {
    return new CSharedBitmap(GetHolder());
}

int CSharedBitmap::GetShareCount() const {
    return GetHolder().GetShareCount();
}

CDIBBitmap::CDIBBitmap(const Core::C2DSize& size, int bitsPerPixel)
    : CSharedBitmap(CreateFlippedBitmapContext(size, bitsPerPixel)), m_bitsPerPixel(bitsPerPixel) {}

int CDIBBitmap::GetBitsPerPixel() const {
    if (const int bitsPerPixel = CSharedBitmap::GetBitsPerPixel())
        m_bitsPerPixel = bitsPerPixel;
    return m_bitsPerPixel;
}

Quartz::Ref<Quartz::Context> CBitmapAdapter::Detach() {
    return GetHolder().DetachContext();
}

void CBitmapAdapter::Disown() {
    GetHolder().SetOwnsContext(false);
}

void ResizeBitmap(IBitmap& bitmap, const Core::C2DSize& size) {
    bitmap.Attach(size == bitmap.GetSize() ? nullptr : CreateFlippedBitmapContext(size, bitmap.GetBitsPerPixel()));
}

}
