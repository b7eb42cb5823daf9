#pragma once

#include <memory>

#include "core/TextMap.h"
#include "graphics/IBitmap.h"
#include "graphics/IImage.h"

namespace Nexel::Graphics {

/// Loads every image file once and hands out shares of it, of masks made from it and of images combined with a mask.
/// The caller deletes what it gets, on the thread of the widgets; a value stays loaded while anybody holds it.
/// `hasAlpha` may be none everywhere.
class CGraphicResourcesManager {
public:
    CGraphicResourcesManager() = default;
    virtual ~CGraphicResourcesManager() = default;
    CGraphicResourcesManager(const CGraphicResourcesManager&) = delete;
    CGraphicResourcesManager& operator=(const CGraphicResourcesManager&) = delete;

    /// A file that can't be read gives none, and is not tried again until everything is purged.
    ISharedImage* GetImage(const char* path, bool* hasAlpha = nullptr);
    /// The image with the mask's brightness as its alpha; the plain image when there is no such mask.
    ISharedImage* GetImage(const char* path, const char* maskPath, bool* hasAlpha = nullptr);
    /// The same, without keeping the combination. `maskMissing` tells whether only the mask could not be read.
    ISharedImage* GetMaskedImage(const char* path, const char* maskPath, bool* maskMissing = nullptr, bool* hasAlpha = nullptr);
    /// The image as a grey bitmap.
    ISharedBitmap* GetMaskBitmap(const char* path);
    /// The image's alpha as a grey bitmap; none for an image without any.
    ISharedBitmap* GetAlphaMaskBitmap(const char* path);

    /// Releases what nobody else holds, or everything.
    void Purge(bool all);

    // The same without any cache.
    static ISharedImage* LoadImage(const char* path, bool* hasAlpha = nullptr);
    static ISharedImage* LoadImage(const char* path, const char* maskPath, bool* hasAlpha = nullptr);

private:
    struct SImage {
        /// None when the file can't be read.
        std::unique_ptr<ISharedImage> image;
        bool hasAlpha = false;
    };

    /// Answers from the cache; false when there is no entry.
    bool FindImage(const char* key, ISharedImage*& image, bool* hasAlpha) const;
    void StoreImage(const char* key, const ISharedImage* image, bool hasAlpha);
    template <class Create>
    ISharedBitmap* GetBitmap(const char* key, Create create);

    Core::TTextMap<std::unique_ptr<ISharedBitmap>> m_bitmaps;
    Core::TTextMap<SImage> m_images;
};

}
