#pragma once

#include <memory>

#include "core/CharString.h"
#include "core/ISerializable.h"

namespace Nexel::Containers {
class IConstNamedAttributes;
}

namespace Nexel::AppEngine {

class IParserElementHandler;

/// One use of recorded elements, with its own parameters.
class IParsedTemplateInstance {
public:
    /// Hands the elements to the handler. False when it stopped at the place for the inner content, inside the elements
    /// around it: whoever has handed over that content calls again for the rest.
    virtual bool Replay() = 0;

    /// The text with the parameters put in for "$name$".
    virtual Core::CCharString ExpandParameters(const char* text) const = 0;
    virtual ~IParsedTemplateInstance() = default;
};

/// Recorded elements: a TEMPLATE, the body of a REPEAT or the content of a collection.
class IParsedTemplate {
public:
    /// The arguments replace the template's own parameters or add to them. The template and the handler must outlive the
    /// instance.
    virtual std::unique_ptr<IParsedTemplateInstance> Instantiate(const Containers::IConstNamedAttributes& arguments,
                                                                 IParserElementHandler& handler) = 0;
    /// With their defaults.
    virtual const Containers::IConstNamedAttributes& GetParameters() const = 0;
    /// How many instances are alive.
    virtual int GetInstancesCount() const = 0;
    virtual ~IParsedTemplate() = default;
};

/// Recorded elements by name. Reading from a document adds to what is there, which wins; the place for the inner content is
/// not part of the document.
class IParsedTemplatesMap : public virtual Serialization::ISerializable {
public:
    /// Null when there is none.
    virtual IParsedTemplate* FindTemplate(const char* name) = 0;
    /// Gives it away.
    virtual std::unique_ptr<IParsedTemplate> RemoveTemplate(const char* name) = 0;
};

}
