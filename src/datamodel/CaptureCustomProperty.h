#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/ICaptureObject.h"

namespace Nexel::DataModel::Objects {

class CConstCaptureCustomProperty
    : public TConstCaptureHolder<IConstCaptureCustomProperty, CCustomPropertyInfo, IDynamicPropertyValue> {
public:
    /// Without a value it starts with a CEmptyDynamicPropertyValue.
    explicit CConstCaptureCustomProperty(const IDynamicPropertyValue* value = nullptr, bool owned = true);
};

class CCaptureCustomProperty : public TCaptureHolder<ICaptureCustomProperty, CConstCaptureCustomProperty> {};

}
