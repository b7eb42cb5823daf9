#pragma once

#include "core/IDataStream.h"

#include <memory>
#include <string_view>

namespace tinyxml2 {
class XMLDocument;
class XMLElement;
}

namespace Nexel::Serialization {

/// How a document stores a value. The system's own documents all use attributes.
enum EXmlStorageMode {
    kXmlAttributes = 0,    ///< an attribute named after the value
    kXmlNamedElements = 1, ///< a child element named after the value, with its text inside
    kXmlTypedElements = 2, ///< a child element named after the kind, with the value's name as an attribute
};

/// The values of one XML element. It does not own the element and may have none; then everything fails.
///
/// Numbers are written and read with a point whatever the locale. A value that is there but does not parse counts as
/// read and leaves the destination as it was, so initialise destinations. Names become element and attribute names
/// as they are: a write under one that XML does not allow ("2nd", "my knob") fails. Texts must be UTF-8.
class CXmlBaseDataObject : public IReadWriteDataStream {
public:
    CXmlBaseDataObject(tinyxml2::XMLElement* element, EXmlStorageMode mode, int version);

    void SetVersion(int version) { m_version = version; }

    /// Null without an element.
    const char* GetElementName() const;

    using IReadDataStream::ReadData;
    bool IsIncremental() const override { return false; }
    bool ReadBool(const char* name, bool& value) const override;
    bool ReadInt(const char* name, std::int32_t& value) const override;
    bool ReadInt64(const char* name, std::int64_t& value) const override;
    bool ReadFloat(const char* name, float& value) const override;
    bool ReadDouble(const char* name, double& value) const override;
    bool ReadString(const char* name, char*& text) const override;

    /// True for every value that exists; one that does not decode gives no block.
    bool ReadData(const char* name, void*& block, unsigned& size) const override;
    bool ReadObject(const char* name, IDeSerialize& target) const override;
    bool ReadDataInto(const char* name, void* destination, unsigned& size) const override;
    bool HasValue(const char* name) const override;

    /// Every write puts its value behind all others of its sort, also when it replaces one.
    bool WriteBool(const char* name, const bool& value) override;
    bool WriteInt(const char* name, const std::int32_t& value) override;
    bool WriteInt64(const char* name, const std::int64_t& value) override;
    bool WriteFloat(const char* name, const float& value) override;
    bool WriteDouble(const char* name, const double& value) override;
    bool WriteString(const char* name, const char* text) override;
    bool WriteData(const char* name, const void* block, unsigned size) override;
    bool WriteObject(const char* name, const ISerialize& source) override;

    /// The version is the caller's; it is not stored in the document.
    int GetVersion() const override { return m_version; }
    Containers::INamedAttributes* GetNamedAttributes() const override { return nullptr; }

    virtual bool RemoveValue(const char* name);
    virtual void Clear();

    /// The first child element that stands for the name, or null.
    tinyxml2::XMLElement* FindChild(const char* name) const;

    /// The text of a value, or null.
    const char* GetValueText(const char* name) const;

protected:
    void SetElement(tinyxml2::XMLElement* element) { m_element = element; }

private:
    tinyxml2::XMLElement* AppendChild(const char* name, const char* kind);
    bool WriteText(const char* name, const char* kind, const char* text);

    tinyxml2::XMLElement* m_element;
    EXmlStorageMode m_mode;
    int m_version;
};

/// Owns an XML document.
class CXmlDocHolder {
public:
    /// A document with a declaration and an empty root element.
    explicit CXmlDocHolder(const char* rootName);
    ~CXmlDocHolder();
    CXmlDocHolder(const CXmlDocHolder&) = delete;
    CXmlDocHolder& operator=(const CXmlDocHolder&) = delete;

protected:
    void AppendRoot(const char* rootName);

    const std::unique_ptr<tinyxml2::XMLDocument> m_document;
};

/// A whole XML document as a stream over its root element: presets, saved states, settings, the clipboard.
/// One thread at a time.
class CXmlDataObject : public CXmlDocHolder, public CXmlBaseDataObject {
public:
    CXmlDataObject(const char* rootName, EXmlStorageMode mode);

    /// Replaces the document; whatever its root is called, its values are read. After a failure there is no element
    /// and everything fails until a later load or `CreateDocument`.
    bool LoadFile(const char* path);

    /// A length of -1 means up to the first zero.
    bool LoadFromMemory(const char* text, int length);

    /// Writes the document, with line breaks, beside the file and then over it: a failure leaves the old file whole.
    bool SaveFile(const char* path) const;

    /// Hands out the document without line breaks in a new array, which the caller frees with `delete[]`.
    bool SaveToMemory(char*& text) const;

    /// Gives a document that lost its root in a failed load a new one.
    void CreateDocument(const char* rootName);

private:
    bool Load(std::string_view text);
};

}
