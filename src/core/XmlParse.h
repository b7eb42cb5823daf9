#pragma once

#include <string_view>

namespace tinyxml2 {
class XMLDocument;
}

namespace Nexel::Serialization {

/// Parses a text into a document. The library refuses more than some 100 nested elements, which a stored formula soon
/// has; here up to 2000 are read, more than the deepest formula needs. After a failure the document is empty.
bool ParseXml(std::string_view text, tinyxml2::XMLDocument& document);

}
