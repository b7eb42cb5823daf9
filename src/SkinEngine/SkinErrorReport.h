#pragma once

namespace Nexel::CoreUtilities {
class CMemMessageLog;
}

namespace Nexel::GUI {
class IWidget;
}

namespace Nexel::AppEngine {

/// Shows the messages of a parse in one box, and returns when the user has closed it. Without an error, or a warning that is to be
/// shown, it only tells the log that all went well, and shows that one if information is wanted. The owner may be null.
void ReportSkinMessages(CoreUtilities::CMemMessageLog& log, const GUI::IWidget* owner, bool showWarnings, bool showInfo);

}
