#pragma once

namespace Nexel::Serialization {
class CXmlBaseDataObject;
}

namespace Nexel::Audio::Plugin {

/// The root element of presets and of the hosts' sessions.
constexpr char kStateRoot[] = "Preset";

/// Whether a document is meant as an instance's state. Reading any other one would only set everything to its default.
bool IsStateDocument(const Serialization::CXmlBaseDataObject& document);

}
