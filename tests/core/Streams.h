#pragma once

#include "core/MemDataObject.h"
#include "core/XmlDataObject.h"

#include <functional>
#include <string>

// What tests of documents share: objects made of a function, and texts as strings.

namespace Nexel::Serialization {

struct CWriter : ISerialize {
    explicit CWriter(std::function<bool(IWriteDataStream&)> write) : write(std::move(write)) {}
    bool Serialize(IWriteDataStream& stream) const override { return write(stream); }
    std::function<bool(IWriteDataStream&)> write;
};

struct CReader : IDeSerialize {
    explicit CReader(std::function<bool(IReadDataStream&)> read) : read(std::move(read)) {}
    bool DeSerialize(IReadDataStream& stream) override { return read(stream); }
    std::function<bool(IReadDataStream&)> read;
};

inline std::string ReadText(const IReadDataStream& stream, const char* name) {
    char* text = nullptr;
    if (!stream.ReadString(name, text))
        return "(missing)";
    const std::string result = text ? text : "(none)";
    delete[] text;
    return result;
}

/// A document as text, without its declaration.
inline std::string GetBody(const CXmlDataObject& document) {
    char* text = nullptr;
    document.SaveToMemory(text);
    const std::string result = text;
    delete[] text;
    const std::size_t declaration = result.find("?>");
    return declaration == result.npos ? result : result.substr(declaration + 2);
}

/// What an object writes, as the XML of an element "r".
inline std::string ToXml(const ISerialize& object) {
    CXmlDataObject document("r", kXmlAttributes);
    object.Serialize(document);
    return GetBody(document);
}

/// Reads an object from the XML of an element.
inline bool FromXml(const char* text, IDeSerialize& object) {
    CXmlDataObject document("r", kXmlAttributes);
    return document.LoadFromMemory(text, -1) && object.DeSerialize(document);
}

/// A document that says of itself that it holds only what changed.
struct CIncrementalDocument : CMemDataObject {
    bool IsIncremental() const override { return true; }
};

}
