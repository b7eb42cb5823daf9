#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// The type `string` of scripts. For the library's add-ons it is a std::string. Numbers become texts, and texts numbers, with
/// a point in every locale.
///
/// Growing fails as an exception in the script when there is no memory for it.
class CScriptText {
public:
    CScriptText() = default;
    explicit CScriptText(std::string_view text) { Append(text); }
    CScriptText(const CScriptText& other) { Append(other.text); }
    CScriptText& operator=(const CScriptText& other) { return Assign(other.text); }
    ~CScriptText();

    /// May be a part of the same text.
    CScriptText& Assign(std::string_view other);
    CScriptText& Append(std::string_view other);
    void Resize(std::size_t length);
    void Insert(std::size_t position, std::string_view other);

    std::string text;

private:
    bool Reserve(std::size_t length);
};
static_assert(sizeof(CScriptText) == sizeof(std::string));

/// The type and what belongs to it: `formatInt`, `parseFloat`, `split`, `join` and their likes. `split` and `join` need the
/// arrays, so they come with a second call after these.
void RegisterScriptText(AngelScript::asIScriptEngine& engine);
void RegisterScriptTextArrays(AngelScript::asIScriptEngine& engine);

}
