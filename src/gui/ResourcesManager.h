#pragma once

#include "graphics/GraphicResourcesManager.h"
#include "gui/Forward.h"

namespace Nexel::GUI {

/// What the skins of a process share: loaded images, masks and fonts. For the thread that builds and closes skins.
class CResourcesManager {
public:
    static CResourcesManager& GetInstance();
    static Graphics::CFontManager& GetFontManager();

    virtual ~CResourcesManager() = default;
    CResourcesManager(const CResourcesManager&) = delete;
    CResourcesManager& operator=(const CResourcesManager&) = delete;

    Graphics::CGraphicResourcesManager& GetGraphicResources() { return m_graphicResources; }
    /// None for every file: the platform has cursors of its own only (see `CCursor::CreateSystemCursor`).
    CCursor* GetCursor(const char* path) const;
    /// Releases what no widget holds any more, or everything. To be called when a skin was closed.
    void Purge(bool all) { m_graphicResources.Purge(all); }

private:
    CResourcesManager() = default;

    Graphics::CGraphicResourcesManager m_graphicResources;
};

}
