#pragma once

#include "core/IDisconnect.h"
#include "core/IEventProvider.h"
#include "core/IVector.h"

namespace Nexel::DataModel {

/// A model object that stands for a number of items. The items themselves have names in the model's dictionary: those of
/// the collection "knobs" are made from "knobs[0]", "knobs[1]" ...
class IConstCollection : public virtual Containers::IConstCount, public virtual Core::IDisconnect {
public:
    static constexpr const char* kTypeName = "IConstCollection";
    static constexpr const char* kTypeId = "{678763D0-382C-4946-A1B9-5F13ACD72127}";

    /// Before the items change, with the new count.
    virtual Core::TIArgEventProvider<int>& GetCountChangingEvent() const = 0;
    /// After they have.
    virtual Core::IEventProvider& GetCountChangedEvent() const = 0;

    /// Builds an item on trial while the skin is compiled, once.
    virtual bool PreCompile() = 0;
};

class ICollection : public virtual IConstCollection, public virtual Containers::ICount {
public:
    static constexpr const char* kTypeName = "ICollection";
    static constexpr const char* kTypeId = "{933F7F5A-E9E7-41f1-BD26-D139A3175F33}";
};

}
