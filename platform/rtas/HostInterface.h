#pragma once

#include "platform/rtas/Chunk.h"
#include "platform/rtas/Codes.h"

/// The C boundary between a bundle and its host. A host finds `NewMachOPlugIn`, `Dispatcher` and `CloseMachOPlugIn` in the
/// bundle's module; whatever passes between the two is one of the records below. Each side compiles its own copy of the
/// library, so no object and no exception ever crosses.

constexpr int32_t kRTASInterfaceLayout = 1;

/// A MIDI message; `time` counts samples.
struct SRTASMIDIPacket {
    uint32_t time;
    int32_t length;
    uint8_t data[4];
    uint32_t reserved;
};
static_assert(sizeof(SRTASMIDIPacket) == 16);

/// Where the host's MIDI clock stands, in samples.
struct SRTASMIDITiming {
    int64_t timeBase; ///< the position from which the times of the host's packets count
    int64_t position; ///< first sample of the block
};

/// The host's transport at the first sample of a block.
struct SRTASTransport {
    double tempo; ///< quarter notes a minute
    int32_t meterNumerator;
    int32_t meterDenominator;
    int32_t playing;
    int32_t looping;
    int64_t samplePosition;
    int64_t tickPosition;
    int64_t loopStart; ///< in ticks, as `loopEnd`
    int64_t loopEnd;
};

/// Integer pixels, in the order in which hosts write them.
struct SRTASRect {
    int16_t top;
    int16_t left;
    int16_t bottom;
    int16_t right;
};

/// The host's window that an editor opens in.
struct SRTASPort {
    uint64_t window; ///< the window system's number of the window; without a window system, any but 0
    SRTASRect bounds;
};

/// What an open editor shows. The pixels are the bundle's, until the next call: 0xrrggbb, row by row from the top.
struct SRTASPicture {
    int32_t width;
    int32_t height;
    const uint32_t* pixels;
};

/// A request of the plug-in to its host, known by its codes.
struct SRTASHostCommand {
    uint32_t hostReference;
    uint32_t codes[4];
    uint32_t target;
    uint32_t reserved[2];
    int16_t command;
};

/// What the host lends the bundle for as long as it is open. `host` is the pointer that the host gave with a process.
/// The control functions are called from any thread, the audio thread among them: they must not wait.
struct SRTASHostServices {
    int32_t layout; ///< kRTASInterfaceLayout
    void* context;  ///< handed to `hostCommand` and `mayWaitForUser`

    /// The plug-in wants a control to have this value. The host answers with kRTASChangeControl, once, on the main thread.
    void (*setControlValue)(void* host, int32_t control, int32_t value);
    void (*touchControl)(void* host, int32_t control);
    void (*releaseControl)(void* host, int32_t control);
    /// A control has taken this value, whoever asked for it. Nothing is to be answered.
    void (*controlChanged)(void* host, int32_t control, int32_t value);
    /// Main thread only.
    int32_t (*hostCommand)(void* context, const SRTASHostCommand* command);
    /// Main thread only, and may be null. Asked again and again while the bundle keeps that thread to wait for the user, in a menu or
    /// a dialog. For as long as the answer is 0 the bundle cancels these, so that the host's call returns. It must not call the
    /// bundle.
    int32_t (*mayWaitForUser)(void* context);
};

/// What a process knows of its place in the host from the moment after its construction.
struct SRTASConnection {
    void* host;
    uint32_t hostReference;
    int32_t inputChannels;
    int32_t outputChannels;
    int32_t outputStemFormat;
    int32_t maximumBlockSize; ///< 0 when the host can't tell
    int32_t hasMIDI;
};

/// What `Dispatcher` is asked for. In brackets the record that goes with it; a process is given to all from kRTASDeleteProcess
/// on. Only kRTASRender belongs to the audio thread, everything else to the main thread.
enum ERTASSelector : int32_t {
    kRTASGetGroup = 1,  ///< [SRTASGroupInfo]
    kRTASGetType,       ///< [SRTASTypeInfo]
    kRTASRunMainLoop,   ///< lets timers and calls of the bundle that wait for the main thread run
    kRTASCreateProcess, ///< [SRTASNewProcess]

    kRTASDeleteProcess,
    kRTASSetSampleRate, ///< [int32_t]
    kRTASReinitialize,
    kRTASRender,             ///< [SRTASBlock]
    kRTASGetLatency,         ///< [int32_t]
    kRTASConnectSideChain,   ///< [SRTASSideChain]
    kRTASGetAuxiliaryOutput, ///< [SRTASAuxiliaryOutput]

