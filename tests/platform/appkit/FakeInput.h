#pragma once

#include <gtest/gtest.h>

// Include this after all others: these define `min` and `max`, among much else.
#include <X11/Xlibint.h>
#include <X11/extensions/xtestproto.h>

/// As the mouse and keyboard themselves do it, so that the server's grabs and focus count. `detail`: the button or key code.
inline void FakeInput(Display* display, int type, int detail, int x = 0, int y = 0) {
    int opcode = 0, firstEvent = 0, firstError = 0;
    ASSERT_TRUE(XQueryExtension(display, XTestExtensionName, &opcode, &firstEvent, &firstError));
    LockDisplay(display);
    auto* const request = static_cast<xXTestFakeInputReq*>(_XGetRequest(display, static_cast<CARD8>(opcode), sz_xXTestFakeInputReq));
    request->xtReqType = X_XTestFakeInput;
    request->type = static_cast<BYTE>(type);
    request->detail = static_cast<BYTE>(detail);
    request->time = CurrentTime;
    request->root = None;
    request->rootX = static_cast<INT16>(x);
    request->rootY = static_cast<INT16>(y);
    UnlockDisplay(display);
    XSync(display, False);
}
