#pragma once

#include <cstddef>

namespace Nexel::Core {

/// Bytes that somebody else keeps; they stay valid as long as the buffer object.
class IConstBuffer {
public:
    virtual const void* GetData() const = 0;
    virtual std::size_t GetSize() const = 0;
    virtual ~IConstBuffer() = default;
};

}
