#pragma once

#include "core/IDisconnect.h"
#include "gui/lightwidgets/ILightWidget.h"
#include "SkinEngine/model/ICustomAction.h"

namespace Nexel::AppEngine {

/// A widget of an element that an application adds to the skin language.
class ICustomWidget : public virtual GUI::ILightWidget, public virtual Core::IDisconnect {
public:
    /// Looks up every object that the widget needs, once the whole skin has been read. False when one is missing.
    virtual bool Connect(IAppModelConnect& model) = 0;
};

/// Makes the widgets of one element.
class ICustomWidgetFactory {
public:
    /// A new widget, owned by the caller; null when the element's attributes don't allow one. Also called on trial, only to learn the
    /// names that the widget looks up.
    virtual ICustomWidget* CreateWidget(const Containers::IConstNamedAttributes& attributes) const = 0;
    virtual ~ICustomWidgetFactory() = default;
};

}
