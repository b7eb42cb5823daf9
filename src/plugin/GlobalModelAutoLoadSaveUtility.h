#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// The model's name if documents and files can be named by it, which takes letters, digits and "_-." only; else the other
/// name. Model files may say anything.
const char* GetStorageName(const AppEngine::ISkinModel& model, const char* otherName);

/// Keeps the values of a global model in a file: reads them once and writes them after every change. For the model's thread.
class CGlobalModelAutoLoadSaveUtility {
public:
    /// The model must outlive the object. A file that is missing or damaged leaves the values as they are.
    CGlobalModelAutoLoadSaveUtility(AppEngine::ISkinModel& model, const char* filePath);
    ~CGlobalModelAutoLoadSaveUtility();
    CGlobalModelAutoLoadSaveUtility(const CGlobalModelAutoLoadSaveUtility&) = delete;
    CGlobalModelAutoLoadSaveUtility& operator=(const CGlobalModelAutoLoadSaveUtility&) = delete;

private:
    void Load();
    void Save();

    AppEngine::ISkinModel& m_model;
    Core::CCharString m_filePath;
    /// Under which the values lie in the file.
    Core::CCharString m_objectName;
    Core::TCommand<CGlobalModelAutoLoadSaveUtility> m_changeListener;
};

}
