#pragma once

#include <boost/unordered/unordered_map.hpp>
#include <cstdint>

#include "core/CharString.h"
#include "core/StringHash.h"

namespace Nexel::CoreUtilities {

/// Patterns and what stands for them, such as "Frequency" and "Freq".
using Substitutions = boost::unordered_map<Core::CCharString, Core::CCharString, Core::CCharStringHash, CCharEquals>;

// Lengths count bytes, but no character of UTF-8 is left in part.

/// Shortens a display text to at most `maxLength` and keeps it as readable as it can: first blanks go, then
/// vowels, doubled letters and letters inside words, from the end of the text; what is still too long is cut off.
/// `substitutions` may be null. `aggressive` also removes punctuation, but no parentheses.
Core::CCharString AbbreviateString(const Core::CCharString& text, int maxLength, const Substitutions* substitutions, bool aggressive);

/// The beginning of the text.
Core::CCharString CutText(const Core::CCharString& text, int maxLength);

/// Removes only blanks, from the end of the text, and only as many as needed.
Core::CCharString AbbreviateTail(const Core::CCharString& text, int maxLength);

/// The number's last four decimal digits as a code of four characters, the first in the highest byte: 7 is "0007".
std::uint32_t IntToFourCharCode(int number);

}
