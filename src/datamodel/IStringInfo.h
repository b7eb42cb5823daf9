#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::DataModel::Objects {

/// Describes a text. None of its own texts is ever null.
class IConstStringInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetDefaultValue() const = 0;
};

}
