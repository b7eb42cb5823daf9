#pragma once

#include <cstddef>

#include "core/IConstBuffer.h"
#include "core/IIterator.h"

namespace Nexel::System {

/// What the user has copied last, in one or more formats. Formats are known by their names. Main thread.
class IClipboard {
public:
    virtual ~IClipboard() = default;

    /// Put several formats behind each other after one `Clear`.
    virtual bool Clear() = 0;
    virtual bool SetData(const void* data, std::size_t size, const char* format) = 0;
    virtual bool HasFormat(const char* format) const = 0;
    /// Grows whenever a program puts something there. -1 without a clipboard.
    virtual int GetChangeCount() const = 0;
    /// None when there is nothing in that format. The caller deletes it.
    virtual Core::IConstBuffer* GetData(const char* format) const = 0;
    /// The formats' names. The caller deletes the iterator.
    virtual Containers::IConstValueIterator<const char*>* GetFormats() const = 0;
};

/// The one that all programs share.
IClipboard& GetClipboard();

}
