#include "plugin/PackageInfo.h"

namespace Nexel::Audio::Plugin {

CPackageInfo::CPackageInfo(const char* manufacturer, const char* packageName, const char* variantName)
    : m_manufacturer(manufacturer), m_packageName(packageName), m_variantName(variantName) {}

void CPackageInfo::Assign(const IPackageInfo& source) {
    m_manufacturer = source.GetManufacturer();
    m_packageName = source.GetPackageName();
    m_variantName = source.GetVariantName();
}

}
