#pragma once

#include <cstdint>
#include <exception>

/// Thrown by the library with the code that the host is to get. Never crosses the bundle's boundary.
class CPlugInException : public std::exception {
public:
    explicit CPlugInException(int16_t code) : m_code(code) {}

    int16_t GetCode() const { return m_code; }
    const char* what() const noexcept override { return "plug-in library error"; }

private:
    int16_t m_code;
};
