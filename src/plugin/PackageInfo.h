#pragma once

#include "core/CharString.h"
#include "plugin/IPackageInfo.h"

namespace Nexel::Audio::Plugin {

class CPackageInfo : public virtual IPackageInfo {
public:
    CPackageInfo() = default;
    CPackageInfo(const char* manufacturer, const char* packageName, const char* variantName);

    void Assign(const IPackageInfo& source);

    const char* GetManufacturer() const override { return m_manufacturer.GetString(); }
    const char* GetPackageName() const override { return m_packageName.GetString(); }
    const char* GetVariantName() const override { return m_variantName.GetString(); }

private:
    Core::CCharString m_manufacturer;
    Core::CCharString m_packageName;
    Core::CCharString m_variantName;
};

}
