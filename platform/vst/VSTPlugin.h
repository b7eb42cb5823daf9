#pragma once

#include <cstddef>
#include <cstdint>

/// What a host and a VST 2.x plug-in say to each other: one record for each plug-in, and two functions that take numbered requests,
/// one on each side.
///
/// Names, numbers and the places of the fields are those of the published interface on 64-bit systems. Only what we use has a name.

struct AEffect;

/// The host's side. The effect is null while the plug-in is being made.
using audioMasterCallback = std::intptr_t (*)(AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr,
                                              float opt);

/// A bundle exports it as "VSTPluginMain" or, when it is old, as "main". Null: the plug-in doesn't want to.
using VSTPluginEntryFunction = AEffect* (*)(audioMasterCallback host);

constexpr std::int32_t kEffectMagic = 0x56737450;

struct AEffect {
    std::int32_t magic = kEffectMagic;
    std::intptr_t (*dispatcher)(AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr,
                                float opt) = nullptr;
    void (*obsolete)() = nullptr;
    /// From 0 to 1.
    void (*setParameter)(AEffect* effect, std::int32_t index, float value) = nullptr;
    float (*getParameter)(AEffect* effect, std::int32_t index) = nullptr;

    std::int32_t numPrograms = 0;
    std::int32_t numParams = 0;
    std::int32_t numInputs = 0;
    std::int32_t numOutputs = 0;
    /// Of EEffectFlags.
    std::int32_t flags = 0;

    // The host's, who keeps there what it likes.
    std::intptr_t resvd1 = 0;
    std::intptr_t resvd2 = 0;

    /// The latency in samples.
    std::int32_t initialDelay = 0;
    std::byte unused[12] = {};

    // The plug-in's.
    void* object = nullptr;
    void* user = nullptr;

    std::int32_t uniqueID = 0;
    std::int32_t version = 0;
    /// One array for each input and output. An output may be the array of an input.
    void (*processReplacing)(AEffect* effect, float** inputs, float** outputs, std::int32_t frameCount) = nullptr;
};
static_assert(offsetof(AEffect, numPrograms) == 40 && offsetof(AEffect, resvd1) == 64 && offsetof(AEffect, object) == 96 &&
              offsetof(AEffect, processReplacing) == 120);

enum EEffectFlags : std::int32_t {
    effFlagsHasEditor = 1 << 0,
    /// It saves its state in blocks of its own, not parameter by parameter.
    effFlagsProgramChunks = 1 << 5,
    effFlagsIsSynth = 1 << 8
};

/// In bytes, without the end.
constexpr int kLongestProgramName = 95;

/// What a host asks of a plug-in. Texts go into buffers whose size the plug-in doesn't learn: it keeps them short.
enum EEffectOpcode : std::int32_t {
    effOpen = 0,
    /// The effect is gone afterwards.
    effClose = 1,
    effSetProgram = 2, ///< value: its number
    effGetProgram = 3,
    effSetProgramName = 4,  ///< ptr: the text, no longer than kLongestProgramName
    effGetProgramName = 5,  ///< ptr: a buffer
    effGetParamLabel = 6,   ///< index, ptr: a buffer for the unit
    effGetParamDisplay = 7, ///< index, ptr: a buffer for the value
    effGetParamName = 8,    ///< index, ptr: a buffer
    effSetSampleRate = 10,  ///< opt
    effSetBlockSize = 11,   ///< value: the longest block
    effMainsChanged = 12,   ///< value: 1 on, 0 off
    effEditGetRect = 13,    ///< ptr: where an ERect* goes
    effEditOpen = 14,       ///< ptr: the window system's number of the window to draw into
    effEditClose = 15,
    effEditIdle = 19,
    effGetChunk = 23,              ///< index: 0 all programs, 1 the present one; ptr: where the address goes; answers the size
    effSetChunk = 24,              ///< index as above; value: the size; ptr: the bytes
    effProcessEvents = 25,         ///< ptr: VstEvents for the next block
    effGetProgramNameIndexed = 29, ///< index, ptr: a buffer
    effGetInputProperties = 33,    ///< index, ptr: VstPinProperties; answers 1 when they are filled
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42, ///< value: that of the inputs, ptr: that of the outputs; answers 1 when it does that
    effSetBypass = 44,             ///< value: 1 on, 0 off
    effGetEffectName = 45,         ///< ptr: a buffer, and so are the next two
    effGetVendorString = 47,
    effGetProductString = 48,
    effCanDo = 51,       ///< ptr: the ability; answers 1 for yes
    effGetTailSize = 52, ///< answers 0 for unknown, 1 for none
    effIdle = 53,
    effShellGetNextPlugin = 70 ///< ptr: a buffer for the name; answers the unique ID, 0 at the end
};

