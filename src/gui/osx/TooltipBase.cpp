#include "gui/osx/TooltipBase.h"

#include "graphics/Font.h"
#include "gui/IWindow.h"
#include "gui/lightwidgets/LightWidget.h"
#include "gui/osx/NativeGeometry.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Message.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::Widgets {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DVector;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using OSXGUIUtils::CReference;

namespace {

constexpr const char* kTipVariable = "m_CallbackDataMember";

}

Ref<> CTooltipBase::CreateOwner(CTooltipBase* tip) {
    static Class* const ownerClass = [] {
        Class* created = OSX::AllocateClass("CTooltipBase_COSXTooltipOwner");
        created->AddMethod(
            "view:stringForToolTip:point:userData:"_sel,
            +[](NativeObject* self, Selector, NativeObject* view, int, Foundation::Point point, void*) -> NativeObject* {
                const auto* tip = static_cast<const CTooltipBase*>(Foundation::GetVariable(self, kTipVariable));
                return tip ? tip->GetTextAt(CReference::OfView(view).FromNative(point)) : nullptr;
            });
        OSX::AddPointerVariable(created, kTipVariable);
        OSX::RegisterClass(created);
        return created;
    }();
    Ref<> owner = Ref<>::Adopt(ownerClass->CreateInstance());
    Foundation::SetVariable(owner, kTipVariable, tip);
    return owner;
}

CTooltipBase::CTooltipBase(const Core::TIConstValue<const char*>& text, bool)
    : m_text(text), m_font(std::make_unique<Graphics::CFont>(Quartz::Ref<Quartz::Font>())), m_owner(CreateOwner(this)) {}

CTooltipBase::~CTooltipBase() {
    Detach();
}

bool CTooltipBase::Create(ILightWidget& parent) {
    Detach();
    m_lightWidget = &parent;
    m_widget = parent.GetHostWidget();
    Follow(parent, true);
    if (m_widget)
        Follow(*m_widget, true);
    return Install();
}

bool CTooltipBase::Create(IWidget& parent) {
    Detach();
    m_widget = &parent;
    Follow(parent, true);
    return Install();
}

bool CTooltipBase::Create(IWindow& parent) {
    IWidget* content = parent.GetContentWidget();
    return content && Create(*content);
}

void CTooltipBase::Follow(const IWidgetBase& widget, bool follow) {
    for (Core::IEventProvider* event : {&widget.GetSizeEvent(), &widget.GetMoveEventProvider()}) {
        if (follow)
            event->AddListener(m_onPlaceChanged);
        else
            event->RemoveListener(static_cast<const Core::ICommand*>(&m_onPlaceChanged));
    }
}

void CTooltipBase::Detach() {
    RemoveToolTip();
    if (m_lightWidget)
        Follow(*m_lightWidget, false);
    if (m_widget)
        Follow(*m_widget, false);
    m_lightWidget = nullptr;
    m_widget = nullptr;
}

void CTooltipBase::RemoveToolTip() {
    if (m_view)
        Send(m_view.Get(), "removeToolTip:"_sel, m_tag);
    m_view = nullptr;
}

bool CTooltipBase::Install() {
    RemoveToolTip();
    const IWidget* host = m_lightWidget ? m_lightWidget->GetHostWidget() : m_widget;
    if (!host || !host->GetNativeHandle())
        return false;
    const C2DRectangle place = m_lightWidget ? GetVisibleRectInHost(*m_lightWidget) : C2DRectangle({}, host->GetSize());
    m_view = host->GetNativeHandle();
    m_tag = Send<int>(m_view.Get(), "addToolTipRect:owner:userData:"_sel, CReference::OfView(m_view).ToNative(place), m_owner,
                      static_cast<void*>(this));
    return true;
}

NativeObject* CTooltipBase::GetTextAt(const C2DPoint& point) const {
    const IWidgetBase* widget = m_lightWidget ? static_cast<const IWidgetBase*>(m_lightWidget) : m_widget;
    if (!widget || !widget->IsVisible())
        return nullptr;
    C2DPoint inside = point;
    if (m_lightWidget) {
        inside += C2DVector(m_lightWidget->GetHostPosition()).Negate();
        if (!C2DRectangle({}, m_lightWidget->GetSize()).Contains(inside))
            return nullptr;
    }
    const char* text = m_text.GetValue();
    return widget->HitTest(inside) ? Foundation::MakeString(text ? text : "") : nullptr;
}

}
