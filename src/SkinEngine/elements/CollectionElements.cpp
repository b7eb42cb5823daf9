// The elements whose content is built once for each item of a collection.

#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/elements/SkinUICollectionItemFactory.h"

namespace Nexel::AppEngine {
namespace {

template <bool (CSkinModelFactory::*Begin)(const CAttributes&)>
bool BeginItems(CSkinUIElementsHandler& handler, const CAttributes& attributes) {
    return (handler.GetModelFactory().*Begin)(attributes);
}

template <bool (CSkinModelFactory::*Attach)(std::unique_ptr<ISkinCollectionItemFactory>)>
void EndItems(CSkinUIElementsHandler& handler) {
    std::unique_ptr<IParsedTemplate> content = handler.GetParser().EndContentRecording();
    if (!content)
        return;
    ISkinUI& parent = handler.GetOwnerUI() ? *handler.GetOwnerUI() : handler.GetSkinUI();
    (handler.GetModelFactory().*Attach)(std::make_unique<CSkinUICollectionItemFactory>(handler, parent, std::move(content)));
}

constexpr SSkinElement kElements[] = {
    {"COLLECTION", nullptr, BeginItems<&CSkinModelFactory::BeginCollection>,
     EndItems<&CSkinModelFactory::AttachCollectionItemFactory>},
    {"FOREACH", nullptr, BeginItems<&CSkinModelFactory::BeginForEach>, EndItems<&CSkinModelFactory::AttachForEachItemFactory>},
};

}

constinit const std::span<const SSkinElement> kCollectionElements(kElements);

}
