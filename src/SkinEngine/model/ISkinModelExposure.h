#pragma once

namespace Nexel::AppEngine {

/// A set of object names: those that a skin uses, or those that it shows to others. Objects whose names are not in the
/// set of used names need not be made.
class ISkinModelExposure {
public:
    /// Adds a name and whatever it is a part of: "gain.default.unit" also adds "gain" and "gain.default". In a name with
    /// "*", each "*" stands for any run of characters, dots included; "*" alone is every name.
    virtual void Expose(const char* name) = 0;
    virtual bool IsExposed(const char* name) const = 0;
    virtual ~ISkinModelExposure() = default;
};

}
