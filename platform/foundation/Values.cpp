#include "platform/foundation/Values.h"

#include "platform/foundation/NativeClass.h"

namespace Foundation {

namespace {

// clang-format off
const NativeClass<String> stringClass("NSObject", {
    Method<&String::GetUTF8>("UTF8String"),
    Method<&String::GetLength>("length"),
    Method<&String::GetUnit>("characterAtIndex:"),
    Method<&String::IsEqual>("isEqual:"),
});
// clang-format on

const NativeClass<Number> numberClass("NSObject", {Method<&Number::GetValue>("intValue")});

// clang-format off
const NativeClass<Data> dataClass("NSObject", {
    Method<&Data::Init>("initWithBytes:length:"),
    Method<&Data::GetBytes>("bytes"),
    Method<&Data::GetLength>("length"),
});

const NativeClass<Array> arrayClass("NSObject", {
    Method<&Array::Init>("initWithCapacity:"),
    Method<&Array::GetCount>("count"),
    Method<&Array::Get>("objectAtIndex:"),
    Method<&Array::IndexOf>("indexOfObject:"),
    Method<&Array::Add>("addObject:"),
    Method<&Array::Clear>("removeAllObjects"),
});
// clang-format on

struct MutableArray : Array {
    static constexpr const char* kClassName = "NSMutableArray";
};
const NativeClass<MutableArray> mutableArrayClass("NSArray", {});

/// The character that starts at `position`, which moves behind it; -1 for a byte that starts none.
int ReadCharacter(const std::string& text, std::size_t& position) {
    const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    const int first = byte(position++);
    if (first < 0x80)
        return first;
    const int count = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
    if (first < 0xc2 || first > 0xf4)
        return -1;
    int character = first & (0x3f >> count);
    for (int i = 0; i < count; ++i) {
        const int next = byte(position + i);
        if ((next & 0xc0) != 0x80)
            return -1;
        character = character << 6 | (next & 0x3f);
    }
    constexpr int smallest[] = {0, 0x80, 0x800, 0x10000};
    if (character < smallest[count] || character > 0x10ffff || (character >= 0xd800 && character < 0xe000))
        return -1;
    position += count;
    return character;
}

}

Ref<String> String::Create(const char* source) {
    Ref<String> result = Make<String>();
    const std::string text = source ? source : "";
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t begin = position;
        const int character = ReadCharacter(text, position);
        if (character < 0) {
            result->m_text += "\xef\xbf\xbd";
            result->m_units += u'\xfffd';
            continue;
        }
        result->m_text.append(text, begin, position - begin);
        if (character < 0x10000) {
            result->m_units += static_cast<char16_t>(character);
        } else {
            result->m_units += static_cast<char16_t>(0xd7c0 + (character >> 10));
            result->m_units += static_cast<char16_t>(0xdc00 + (character & 0x3ff));
        }
    }
    return result;
}

const char* String::GetUTF8() {
    Autorelease(Retain(this));
    return m_text.c_str();
}

int String::GetUnit(int index) const {
    return index >= 0 && index < GetLength() ? m_units[index] : 0;
}

bool String::IsEqual(Object* other) const {
    const String* const string = Cast<String>(other);
    return string && string->m_text == m_text;
}

const std::string& GetText(Object* string) {
    static const std::string empty;
    const String* const found = Cast<String>(string);
    return found ? found->GetText() : empty;
}

String* MakeString(const std::string& text) {
    return Autorelease(String::Create(text.c_str()).Detach());
}

Ref<Number> Number::Create(int value) {
    Ref<Number> result = Make<Number>();
    result->m_value = value;
    return result;
}

Ref<Data> Data::Create(const void* bytes, std::size_t length) {
    Ref<Data> result = Make<Data>();
    if (bytes)
        result->m_bytes.assign(static_cast<const unsigned char*>(bytes), static_cast<const unsigned char*>(bytes) + length);
    return result;
}

Object* Data::Init(const void* bytes, int length) {
    if (bytes && length > 0)
        m_bytes.assign(static_cast<const unsigned char*>(bytes), static_cast<const unsigned char*>(bytes) + length);
    return this;
}

Ref<Array> Array::Create(std::vector<Ref<>> objects) {
    Ref<Array> result = Make<Array>();
    result->m_objects = std::move(objects);
    return result;
}

Object* Array::Init(int capacity) {
    if (capacity > 0 && capacity < 1 << 20)
        m_objects.reserve(capacity);
    return this;
}

Object* Array::Get(int index) const {
    return index >= 0 && index < GetCount() ? m_objects[index].Get() : nullptr;
}

int Array::IndexOf(Object* object) const {
    for (int i = 0; i < GetCount(); ++i)
        if (object && Send<bool>(m_objects[i].Get(), "isEqual:"_sel, object))
            return i;
    return kNotFound;
}

void Array::Add(Object* object) {
    if (object)
        m_objects.push_back(object);
}

void Array::Clear() {
    m_objects.clear();
}

std::string AppendPathElement(const std::string& path, const std::string& element) {
    const std::size_t end = path.find_last_not_of('/');
    const std::size_t begin = element.find_first_not_of('/');
    const std::string folder = end != std::string::npos ? path.substr(0, end + 1) : path.empty() ? "" : "/";
    if (begin == std::string::npos)
        return folder;
    return folder.empty() || folder == "/" ? folder + element.substr(begin) : folder + "/" + element.substr(begin);
}

}
