// writepresets SOURCE stereo|mono FOLDER: makes the preset files of one product from the list in presets.txt.

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/ISerializable.h"
#include "core/XmlDataObject.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/ParamValueToText.h"
#include "filters/dynamics/ParamIndex.h"
#include "filters/dynamics/StereoDynamics.h"

namespace {

using namespace Nexel;

/// By the index of the processor's parameter. What a preset doesn't hold takes its default when it is loaded.
class CValues : public Serialization::ISerialize, public std::map<int, double> {
public:
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        // The plug-in's own Bypass is the first.
        for (const auto& [index, value] : *this)
            if (!stream.WriteDouble(("p" + std::to_string(index + 1)).c_str(), value))
                return false;
        return true;
    }
};

struct SPreset {
    std::filesystem::path path;
    CValues values;
};

/// The stereo processor has all parameters of the mono one, in the same places.
void ReadSetting(const std::string& name, const std::string& text, CValues& values) {
    static const PluginsFilters::CMSLRDynamics processor;
    const auto& infos = processor.GetInputParamsInfo();
    for (int i = 0; i < infos.GetCount(); ++i) {
        const auto& info = infos.Get(i);
        if (name != info.GetName())
            continue;
        if (!info.GetValueToText().TextToValue(text.c_str(), values[i]) || values[i] < info.GetMin() || values[i] > info.GetMax())
            throw std::runtime_error(name + " can't be \"" + text + "\"");
        return;
    }
    throw std::runtime_error("there is no parameter \"" + name + "\"");
}

std::vector<SPreset> Read(const std::string& path) {
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("can't read " + path);
    std::vector<SPreset> presets;
    CValues common;
    for (std::string line; std::getline(file, line);) {
        const std::size_t sign = line.find(" = ");
        if (line.empty() || line.starts_with('#'))
            continue;
        if (line.starts_with('[') && line.ends_with(']'))
            presets.push_back({line.substr(1, line.size() - 2) + ".preset", common});
        else if (sign != line.npos)
            ReadSetting(line.substr(0, sign), line.substr(sign + 3), presets.empty() ? common : presets.back().values);
        else
            throw std::runtime_error("neither a name nor a setting: " + line);
    }
    return presets;
}

void Write(const SPreset& preset, const std::filesystem::path& folder) {
    constexpr int kDocumentVersion = 4;
    const std::filesystem::path path = folder / preset.path;
    std::filesystem::create_directories(path.parent_path());
    Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
    if (!document.WriteInt("version", kDocumentVersion) || !document.WriteString("progName", path.stem().c_str()) ||
        !document.WriteObject("inputParams", preset.values) || !document.SaveFile(path.c_str()))
        throw std::runtime_error("can't write " + path.string());
}

}

int main(int argc, char** argv) try {
    const std::string product = argc == 4 ? argv[2] : "";
    if (product != "stereo" && product != "mono")
        throw std::runtime_error("usage: writepresets SOURCE stereo|mono FOLDER");
    const int count = product == "mono" ? PluginsFilters::MonoParamCount : PluginsFilters::StereoParamCount;
    for (const SPreset& preset : Read(argv[1]))
        if (preset.values.lower_bound(count) == preset.values.end())
            Write(preset, argv[3]);
} catch (const std::exception& error) {
    std::fprintf(stderr, "writepresets: %s\n", error.what());
    return 1;
}
