#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "graphics/IFont.h"
#include "platform/quartz/Font.h"

namespace Nexel::Graphics {

class CFontDescription : public virtual IFontDescription {
public:
    CFontDescription() = default;
    /// A copy of everything but the listeners.
    CFontDescription(const CFontDescription& other);
    explicit CFontDescription(const IFontDescription& other);
    CFontDescription& operator=(const CFontDescription&) = delete;

    void SetName(const char* name) override;
    const char* GetName() const override { return m_values.name.GetString(); }
    void SetWidth(int width) override { Change(m_values.width, width); }
    int GetWidth() const override { return m_values.width; }
    void SetHeight(int height) override { Change(m_values.height, height); }
    int GetHeight() const override { return m_values.height; }
    void SetQuality(int quality) override { Change(m_values.quality, quality); }
    int GetQuality() const override { return m_values.quality; }
    void SetWeight(int weight) override { Change(m_values.weight, weight); }
    int GetWeight() const override { return m_values.weight; }
    void SetItalic(bool italic) override { Change(m_values.italic, italic); }
    bool IsItalic() const override { return m_values.italic; }
    void SetUnderline(bool underline) override { Change(m_values.underline, underline); }
    bool IsUnderline() const override { return m_values.underline; }
    void SetStrikeOut(bool strikeOut) override { Change(m_values.strikeOut, strikeOut); }
    bool IsStrikeOut() const override { return m_values.strikeOut; }
    void SetEscapement(float degrees) override { Change(m_values.escapement, degrees); }
    float GetEscapement() const override { return m_values.escapement; }
    void Assign(const IFontDescription& other) override;

    /// Raised once after every change.
    Core::IEventProvider& GetChangeEvent() const { return m_changed; }

private:
    struct SValues {
        Core::CCharString name;
        int width = 0;
        int height = 0;
        int quality = 1;
        int weight = 400;
        bool italic = false;
        bool underline = false;
        bool strikeOut = false;
        float escapement = 0.0f;
    };

    static SValues GetValues(const IFontDescription& source);
    template <class T>
    void Change(T& member, T value) {
        if (member == value)
            return;
        member = value;
        m_changed.Notify();
    }

    SValues m_values;
    mutable Core::CEventProvider m_changed;
};

/// Whether two descriptions have the same native font: width, quality, underline and strike-out don't count.
bool IsSameFont(const IFontDescription& first, const IFontDescription& second);

/// A font with a native font of its own.
class CFont : public CFontDescription, public virtual IFont {
public:
    explicit CFont(const IFontDescription& description);
    /// Describes the given font; the default description for none.
    explicit CFont(Quartz::Ref<Quartz::Font> native);
    CFont(const CFont& other);
    ~CFont() override;

    IFont* Clone() const override { return new CFont(*this); }
    Quartz::Font* UpdateNativeFont() const override { return GetNativeFont(); }
    Quartz::Font* GetNativeFont() const override;

    /// Describes the given font from now on.
    virtual void SetNativeFont(Quartz::Ref<Quartz::Font> native);
    /// Gives the native font away. The font has none then, until its description changes.
    virtual Quartz::Ref<Quartz::Font> DetachNativeFont();

private:
    void OnChanged() { m_dirty = true; }

    mutable Quartz::Ref<Quartz::Font> m_native;
    mutable bool m_dirty = true;
    Core::TCommand<CFont> m_onChanged{this, &CFont::OnChanged};
};

/// The platform's font for a description; none when the name is no valid text.
Quartz::Ref<Quartz::Font> CreateNativeFont(const IFontDescription& description);
void FillFontDescription(const Quartz::Font& native, IFontDescription& description);

/// Pixels of the letters' square per pixel of a description's height.
constexpr double GetPointsPerPixel() {
    return 0.75;
}

}
