#include "plugin/GlobalModelAutoLoadSaveUtility.h"

#include "SkinEngine/model/ISkinModel.h"
#include "core/FilePath.h"
#include "core/XmlDataObject.h"

namespace Nexel::Audio::Plugin {
namespace {

constexpr const char* kRoot = "Global";

}

const char* GetStorageName(const AppEngine::ISkinModel& model, const char* otherName) {
    const char* name = model.GetName();
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; };
    if (!isLetter(*name))
        return otherName;
    for (const char* c = name; *c; ++c)
        if (!isLetter(*c) && !(*c >= '0' && *c <= '9') && *c != '-' && *c != '.')
            return otherName;
    return name;
}

CGlobalModelAutoLoadSaveUtility::CGlobalModelAutoLoadSaveUtility(AppEngine::ISkinModel& model, const char* filePath)
    : m_model(model), m_filePath(filePath), m_changeListener(this, &CGlobalModelAutoLoadSaveUtility::Save) {
    const Core::CCharString fileName(System::CFilePath(filePath).GetFileNameWithoutExtension(), true);
    m_objectName = GetStorageName(model, fileName.GetString());
    Load();
    m_model.GetStateChangeEvent().AddListener(m_changeListener);
}

CGlobalModelAutoLoadSaveUtility::~CGlobalModelAutoLoadSaveUtility() {
    m_model.GetStateChangeEvent().RemoveListener(&m_changeListener);
}

void CGlobalModelAutoLoadSaveUtility::Load() {
    Serialization::CXmlDataObject document(kRoot, Serialization::kXmlAttributes);
    if (document.LoadFile(m_filePath.GetString()))
        document.ReadObject(m_objectName.GetString(), m_model);
}

void CGlobalModelAutoLoadSaveUtility::Save() {
    // What cannot be written now is written with the next change.
    Serialization::CXmlDataObject document(kRoot, Serialization::kXmlAttributes);
    if (document.WriteObject(m_objectName.GetString(), m_model))
        document.SaveFile(m_filePath.GetString());
}

}
