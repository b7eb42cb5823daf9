#include "core/XmlParse.h"

#include <string>
#include <vector>

#include <tinyxml2.h>

namespace Nexel::Serialization {

using namespace tinyxml2;

namespace {

constexpr int kDeepest = 2000;

// Elements at this depth are parsed as documents of their own. Well below the library's limit.
constexpr int kPartDepth = 80;

/// The end of the markup that begins at `begin` ("<"), or npos.
std::size_t FindMarkupEnd(std::string_view text, std::size_t begin) {
    const auto endBehind = [&](std::string_view start, std::string_view end) {
        const std::size_t found = text.find(end, begin + start.size());
        return found == text.npos ? found : found + end.size();
    };
    const std::string_view markup = text.substr(begin);
    if (markup.starts_with("<!--"))
        return endBehind("<!--", "-->");
    if (markup.starts_with("<![CDATA["))
        return endBehind("<![CDATA[", "]]>");
    if (markup.starts_with("<?"))
        return endBehind("<?", "?>");
    if (markup.starts_with("<!"))
        return endBehind("<!", ">");

    char quote = 0;
    for (std::size_t position = begin; position < text.size(); ++position) {
        const char character = text[position];
        if (quote)
            quote = character == quote ? 0 : quote;
        else if (character == '"' || character == '\'')
            quote = character;
        else if (character == '>')
            return position + 1;
    }
    return text.npos;
}

/// Splits a text into its outer elements, with an empty element in each place where something was cut out, and these
/// parts in their order.
bool CutDeepElements(std::string_view text, std::string& outer, std::vector<std::string_view>& parts) {
    int depth = 0;
    std::size_t copied = 0;
    std::size_t partBegin = 0;
    for (std::size_t begin = text.find('<'); begin != text.npos;) {
        const std::size_t end = FindMarkupEnd(text, begin);
        if (end == text.npos)
            return false;
        const char kind = text[begin + 1];
        if (kind != '!' && kind != '?') {
            const bool closes = kind == '/';
            const bool opens = !closes && text[end - 2] != '/';
            if (closes && --depth < 0)
                return false;
            if (depth == kPartDepth) {
                if (!closes) {
                    outer.append(text, copied, begin - copied);
                    partBegin = begin;
                }
                if (!opens) {
                    parts.push_back(text.substr(partBegin, end - partBegin));
                    outer.append("<part/>");
                    copied = end;
                }
            }
            if (opens)
                ++depth;
        }
        begin = text.find('<', end);
    }
    outer.append(text, copied);
    return depth == 0;
}

void CollectElements(XMLNode& parent, int depth, std::vector<XMLElement*>& elements) {
    for (XMLElement* child = parent.FirstChildElement(); child; child = child->NextSiblingElement()) {
        if (depth == 0)
            elements.push_back(child);
        else
            CollectElements(*child, depth - 1, elements);
    }
}

bool Parse(std::string_view text, XMLDocument& document, int deepest) {
    const XMLError error = document.Parse(text.data(), text.size());
    if (error != XML_ELEMENT_DEPTH_EXCEEDED)
        return error == XML_SUCCESS;

    std::string outer;
    std::vector<std::string_view> parts;
    if (deepest <= kPartDepth || !CutDeepElements(text, outer, parts) || document.Parse(outer.data(), outer.size()) != XML_SUCCESS)
        return false;

    std::vector<XMLElement*> places;
    CollectElements(document, kPartDepth, places);
    if (places.size() != parts.size())
        return false;
    for (std::size_t index = 0; index < parts.size(); ++index) {
        XMLDocument part(true, PRESERVE_WHITESPACE);
        if (!Parse(parts[index], part, deepest - kPartDepth) || !part.RootElement())
            return false;
        XMLNode* parent = places[index]->Parent();
        parent->InsertAfterChild(places[index], part.RootElement()->DeepClone(&document));
        parent->DeleteChild(places[index]);
    }
    return true;
}

}

bool ParseXml(std::string_view text, XMLDocument& document) {
    if (text.empty() || !Parse(text, document, kDeepest)) {
        document.Clear();
        return false;
    }
    // The library lets text behind the root pass, but would not read it again once it is saved.
    for (XMLNode* node = document.FirstChild(); node;) {
        XMLNode* next = node->NextSibling();
        if (node->ToText())
            document.DeleteChild(node);
        node = next;
    }
    return true;
}

}
