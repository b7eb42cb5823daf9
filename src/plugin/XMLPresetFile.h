#pragma once

#include "core/FilePath.h"
#include "plugin/Forward.h"
#include "plugin/IPreset.h"

namespace Nexel::Audio::Plugin {

/// A preset that lies in a file, which is named after it. The file may be gone when it is applied.
class CXMLPresetFile : public virtual IPreset {
public:
    /// `index`: the number of the preset among the plug-in's programs.
    void SetFile(int index, const char* path);
    /// Whose state it is applied to. Not owned; needed before `Apply`.
    void SetTarget(CPresetsManager* target) { m_target = target; }

    const char* GetPath() const { return m_path.GetPath(); }
    /// Empty before `SetFile`.
    const char* GetName() const override { return m_name.GetString(); }
    /// The preset becomes the current program only when its file is loaded.
    bool Apply() override;

private:
    System::CFilePath m_path;
    Core::CCharString m_name;
    int m_index = -1;
    CPresetsManager* m_target = nullptr;
};

}
