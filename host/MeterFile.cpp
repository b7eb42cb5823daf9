#include "host/MeterFile.h"

#include "host/Error.h"

namespace Host {

namespace {

std::string Quote(std::string text) {
    if (text.find_first_of(",\"") == text.npos)
        return text;
    for (size_t i = 0; (i = text.find('"', i)) != text.npos; i += 2)
        text.insert(i, 1, '"');
    return '"' + text + '"';
}

/// The text without its unit, when it begins with a number.
std::string GetNumber(const std::string& text) {
    const size_t start = text.starts_with('+') ? 1 : 0;
    const size_t end = text.find_first_not_of("-0123456789.", start);
    return text.find_first_of("0123456789") < end ? text.substr(start, end - start) : Quote(text);
}

}

MeterFile::MeterFile(const NewFile& target, const Instance& instance)
    : m_target(target), m_instance(instance), m_file(m_target.GetPathToWrite()) {
    m_file << "frames";
    for (const Instance::Control& control : instance.GetControls())
        if (control.isOutput)
            m_file << ',' << Quote(control.name);
    m_file << '\n';
}

void MeterFile::Write(int64_t frames) {
    m_file << frames;
    for (const Instance::Control& control : m_instance.GetControls())
        if (control.isOutput)
            m_file << ',' << GetNumber(m_instance.GetText(control.number, m_instance.GetValue(control.number)));
    m_file << '\n';
}

void MeterFile::Close() {
    m_file.close();
    if (!m_file)
        throw Error(m_target.GetName() + " can't be written");
}

}
