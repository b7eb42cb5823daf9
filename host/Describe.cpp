#include "host/Describe.h"

#include <algorithm>
#include <cstring>
#include <ostream>

#include "host/Error.h"
#include "host/Format.h"
#include "host/Instance.h"
#include "host/Settings.h"
#include "host/SoundFile.h"

namespace Host {

namespace {

std::string GetFirstLine(const char* text) {
    return std::string(text, std::strcspn(text, "\n"));
}

}

void ShowFile(const Options& options, std::ostream& report) {
    const SoundReader input(options.input);
    report << input.GetChannelCount() << ' ' << input.GetSampleRate() << ' ' << input.GetFrameCount() << '\n';
}

void List(const Options& options, std::ostream& report) {
    const Bundle bundle(options.bundle);
    if (bundle.GetTypes().empty())
        throw Error(bundle.GetName() + " has no channel layout");
    Instance instance(bundle, {});
    SetUpInstance(options, instance, kRateWithoutFile);

    report << GetFirstLine(bundle.GetGroup().names) << " by " << bundle.GetGroup().manufacturer << "\n\nChannels\n";
    for (const SRTASTypeInfo& type : bundle.GetTypes()) {
        const int32_t* const end = type.properties + type.propertyCount;
        report << Format("  %d in, %d out", GetStemChannelCount(type.inputStemFormat), GetStemChannelCount(type.outputStemFormat))
               << (std::find(type.properties, end, kRTASPropertySideChain) != end ? ", side chain\n" : "\n");
    }

    size_t width = 0;
    for (const Instance::Control& control : instance.GetControls())
        width = std::max(width, control.name.size());
    for (bool outputs : {false, true}) {
        report << (outputs ? "\nMeters\n" : "\nControls, their values now and what they take\n");
        for (const Instance::Control& control : instance.GetControls()) {
            if (control.isOutput != outputs)
                continue;
            report << Format("  %-*s", static_cast<int>(width), control.name.c_str());
            if (!outputs)
                report << Format("  %-12s", instance.GetText(control.number, instance.GetValue(control.number)).c_str());
            report << "  " << instance.DescribeRange(control) << "\n";
        }
    }
}

}
