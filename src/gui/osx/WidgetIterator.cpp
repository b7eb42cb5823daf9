#include "gui/osx/WidgetIterator.h"

#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Message.h"

namespace Nexel::GUI {

using Foundation::Send;

namespace {

NativeObject* GetSubviews(const IWidget& widget) {
    return Send<NativeObject*>(widget.GetNativeHandle(), "subviews"_sel);
}

}

void CWidgetIterator::Last() {
    const OSX::CAutoreleasePool pool;
    GoTo(Send<int>(GetSubviews(m_parent), "count"_sel) - 1);
}

void CWidgetIterator::GoTo(int index) {
    const OSX::CAutoreleasePool pool;
    // Null outside of the list.
    m_current = GetOrCreateWidgetOfView(Send<NativeObject*>(GetSubviews(m_parent), "objectAtIndex:"_sel, index));
    m_index = index;
}

}
