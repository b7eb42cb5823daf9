#pragma once

#include "core/INamedAttributes.h"
#include "core/ISerializable.h"

#include <memory>

namespace Nexel::Core {
class CCharString;
}

namespace Nexel::Containers {

/// The set of named texts. One thread at a time.
class CNamedAttributes : public INamedAttributes {
public:
    CNamedAttributes();
    CNamedAttributes(const CNamedAttributes& other);
    explicit CNamedAttributes(const IConstNamedAttributes& other);
    ~CNamedAttributes() override;
    CNamedAttributes& operator=(const CNamedAttributes& other);
    CNamedAttributes& operator=(const IConstNamedAttributes& other);

    const char* GetAttribute(const char* name) const override;
    IConstValueIterator<const char*>* CreateNamesIterator() const override;
    IConstValueIterator<const char*>* CreateValuesIterator() const override;
    void SetAttribute(const char* name, const char* value) override;
    void RemoveAttribute(const char* name) override;
    void Clear() override;
    virtual int GetCount() const;

    /// Sets every pair of the source here; others stay.
    void CopyFrom(const IConstNamedAttributes& source);

private:
    struct SPairs;
    std::unique_ptr<SPairs> m_pairs;
};

bool AttributeEquals(const IConstNamedAttributes& set, const char* name, const char* text);

// Typed values of attributes: the default when the name is absent or its value does not begin with a number. Numbers
// are written with a point in every locale.
int GetIntAttribute(const IConstNamedAttributes& set, const char* name, int defaultValue);
double GetDoubleAttribute(const IConstNamedAttributes& set, const char* name, double defaultValue);
float GetFloatAttribute(const IConstNamedAttributes& set, const char* name, float defaultValue);

/// The number behind the "#" of a colour, red in bits 16 to 23, green in 8 to 15, blue in 0 to 7. False without a "#".
bool GetColorAttribute(const IConstNamedAttributes& set, const char* name, unsigned long& rgb);

/// `Color` is made from its red, green and blue bytes.
template <class Color>
Color GetColorAttribute(const IConstNamedAttributes& set, const char* name, const Color& defaultValue) {
    unsigned long rgb = 0;
    if (!GetColorAttribute(set, name, rgb))
        return defaultValue;
    return Color{static_cast<unsigned char>(rgb >> 16), static_cast<unsigned char>(rgb >> 8), static_cast<unsigned char>(rgb)};
}

/// A path, a relative one seen from the folder, in a new array that the caller frees; null when the name is absent.
char* GetPathAttribute(const IConstNamedAttributes& set, const char* name, const char* baseFolder);

/// When names stand for several others, a few lines grow to any length.
constexpr int kLongestExpansion = 1 << 22;

/// Replaces names between two delimiters by their values: with a = 1, "$a$ dB" becomes "1 dB". The delimiter that
/// closes one name also opens the next. True when the text changed.
///
/// After `kLongestExpansion` characters the names that are left stay as they are, in one text as well as in a whole set.
bool ReplaceVariables(const IConstNamedAttributes& variables, Core::CCharString& text, char delimiter);
bool ReplaceVariablesInAttributes(const IConstNamedAttributes& variables, INamedAttributes& target, char delimiter);

}

namespace Nexel::Serialization {

/// Writes a set, sorted by name, as the object "namedValues". The set is not owned.
class CNamedAttributesSerializer : public ISerialize {
public:
    explicit CNamedAttributesSerializer(const Containers::CNamedAttributes& set) : m_set(&set) {}
    bool Serialize(IWriteDataStream& stream) const override;

private:
    const Containers::CNamedAttributes* m_set;
};

/// Replaces a set by the stored one; from an incremental stream, updates it pair by pair.
class CNamedAttributesDeSerializer : public IDeSerialize {
public:
    explicit CNamedAttributesDeSerializer(Containers::CNamedAttributes& set) : m_set(&set) {}
    bool DeSerialize(IReadDataStream& stream) override;

private:
    Containers::CNamedAttributes* m_set;
};

/// Both directions over one set.
class CSerializableNamedAttributes : public virtual ISerializable {
public:
    explicit CSerializableNamedAttributes(Containers::CNamedAttributes& set) : m_serializer(set), m_deSerializer(set) {}
    bool Serialize(IWriteDataStream& stream) const override { return m_serializer.Serialize(stream); }
    bool DeSerialize(IReadDataStream& stream) override { return m_deSerializer.DeSerialize(stream); }

private:
    CNamedAttributesSerializer m_serializer;
    CNamedAttributesDeSerializer m_deSerializer;
};

}
