#pragma once

#include "core/Value.h"

namespace Nexel::DataModel::GUIWidgets {

namespace PushableWidget {

enum EStateValue { Disabled, Normal, Focus, Hover, Pushed };

}

/// What a button looks like at the moment.
using CPushableWidgetState = Core::TValue<PushableWidget::EStateValue, Core::CEventProvider>;

}
