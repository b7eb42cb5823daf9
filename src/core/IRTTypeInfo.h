#pragma once

namespace Nexel::Runtime {

/// The name and the identifier of a type. Records live until the process ends; both texts are static.
class IRTTypeInfo {
public:
    /// The name for people, as messages show it.
    virtual const char* GetTypeName() const = 0;

    /// The identifier: a GUID written as text. Compared byte for byte, letter case included.
    virtual const char* GetTypeId() const = 0;

    virtual ~IRTTypeInfo() = default;
};

}
