#include "SkinEngine/elements/ItemErrors.h"

#include "SkinEngine/SkinErrorReport.h"
#include "SkinEngine/model/RemovedItems.h"

namespace Nexel::AppEngine {

using Core::IMessageLog;

void CItemErrors::EndChange() {
    if (--m_changes > 0)
        return;
    CoreUtilities::CMemMessageLog news;
    const int count = m_log.GetCount(IMessageLog::Error) > 0 ? m_log.GetEntryCount() : 0;
    for (int index = 0; index < count; ++index) {
        const auto& entry = m_log.GetEntry(index);
        if (entry.type <= IMessageLog::Warning && m_shown.insert(entry.text).second)
            news.Log(entry.type, entry.text.GetString(), entry.level);
    }
    m_log.Clear();
    if (news.GetCount(IMessageLog::Error) == 0)
        return;
    const CRemovedItems::CWait wait;
    ReportSkinMessages(news, nullptr, true, false);
}

}
