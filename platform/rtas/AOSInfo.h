#pragma once

#include <cstdint>
#include <string>

/// An auxiliary output: channels beyond the main output that the host can send elsewhere.
class CAOSInfo {
public:
    /// `firstChannel` counts from 1 over all outputs; `name` is cut to 255 characters.
    CAOSInfo(int32_t stemFormat, int32_t firstChannel, const char* name, int32_t option);

    int32_t GetStemFormat() const { return m_stemFormat; }
    int32_t GetFirstChannel() const { return m_firstChannel; }
    const std::string& GetName() const { return m_name; }
    int32_t GetOption() const { return m_option; }

private:
    int32_t m_stemFormat;
    int32_t m_firstChannel;
    std::string m_name;
    int32_t m_option;
};
