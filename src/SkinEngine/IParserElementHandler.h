#pragma once

namespace Nexel::Containers {
class INamedAttributes;
}

namespace Nexel::AppEngine {

/// Receives the elements of a skin one after the other, from a file or from a recording. Every start has its end.
class IParserElementHandler {
public:
    /// The attributes are the handler's to change, and are good during the call only. False when something was wrong.
    virtual bool StartElement(const char* name, Containers::INamedAttributes& attributes) = 0;
    virtual bool EndElement(const char* name) = 0;
    /// True when it takes no more elements.
    virtual bool HasStopped() const { return false; }
    virtual ~IParserElementHandler() = default;
};

}
