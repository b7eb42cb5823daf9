#include "SkinEngine/SkinErrorReport.h"

#include <string>

#include "core/MemMessageLog.h"
#include "gui/IWidget.h"
#include "gui/OS.h"

namespace Nexel::AppEngine {

using Core::CCharString;
using Core::IMessageLog;

namespace {

struct SShown {
    int type;
    const char* prefix;
    bool show;
};

CCharString ListMessages(const CoreUtilities::CMemMessageLog& log, const char* heading, std::initializer_list<SShown> kinds) {
    std::string text(heading);
    for (int i = 0; i < log.GetEntryCount(); ++i)
        for (const SShown& kind : kinds)
            if (kind.show && kind.type == log.GetEntry(i).type)
                text.append("\n- ").append(kind.prefix).append(log.GetEntry(i).text.GetString());
    return text.c_str();
}

}

void ReportSkinMessages(CoreUtilities::CMemMessageLog& log, const GUI::IWidget* owner, bool showWarnings, bool showInfo) {
    GUI::NativeObject* window = owner ? owner->GetOwningWindow() : nullptr;
    const SShown errors{IMessageLog::Error, "error: ", true};
    const SShown warnings{IMessageLog::Warning, "warning: ", showWarnings};
    const SShown infos{IMessageLog::Info, "info: ", showInfo};
    if (log.GetCount(IMessageLog::Error) > 0) {
        const CCharString text = ListMessages(log, "There were errors while parsing the skin:", {errors, warnings, infos});
        GUI::OS::ShowErrorMessage(window, text.GetString(), "Skin Parsing Error");
    } else if (showWarnings && log.GetCount(IMessageLog::Warning) > 0) {
        const CCharString text = ListMessages(log, "There were warnings while parsing the skin:", {warnings, infos});
        GUI::OS::ShowWarningMessage(window, text.GetString(), "Skin Parsing Warning");
    } else {
        log.Log(IMessageLog::Info, "Skin parsing successful", 0);
        if (!showInfo)
            return;
        const CCharString text = ListMessages(log, "Information logged during skin parsing:", {{IMessageLog::Info, "", true}});
        GUI::OS::ShowInformationMessage(window, text.GetString(), "Skin Parsing Info");
    }
}

}
