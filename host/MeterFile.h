#pragma once

#include <fstream>
#include <string>

#include "host/Instance.h"
#include "host/NewFile.h"

namespace Host {

/// A table with one line a block, of what the plug-in measured. Throws Error.
class MeterFile {
public:
    MeterFile(const NewFile& target, const Instance& instance);

    /// `frames`: how many were played so far.
    void Write(int64_t frames);
    void Close();

private:
    const NewFile& m_target;
    const Instance& m_instance;
    std::ofstream m_file;
};

}
