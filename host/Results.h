#pragma once

#include <optional>

#include "host/NewFile.h"
#include "host/Options.h"

namespace Host {

/// The files that the options ask for. They appear together, and only when all of them are whole.
struct Results {
    /// Throws Error when one can't be written, or would take the place of another one or of what is read.
    explicit Results(const Options& options);

    /// After all were closed. Throws Error.
    void Finish();

    std::optional<NewFile> sound;
    std::optional<NewFile> meters;
    std::optional<NewFile> state;
    std::optional<NewFile> picture;
};

/// Whether one of the results goes into this file.
bool IsResult(const Options& options, const std::string& path);

}
