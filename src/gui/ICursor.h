#pragma once

#include "gui/Forward.h"

namespace Nexel::GUI {

/// A shape of the pointer.
class ICursor {
public:
    virtual ~ICursor() = default;

    /// The platform's cursor, which stays this object's, or none.
    virtual NativeObject* GetNativeCursor() const = 0;
    /// Takes over a reference to another one. The one that it has already changes nothing.
    virtual void SetNativeCursor(NativeObject* cursor) = 0;
    /// Another one with the same platform's cursor; the caller deletes it.
    virtual ICursor* Clone() const = 0;
};

}
