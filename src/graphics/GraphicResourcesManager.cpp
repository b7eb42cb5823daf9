#include "graphics/GraphicResourcesManager.h"

#include "core/CharString.h"
#include "graphics/Bitmap.h"
#include "graphics/Image.h"
#include "graphics/ImageFile.h"
#include "graphics/ImageMask.h"

namespace Nexel::Graphics {

namespace {

bool IsEmpty(const char* text) {
    return !text || !*text;
}

void SetFlag(bool* flag, bool value) {
    if (flag)
        *flag = value;
}

/// The image itself when the mask is missing. Owns both on the way.
ISharedImage* Combine(std::unique_ptr<ISharedImage> image, std::unique_ptr<ISharedImage> mask, bool& hasAlpha) {
    if (!image || !mask)
        return image.release();
    hasAlpha = true;
    return CombineImageWithMask(*image, *mask);
}

template <class Map, class IsUnused>
void RemoveUnused(Map& map, IsUnused isUnused) {
    for (auto entry = map.begin(); entry != map.end();)
        entry = isUnused(entry->second) ? map.erase(entry) : std::next(entry);
}

}

bool CGraphicResourcesManager::FindImage(const char* key, ISharedImage*& image, bool* hasAlpha) const {
    const auto entry = IsEmpty(key) ? m_images.end() : Core::FindText(m_images, key);
    if (entry == m_images.end())
        return false;
    SetFlag(hasAlpha, entry->second.hasAlpha);
    image = entry->second.image ? entry->second.image->Share() : nullptr;
    return true;
}

void CGraphicResourcesManager::StoreImage(const char* key, const ISharedImage* image, bool hasAlpha) {
    if (!IsEmpty(key))
        m_images[key] = {std::unique_ptr<ISharedImage>(image ? image->Share() : nullptr), hasAlpha};
}

ISharedImage* CGraphicResourcesManager::GetImage(const char* path, bool* hasAlpha) {
    ISharedImage* image = nullptr;
    if (FindImage(path, image, hasAlpha))
        return image;
    bool alpha = false;
    image = LoadImage(path, &alpha);
    StoreImage(path, image, alpha);
    SetFlag(hasAlpha, alpha);
    return image;
}

ISharedImage* CGraphicResourcesManager::GetImage(const char* path, const char* maskPath, bool* hasAlpha) {
    if (IsEmpty(maskPath))
        return GetImage(path, hasAlpha);
    Core::CCharString key = path;
    key.Append("<+>");
    key.Append(maskPath);
    ISharedImage* image = nullptr;
    if (FindImage(key.GetString(), image, hasAlpha))
        return image;
    bool alpha = false;
    bool maskMissing = false;
    image = GetMaskedImage(path, maskPath, &maskMissing, &alpha);
    if (!maskMissing)
        StoreImage(key.GetString(), image, alpha);
    SetFlag(hasAlpha, alpha);
    return image;
}

ISharedImage* CGraphicResourcesManager::GetMaskedImage(const char* path, const char* maskPath, bool* maskMissing, bool* hasAlpha) {
    bool alpha = false;
    std::unique_ptr<ISharedImage> image(GetImage(path, &alpha));
    std::unique_ptr<ISharedImage> mask(image ? GetImage(maskPath) : nullptr);
    SetFlag(maskMissing, image && !mask);
    ISharedImage* result = Combine(std::move(image), std::move(mask), alpha);
    SetFlag(hasAlpha, alpha);
    return result;
}

template <class Create>
ISharedBitmap* CGraphicResourcesManager::GetBitmap(const char* key, Create create) {
    if (IsEmpty(key))
        return nullptr;
    if (const auto entry = Core::FindText(m_bitmaps, key); entry != m_bitmaps.end())
        return entry->second->Share();
    ISharedBitmap* bitmap = create();
    if (bitmap)
        m_bitmaps[key].reset(bitmap->Share());
    return bitmap;
}

ISharedBitmap* CGraphicResourcesManager::GetMaskBitmap(const char* path) {
    return GetBitmap(path, [&]() -> ISharedBitmap* {
        const std::unique_ptr<ISharedImage> image(GetImage(path));
        if (!image)
            return nullptr;
        auto bitmap = std::make_unique<CDIBBitmap>(image->GetSize(), 1);
        DrawImageIntoBitmap(*image, *bitmap, {0, 0});
        return bitmap.release();
    });
}

ISharedBitmap* CGraphicResourcesManager::GetAlphaMaskBitmap(const char* path) {
    Core::CCharString key = path;
    key.Append(":alpha");
    return GetBitmap(key.GetString(), [&]() -> ISharedBitmap* {
        bool hasAlpha = false;
        const std::unique_ptr<ISharedImage> image(GetImage(path, &hasAlpha));
        return image && hasAlpha ? CreateMaskFromAlpha(*image) : nullptr;
    });
}

void CGraphicResourcesManager::Purge(bool all) {
    if (all) {
        m_bitmaps.clear();
        m_images.clear();
        return;
    }
    RemoveUnused(m_bitmaps, [](const std::unique_ptr<ISharedBitmap>& bitmap) { return bitmap->GetShareCount() == 1; });
    RemoveUnused(m_images, [](const SImage& entry) { return entry.image && entry.image->GetRefCount() == 1; });
}

ISharedImage* CGraphicResourcesManager::LoadImage(const char* path, bool* hasAlpha) {
    SetFlag(hasAlpha, false);
    Quartz::Ref<Quartz::Image> image = LoadImageFile(path, hasAlpha);
    return image ? new CSharedImage(std::move(image)) : nullptr;
}

ISharedImage* CGraphicResourcesManager::LoadImage(const char* path, const char* maskPath, bool* hasAlpha) {
    bool alpha = false;
    std::unique_ptr<ISharedImage> image(LoadImage(path, &alpha));
    std::unique_ptr<ISharedImage> mask(image ? LoadImage(maskPath) : nullptr);
    ISharedImage* result = Combine(std::move(image), std::move(mask), alpha);
    SetFlag(hasAlpha, alpha);
    return result;
}

}
