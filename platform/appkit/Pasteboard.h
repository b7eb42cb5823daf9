#pragma once

#include "platform/appkit/Backend.h"
#include "platform/foundation/Object.h"

namespace AppKit {

/// The type of plain text on the pasteboard; other programs see it as text, too.
constexpr const char* kTextPasteboardType = "NSStringPboardType";

/// What was copied last, in one or more types; NSPasteboard, by the class message `generalPasteboard`. On a display, other programs
/// get it, and theirs arrives here.
///
/// | message | |
/// |---|---|
/// | `int declareTypes:owner:` (array of strings or null, null) | empties it; the change count |
/// | `int addTypes:owner:`, `types` | |
/// | `bool setData:forType:` (data, string) | false for a type that wasn't declared |
/// | `dataForType:` | null when there is none |
/// | `int changeCount` | grows whenever somebody takes it over |
class Pasteboard final : public Object {
public:
    static constexpr const char* kClassName = "NSPasteboard";

    static Pasteboard& GetGeneral();

    int DeclareTypes(Object* types, Object* owner);
    int AddTypes(Object* types, Object* owner);
    Object* GetTypes();
    bool SetData(Object* data, Object* type);
    Object* GetData(Object* type);
    int GetChangeCount();

    std::string GetPlainText();
    void SetPlainText(const std::string& text);

private:
    /// Takes over what another program has put there.
    void Refresh();

    struct Entry {
        std::string type;
        std::string data;
        bool isSet = false;
    };
    std::vector<Entry> m_entries;
    int m_changeCount = 0;
};

}
