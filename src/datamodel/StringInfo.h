#pragma once

#include "datamodel/IStringInfo.h"
#include "datamodel/ObjectInfo.h"

namespace Nexel::DataModel::Objects {

/// All its texts start empty.
class CStringInfo : public CObjectInfo, public virtual IConstStringInfo {
public:
    CStringInfo();
    CStringInfo(const CStringInfo& other) = default;
    CStringInfo& operator=(const CStringInfo& other);

    const char* GetDefaultValue() const override;

    /// Fires the change event even when the text stays the same.
    void SetDefaultValue(const char* text);

    /// Takes all texts and fires the change event once.
    void Copy(const IConstStringInfo& other);
    using CObjectInfo::Copy;

private:
    Core::CCharString m_defaultValue;
};

}
