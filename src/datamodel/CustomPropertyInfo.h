#pragma once

#include <memory>

#include "core/IDynamicPropertyValue.h"
#include "datamodel/ICustomPropertyInfo.h"
#include "datamodel/ObjectInfo.h"

namespace Nexel::DataModel::Objects {

/// Starts without texts, and with an empty value as prototype.
class CCustomPropertyInfo : public CObjectInfo, public virtual IConstCustomPropertyInfo {
public:
    /// Keeps a clone of the default value, which may be null.
    explicit CCustomPropertyInfo(const IDynamicPropertyValue* defaultValue = nullptr);
    CCustomPropertyInfo(const CCustomPropertyInfo& other);
    explicit CCustomPropertyInfo(const IConstCustomPropertyInfo& other);
    CCustomPropertyInfo& operator=(const CCustomPropertyInfo& other);

    const IDynamicPropertyValue& GetValuePrototype() const override;
    const IDynamicPropertyValue* GetDefaultValue() const override;
    Runtime::INamedObjectsFactory* GetMetadata() const override { return m_metadata; }

    /// Not owned, and passed on to copies. Fires nothing.
    void SetMetadata(Runtime::INamedObjectsFactory* metadata) { m_metadata = metadata; }

    /// Takes everything and fires the change event once. The form inherited from CObjectInfo takes the texts only.
    void Copy(const CCustomPropertyInfo& other);
    using CObjectInfo::Copy;

private:
    std::unique_ptr<IDynamicPropertyValue> m_prototype;
    std::unique_ptr<IDynamicPropertyValue> m_defaultValue;
    Runtime::INamedObjectsFactory* m_metadata = nullptr;
};

}
