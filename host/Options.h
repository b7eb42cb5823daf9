#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Host {

struct ControlOption {
    std::string name;
    std::string value;
};

struct AutomationOption {
    std::string name;
    double from;
    double to;
};

struct MIDIOption {
    double seconds;
    std::vector<uint8_t> bytes; ///< one to four
};

/// What the command line asks for.
struct Options {
    std::string bundle;
    bool showHelp = false;
    bool listControls = false;
    bool showFile = false; ///< `input` is all that counts then
    std::string input;
    std::string output;
    std::vector<ControlOption> controls;
    std::vector<AutomationOption> automation;
    std::vector<MIDIOption> midi;
    std::string sideChain;
    int32_t blockSize = 512;
    std::string loadState;
    std::string saveState;
    std::string outputs;
    bool showEditor = false;
    std::string editorPicture;

    /// Without files there is nothing to play: only the editor is wanted.
    bool HasFiles() const { return !input.empty(); }
};

extern const char* const kUsage;

/// `arguments` without the program's name. Throws Error.
Options ParseOptions(const std::vector<std::string>& arguments);

}
