#include "plugin/XMLPresetFile.h"

#include "plugin/PresetsManager.h"

namespace Nexel::Audio::Plugin {

void CXMLPresetFile::SetFile(int index, const char* path) {
    m_index = index;
    m_path = System::CFilePath(path);
    m_name.Attach(m_path.GetFileNameWithoutExtension());
}

bool CXMLPresetFile::Apply() {
    return m_target->LoadProgram(m_index, m_path.GetPath());
}

}
