#pragma once

#include "gui/Forward.h"

namespace Nexel::GUI::OSX {

/// Borrows its texts, which may all be none.
struct CMessageBoxInfo {
    static constexpr int kMaxButtons = 4;
    enum class EKind { None = 0, Information = 1, Error = 2, Warning = 3 };

    const char* text = nullptr;
    const char* title = nullptr;
    const char* buttons[kMaxButtons] = {};
    /// With 0, the system gives the box a button of its own.
    int buttonCount = 0;
    /// In seconds; less than 1: waits for the user.
    int timeout = 0;
    EKind kind = EKind::None;
};

/// Shows a box and returns when it is closed: with the number of the button, from 0 on, or -1 when the time was up.
int ShowMessageBox(const CMessageBoxInfo& info);

// The same with one button. The widget or view that asks isn't needed here.

void ShowInformationMessage(NativeObject* parent, const char* text, const char* title);
void ShowWarningMessage(NativeObject* parent, const char* text, const char* title);
void ShowErrorMessage(NativeObject* parent, const char* text, const char* title);

}
