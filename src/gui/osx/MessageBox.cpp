#include "gui/osx/MessageBox.h"

#include <algorithm>

#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Alert.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/RunLoop.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::OSX {

using Foundation::Ref;
using Foundation::Send;
using Foundation::String;
using Foundation::Timer;
using EKind = CMessageBoxInfo::EKind;

int ShowMessageBox(const CMessageBoxInfo& info) {
    const CAutoreleasePool pool;
    const Ref<> alert = Ref<>::Adopt(Foundation::Create("NSAlert"));
    Send(alert.Get(), "setInformativeText:"_sel, String::Create(info.text));
    Send(alert.Get(), "setMessageText:"_sel, String::Create(info.title));
    constexpr int warningStyle = 0, informationStyle = 1, criticalStyle = 2;
    Send(alert.Get(), "setAlertStyle:"_sel,
         info.kind == EKind::Warning ? warningStyle
         : info.kind == EKind::Error ? criticalStyle
                                     : informationStyle);
    const int buttonCount = std::clamp(info.buttonCount, 0, CMessageBoxInfo::kMaxButtons);
    for (int i = 0; i < buttonCount; ++i)
        Send<NativeObject*>(alert.Get(), "addButtonWithTitle:"_sel, String::Create(info.buttons[i]));

    Ref<Timer> timer;
    Foundation::RunLoop& loop = Foundation::RunLoop::GetCurrent();
    if (info.timeout >= 1) {
        const auto close = [](Timer&, void* box) {
            NativeObject* window = Send<NativeObject*>(static_cast<NativeObject*>(box), "window"_sel);
            Send(&AppKit::Application::Get(), "endSheet:returnCode:"_sel, window, -1);
            Send(window, "orderOut:"_sel, nullptr);
        };
        timer = Timer::Create(Foundation::GetTime() + info.timeout, 0, close, alert.Get());
        loop.AddTimer(*timer, Foundation::kAllModes);
    }
    const int answer = Send<int>(alert.Get(), "runModal"_sel);
    if (timer)
        loop.RemoveTimer(*timer);

    const int button = answer - AppKit::Alert::kFirstButton;
    return button >= 0 && button < CMessageBoxInfo::kMaxButtons ? button : -1;
}

namespace {

void ShowText(EKind kind, const char* text, const char* title) {
    CMessageBoxInfo info;
    info.text = text;
    info.title = title;
    info.kind = kind;
    ShowMessageBox(info);
}

}

void ShowInformationMessage(NativeObject*, const char* text, const char* title) {
    ShowText(EKind::Information, text, title);
}

void ShowWarningMessage(NativeObject*, const char* text, const char* title) {
    ShowText(EKind::Warning, text, title);
}

void ShowErrorMessage(NativeObject*, const char* text, const char* title) {
    ShowText(EKind::Error, text, title);
}

}
