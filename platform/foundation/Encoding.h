#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace Foundation {

// Types of results and arguments are written as short codes: "v" nothing, "c" and "B" a yes or no, "i" int, "f" float, "d" double,
// "@" an object, ":" a selector, "^..." any other pointer, "{name=...}" a structure. A method's text is the result's code, "@:" for
// the receiver and the selector, then the arguments' codes.

/// The type that a value travels as: objects as `Object*`, enumerations as int.
template <class T>
struct PassedType {
    using Type = std::decay_t<T>;
};
template <class T>
requires std::is_enum_v<T>
struct PassedType<T> {
    using Type = int;
};
template <>
struct PassedType<std::nullptr_t> {
    using Type = Object*;
};
template <class T>
requires std::is_convertible_v<T*, Object*>
struct PassedType<T*> {
    using Type = Object*;
};
template <class T>
struct PassedType<Ref<T>> {
    using Type = Object*;
};
template <class T>
using Passed = typename PassedType<std::remove_cvref_t<T>>::Type;

template <class T>
constexpr const char* GetEncoding() {
    using P = Passed<T>;
    if constexpr (std::is_void_v<T>)
        return "v";
    else if constexpr (std::is_same_v<P, bool> || std::is_same_v<P, char> || std::is_same_v<P, signed char>)
        return "c";
    else if constexpr (std::is_same_v<P, int>)
        return "i";
    else if constexpr (std::is_same_v<P, unsigned>)
        return "I";
    else if constexpr (std::is_same_v<P, long> || std::is_same_v<P, long long>)
        return "q";
    else if constexpr (std::is_same_v<P, unsigned long> || std::is_same_v<P, unsigned long long>)
        return "Q";
    else if constexpr (std::is_same_v<P, float>)
        return "f";
    else if constexpr (std::is_same_v<P, double>)
        return "d";
    else if constexpr (std::is_same_v<P, Selector>)
        return ":";
    else if constexpr (std::is_same_v<P, Object*>)
        return "@";
    else if constexpr (std::is_pointer_v<P>)
        return "^v";
    else
        return P::kEncoding;
}

/// What two encodings must have in common to fit each other, as a number: the result in the upper half, the arguments in the
/// lower one. Names of structures and what a pointer points to don't count.
using Signature = std::uint64_t;

namespace Private {

/// One code of an encoding; `text` moves behind it.
constexpr std::uint32_t HashCode(const char*& text, std::uint32_t hash) {
    const auto add = [&hash](char code) { hash = (hash ^ static_cast<unsigned char>(code)) * 16777619u; };
    const auto skipName = [&text] {
        while (*text && *text != '=' && *text != '}')
            ++text;
    };
    const char code = *text++;
    switch (code) {
    case 'B': add('c'); break;
    case '#': add('@'); break;
    case 'l': add('q'); break;
    case 'L': add('Q'); break;
    case '*': add('^'); break;
    case '^': {
        add('^');
        // What follows is the type pointed to, of which nothing is kept.
        std::uint32_t ignored = 0;
        if (*text == '?')
            ++text;
        else if (*text)
            HashCode(text, ignored);
        break;
    }
    case '{':
        add('{');
        skipName();
        if (*text == '=')
            ++text;
        while (*text && *text != '}') {
            if (*text == '?')
                ++text;
            else
                hash = HashCode(text, hash);
        }
        add('}');
        if (*text)
            ++text;
        break;
    default: add(code);
    }
    return hash;
}

constexpr std::uint32_t kHashStart = 2166136261u;

}

template <class Result, class... Arguments>
constexpr Signature GetSignature() {
    const char* result = GetEncoding<Result>();
    std::uint32_t arguments = Private::kHashStart;
    [[maybe_unused]] const auto add = [&arguments](const char* text) { arguments = Private::HashCode(text, arguments); };
    (add(GetEncoding<Arguments>()), ...);
    return std::uint64_t(Private::HashCode(result, Private::kHashStart)) << 32 | arguments;
}

/// The same for a method's text.
Signature GetSignature(const char* encoding);

/// The text of a method with this result and these arguments.
template <class Result, class... Arguments>
std::string MakeEncoding() {
    return (std::string(GetEncoding<Result>()) + "@:" + ... + GetEncoding<Arguments>());
}

}
