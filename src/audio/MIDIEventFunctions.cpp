#include "audio/MIDIEventFunctions.h"

#include <array>
#include <cstdint>

namespace Nexel::Audio::MIDI {

namespace {

/// The high half of the status byte of each message type.
constexpr std::array<unsigned char, 7> StatusOfType = {0x80, 0x90, 0xB0, 0xC0, 0xE0, 0xA0, 0xD0};

int GetDataByte(const IConstMIDIEvent& event, int index) {
    const unsigned char* data = event.GetData();
    return data && event.GetLength() > index ? data[index] & 0x7F : -1;
}

void SetDataByte(IMIDIEvent& event, int index, int value) {
    unsigned char* data = event.GetData();
    if (data && event.GetLength() > index)
        data[index] = static_cast<unsigned char>(value & 0x7F);
}

}

int GetMessageType(const IConstMIDIEvent& event) {
    if (const unsigned char* data = event.GetData())
        for (std::size_t type = 0; type < StatusOfType.size(); ++type)
            if ((data[0] & 0xF0) == StatusOfType[type])
                return static_cast<int>(type);
    return OtherMessage;
}

void SetMessageType(IMIDIEvent& event, int type) {
    unsigned char* data = event.GetData();
    if (data && type >= 0 && type < static_cast<int>(StatusOfType.size()))
        data[0] = static_cast<unsigned char>(StatusOfType[static_cast<std::size_t>(type)] | (data[0] & 0x0F));
}

int GetChannel(const IConstMIDIEvent& event) {
    const unsigned char* data = event.GetData();
    return data ? (data[0] & 0x0F) + 1 : 0;
}

void SetChannel(IMIDIEvent& event, int channel) {
    unsigned char* data = event.GetData();
    if (data && channel >= 1)
        data[0] = static_cast<unsigned char>((data[0] & 0xF0) | ((channel - 1) & 0x0F));
}

int GetNoteNumber(const IConstMIDIEvent& event) {
    return GetDataByte(event, 1);
}
void SetNoteNumber(IMIDIEvent& event, int value) {
    SetDataByte(event, 1, value);
}
int GetNoteVelocity(const IConstMIDIEvent& event) {
    return GetDataByte(event, 2);
}
void SetNoteVelocity(IMIDIEvent& event, int value) {
    SetDataByte(event, 2, value);
}

int GetControllerNumber(const IConstMIDIEvent& event) {
    return GetDataByte(event, 1);
}
void SetControllerNumber(IMIDIEvent& event, int value) {
    SetDataByte(event, 1, value);
}
int GetControllerValue(const IConstMIDIEvent& event) {
    return GetDataByte(event, 2);
}
void SetControllerValue(IMIDIEvent& event, int value) {
    SetDataByte(event, 2, value);
}

int GetProgramNumber(const IConstMIDIEvent& event) {
    return GetDataByte(event, 1);
}
void SetProgramNumber(IMIDIEvent& event, int value) {
    SetDataByte(event, 1, value);
}
int GetChannelPressure(const IConstMIDIEvent& event) {
    return GetDataByte(event, 1);
}
void SetChannelPressure(IMIDIEvent& event, int value) {
    SetDataByte(event, 1, value);
}

int GetPitchBend(const IConstMIDIEvent& event) {
    const int high = GetDataByte(event, 2);
    return high < 0 ? 0 : high * 128 + GetDataByte(event, 1) - 8192;
}

void SetPitchBend(IMIDIEvent& event, int value) {
    if (GetDataByte(event, 2) < 0)
        return;
    const std::int64_t shifted = std::int64_t{value} + 8192;
    SetDataByte(event, 1, static_cast<int>(shifted & 0x7F));
    SetDataByte(event, 2, static_cast<int>(shifted / 128 & 0x7F));
}

}
