#pragma once

#include <memory>

#include "core/IDynamicObject.h"

namespace Nexel::DataModel {

/// Keeps a named object in memory, though not connected or known by its name. It may be let go of on any thread.
using CObjectHold = std::shared_ptr<const void>;

/// Offered by named objects that may go before their model does, as those of a collection's item do.
class CObjectKeeper {
public:
    static constexpr const char* kTypeName = "CObjectKeeper";
    static constexpr const char* kTypeId = "{5B0C2E57-6F0D-4C58-9E0B-7A41D3C8B912}";

    CObjectHold Hold() const { return m_token; }
    bool IsHeld() const { return m_token.use_count() > 1; }

private:
    CObjectHold m_token = std::make_shared<char>();
};

/// For whoever keeps a pointer to an object that it has found by name; on the model's thread. Null for no object, and for one that
/// lives as long as its model.
inline CObjectHold HoldObject(const Runtime::IDynamicObject* object) {
    const CObjectKeeper* keeper = object ? Runtime::QueryObject<CObjectKeeper>(*object) : nullptr;
    return keeper ? keeper->Hold() : nullptr;
}

}
