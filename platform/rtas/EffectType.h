#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/rtas/Forward.h"

/// One channel layout in which a host can insert the plug-in, and how a process for it is made.
class CEffectTypeRTAS {
public:
    using CreationFunction = CProcess* (*)();

    CEffectTypeRTAS(uint32_t code, uint32_t groupCode, int32_t category);

    /// One name a line, each shorter than the one before.
    void SetNames(const char* names);
    void SetKind(int32_t kind);
    void AddProperty(int32_t property);
    void SetCreationFunction(CreationFunction create);
    void SetStemFormats(int32_t input, int32_t output, int32_t option);

    uint32_t GetCode() const { return m_code; }
    uint32_t GetGroupCode() const { return m_groupCode; }
    int32_t GetCategory() const { return m_category; }
    int32_t GetKind() const { return m_kind; }
    const std::string& GetNames() const { return m_names; }
    const std::vector<int32_t>& GetProperties() const { return m_properties; }
    CreationFunction GetCreationFunction() const { return m_create; }
    int32_t GetInputStemFormat() const { return m_inputStem; }
    int32_t GetOutputStemFormat() const { return m_outputStem; }
    int32_t GetStemOption() const { return m_stemOption; }

private:
    uint32_t m_code;
    uint32_t m_groupCode;
    int32_t m_category;
    int32_t m_kind = 0;
    std::string m_names;
    std::vector<int32_t> m_properties;
    CreationFunction m_create = nullptr;
    int32_t m_inputStem = -1;
    int32_t m_outputStem = -1;
    int32_t m_stemOption = 0;
};
