#include "host/Settings.h"

#include <fstream>

#include "host/Automation.h"
#include "host/Error.h"
#include "host/InputFile.h"

namespace Host {

namespace {

std::vector<char> ReadFile(const std::string& path) {
    if (std::error_code ignored; std::filesystem::is_directory(path, ignored))
        throw Error(path + " is a folder, not a saved state");
    const InputFile source(path);
    std::ifstream file(source.GetPathToRead(), std::ios::binary);
    std::vector<char> bytes;
    for (char byte; file.get(byte);)
        bytes.push_back(byte);
    if (!file.eof())
        throw Error("there is no file " + path + " that can be read");
    return bytes;
}

}

void SetUpInstance(const Options& options, Instance& instance, int32_t sampleRate) {
    instance.SetSampleRate(sampleRate);
    // An instance that has been given a state, if only its own, leaves the user's default preset alone: so a saved state sounds the
    // same for every user.
    if (!options.loadState.empty())
        instance.LoadState(instance.SaveState());
    instance.Reinitialize();
    if (!options.loadState.empty())
        instance.LoadState(ReadFile(options.loadState));
    // Later, a plug-in might take the echoes of the state's values for newer than the settings.
    instance.EchoValues();
    for (const ControlOption& option : options.controls) {
        const Instance::Control& control = instance.FindControl(option.name);
        instance.ChangeControl(control.number, instance.ParseValue(control, option.value));
    }
    Automation(options.automation, instance).MoveTo(0);
    // Without this the first block would glide to all that from the values that were there before.
    instance.Reinitialize();
}

}
