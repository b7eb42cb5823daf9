#pragma once

#include <vector>

#include "core/CharString.h"
#include "core/IIterator.h"

namespace Nexel::System {

/// The names in a folder, "." and ".." included, as they are at `First`. They come by the alphabet, whatever their case and
/// the file system: menus of presets and the numbers of MIDI programs are the same on every machine.
/// A folder that can't be read has none. A copy starts closed.
class CDirectoryWalker : public Containers::IConstValueIterator<const char*> {
public:
    explicit CDirectoryWalker(const char* folder);
    CDirectoryWalker(const CDirectoryWalker& other);
    CDirectoryWalker& operator=(const CDirectoryWalker& other);

    bool IsEnd() const override { return m_names.empty(); }
    void Close() override { m_names.clear(); }
    void First() override;
    void Next() override;
    /// Good until the walker moves; null at the end.
    const char* GetValue() const override { return IsEnd() ? nullptr : m_names.back().GetString(); }

private:
    Core::CCharString m_folder;
    /// Those still to come, the next one last.
    std::vector<Core::CCharString> m_names;
};

}
