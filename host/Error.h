#pragma once

#include <stdexcept>

namespace Host {

/// Something that the user can put right, told in one line.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}
