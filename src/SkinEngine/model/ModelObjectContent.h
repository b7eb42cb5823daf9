#pragma once

namespace Nexel::Runtime {
class IDynamicObject;
}

namespace Nexel::Serialization {
class IReadDataStream;
class IWriteDataStream;
}

namespace Nexel::AppEngine {

// One model object's value as one value of a document, whatever kind of object it is: parameter, text, curve, surface,
// custom property or group.

/// False for an object of another kind, which writes nothing.
bool WriteObjectContent(Serialization::IWriteDataStream& stream, const char* name, const Runtime::IDynamicObject& object);

/// A value that the document lacks makes the object go back to its default, or stay as it is when the document is
/// incremental; both are successes. False for an object that has no value to write to.
bool ReadObjectContent(Serialization::IReadDataStream& stream, const char* name, Runtime::IDynamicObject& object);

/// For documents of unknown origin: false, and the object stays as it is, unless there is a value of its kind.
bool ImportObjectContent(Serialization::IReadDataStream& stream, const char* name, Runtime::IDynamicObject& object);

/// Says what kind of object it is: the identifier of its read-only interface, or null. Documents and the clipboard keep it
/// beside the value, which fits objects of the same kind only.
const char* GetObjectTypeInfo(const Runtime::IDynamicObject& object);

}
