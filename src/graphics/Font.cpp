#include "graphics/Font.h"

namespace Nexel::Graphics {

CFontDescription::SValues CFontDescription::GetValues(const IFontDescription& source) {
    return {source.GetName(),  source.GetWidth(),    source.GetHeight(),   source.GetQuality(),   source.GetWeight(),
            source.IsItalic(), source.IsUnderline(), source.IsStrikeOut(), source.GetEscapement()};
}

CFontDescription::CFontDescription(const CFontDescription& other) : IFontDescription(), m_values(other.m_values) {}

CFontDescription::CFontDescription(const IFontDescription& other) {
    CFontDescription::Assign(other);
}

void CFontDescription::SetName(const char* name) {
    if (m_values.name == name)
        return;
    m_values.name = name;
    m_changed.Notify();
}

void CFontDescription::Assign(const IFontDescription& other) {
    if (IsSameFont(*this, other))
        return;
    m_values = GetValues(other);
    m_changed.Notify();
}

bool IsSameFont(const IFontDescription& first, const IFontDescription& second) {
    return Core::CCharString(first.GetName()) == second.GetName() && first.GetHeight() == second.GetHeight() &&
           first.GetWeight() == second.GetWeight() && first.IsItalic() == second.IsItalic() &&
           first.GetEscapement() == second.GetEscapement();
}

CFont::CFont(const IFontDescription& description) : CFontDescription(description) {
    GetChangeEvent().AddListener(m_onChanged);
}

CFont::CFont(Quartz::Ref<Quartz::Font> native) {
    GetChangeEvent().AddListener(m_onChanged);
    CFont::SetNativeFont(std::move(native));
}

CFont::CFont(const CFont& other) : IFontDescription(), IFont(), CFontDescription(other) {
    GetChangeEvent().AddListener(m_onChanged);
}

CFont::~CFont() {
    GetChangeEvent().RemoveListener(&m_onChanged);
}

Quartz::Font* CFont::GetNativeFont() const {
    if (m_dirty)
        m_native = CreateNativeFont(*this);
    m_dirty = false;
    return m_native.Get();
}

void CFont::SetNativeFont(Quartz::Ref<Quartz::Font> native) {
    m_native = std::move(native);
    if (m_native)
        FillFontDescription(*m_native, *this);
    else
        Assign(CFontDescription());
    m_dirty = false;
}

Quartz::Ref<Quartz::Font> CFont::DetachNativeFont() {
    GetNativeFont();
    return std::move(m_native);
}

Quartz::Ref<Quartz::Font> CreateNativeFont(const IFontDescription& description) {
    constexpr int kBold = 700;
    const double size = description.GetHeight() * GetPointsPerPixel();
    const Quartz::Ref<Quartz::Font> font = Quartz::Font::Create(description.GetName(), size);
    const unsigned traits = (description.IsItalic() ? Quartz::kFontItalic : 0u) |
                            (description.GetWeight() == kBold ? Quartz::kFontBold : 0u);
    return font && traits ? font->CopyWithTraits(size, traits) : font;
}

void FillFontDescription(const Quartz::Font& native, IFontDescription& description) {
    description.SetUnderline(false);
    description.SetStrikeOut(false);
    description.SetQuality(2);
    description.SetEscapement(0.0f);
    description.SetWidth(0);
    description.SetName(native.GetFamilyName().c_str());
    description.SetHeight(static_cast<int>(native.GetSize() * 1.3333334));
    description.SetItalic((native.GetTraits() & Quartz::kFontItalic) != 0);
    description.SetWeight(native.GetTraits() & Quartz::kFontBold ? 700 : 400);
}

}
