#include "host/Options.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <string_view>

#include "host/Error.h"

namespace Host {

const char* const kUsage = R"(pluginhost BUNDLE --list
pluginhost BUNDLE [options] INPUT OUTPUT
pluginhost BUNDLE [options] --editor | --editor-picture FILE.png
pluginhost --info FILE

Plays a sound file through a plug-in and writes what comes out as a 32-bit float WAV file, or only opens the plug-in's editor.

  --list                    the plug-in's channel layouts and controls
  --info                    a sound file's channels, sample rate and length in frames
  --set "NAME=VALUE"        a control's value: a number in its own unit, or the text that it shows
  --automate "NAME=FROM:TO" moves a control from one number to another over the whole file
  --sidechain FILE          a second sound, fed to the side-chain input
  --block N                 frames in a block, 512 if not given
  --midi "SECONDS=BYTES"    a MIDI message at its time, its bytes in hexadecimal: "1.5=B0 14 7F"
  --load-state FILE         starts from a saved state
  --save-state FILE         saves the plug-in's state at the end
  --outputs FILE.csv        writes the plug-in's meters after each block
  --editor                  shows the editor; while it is open, the file plays no faster than it sounds
  --editor-picture FILE.png writes what the editor shows at the end, also without a display

--set, --automate and --midi can be given many times.
)";

namespace {

constexpr int32_t kLargestBlock = 1 << 20;

template <typename Number>
std::optional<Number> ParseNumber(std::string_view text) {
    if (text.starts_with('+'))
        text.remove_prefix(1);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(static_cast<double>(number)))
        return {};
    return number;
}

/// The value may hold more equal signs, a name can't.
ControlOption SplitAssignment(const std::string& option, const std::string& text, const char* form) {
    const size_t sign = text.find('=');
    if (sign == text.npos || sign == 0 || sign + 1 == text.size())
        throw Error(option + " takes \"" + form + "\", not \"" + text + "\"");
    return {text.substr(0, sign), text.substr(sign + 1)};
}

AutomationOption ParseAutomation(const std::string& text) {
    const auto [name, range] = SplitAssignment("--automate", text, "NAME=FROM:TO");
    const size_t colon = range.find(':');
    const auto from = ParseNumber<double>(std::string_view(range).substr(0, colon));
    const auto to = colon == range.npos ? std::nullopt : ParseNumber<double>(std::string_view(range).substr(colon + 1));
    if (!from || !to)
        throw Error("--automate takes two numbers, as \"" + name + "=-20:0\", not \"" + range + "\"");
    return {name, *from, *to};
}

MIDIOption ParseMIDI(const std::string& text) {
    const auto [time, bytes] = SplitAssignment("--midi", text, "SECONDS=BYTES");
    const auto seconds = ParseNumber<double>(time);
    if (!seconds || *seconds < 0)
        throw Error("--midi takes a time in seconds, not \"" + time + "\"");

    MIDIOption message{*seconds, {}};
    for (std::string_view rest = bytes; !rest.empty();) {
        const std::string_view byte = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(byte.size() + 1, rest.size()));
        if (byte.empty())
            continue;
        uint8_t value = 0;
        const auto [end, error] = std::from_chars(byte.data(), byte.data() + byte.size(), value, 16);
        if (byte.size() > 2 || error != std::errc() || end != byte.data() + byte.size())
            throw Error("--midi takes bytes in hexadecimal, as \"B0 14 7F\", not \"" + bytes + "\"");
        message.bytes.push_back(value);
    }
    const bool isWhole = !message.bytes.empty() && message.bytes.size() <= 4 && message.bytes[0] >= 0x80 &&
                         std::all_of(message.bytes.begin() + 1, message.bytes.end(), [](uint8_t byte) { return byte < 0x80; });
    if (!isWhole)
        throw Error("\"" + bytes + "\" is no MIDI message: that is one byte from 80 on and up to three below");
    return message;
}

int32_t ParseBlockSize(const std::string& text) {
    const auto size = ParseNumber<int32_t>(text);
    if (!size || *size < 1 || *size > kLargestBlock)
        throw Error("--block takes a number of frames from 1 to " + std::to_string(kLargestBlock) + ", not \"" + text + "\"");
    return *size;
}

}

Options ParseOptions(const std::vector<std::string>& arguments) {
    Options options;
    const std::map<std::string, std::function<void(const std::string&)>> withValue{
        {"--set", [&](const std::string& text) { options.controls.push_back(SplitAssignment("--set", text, "NAME=VALUE")); }},
        {"--automate", [&](const std::string& text) { options.automation.push_back(ParseAutomation(text)); }},
        {"--midi", [&](const std::string& text) { options.midi.push_back(ParseMIDI(text)); }},
        {"--block", [&](const std::string& text) { options.blockSize = ParseBlockSize(text); }},
        {"--sidechain", [&](const std::string& text) { options.sideChain = text; }},
        {"--load-state", [&](const std::string& text) { options.loadState = text; }},
        {"--save-state", [&](const std::string& text) { options.saveState = text; }},
        {"--outputs", [&](const std::string& text) { options.outputs = text; }},
        {"--editor-picture", [&](const std::string& text) { options.editorPicture = text; }},
    };

    std::vector<std::string> files;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        if (const auto option = withValue.find(argument); option != withValue.end()) {
            if (i + 1 == arguments.size())
                throw Error(argument + " needs a value after it");
            option->second(arguments[++i]);
        } else if (argument == "--list") {
            options.listControls = true;
        } else if (argument == "--editor") {
            options.showEditor = true;
        } else if (argument == "--info") {
            options.showFile = true;
        } else if (argument == "--help" || argument == "-h") {
            options.showHelp = true;
            return options;
        } else if (argument.starts_with("--")) {
            throw Error("there is no option " + argument + "; --help shows them all");
        } else {
            files.push_back(argument);
        }
    }

    if (options.showFile && files.size() == 1) {
        options.input = files[0];
        return options;
    }
    const bool onlyEditor = (options.showEditor || !options.editorPicture.empty()) && files.size() == 1;
    const size_t wanted = options.listControls || onlyEditor ? 1 : 3;
    if (files.size() < wanted)
        throw Error(files.empty()       ? "a plug-in bundle is missing; --help shows how to call this"
                    : files.size() == 1 ? "an input and an output file are missing; --help shows how to call this"
                                        : "an output file is missing; --help shows how to call this");
    if (files.size() > wanted)
        throw Error("\"" + files[wanted] + "\" is one argument too many; --help shows how to call this");
    files.resize(3);
    options.bundle = files[0];
    options.input = files[1];
    options.output = files[2];
    return options;
}

}
