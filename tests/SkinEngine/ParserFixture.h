#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "SkinEngine/SkinParser.h"
#include "core/IMessageLog.h"
#include "core/MemMessageLog.h"
#include "core/SystemFolders.h"

namespace Nexel::AppEngine {

/// "<NAME a=1 b=2>", with the attributes in the order of their names.
inline std::string ToText(const std::string& name, const Containers::IConstNamedAttributes& attributes) {
    std::map<std::string, std::string> sorted;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> iterator(attributes.CreateNamesIterator());
    for (iterator->First(); !iterator->IsEnd(); iterator->Next())
        sorted[iterator->GetValue()] = attributes.GetAttribute(iterator->GetValue());
    std::string text = "<" + name;
    for (const auto& [attribute, value] : sorted)
        text += " " + attribute + "=" + value;
    return text + ">";
}

/// A parser that writes down the calls for the elements that it is told to handle.
class CParserTest : public testing::Test {
protected:
    using CAttributes = Containers::IConstNamedAttributes;

    CParserTest() {
        for (const char* name : {"A", "B", "C"})
            Trace(name);
        std::filesystem::create_directories(folder);
        System::SetHomeFolder(folder.c_str());
    }
    ~CParserTest() override {
        System::SetHomeFolder(nullptr);
        std::filesystem::remove_all(folder);
    }

    struct CStart : CSkinParser::CStartHandler {
        CStart(CParserTest& test, const char* name) : test(test), name(name) {}
        bool Execute(const CAttributes& attributes) override {
            test.trace += ToText(name, attributes);
            return !attributes.GetAttribute("fail");
        }
        CParserTest& test;
        std::string name;
    };
    struct CEnd : CSkinParser::CEndHandler {
        CEnd(CParserTest& test, const char* name) : test(test), name(name) {}
        bool Execute() override {
            test.trace += "</" + name + ">";
            return true;
        }
        CParserTest& test;
        std::string name;
    };

    void Trace(const char* name) {
        parser.AddStartElementHandler(name, new CStart(*this, name));
        parser.AddEndElementHandler(name, new CEnd(*this, name));
    }

    /// What was handled, after it "FAILED" if the parser says so, and a line for each message: "E", "W" or "I" for its kind.
    std::string TakeResult(bool ok) {
        std::string result = std::exchange(trace, "") + (ok ? "" : "FAILED");
        for (int index = 0; index < log.GetEntryCount(); ++index)
            result += std::string("\n") + "EWI"[log.GetEntry(index).type] + " " + log.GetEntry(index).text.GetString();
        log.Clear();
        return result;
    }
    std::string Parse(const std::string& text) { return TakeResult(parser.ParseString(text.c_str())); }

    std::string Write(const std::string& name, const std::string& text) {
        const std::filesystem::path path = std::filesystem::path(folder) / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
        return path.string();
    }
    std::string ParseFile(const std::string& text) { return TakeResult(parser.ParseFile(Write("main.xml", text).c_str())); }

    std::string folder = (std::filesystem::temp_directory_path() / ("skins-" + std::to_string(getpid()))).string();
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser{log};
    std::string trace;
};

}
