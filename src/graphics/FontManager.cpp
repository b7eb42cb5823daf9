#include "graphics/FontManager.h"

#include "core/StringHash.h"

namespace Nexel::Graphics {

std::size_t CFontManager::SHash::operator()(const CFontDescription& description) const {
    return Core::CCharStringHash()(description.GetName());
}

Quartz::Font* CFontManager::AcquireNativeFont(const IFontDescription& description) {
    const auto [entry, isNew] = m_fonts.try_emplace(CFontDescription(description));
    if (isNew)
        entry->second.font = CFont(description).DetachNativeFont();
    ++entry->second.count;
    return entry->second.font.Get();
}

void CFontManager::ReleaseNativeFont(const IFontDescription& description) {
    const auto entry = m_fonts.find(CFontDescription(description));
    if (entry != m_fonts.end() && --entry->second.count == 0)
        m_fonts.erase(entry);
}

CSharedFont::CSharedFont(CFontManager& manager) : m_manager(manager) {
    GetChangeEvent().AddListener(m_onChanged);
}

CSharedFont::CSharedFont(CFontManager& manager, const IFontDescription& description)
    : CFontDescription(description), m_manager(manager) {
    GetChangeEvent().AddListener(m_onChanged);
}

CSharedFont::CSharedFont(const CSharedFont& other) : IFontDescription(), IFont(), CFontDescription(other), m_manager(other.m_manager) {
    GetChangeEvent().AddListener(m_onChanged);
}

CSharedFont::~CSharedFont() {
    GetChangeEvent().RemoveListener(&m_onChanged);
    GiveBack();
}

void CSharedFont::GiveBack() const {
    if (m_borrowed)
        m_manager.ReleaseNativeFont(*m_borrowed);
    m_borrowed.reset();
}

Quartz::Font* CSharedFont::GetNativeFont() const {
    if (m_dirty) {
        GiveBack();
        m_borrowed = std::make_unique<CFontDescription>(static_cast<const IFontDescription&>(*this));
        m_native = m_manager.AcquireNativeFont(*m_borrowed);
        m_dirty = false;
    }
    return m_native;
}

CFontManager& GetFontManager() {
    static CFontManager manager;
    return manager;
}

Quartz::Ref<Quartz::Font> GetSystemUIFont() {
    static const Quartz::Ref<Quartz::Font> font = Quartz::Font::CreateSystemFont();
    return font;
}

const IFont& GetDefaultSharedFont() {
    static const CSharedFont font(GetFontManager(), CFont(GetSystemUIFont()));
    font.GetNativeFont();
    return font;
}

const IFontDescription& GetDefaultFontDescription() {
    return GetDefaultSharedFont();
}

bool LoadFontFile(const char*) {
    return false;
}

void UnloadFontFile(const char*) {}

}
