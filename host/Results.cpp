#include "host/Results.h"

#include <algorithm>
#include <array>

#include "host/Error.h"

namespace Host {

namespace {

std::array<const std::string*, 4> GetPaths(const Options& options) {
    return {&options.output, &options.outputs, &options.saveState, &options.editorPicture};
}

void CheckPath(const Options& options, const std::string& path) {
    // A state may take the place of the one that it started from.
    if (IsSameFile(path, options.input) || IsSameFile(path, options.sideChain) ||
        (&path != &options.saveState && IsSameFile(path, options.loadState)))
        throw Error(path + " is to be read and written; what is written needs another name");
    for (const std::string* other : GetPaths(options))
        if (other != &path && IsSameFile(path, *other))
            throw Error(path + " is to be written twice; each result needs a name of its own");
}

}

Results::Results(const Options& options) {
    const auto open = [&](const std::string& path, std::optional<NewFile>& file) {
        CheckPath(options, path);
        if (!path.empty())
            file.emplace(path);
    };
    open(options.output, sound);
    open(options.outputs, meters);
    open(options.saveState, state);
    open(options.editorPicture, picture);
}

void Results::Finish() {
    // Streams first: they may still fail, and then no old file has gone.
    for (bool streams : {true, false})
        for (std::optional<NewFile>* file : {&meters, &state, &picture, &sound})
            if (*file && (*file)->IsStream() == streams)
                (*file)->Finish();
}

bool IsResult(const Options& options, const std::string& path) {
    return std::ranges::any_of(GetPaths(options), [&](const std::string* result) { return IsSameFile(*result, path); });
}

}
