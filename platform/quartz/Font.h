#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/quartz/Object.h"

namespace Quartz {

enum EFontTraits : unsigned { kFontItalic = 1, kFontBold = 2 };

/// A font face at one size. Never changes, so that threads may share it.
class Font final : public Object {
public:
    /// `size`: the height of the letters' square in the units of the context, which are pixels unless it is scaled.
    /// A name that isn't installed gives the nearest font that is. None when the name is no valid text or the size is below 0.
    static Ref<Font> Create(const char* name, double size);
    /// The font of buttons and menus.
    static Ref<Font> CreateSystemFont();
    /// The same font with these of its traits (EFontTraits) and no others.
    Ref<Font> CopyWithTraits(double size, unsigned traits) const;

    /// The family that is really used; `GetName` is the one that was asked for.
    const std::string& GetFamilyName() const { return m_family; }
    const std::string& GetName() const { return m_name; }
    double GetSize() const { return m_size; }
    unsigned GetTraits() const { return m_traits; }

private:
    Font(std::string name, std::string family, double size, unsigned traits)
        : m_name(std::move(name)), m_family(std::move(family)), m_size(size), m_traits(traits) {}
    ~Font() override = default;

    std::string m_name;
    std::string m_family;
    double m_size;
    unsigned m_traits;
};

/// From now on only the fonts of these files are used, and nothing of the user's settings: the same text looks the same on every
/// machine that has the files. Without any, it is the fonts of the system again.
void SetFontFiles(std::vector<std::string> files);

}
