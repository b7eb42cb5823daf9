#pragma once

namespace Nexel::Audio::Plugin {

/// The package that a plug-in belongs to; its texts name the user's folders. Never null.
class IPackageInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    /// The product family.
    virtual const char* GetPackageName() const = 0;
    virtual const char* GetVariantName() const = 0;
    virtual ~IPackageInfo() = default;
};

}
