// The images that attributes name, with their masks.

#include "graphics/GraphicResourcesManager.h"
#include "graphics/IBitmap.h"
#include "graphics/ImageGraphics.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

using Core::CCharString;

SSkinImage ReadImageAttribute(CSkinUIElementsHandler& handler, const CAttributes& attributes,
                              const std::vector<const char*>& nameParts) {
    SSkinImage result;
    CSkinParser& parser = handler.GetParser();
    const std::optional<CCharString> path = parser.FindFileAttributeVariant(attributes, nameParts);
    if (!path)
        return result;

    Graphics::CGraphicResourcesManager& resources = handler.GetResources();
    const bool useMasks = !IsOn(attributes, "ignore_mask_files");
    std::optional<CCharString> maskPath;
    if (useMasks && !IsOn(attributes, "ignore_mask_file"))
        maskPath = parser.FindDerivedFileAttribute(attributes, nameParts, {"_mask"});
    result.image.reset(maskPath ? resources.GetImage(path->GetString(), maskPath->GetString(), &result.hasAlpha)
                                : resources.GetImage(path->GetString(), &result.hasAlpha));
    if (!result.image)
        handler.GetModelFactory().ReportWarning({path->GetString(), " is damaged, too large or no image."});
    if (!result.image || !useMasks || IsOn(attributes, "ignore_mouse_mask_file"))
        return result;

    if (const auto mousePath = parser.FindDerivedFileAttribute(attributes, nameParts, {"_mouse", "_mask"}))
        result.mask.reset(resources.GetMaskBitmap(mousePath->GetString()));
    else if (result.hasAlpha)
        result.mask.reset(resources.GetAlphaMaskBitmap(path->GetString()));
    return result;
}

Graphics::EDrawMode GetDrawModeAttribute(const CAttributes& attributes) {
    using Graphics::EDrawMode;
    return IsOn(attributes, "stretch") ? EDrawMode::Stretch : IsOn(attributes, "repeat") ? EDrawMode::Repeat : EDrawMode::Normal;
}

}
