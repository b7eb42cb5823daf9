#pragma once

#include <cstdio>
#include <memory>
#include <string>

namespace Host {

/// A file that is read. A pipe is read to its end at once, since it gives its bytes only once and in their order. Throws Error.
class InputFile {
public:
    explicit InputFile(const std::string& path);

    const std::string& GetPathToRead() const { return m_path; }

private:
    struct CloseFile {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    void CopyPipe();

    std::string m_path;
    std::unique_ptr<std::FILE, CloseFile> m_copy;
};

}
