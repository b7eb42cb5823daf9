#include "host/InputFile.h"

#include <filesystem>
#include <unistd.h>
#include <vector>

#include "host/Error.h"

namespace Host {

InputFile::InputFile(const std::string& path) : m_path(path) {
    if (std::error_code ignored; std::filesystem::is_fifo(path, ignored))
        CopyPipe();
}

void InputFile::CopyPipe() {
    const auto check = [this](bool isRight) {
        if (!isRight)
            ThrowSystemError(m_path + " can't be read", errno);
    };
    const std::unique_ptr<std::FILE, CloseFile> pipe(std::fopen(m_path.c_str(), "r"));
    check(pipe != nullptr);
    m_copy.reset(std::tmpfile());
    check(m_copy != nullptr);
    std::vector<char> bytes(1 << 16);
    // The library's own streams would wait on after a signal.
    for (ssize_t count; (count = read(fileno(pipe.get()), bytes.data(), bytes.size())) != 0;)
        check(count > 0 && std::fwrite(bytes.data(), 1, static_cast<size_t>(count), m_copy.get()) == static_cast<size_t>(count));
    check(std::fflush(m_copy.get()) == 0);
    m_path = "/dev/fd/" + std::to_string(fileno(m_copy.get()));
}

}
