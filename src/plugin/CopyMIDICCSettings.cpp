#include "plugin/CopyMIDICCSettings.h"

#include <algorithm>

#include "audio/IMIDICCSetting.h"

namespace Nexel::Audio::Plugin {

void CopyMIDICCSettings(const Containers::IConstVector<IMIDICCSetting>& source, Containers::IVector<IMIDICCSetting>& target) {
    const int count = std::min(source.GetCount(), target.GetCount());
    for (int i = 0; i < count; ++i) {
        const IMIDICCSetting& from = source.Get(i);
        IMIDICCSetting& to = target.Get(i);
        to.SetChannel(from.GetChannel());
        to.SetNumber(from.GetNumber());
        to.SetMIDIEnabled(from.IsMIDIEnabled());
        to.SetAutomationEnabled(from.IsAutomationEnabled());
        to.SetCurve(from.GetCurve());
        to.SetType(from.GetType());
        to.SetMin(from.GetMin());
        to.SetMax(from.GetMax());
    }
}

}
