#pragma once

#include "core/CharString.h"

namespace Nexel::Core {

/// Walks the segments between separators, forwards or backwards, empty ones included: 'a,,b' has the tokens 'a', '', 'b'.
/// An empty source has none. The source must outlive the tokenizer.
///
///     for (tokens.First(); !tokens.IsDone(); tokens.Next())
class CCharStringTokenizer {
public:
    CCharStringTokenizer(const CCharString& source, char separator);

    void First();
    void Next();
    void Last();
    void Previous();
    /// Ends the walk.
    void Finish();
    bool IsDone() const { return m_done; }
    const CCharString& GetToken() const { return m_token; }
    operator const CCharString&() const { return m_token; }

private:
    void StepForward();
    void StepBackward();

    CCharString m_token;
    const CCharString* m_source;
    char m_separator;
    // Where the current token stops in the walk's direction: at a separator, or just outside the source.
    int m_position = -1;
    int m_direction = 0;
    bool m_done = false;
};

}
