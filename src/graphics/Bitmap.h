#pragma once

#include "core/EventProvider.h"
#include "graphics/IBitmap.h"
#include "platform/quartz/Context.h"

namespace Nexel::Graphics {

/// What all bitmaps and images on the same pixels share: the context, its pixels and the number of users. The last user releases
/// both, unless they belong to somebody else. One thread at a time.
class CBitmapHolder {
public:
    /// Takes over the context and its pixels. Starts with one user.
    explicit CBitmapHolder(Quartz::Ref<Quartz::Context> context) : m_context(std::move(context)) {}

    void AddUser();
    /// The last one deletes the holder.
    void ReleaseUser();
    int GetShareCount() const { return m_shareCount; }
    Core::IEventProvider& GetShareEvent() { return m_shareEvent; }

    Quartz::Context* GetContext() const { return m_context.Get(); }
    Quartz::Ref<Quartz::Context> DetachContext() { return std::move(m_context); }
    void SetOwnsContext(bool owns) { m_ownsContext = owns; }

private:
    ~CBitmapHolder();

    bool m_ownsContext = true;
    Core::CEventProvider m_shareEvent;
    Quartz::Ref<Quartz::Context> m_context;
    int m_shareCount = 1;
};

class CBitmap : public virtual IBitmap {
public:
    /// Takes over the context and its pixels.
    explicit CBitmap(Quartz::Ref<Quartz::Context> context);
    explicit CBitmap(CBitmapHolder& holder);
    ~CBitmap() override;
    CBitmap(const CBitmap&) = delete;
    CBitmap& operator=(const CBitmap&) = delete;

    Quartz::Context* GetNativeBitmap() const override;
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;
    const void* GetBits() const override;
    void* GetBits() override;
    IDrawSurface* CreateDrawSurface() const override;
    void Clear() override;
    ISharedImage* CreateImage() const override;
    IRGBPixelAccess* CreatePixelAccess() const override;
    void Attach(Quartz::Ref<Quartz::Context> context) override;

protected:
    CBitmapHolder& GetHolder() const { return *m_holder; }

private:
    CBitmapHolder* m_holder;
};

class CSharedBitmap : public CBitmap, public virtual ISharedBitmap {
public:
    using CBitmap::CBitmap;

    ISharedBitmap* Share() const override;
    int GetShareCount() const override;
};

/// A bitmap with pixels of its own, all zero at first.
class CDIBBitmap : public CSharedBitmap {
public:
    /// `bitsPerPixel`: 1 and 8 give a grey bitmap, 16 a 16-bit one, 24 and 32 one of 32 bits.
    CDIBBitmap(const Core::C2DSize& size, int bitsPerPixel);

    int GetBitsPerPixel() const override;

private:
    /// Outlives the pixels, so that `ResizeBitmap` gives new ones of the same kind.
    mutable int m_bitsPerPixel;
};

/// Presents a context that somebody else made as a bitmap.
class CBitmapAdapter : public CBitmap {
public:
    using CBitmap::CBitmap;

    /// Gives the context and its pixels back.
    virtual Quartz::Ref<Quartz::Context> Detach();
    /// Leaves the pixels to somebody else from now on.
    void Disown();
};

/// Gives the bitmap new pixels of this size, all zero. For the size that it has already it ends without pixels, so compare first.
void ResizeBitmap(IBitmap& bitmap, const Core::C2DSize& size);

}
