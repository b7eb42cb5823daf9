#pragma once

namespace Foundation {

/// A mistake of the program, such as a message that its receiver doesn't know: writes the text to the error output, and then
/// stops the program or lets it go on with a neutral answer.
[[gnu::format(printf, 1, 2)]] void ReportFault(const char* format, ...);

/// Debug builds stop at first, others go on: a musician's session is worth more than a wrong picture. Tests ask to be stopped.
void SetStopOnFault(bool stop);

}
