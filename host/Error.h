#pragma once

#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <string>

namespace Host {

/// Something that the user can put right, told in one line.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// `reason`: the system's number. A call that a signal has ended failed because the user wanted it to.
[[noreturn]] inline void ThrowSystemError(const std::string& what, int reason) {
    throw Error(reason == EINTR ? "stopped; nothing was written" : what + ": " + std::strerror(reason));
}

}
