#pragma once

#include <string>
#include <vector>

#include "platform/foundation/Object.h"

namespace Foundation {

class Selector;

/// An unchanging text, NSString.
///
/// | message | |
/// |---|---|
/// | `const char* UTF8String` | lasts until the current pool ends |
/// | `int length` | in UTF-16 units |
/// | `int characterAtIndex: int` | one UTF-16 unit, 0 outside |
/// | `bool isEqual: object` | |
class String final : public Object {
public:
    static constexpr const char* kClassName = "NSString";

    /// Null gives the empty text; bytes that are no UTF-8 become U+FFFD.
    static Ref<String> Create(const char* text);

    const std::string& GetText() const { return m_text; }
    const std::u16string& GetUnits() const { return m_units; }

    const char* GetUTF8();
    int GetLength() const { return static_cast<int>(m_units.size()); }
    int GetUnit(int index) const;
    bool IsEqual(Object* other) const;

private:
    std::string m_text;
    std::u16string m_units;
};

/// The text of a string object; "" when it is none.
const std::string& GetText(Object* string);
/// A string object that the current pool releases.
String* MakeString(const std::string& text);

/// An int, NSNumber: `intValue`.
class Number final : public Object {
public:
    static constexpr const char* kClassName = "NSNumber";
    static Ref<Number> Create(int value);
    int GetValue() const { return m_value; }

private:
    int m_value = 0;
};

/// Bytes, NSData: `initWithBytes:length:` (const void*, int) copies them; `bytes`, `length`.
class Data final : public Object {
public:
    static constexpr const char* kClassName = "NSData";
    static Ref<Data> Create(const void* bytes, std::size_t length);

    Object* Init(const void* bytes, int length);
    /// Null when there are none.
    const void* GetBytes() const { return m_bytes.empty() ? nullptr : m_bytes.data(); }
    int GetLength() const { return static_cast<int>(m_bytes.size()); }

private:
    std::vector<unsigned char> m_bytes;
};

constexpr int kNotFound = 0x7fffffff;

/// A list of objects that it retains; NSArray, and NSMutableArray with the same messages.
///
/// | message | |
/// |---|---|
/// | `initWithCapacity: int` | |
/// | `int count` | |
/// | `object objectAtIndex: int` | null outside |
/// | `int indexOfObject: object` | compares by `isEqual:`; kNotFound |
/// | `addObject:`, `removeAllObjects` | null is not added |
class Array : public Object {
public:
    static constexpr const char* kClassName = "NSArray";
    static Ref<Array> Create(std::vector<Ref<>> objects = {});

    Object* Init(int capacity);
    int GetCount() const { return static_cast<int>(m_objects.size()); }
    Object* Get(int index) const;
    int IndexOf(Object* object) const;
    void Add(Object* object);
    void Clear();

private:
    std::vector<Ref<>> m_objects;
};

/// "folder" and "name" give "folder/name", with one "/" between them whatever they bring.
std::string AppendPathElement(const std::string& path, const std::string& element);

}
