#include "SkinEngine/model/ModelObjectContent.h"

#include <cmath>
#include <limits>

#include "core/TypeSerializer.h"
#include "SkinEngine/model/ModelValues.h"
#include "SkinEngine/model/ObjectsGroup.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;

bool WriteValue(IWriteDataStream& stream, const char* name, double value) {
    return stream.WriteDouble(name, value);
}
bool WriteValue(IWriteDataStream& stream, const char* name, const char* value) {
    return stream.WriteString(name, value ? value : "");
}
bool WriteValue(IWriteDataStream& stream, const char* name, const Serialization::ITypeSerializable& value) {
    return stream.WriteObject(name, Serialization::CTypeSerializer(&value));
}

/// False when the object does not offer C.
template <class C>
bool WriteAs(IWriteDataStream& stream, const char* name, const Runtime::IDynamicObject& object, bool& written) {
    const C* source = Runtime::QueryObject<C>(object);
    if (source)
        written = WriteValue(stream, name, source->GetValue());
    return source;
}

bool ReadValue(const IReadDataStream& stream, const char* name, ICaptureParam& object) {
    // What stands there may be no number, and leaves the value alone.
    double value = std::numeric_limits<double>::quiet_NaN();
    if (!stream.ReadDouble(name, value) || std::isnan(value))
        return false;
    object.SetValue(value);
    return true;
}

bool ReadValue(const IReadDataStream& stream, const char* name, ICaptureString& object) {
    char* text = nullptr;
    if (!stream.ReadString(name, text))
        return false;
    const std::unique_ptr<char[]> owned(text);
    object.SetValue(text);
    return true;
}

/// Curves, surfaces and custom properties.
template <class W>
bool ReadValue(const IReadDataStream& stream, const char* name, W& object) {
    // An incremental document may hold no more than one changed number of the value.
    std::unique_ptr<std::remove_cvref_t<typename W::Value>> value(stream.IsIncremental() ? object.GetValue().Clone() : nullptr);
    auto* read = value.get();
    Serialization::TRuntimeDeSerializer reader(&read);
    const bool ok = stream.ReadObject(name, reader);
    if (read != value.get())
        value.reset(read);
    if (!ok || !value)
        return false;
    object.SetValue(*value);
    return true;
}

bool ReadGroup(const IReadDataStream& stream, const char* name, Runtime::IDynamicObject& object) {
    IObjectsGroup* group = Runtime::QueryObject<IObjectsGroup>(object);
    if (!group)
        return false;
    CObjectsGroupContentDeSerializer reader(*group);
    return stream.ReadObject(name, reader);
}

}

bool WriteObjectContent(IWriteDataStream& stream, const char* name, const Runtime::IDynamicObject& object) {
    bool written = false;
    if (WriteAs<IConstCaptureParam>(stream, name, object, written) || WriteAs<IConstCaptureString>(stream, name, object, written) ||
        WriteAs<IConstCaptureCurve>(stream, name, object, written) || WriteAs<IConstCaptureSurface>(stream, name, object, written) ||
        WriteAs<IConstCaptureCustomProperty>(stream, name, object, written))
        return written;
    const IConstObjectsGroup* group = Runtime::QueryObject<IConstObjectsGroup>(object);
    return group && stream.WriteObject(name, CObjectsGroupContentSerializer(*group));
}

const char* GetObjectTypeInfo(const Runtime::IDynamicObject& object) {
    for (const char* kind : {Runtime::TypeIdOf<IConstCaptureParam>(), Runtime::TypeIdOf<IConstCaptureString>(),
                             Runtime::TypeIdOf<IConstCaptureCurve>(), Runtime::TypeIdOf<IConstCaptureSurface>(),
                             Runtime::TypeIdOf<IConstCaptureCustomProperty>(), Runtime::TypeIdOf<IConstObjectsGroup>()})
        if (object.GetObject(kind))
            return kind;
    return nullptr;
}

bool ReadObjectContent(IReadDataStream& stream, const char* name, Runtime::IDynamicObject& object) {
    const bool hasValue = ForValueInterfaces(object, [&](auto& value) {
        if (!ReadValue(stream, name, value) && !stream.IsIncremental())
            SetToDefault(value);
        return true;
    });
    return hasValue || ReadGroup(stream, name, object);
}

bool ImportObjectContent(IReadDataStream& stream, const char* name, Runtime::IDynamicObject& object) {
    return ForValueInterfaces(object, [&](auto& value) { return ReadValue(stream, name, value); }) || ReadGroup(stream, name, object);
}

}
