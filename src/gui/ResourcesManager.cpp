#include "gui/ResourcesManager.h"

#include "graphics/FontManager.h"

namespace Nexel::GUI {

CResourcesManager& CResourcesManager::GetInstance() {
    static CResourcesManager instance;
    return instance;
}

Graphics::CFontManager& CResourcesManager::GetFontManager() {
    return Graphics::GetFontManager();
}

CCursor* CResourcesManager::GetCursor(const char*) const {
    return nullptr;
}

}
