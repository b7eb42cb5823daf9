#include "host/Results.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <string_view>

#include "host/Error.h"

namespace Host {

namespace {

std::array<const std::string*, 4> GetPaths(const Options& options) {
    return {&options.output, &options.outputs, &options.saveState, &options.editorPicture};
}

constexpr std::string_view kOtherSounds =
    " aac ac3 aif aifc aiff amr ape au caf flac m4a m4b mka mp1 mp2 mp3 mp4 mpc oga ogg opus pcm "
    "ra raw sd2 snd spx tta voc w64 webm wma wv ";
constexpr std::string_view kOtherPictures = " avif bmp gif heic jpeg jpg pdf svg tif tiff webp ";

/// Programs go by a file's name, so it must not tell of another format.
void CheckFormat(const std::string& path, const char* format, std::string_view others) {
    for (const std::filesystem::path& name : {std::filesystem::path(path), FollowLinks(path)}) {
        std::string extension = name.extension().string();
        std::ranges::transform(extension, extension.begin(), [](unsigned char letter) { return std::tolower(letter); });
        if (extension.size() > 1 && others.find(" " + extension.substr(1) + " ") != others.npos)
            throw Error(name.string() + " is named after another format than " + format + ", the only one that is written");
    }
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
    CheckFormat(options.output, "WAV", kOtherSounds);
    CheckFormat(options.editorPicture, "PNG", kOtherPictures);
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
