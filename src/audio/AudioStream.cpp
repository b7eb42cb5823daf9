#include "audio/AudioStream.h"

#include "audio/StreamSamples.h"

#include <algorithm>

namespace Nexel::Audio::DSP {

CAudioStream::CAudioStream(float* samples, int size, int offset, int stride, bool owned)
    : m_samples(samples), m_offset(offset), m_size(size), m_stride(stride), m_owned(owned) {}

CAudioStream::CAudioStream(const CAudioStream& source)
    : m_samples(source.m_samples),
      m_offset(source.m_offset),
      m_size(source.m_size),
      m_stride(source.m_stride),
      m_owned(source.m_owned),
      m_silent(source.m_silent) {
    if (!m_owned || !m_samples)
        return;
    // Up to the sample that lies furthest in the array, which may end there.
    const int length = GetLength();
    const int floats = length > 0 ? m_offset + std::max((length - 1) * m_stride, 0) + 1 : 0;
    m_samples = new float[static_cast<std::size_t>(floats)];
    std::copy_n(source.m_samples, floats, m_samples);
}

CAudioStream::~CAudioStream() {
    if (m_owned)
        delete[] m_samples;
}

std::unique_ptr<CAudioStream> CAudioStream::Create(int length) {
    return std::make_unique<CAudioStream>(new float[static_cast<std::size_t>(length)], length, 0, 1, true);
}

void CAudioStream::PointAt(float* samples, int length, int stride) {
    if (m_owned)
        delete[] m_samples;
    m_samples = samples;
    m_offset = 0;
    m_size = stride == 0 ? length : length * stride;
    m_stride = stride;
    m_owned = false;
    m_silent = false;
}

const float* CAudioStream::GetSamples() const {
    return m_samples ? m_samples + m_offset : nullptr;
}

float* CAudioStream::GetSamplesForWrite() {
    m_silent = false;
    return m_samples ? m_samples + m_offset : nullptr;
}

int CAudioStream::GetLength() const {
    return m_stride == 0 ? m_size : m_size / m_stride;
}

int CAudioStream::GetStride() const {
    return m_stride;
}

bool CAudioStream::IsSilent() const {
    return m_silent;
}

void CAudioStream::SetSilent(bool silent) {
    if (silent == m_silent)
        return;
    if (silent)
        ZeroSamples(GetSamplesForWrite(), m_stride, GetLength());
    m_silent = silent;
}

CAudioStreams::CAudioStreams(CAudioStream* streams, int count, bool owned)
    : m_streams(streams), m_owned(owned), m_count(streams ? count : 0) {}

CAudioStreams::~CAudioStreams() {
    if (m_owned)
        delete[] m_streams;
}

int CAudioStreams::GetCount() const {
    return m_count;
}

const IAudioStream& CAudioStreams::Get(int index) const {
    return m_streams[index];
}

IAudioStream& CAudioStreams::Get(int index) {
    return m_streams[index];
}

CAudioStreamToStreams::CAudioStreamToStreams(IAudioStream* stream, bool owned)
    : m_stream(stream), m_owned(owned), m_count(stream ? 1 : 0) {}

CAudioStreamToStreams::~CAudioStreamToStreams() {
    if (m_owned)
        delete m_stream;
}

int CAudioStreamToStreams::GetCount() const {
    return m_count;
}

const IAudioStream& CAudioStreamToStreams::Get(int) const {
    return *m_stream;
}

IAudioStream& CAudioStreamToStreams::Get(int) {
    return *m_stream;
}

}
