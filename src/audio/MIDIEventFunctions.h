#pragma once

#include "audio/IMIDIEvent.h"

/// Reads and writes the bytes of channel messages. The caller picks the functions that fit the message's
/// type; bytes beyond the event's length read as -1 and are never written. No function changes the length.
namespace Nexel::Audio::MIDI {

enum EMessageType : int {
    NoteOff = 0,
    NoteOn = 1,
    ControlChange = 2,
    ProgramChange = 3,
    PitchBend = 4,
    PolyphonicKeyPressure = 5,
    ChannelPressure = 6,
    /// System messages, and bytes that are no status at all.
    OtherMessage = 7
};

int GetMessageType(const IConstMIDIEvent& event);
/// Keeps the channel. Types beyond the channel messages change nothing.
void SetMessageType(IMIDIEvent& event, int type);

/// 1 to 16.
int GetChannel(const IConstMIDIEvent& event);
/// Channels below 1 change nothing.
void SetChannel(IMIDIEvent& event, int channel);

int GetNoteNumber(const IConstMIDIEvent& event);
void SetNoteNumber(IMIDIEvent& event, int value);
int GetNoteVelocity(const IConstMIDIEvent& event);
void SetNoteVelocity(IMIDIEvent& event, int value);

int GetControllerNumber(const IConstMIDIEvent& event);
void SetControllerNumber(IMIDIEvent& event, int value);
int GetControllerValue(const IConstMIDIEvent& event);
void SetControllerValue(IMIDIEvent& event, int value);

int GetProgramNumber(const IConstMIDIEvent& event);
void SetProgramNumber(IMIDIEvent& event, int value);
int GetChannelPressure(const IConstMIDIEvent& event);
void SetChannelPressure(IMIDIEvent& event, int value);

/// -8192 to 8191; 0 for an event too short to hold one.
int GetPitchBend(const IConstMIDIEvent& event);
void SetPitchBend(IMIDIEvent& event, int value);

}
