#include "gui/osx/ScrollablePane.h"

#include "gui/osx/ActionTarget.h"

namespace Nexel::GUI::Widgets {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Send;

CScrollablePane::~CScrollablePane() = default;

bool CScrollablePane::Create(IWidget& parent) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Class::Find("NSScrollView"), "CScrollablePane"))
        return false;
    // The content is to start at the top.
    const Ref<> document(Send<NativeObject*>(m_native, "documentView"_sel));
    NativeObject* oldClip = Send<NativeObject*>(m_native, "contentView"_sel);
    const Ref<> clip = Ref<>::Adopt(OSX::GetFlippedClass(Foundation::GetClass(oldClip))->CreateInstance());
    Send<NativeObject*>(clip.Get(), "initWithFrame:"_sel, Send<Foundation::Rect>(oldClip, "frame"_sel));
    Send(m_native, "setContentView:"_sel, clip);
    Send(m_native, "setDocumentView:"_sel, document);
    Send(m_native, "setAutohidesScrollers:"_sel, true);
    SetVerticalLineScroll(m_verticalLineScroll);
    SetHorizontalLineScroll(m_horizontalLineScroll);
    return true;
}

void CScrollablePane::SetContent(IWidget* content, bool owned) {
    m_content.Set(content, owned);
    Send(m_native, "setDocumentView:"_sel, content ? content->GetNativeHandle() : nullptr);
}

void CScrollablePane::SetVerticalLineScroll(int pixels) {
    m_verticalLineScroll = pixels;
    Send(m_native, "setVerticalLineScroll:"_sel, static_cast<float>(pixels));
}

void CScrollablePane::SetHorizontalLineScroll(int pixels) {
    m_horizontalLineScroll = pixels;
    Send(m_native, "setHorizontalLineScroll:"_sel, static_cast<float>(pixels));
}

void CScrollablePane::SetHasVerticalScroller(bool has) {
    Send(m_native, "setHasVerticalScroller:"_sel, has);
}

bool CScrollablePane::HasVerticalScroller() const {
    return Send<bool>(m_native, "hasVerticalScroller"_sel);
}

void CScrollablePane::SetHasHorizontalScroller(bool has) {
    Send(m_native, "setHasHorizontalScroller:"_sel, has);
}

bool CScrollablePane::HasHorizontalScroller() const {
    return Send<bool>(m_native, "hasHorizontalScroller"_sel);
}

}
