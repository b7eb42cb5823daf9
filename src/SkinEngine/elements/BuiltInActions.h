#pragma once

#include "SkinEngine/elements/Forward.h"

namespace Nexel::AppEngine {

class ICustomActionFactory;

/// A type of ACTION that every skin knows. The module that has it declares it once, while it is loaded:
///
///     const CBuiltInAction openUrl("OpenUrl", []() -> ICustomActionFactory* { return new COpenURLActionFactory; });
class CBuiltInAction {
public:
    using CCreate = ICustomActionFactory* (*)();

    /// The name must live as long as the process. `create`: a new factory for each skin, which will own it.
    CBuiltInAction(const char* typeName, CCreate create);

    /// Gives the model factory one factory of each type.
    static void RegisterAll(CSkinModelFactory& modelFactory);
};

}
