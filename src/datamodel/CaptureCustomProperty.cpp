#include "datamodel/CaptureCustomProperty.h"

#include "datamodel/EmptyDynamicPropertyValue.h"

namespace Nexel::DataModel::Objects {

CConstCaptureCustomProperty::CConstCaptureCustomProperty(const IDynamicPropertyValue* value, bool owned)
    : TConstCaptureHolder(value ? value : new CEmptyDynamicPropertyValue(), owned || !value) {}

}
