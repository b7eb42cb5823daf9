#include "audio/DynamicAudioStream.h"

#include "audio/StreamSamples.h"

namespace Nexel::Audio::DSP {

void CDynamicAudioStream::SetLength(int length) {
    const int oldLength = m_samples.GetSize();
    m_samples.SetSize(length);
    // Within the storage old sound would come back.
    if (length > oldLength)
        ZeroSamples(m_samples.GetData() + oldLength, 1, length - oldLength);
}

const float* CDynamicAudioStream::GetSamples() const {
    return m_samples.GetData();
}

float* CDynamicAudioStream::GetSamplesForWrite() {
    m_silent = false;
    return m_samples.GetData();
}

int CDynamicAudioStream::GetLength() const {
    return m_samples.GetSize();
}

int CDynamicAudioStream::GetStride() const {
    return 1;
}

bool CDynamicAudioStream::IsSilent() const {
    return m_silent;
}

void CDynamicAudioStream::SetSilent(bool silent) {
    if (silent == m_silent)
        return;
    ZeroSamples(m_samples.GetData(), 1, m_samples.GetSize());
    m_silent = silent;
}

}
