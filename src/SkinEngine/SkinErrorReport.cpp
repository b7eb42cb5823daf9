#include "SkinEngine/SkinErrorReport.h"

#include <string>
#include <string_view>

#include "core/MemMessageLog.h"
#include "gui/IWidget.h"
#include "gui/OS.h"

namespace Nexel::AppEngine {

using Core::CCharString;
using Core::IMessageLog;

namespace {

// A box that is larger than the screen can't be closed.
constexpr int kMostMessages = 15;
constexpr std::size_t kLongestMessage = 400;

struct SShown {
    int type;
    const char* prefix;
    bool show;
};

/// Both ends stay: a message begins with its subject and ends with what is wrong.
std::string Shorten(std::string_view text) {
    if (text.size() <= kLongestMessage)
        return std::string(text);
    const auto findCharacter = [text](std::size_t position) {
        while (position > 0 && (text[position] & 0xC0) == 0x80)
            --position;
        return position;
    };
    return std::string(text.substr(0, findCharacter(kLongestMessage / 2))) + "..." +
           std::string(text.substr(findCharacter(text.size() - kLongestMessage / 2)));
}

CCharString ListMessages(const CoreUtilities::CMemMessageLog& log, const char* heading, std::initializer_list<SShown> kinds) {
    CCharString text(heading);
    // Of each kind, so that no error is lost among the others.
    int counts[IMessageLog::Info + 1] = {};
    int leftOut = 0;
    for (int i = 0; i < log.GetEntryCount(); ++i)
        for (const SShown& kind : kinds) {
            if (!kind.show || kind.type != log.GetEntry(i).type)
                continue;
            if (++counts[kind.type] > kMostMessages) {
                ++leftOut;
                continue;
            }
            text.Append("\n- ");
            text.Append(kind.prefix);
            text.Append(Shorten(log.GetEntry(i).text.GetString()).c_str());
        }
    if (leftOut > 0)
        text.Append(("\n... and " + std::to_string(leftOut) + " more.").c_str());
    return text;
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
