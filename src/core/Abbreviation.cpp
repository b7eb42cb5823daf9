#include "core/Abbreviation.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string>
#include <vector>

#include "core/StringFunctions.h"

namespace Nexel::CoreUtilities {

namespace {

bool IsLower(char character) {
    return std::islower(static_cast<unsigned char>(character));
}

bool IsRemovablePunctuation(char character) {
    return std::ispunct(static_cast<unsigned char>(character)) && character != '(' && character != ')';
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

Core::CCharString AbbreviateTail(const Core::CCharString& text, int maxLength) {
    std::string result = text.GetString();
    int excess = text.GetLength() - maxLength;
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
    int excess = text.GetLength() - maxLength - text.Count(" ");

    Core::CCharString substituted(text);
    if (substitutions) {
        for (const auto& [pattern, replacement] : *substitutions) {
            if (excess <= 0)
                break;
            const int length = substituted.GetLength();
            substituted.Replace(pattern.GetString(), replacement.GetString());
            excess -= length - substituted.GetLength();
        }
    }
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
        for (std::size_t i = word->size() - 1; i-- > 1;)
            removeAt(i);
        if (word->size() > 1)
            removeAt(word->size() - 1);
    }

    std::string result;
    for (const std::string& word : words)
        result += word;
    if (excess > 0)
        result.resize(result.size() - std::min<std::size_t>(excess, result.size()));
    return result.c_str();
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
