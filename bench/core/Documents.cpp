#include "core/ISerializable.h"
#include "core/XmlDataObject.h"

#include <benchmark/benchmark.h>
#include <tinyxml2.h>

#include <chrono>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

// A document of 100,000 values in objects of 100, against what the XML library alone takes for the same text.

namespace {

using namespace Nexel::Serialization;
using Clock = std::chrono::steady_clock;

constexpr int kObjects = 1000;
constexpr int kValues = 100;

struct SNames {
    SNames() {
        for (int index = 0; index < kObjects; ++index)
            objects.push_back("object" + std::to_string(index));
        for (int index = 0; index < kValues; ++index)
            values.push_back("value" + std::to_string(index));
    }
    std::vector<std::string> objects;
    std::vector<std::string> values;
};
const SNames names;

double GetValue(int index) {
    return 0.1 * index;
}

struct CValues : ISerializable {
    bool Serialize(IWriteDataStream& stream) const override {
        for (int index = 0; index < kValues; ++index)
            stream.WriteDouble(names.values[index].c_str(), GetValue(index));
        return true;
    }
    bool DeSerialize(IReadDataStream& stream) override {
        for (int index = 0; index < kValues; ++index)
            stream.ReadDouble(names.values[index].c_str(), read[index]);
        return read[kValues - 1] == GetValue(kValues - 1);
    }
    double read[kValues] = {};
};

std::string Write() {
    CXmlDataObject document("Preset", kXmlAttributes);
    const CValues values;
    for (const std::string& name : names.objects)
        document.WriteObject(name.c_str(), values);
    char* text = nullptr;
    document.SaveToMemory(text);
    const std::unique_ptr<char[]> owned(text);
    return text;
}

bool Read(const std::string& text) {
    CXmlDataObject document("Preset", kXmlAttributes);
    document.LoadFromMemory(text.data(), static_cast<int>(text.size()));
    CValues values;
    bool ok = true;
    for (const std::string& name : names.objects)
        ok = document.ReadObject(name.c_str(), values) && ok;
    return ok;
}

/// The same text from the library, which is given the finished value texts.
std::string WriteAlone(const std::vector<std::string>& texts) {
    tinyxml2::XMLDocument document;
    document.InsertEndChild(document.NewDeclaration());
    tinyxml2::XMLElement* root = document.NewElement("Preset");
    document.InsertEndChild(root);
    for (const std::string& name : names.objects) {
        tinyxml2::XMLElement* object = root->InsertNewChildElement(name.c_str());
        for (int index = 0; index < kValues; ++index)
            object->SetAttribute(names.values[index].c_str(), texts[index].c_str());
    }
    tinyxml2::XMLPrinter printer(nullptr, true);
    document.Print(&printer);
    return printer.CStr();
}

bool ReadAlone(const std::string& text) {
    tinyxml2::XMLDocument document;
    return document.Parse(text.data(), text.size()) == tinyxml2::XML_SUCCESS;
}

template <class Run>
double Measure(Run run) {
    const Clock::time_point start = Clock::now();
    run();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

void CompareWithLibrary(benchmark::State& state) {
    const std::string text = Write();
    std::vector<std::string> texts;
    tinyxml2::XMLDocument parsed;
    parsed.Parse(text.c_str());
    for (const std::string& name : names.values)
        texts.push_back(parsed.RootElement()->FirstChildElement()->Attribute(name.c_str()));
    if (WriteAlone(texts) != text || !Read(text)) {
        state.SkipWithError("the two documents differ");
        return;
    }

    double write = 0, read = 0, writeAlone = 0, readAlone = 0;
    for (auto _ : state) {
        write += Measure([] { Write(); });
        writeAlone += Measure([&] { WriteAlone(texts); });
        read += Measure([&] { Read(text); });
        readAlone += Measure([&] { ReadAlone(text); });
    }
    state.counters["writeRatio"] = write / writeAlone;
    state.counters["readRatio"] = read / readAlone;
    state.counters["ratio"] = (write + read) / (writeAlone + readAlone);
}
BENCHMARK(CompareWithLibrary)->Unit(benchmark::kMillisecond);

}
