#pragma once

#include "core/ISerializable.h"
#include "core/NamedAttributes.h"
#include "core/TextMap.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AppEngine {

/// The element names that a skin has defined itself: each stands for another element, its "base_type", with default
/// attributes.
class CDefineParser : public virtual Serialization::ISerializable {
public:
    /// The log is not owned and may be null.
    explicit CDefineParser(Core::IMessageLog* log = nullptr) : m_log(log) {}

    /// Defines an element, anew if need be. A refused definition leaves the name undefined.
    virtual void Define(const char* elementName, const Containers::IConstNamedAttributes& attributes);
    /// Refuses, with a message, what has no "base_type" or stands for itself. A longer circle is not noticed.
    virtual bool AddDefinition(const char* elementName, const Containers::IConstNamedAttributes& attributes);
    void Undefine(const char* elementName);
    void Clear();

    /// Gives the element the default attributes that it lacks. Returns what the definition stands for, null for a name that
    /// is not defined; the text is good until the definition goes.
    const char* ApplyDefinition(const char* elementName, Containers::INamedAttributes& attributes) const;
    const char* GetBaseType(const char* elementName) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// Adds the stored definitions to those that are there, which win.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    Core::TTextMap<Containers::CNamedAttributes> m_definitions;
    Core::IMessageLog* m_log;
};

}
