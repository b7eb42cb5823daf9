#pragma once

#include "core/CharString.h"
#include "core/IIterator.h"

namespace Nexel::System {

/// The names in a folder, "." and ".." included, in the order of the operating system.
/// A folder that can't be read has none. A copy starts closed.
class CDirectoryWalker : public Containers::IConstValueIterator<const char*> {
public:
    explicit CDirectoryWalker(const char* folder);
    CDirectoryWalker(const CDirectoryWalker& other);
    CDirectoryWalker& operator=(const CDirectoryWalker& other);
    ~CDirectoryWalker() override;

    bool IsEnd() const override { return !m_stream; }
    void Close() override;
    void First() override;
    void Next() override;
    /// Good until the walker moves; null at the end.
    const char* GetValue() const override { return m_name; }

private:
    Core::CCharString m_folder;
    void* m_stream = nullptr;
    const char* m_name = nullptr;
};

}