enum EPlugCategory : std::int32_t {
    kPlugCategUnknown = 0,
    kPlugCategEffect = 1,
    kPlugCategSynth = 2,
    kPlugCategAnalysis = 3,
    kPlugCategMastering = 4,
    /// Contains other plug-ins.
    kPlugCategShell = 10,
    kPlugCategGenerator = 11
};

/// What a plug-in asks of its host, or tells it.
enum EHostOpcode : std::int32_t {
    audioMasterAutomate = 0, ///< index, opt: a parameter has changed
    audioMasterVersion = 1,
    audioMasterCurrentId = 2,     ///< answers which plug-in of a shell is wanted
    audioMasterGetTime = 7,       ///< answers a VstTimeInfo*, or 0
    audioMasterProcessEvents = 8, ///< ptr: VstEvents
    audioMasterSizeWindow = 15,   ///< index: width, value: height
    audioMasterGetSampleRate = 16,
    audioMasterGetBlockSize = 17,
    audioMasterGetVendorString = 32,  ///< ptr: a buffer of 64 characters
    audioMasterGetProductString = 33, ///< the same
    audioMasterGetVendorVersion = 34,
    audioMasterCanDo = 37, ///< ptr: the ability
    audioMasterGetLanguage = 38,
    audioMasterBeginEdit = 43, ///< index: the user holds the parameter
    audioMasterEndEdit = 44
};

constexpr std::int32_t kVstMidiType = 1;

struct VstMidiEvent {
    std::int32_t type;
    std::int32_t byteSize;
    /// From the block's first frame.
    std::int32_t deltaFrames;
    std::int32_t flags;
    std::byte unused[8];
    char midiData[4];
    std::byte unusedEnd[4];
};
static_assert(offsetof(VstMidiEvent, midiData) == 24 && sizeof(VstMidiEvent) == 32);

/// `numEvents` pointers follow.
struct VstEvents {
    std::int32_t numEvents;
    std::intptr_t unused;
    VstMidiEvent* events[1];
};
static_assert(offsetof(VstEvents, events) == 16);

struct VstTimeInfo {
    double samplePos;
    double sampleRate;
    double nanoSeconds;
    // In quarter notes.
    double ppqPos;
    double tempo;
    double barStartPos;
    double cycleStartPos;
    double cycleEndPos;
    std::int32_t timeSigNumerator;
    std::int32_t timeSigDenominator;
    /// In 80ths of a frame.
    std::int32_t smpteOffset;
    std::int32_t smpteFrameRate;
    std::int32_t samplesToNextClock;
    /// Of ETimeInfoFlags.
    std::int32_t flags;
};

enum ETimeInfoFlags : std::int32_t {
    kVstTransportChanged = 0x1,
    kVstTransportPlaying = 0x2,
    kVstTransportCycleActive = 0x4,
    kVstTransportRecording = 0x8,
    kVstNanosValid = 0x100,
    kVstPpqPosValid = 0x200,
    kVstTempoValid = 0x400,
    kVstBarsValid = 0x800,
    kVstCyclePosValid = 0x1000,
    kVstTimeSigValid = 0x2000,
    kVstSmpteValid = 0x4000
};

struct VstPinProperties {
    char label[64];
    std::int32_t flags;
    /// Plug-ins write here, too.
    std::byte unused[188];
};
static_assert(sizeof(VstPinProperties) == 256);

enum ESpeakerArrangement : std::int32_t {
    kSpeakerArrUserDefined = -2,
    kSpeakerArrEmpty = -1,
    kSpeakerArrMono = 0,
    kSpeakerArrStereo = 1
};

constexpr std::int32_t kSpeakerUndefined = 0x7fffffff;

struct VstSpeakerProperties {
    /// Where it stands and what it is called: zeros say nothing.
    std::byte description[80];
    std::int32_t type;
    std::byte unused[28];
};
static_assert(sizeof(VstSpeakerProperties) == 112);

/// `numChannels` speakers follow, and room for 8 at least.
struct VstSpeakerArrangement {
    std::int32_t type;
    std::int32_t numChannels;
    VstSpeakerProperties speakers[8];
};

struct ERect {
    std::int16_t top;
    std::int16_t left;
    std::int16_t bottom;
    std::int16_t right;
};
