#include "SkinEngine/elements/BuiltInActions.h"

#include <map>
#include <string_view>

#include "SkinEngine/SkinModelFactory.h"

namespace Nexel::AppEngine {

namespace {

/// There before the first type declares itself.
std::map<std::string_view, CBuiltInAction::CCreate>& GetTypes() {
    static std::map<std::string_view, CBuiltInAction::CCreate> types;
    return types;
}

}

CBuiltInAction::CBuiltInAction(const char* typeName, CCreate create) {
    GetTypes().emplace(typeName, create);
}

void CBuiltInAction::RegisterAll(CSkinModelFactory& modelFactory) {
    for (const auto& [name, create] : GetTypes())
        modelFactory.AddActionFactory(name.data(), create(), true);
}

}
