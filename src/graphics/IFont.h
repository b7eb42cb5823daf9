#pragma once

#include "graphics/Forward.h"

namespace Nexel::Graphics {

/// What a font should look like. Setters that change nothing raise no event.
class IFontDescription {
public:
    virtual ~IFontDescription() = default;

    virtual void SetName(const char* name) = 0;
    virtual const char* GetName() const = 0;
    /// 0: the natural width of the letters.
    virtual void SetWidth(int width) = 0;
    virtual int GetWidth() const = 0;
    /// In pixels; the letters' square is three quarters of it.
    virtual void SetHeight(int height) = 0;
    virtual int GetHeight() const = 0;
    /// 0 default, 1 anti-aliased, 2 cleartype, 3 not anti-aliased.
    virtual void SetQuality(int quality) = 0;
    virtual int GetQuality() const = 0;
    /// 400 normal, 700 bold; others look normal.
    virtual void SetWeight(int weight) = 0;
    virtual int GetWeight() const = 0;
    virtual void SetItalic(bool italic) = 0;
    virtual bool IsItalic() const = 0;
    virtual void SetUnderline(bool underline) = 0;
    virtual bool IsUnderline() const = 0;
    /// Kept, but not drawn.
    virtual void SetStrikeOut(bool strikeOut) = 0;
    virtual bool IsStrikeOut() const = 0;
    /// The angle of text in degrees, counter-clockwise.
    virtual void SetEscapement(float degrees) = 0;
    virtual float GetEscapement() const = 0;

    /// Copies everything, but does nothing when the other differs in no more than width, quality, underline and strike-out.
    virtual void Assign(const IFontDescription& other) = 0;
};

/// A description with the platform's font for it, which follows the description.
class IFont : public virtual IFontDescription {
public:
    /// The caller deletes it.
    virtual IFont* Clone() const = 0;
    /// Stays the font's own, and may be none.
    virtual Quartz::Font* UpdateNativeFont() const = 0;
    virtual Quartz::Font* GetNativeFont() const = 0;
};

}
