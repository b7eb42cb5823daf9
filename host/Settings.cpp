#include "host/Settings.h"

#include <fstream>
#include <iterator>

#include "host/Error.h"
#include "host/NewFile.h"

namespace Host {

namespace {

std::vector<char> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    if (!file.is_open() || file.bad())
        throw Error("there is no file " + path + " that can be read");
    return bytes;
}

}

void SetUpInstance(const Options& options, Instance& instance, int32_t sampleRate) {
    instance.SetSampleRate(sampleRate);
    instance.Reinitialize();
    if (!options.loadState.empty())
        instance.LoadState(ReadFile(options.loadState));
    // Later, the echoes of the state's values would replace the settings.
    instance.EchoValues();
    for (const ControlOption& option : options.controls) {
        const Instance::Control& control = instance.FindControl(option.name);
        instance.ChangeControl(control.number, instance.ParseValue(control, option.value));
    }
}

void SaveState(const Instance& instance, const std::string& path) {
    const std::vector<char> bytes = instance.SaveState();
    NewFile target(path);
    std::ofstream file(target.GetPathToWrite(), std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file)
        throw Error(path + " can't be written");
    target.Finish();
}

}