    kRTASGetControlCount,    ///< [int32_t]
    kRTASGetControl,         ///< [SRTASControlInfo]
    kRTASChangeControl,      ///< [SRTASControlValue] the host's automation, and its echo of the plug-in's own values
    kRTASTextToControlValue, ///< [SRTASControlText]
    kRTASControlValueToText, ///< [SRTASControlText]

    kRTASGetRegisteredChunk, ///< [SRTASChunkInfo]
    kRTASGetChunkSize,       ///< [SRTASChunkAccess]
    kRTASGetChunk,           ///< [SRTASChunkAccess] only after its size was asked for, into a buffer of that size
    kRTASSetChunk,           ///< [SRTASChunkAccess]
    kRTASCompareChunk,       ///< [SRTASChunkAccess]
    kRTASGetChangeCount,     ///< [int32_t] grows whenever the plug-in's state changed
    kRTASGetResource,        ///< [SRTASResource]

    kRTASGetEditorRect, ///< [SRTASRect]
    kRTASCreateEditorView,
    kRTASSetEditorPort,    ///< [SRTASPort], or none to close the editor
    kRTASGetEditorPicture, ///< [SRTASPicture]

    kRTASSetOffline, ///< [int32_t] not 0: the sound goes into a file, so that blocks come at any speed and may take their time
};

/// Texts in the answers belong to the bundle and stay valid while it (or the process) lives.

struct SRTASGroupInfo {
    uint32_t manufacturerCode;
    int32_t version;
    int32_t typeCount;
    const char* manufacturer;
    const char* names; ///< one name a line, each shorter than the one before
};

struct SRTASTypeInfo {
    int32_t index; ///< set by the host, from 0
    uint32_t code;
    uint32_t groupCode;
    int32_t category;
    int32_t kind;
    int32_t inputStemFormat;
    int32_t outputStemFormat;
    int32_t propertyCount;
    const int32_t* properties;
    const char* names;
};

struct SRTASNewProcess {
    int32_t type;
    SRTASConnection connection;
    void* process; ///< the answer
};

struct SRTASBlock {
    float** inputs;  ///< the main channels, then the side chain when one is connected
    float** outputs; ///< the main channels, then those of the auxiliary outputs
    int32_t frames;
    int32_t midiInputCount;
    const SRTASMIDIPacket* midiInput;
    const SRTASMIDITiming* midiTiming; ///< none: no MIDI in this block
    SRTASMIDIPacket* midiOutput;       ///< none: the host takes no MIDI
    int32_t midiOutputCapacity;
    int32_t midiOutputCount;         ///< the answer
    const SRTASTransport* transport; ///< none: the host has no transport
};

struct SRTASSideChain {
    int32_t channel; ///< counts from 1 among the host's input buffers
    int32_t connected;
};

struct SRTASAuxiliaryOutput {
    int32_t index; ///< set by the host, from 0
    int32_t stemFormat;
    int32_t firstChannel; ///< counts from 1
    int32_t option;
    const char* name;
};

/// Controls count from 1.
struct SRTASControlInfo {
    int32_t control; ///< set by the host
    int32_t id;
    int32_t value;
    int32_t stepCount;
    int32_t isOutput;
    int32_t isMasterBypass;
    int32_t isRealValued;
    int32_t isAutomatable;
    int32_t displayKind;
    int32_t priority;
    int32_t isUsable;
    char name[64];
};

struct SRTASControlValue {
    int32_t control;
    int32_t value;
};

struct SRTASControlText {
    int32_t control;
    int32_t value;
    char text[128];
};

struct SRTASChunkInfo {
    int32_t index; ///< set by the host, from 0
    uint32_t code;
    int32_t option;
    const char* name;
};

struct SRTASChunkAccess {
    uint32_t code;
    int32_t size;           ///< of the chunk, as announced or as the buffer at `chunk` holds it
    SFicPlugInChunk* chunk; ///< the host's buffer
    int32_t equal;          ///< the answer of a comparison
};

struct SRTASResource {
    uint32_t type;
    const void* data; ///< the answer, none when the plug-in has no such resource
};

/// The bundle's exported record by which a host finds out whether it speaks the same language.
struct SRTASRoutineDescriptor {
    int32_t layout;
    int32_t (*dispatcher)(int32_t selector, void* process, void* record);
};

using RTASNewPlugIn = int32_t (*)(const SRTASHostServices* services);
using RTASClosePlugIn = int32_t (*)();
