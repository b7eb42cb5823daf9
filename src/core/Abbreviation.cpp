#include "core/Abbreviation.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string>
#include <vector>

#include "core/StringFunctions.h"

namespace Nexel::CoreUtilities {

namespace {

// The host's locale may have letters and punctuation among the bytes of longer characters.
bool IsAscii(char character) {
    return static_cast<unsigned char>(character) < 0x80;
}

bool IsLower(char character) {
    return IsAscii(character) && std::islower(character);
}

bool IsRemovablePunctuation(char character) {
    return IsAscii(character) && std::ispunct(character) && character != '(' && character != ')';
}

std::vector<std::string> SplitIntoWords(const std::string& text) {
    std::vector<std::string> words;
    for (std::size_t start = 0; (start = text.find_first_not_of(' ', start)) != text.npos;) {
        const std::size_t end = std::min(text.find(' ', start), text.size());
        words.push_back(text.substr(start, end - start));
        start = end;
    }
    return words;
}

/// Removes the characters that `isRemovable(word, index)` selects, from the last one of the text on, until nothing is in
/// excess. The word that it sees is the one from before the stage.
template <class Selector>
void RemoveCharacters(std::vector<std::string>& words, int& excess, Selector isRemovable) {
    for (auto word = words.rbegin(); word != words.rend(); ++word) {
        const std::string before = *word;
        for (std::size_t i = before.size(); i-- > 0 && excess > 0;) {
            if (!isRemovable(before, i))
                continue;
            word->erase(i, 1);
            --excess;
        }
    }
}

}

Core::CCharString CutText(const Core::CCharString& text, int maxLength) {
    int length = std::clamp(maxLength, 0, text.GetLength());
    while (length > 0 && (text.GetString()[length] & 0xC0) == 0x80)
        --length;
    Core::CCharString start(text);
    start.Truncate(length);
    return start;
}

Core::CCharString AbbreviateTail(const Core::CCharString& text, int maxLength) {
    std::string result = text.GetString();
    int excess = text.GetLength() - std::max(maxLength, 0);
    for (std::size_t i = result.size(); i-- > 0 && excess > 0;) {
        if (result[i] != ' ')
            continue;
        result.erase(i, 1);
        --excess;
    }
    return result.c_str();
}

Core::CCharString AbbreviateString(const Core::CCharString& text, int maxLength, const Substitutions* substitutions, bool aggressive) {
    if (text.GetLength() < maxLength)
        return text;
    Core::CCharString substituted(text);
    const auto getExcess = [&] { return substituted.GetLength() - std::max(maxLength, 0) - substituted.Count(" "); };
    if (substitutions) {
        for (const auto& [pattern, replacement] : *substitutions) {
            if (getExcess() <= 0)
                break;
            substituted.Replace(pattern.GetString(), replacement.GetString());
        }
    }
    int excess = getExcess();
    if (excess <= 0)
        return AbbreviateTail(substituted, maxLength);

    std::vector<std::string> words = SplitIntoWords(substituted.GetString());
    const auto isRemovable = [aggressive](char character) {
        return IsLower(character) || (aggressive && IsRemovablePunctuation(character));
    };
    if (aggressive) {
        RemoveCharacters(words, excess, [](const std::string& word, std::size_t i) { return IsRemovablePunctuation(word[i]); });
    }
    RemoveCharacters(words, excess,
                     [](const std::string& word, std::size_t i) { return i > 0 && word[i] && std::strchr("aeiouy", word[i]); });
    RemoveCharacters(words, excess,
                     [&](const std::string& word, std::size_t i) { return i > 0 && word[i] == word[i - 1] && isRemovable(word[i]); });
    for (auto word = words.rbegin(); word != words.rend(); ++word) {
        const auto removeAt = [&](std::size_t i) {
            if (excess <= 0 || !isRemovable((*word)[i]))
                return;
            word->erase(i, 1);
            --excess;
        };
        // Between the first and the last character first: these two keep a word readable the longest.
        for (int i = static_cast<int>(word->size()) - 2; i > 0; --i)
            removeAt(i);
        if (word->size() > 1)
            removeAt(word->size() - 1);
    }

    std::string result;
    for (const std::string& word : words)
        result += word;
    return CutText(result.c_str(), static_cast<int>(result.size()) - excess);
}

std::uint32_t IntToFourCharCode(int number) {
    Core::CCharString digits;
    Core::IntToString(number, digits);
    std::string characters = std::string(4, '0') + digits.GetString();
    std::uint32_t code = 0;
    for (char character : characters.substr(characters.size() - 4))
        code = code << 8 | static_cast<unsigned char>(character);
    return code;
}

}
