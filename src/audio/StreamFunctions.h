#pragma once

#include "audio/Forward.h"

/// What blocks of sound go through between processors. Everything here runs on the audio thread and never
/// allocates. `count` is the number of samples to treat; no stream involved may be shorter. Strides are
/// honoured, silent streams save the work, and null sample pointers are passed over.
namespace Nexel::Audio::DSP {

using IAudioStreams = Containers::IVector<IAudioStream>;
using IConstAudioStreams = Containers::IConstVector<IAudioStream>;

void CopyStream(const IAudioStream& source, IAudioStream& destination, int count);
/// Pairs streams by index; destinations without a source get the last source.
void CopyStreams(const IConstAudioStreams& sources, IAudioStreams& destinations, int count);
/// Pairs streams by index; destinations without a source become silent.
void CopyStreamsOrSilence(const IConstAudioStreams& sources, IAudioStreams& destinations, int count);

void AddStream(const IAudioStream& source, IAudioStream& destination, int count);
/// Pairs streams like `CopyStreams`.
void AddStreams(const IConstAudioStreams& sources, IAudioStreams& destinations, int count);

/// Gains below 1 turn results too small for a normal float into zero.
void ApplyGain(IAudioStream& stream, float gain, int count);
void ApplyGain(IAudioStreams& streams, float gain, int count);

/// Zeroes the first samples; the stream is marked silent when that is all of it.
void SilenceStream(IAudioStream& stream, int count);
/// Zeroes the whole stream, whatever its flag said, and marks it silent.
void ClearStream(IAudioStream& stream);
void ClearStreams(IAudioStreams& streams);

/// True when no sample is louder than the threshold.
bool IsStreamSilent(const IAudioStream& stream, float threshold);
bool AreStreamsSilent(const IConstAudioStreams& streams, float threshold);

/// True when the samples of the two streams lie in overlapping memory.
bool StreamsOverlap(const IAudioStream& a, const IAudioStream& b);

/// Mixes a + (b - a) x position, while the position moves by `step` with every sample and stays within 0 to 1.
/// All channels start from the same position; sets with fewer streams than the output repeat their last one,
/// so neither may be empty. `channelLimit`: treat only so many channels; -1 for all.
/// Returns true while the fade is still under way.
bool CrossfadeStreams(const IConstAudioStreams& a, const IConstAudioStreams& b, IAudioStreams& output, int count, float& position,
                      float step, int channelLimit = -1);
/// The same with silence for a.
bool FadeStreams(const IConstAudioStreams& input, IAudioStreams& output, int count, float& gain, float step);

}
