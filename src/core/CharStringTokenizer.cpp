#include "core/CharStringTokenizer.h"

namespace Nexel::Core {

CCharStringTokenizer::CCharStringTokenizer(const CCharString& source, char separator) : m_source(&source), m_separator(separator) {}

void CCharStringTokenizer::First() {
    if (m_source->IsEmpty())
        return Finish();
    m_direction = 1;
    m_done = false;
    m_position = -1;
    StepForward();
}

void CCharStringTokenizer::Next() {
    if (m_direction < 0) {
        // Turning round gives the current token once more.
        m_direction = 1;
        StepForward();
    }
    StepForward();
}

void CCharStringTokenizer::Last() {
    if (m_source->IsEmpty())
        return Finish();
    m_direction = -1;
    m_done = false;
    m_position = m_source->GetLength();
    StepBackward();
}

void CCharStringTokenizer::Previous() {
    if (m_direction > 0) {
        m_direction = -1;
        StepBackward();
    }
    StepBackward();
}

void CCharStringTokenizer::Finish() {
    m_direction = 0;
    m_done = true;
    m_position = m_source->GetLength() + 1;
    m_token.Clear();
}

void CCharStringTokenizer::StepForward() {
    const int length = m_source->GetLength();
    if (m_position >= length)
        return Finish();
    const int begin = m_position + 1;
    const int found = m_source->Find(m_separator, begin);
    m_position = found < 0 ? length : found;
    if (m_position > begin)
        m_token.SetSubString(*m_source, begin, m_position - 1);
    else
        m_token.Clear();
}

void CCharStringTokenizer::StepBackward() {
    if (m_position < 0)
        return Finish();
    const int end = m_position;
    m_position = end == 0 ? -1 : m_source->ReverseFind(m_separator, end - 1);
    if (end > m_position + 1)
        m_token.SetSubString(*m_source, m_position + 1, end - 1);
    else
        m_token.Clear();
}

}
