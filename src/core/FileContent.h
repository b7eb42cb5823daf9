#pragma once

#include <cstddef>
#include <string>

namespace Nexel::System {

/// Reads a whole plain file of up to 1 GiB; false for everything else, with the content cleared.
bool ReadFileContent(const char* path, std::string& content);

/// Replaces a file's content. It is written beside the file (behind links, with its access mode) and then renamed over
/// it, so that a failure leaves the old file whole; only where nothing can be created there it is written in place.
/// True when every byte arrived.
bool WriteFileContent(const char* path, const void* bytes, std::size_t size);

}
