#pragma once

#include "gui/ICursor.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI {

/// The shapes by number; several look the same, like the arrow or like each other.
enum class ESystemCursor {
    Normal = 0,
    Hand = 1,
    Cross = 2,
    Wait = 3,
    Up = 4,
    Size = 5,
    SizeHorizontal = 6,
    SizeVertical = 7,
    SizeUpLeft = 8,
    SizeUpRight = 9,
    No = 10,
    Working = 11,
    Text = 12,
    OpenHand = 13,
};

class CCursor : public ICursor {
public:
    /// Takes over a reference to the platform's cursor.
    explicit CCursor(NativeObject* cursor) : m_cursor(Foundation::Ref<>::Adopt(cursor)) {}

    /// The caller deletes it.
    static CCursor* CreateSystemCursor(ESystemCursor kind);

    NativeObject* GetNativeCursor() const override { return m_cursor.Get(); }
    void SetNativeCursor(NativeObject* cursor) override {
        if (cursor != m_cursor)
            m_cursor = Foundation::Ref<>::Adopt(cursor);
    }
    ICursor* Clone() const override { return new CCursor(Foundation::Retain(m_cursor.Get())); }

protected:
    Foundation::Ref<> m_cursor;
};

/// Can give the platform's cursor back.
class CCursorAdapter : public CCursor {
public:
    using CCursor::CCursor;

    /// The caller releases it.
    virtual NativeObject* Detach() { return m_cursor.Detach(); }
};

}
