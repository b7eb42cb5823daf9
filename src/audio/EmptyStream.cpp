#include "audio/EmptyStream.h"

namespace Nexel::Audio::DSP {

const float* CEmptyStream::GetSamples() const {
    return &m_sample;
}

float* CEmptyStream::GetSamplesForWrite() {
    return &m_sample;
}

int CEmptyStream::GetLength() const {
    return m_length;
}

int CEmptyStream::GetStride() const {
    return 0;
}

bool CEmptyStream::IsSilent() const {
    return m_sample == 0.0f;
}

void CEmptyStream::SetSilent(bool silent) {
    if (silent)
        m_sample = 0.0f;
}

int CEmptyStreams::GetCount() const {
    return m_count;
}

const IAudioStream& CEmptyStreams::Get(int) const {
    return m_stream;
}

IAudioStream& CEmptyStreams::Get(int) {
    return m_stream;
}

}
