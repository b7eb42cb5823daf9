#pragma once

#include <boost/unordered_map.hpp>
#include <memory>

#include "graphics/Font.h"

namespace Nexel::Graphics {

/// Lends native fonts: one for all descriptions that are the same by `IsSameFont`.
class CFontManager {
public:
    CFontManager() = default;
    virtual ~CFontManager() = default;
    CFontManager(const CFontManager&) = delete;
    CFontManager& operator=(const CFontManager&) = delete;

    /// May be none. Every call is matched by a `ReleaseNativeFont` with the same description.
    virtual Quartz::Font* AcquireNativeFont(const IFontDescription& description);
    virtual void ReleaseNativeFont(const IFontDescription& description);

private:
    struct SEntry {
        Quartz::Ref<Quartz::Font> font;
        int count = 0;
    };
    struct SHash {
        std::size_t operator()(const CFontDescription& description) const;
    };
    struct SEquals {
        bool operator()(const CFontDescription& a, const CFontDescription& b) const { return IsSameFont(a, b); }
    };

    boost::unordered_map<CFontDescription, SEntry, SHash, SEquals> m_fonts;
};

/// A font that borrows its native font from a manager, which must outlive it.
class CSharedFont : public CFontDescription, public virtual IFont {
public:
    explicit CSharedFont(CFontManager& manager);
    CSharedFont(CFontManager& manager, const IFontDescription& description);
    CSharedFont(const CSharedFont& other);
    ~CSharedFont() override;

    IFont* Clone() const override { return new CSharedFont(*this); }
    Quartz::Font* UpdateNativeFont() const override { return GetNativeFont(); }
    Quartz::Font* GetNativeFont() const override;

private:
    void OnChanged() { m_dirty = true; }
    void GiveBack() const;

    CFontManager& m_manager;
    mutable Quartz::Font* m_native = nullptr;
    /// The description under which the native font was borrowed: the own one may have changed since.
    mutable std::unique_ptr<CFontDescription> m_borrowed;
    mutable bool m_dirty = true;
    Core::TCommand<CSharedFont> m_onChanged{this, &CSharedFont::OnChanged};
};

/// The manager of the process.
CFontManager& GetFontManager();

/// The platform's font for buttons and menus.
Quartz::Ref<Quartz::Font> GetSystemUIFont();
/// The font of every text that has none of its own.
const IFont& GetDefaultSharedFont();
const IFontDescription& GetDefaultFontDescription();

/// Fonts come from the platform only: this always answers false.
bool LoadFontFile(const char* path);
void UnloadFontFile(const char* path);

}
