#include "host/Options.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string_view>

#include "host/Error.h"

namespace Host {

const char* const kUsage = R"(pluginhost BUNDLE [--load-state FILE] [--set ...] --list
pluginhost BUNDLE [options] INPUT OUTPUT
pluginhost BUNDLE [options] --editor | --editor-picture FILE.png
pluginhost --info FILE

Plays a sound file through a plug-in and writes what comes out as a 32-bit float WAV file, or only opens the plug-in's editor.

  --list                    the plug-in's channel layouts and controls
  --info                    a sound file's channels, sample rate and length in frames
  --set "NAME=VALUE"        a control's value: a number in its own unit, or the text that it shows
  --automate "NAME=FROM:TO" moves a control from one number to another over the whole file; a switch or a list takes
                            the nearest entry, counted from 0
  --sidechain FILE          a second sound, fed to the side-chain input
  --block N                 frames in a block, 512 if not given
  --midi "SECONDS=BYTES"    a MIDI message at its time, its bytes in hexadecimal: "1.5=B0 14 7F"
  --load-state FILE         starts from a saved state
  --save-state FILE         saves the plug-in's state at the end
  --outputs FILE.csv        writes the plug-in's meters after each block
  --editor                  shows the editor; while it is open, the file plays no faster than it sounds
  --editor-picture FILE.png writes what the editor shows at the end, also without a display

--set, --automate and --midi can be given many times. --automate, --sidechain, --block, --midi and --outputs need INPUT and OUTPUT.
A program change acts at its time, once the editor's presets menu has enabled them.
Each file that is written needs a name of its own, and replaces an old one only when all went well; --save-state may be the file of
--load-state. One of them can be "-", the standard output; the report then goes to the standard error.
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

std::string NameResult(const std::string& text) {
    return text == "-" ? "/dev/stdout" : text;
}

/// "Gain=6", but not "./Gain=6" or "Gain=6.wav".
bool IsSetting(const std::string& text) {
    return text.find('=') != text.npos && text.find('/') == text.npos && !text.ends_with(".wav") && !text.ends_with(".WAV");
}

/// No option is passed over in silence.
void AllowOnly(const std::set<std::string>& given, const std::set<std::string>& allowed, const char* reason) {
    for (const std::string& option : given)
        if (!allowed.contains(option))
            throw Error(option + reason);
}

void RequireFiles(const std::vector<std::string>& files, const std::vector<const char*>& missing) {
    const std::string advice = "; --help shows how to call this";
    if (files.size() < missing.size())
        throw Error(missing[files.size()] + advice);
    if (files.size() > missing.size())
        throw Error("\"" + files[missing.size()] + "\" is one argument too many" + advice);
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
        {"--save-state", [&](const std::string& text) { options.saveState = NameResult(text); }},
        {"--outputs", [&](const std::string& text) { options.outputs = NameResult(text); }},
        {"--editor-picture", [&](const std::string& text) { options.editorPicture = NameResult(text); }},
    };
    const std::set<std::string> repeatable{"--set", "--automate", "--midi"};

    std::vector<std::string> files;
    std::set<std::string> given;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        if (argument.starts_with("--") && !given.insert(argument).second && !repeatable.contains(argument))
            throw Error(argument + " can be given only once");
        if (const auto option = withValue.find(argument); option != withValue.end()) {
            if (i + 1 == arguments.size() || arguments[i + 1].empty())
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
        } else if (argument.empty()) {
            throw Error("a file's name is empty");
        } else {
            files.push_back(argument);
        }
    }

    if (options.showFile) {
        AllowOnly(given, {"--info"}, " doesn't go with --info");
        RequireFiles(files, {"a sound file is missing"});
        options.input = files[0];
        return options;
    }
    const char* const noBundle = "a plug-in bundle is missing";
    if (options.listControls) {
        AllowOnly(given, {"--list", "--set", "--load-state"}, " doesn't go with --list");
        RequireFiles(files, {noBundle});
    } else if ((options.showEditor || !options.editorPicture.empty()) && files.size() == 1) {
        AllowOnly(given, {"--editor", "--editor-picture", "--set", "--load-state", "--save-state"},
                  " needs an input and an output file");
    } else {
        RequireFiles(files, {noBundle, "an input and an output file are missing", "an output file is missing"});
        if (IsSetting(files[2]))
            throw Error("an output file is missing before the setting \"" + files[2] + "\"");
        options.input = files[1];
        options.output = NameResult(files[2]);
    }
    options.bundle = files[0];
    return options;
}

}
