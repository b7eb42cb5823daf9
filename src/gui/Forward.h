#pragma once

#include "core/Forward.h"
#include "graphics/Forward.h"
#include "platform/foundation/Forward.h"

namespace Nexel::GUI {

/// A view, window, cursor or event of the platform. Functions that take one look at its class and treat one of another class as none.
using NativeObject = Foundation::Object;

class IObject;
class IWidgetBase;
class ISystemObject;
class IWidget;
class ICreatableWidget;
class IWindow;
class ICreatableWindow;
class IChildCreate;
class IObjectAdapter;

class INativeEvent;
class IWindowProc;

class IEvent;
class IPositionEvent;
class IMouseEvent;
class IMouseWheelEvent;
class IKeyEvent;
class ISizeEvent;
class IEnableEvent;
class IWindowCreateEvent;

class IMouseTarget;
class IKeyboardTarget;
class IWidgetEventsTarget;
class CMouseTarget;
class CKeyboardTarget;
class CWidgetEventsTarget;

class ICursor;
class CCursor;
class CCursorAdapter;

class IButton;
class IButtonEventsHandler;
class CDefaultButtonManager;
class CResourcesManager;

class ILightWidget;
class IInputManager;
class CLightWidget;
class CLightWidgetAdapter;

class CWidgetRoot;
class CWidgetBase;
class CWidget;
class CWidgetAdapter;
class CCustomWidget;
class CIsolationWidget;
class CWindowRoot;
class CWindowBase;
class CWindow;
class CWindowAdapter;
class CFrameWindow;

class CWidgetLayoutCell;
class CLightWidgetLayoutCell;

}

namespace Nexel::GUI::LightWidgets {

class CBitmapLightWidget;
class CGraphicsLightWidget;
class CTextLightWidget;

}

namespace Nexel::Layout {

class ILayoutOptions;
class CLayoutOptions;
class ILayoutCell;
class IGroupLayoutCell;
class CLayoutCell;
class CBaseGroupLayoutCell;
class CGroupLayoutCell;
class CTableLayoutCell;
class ITableLayoutRow;

}
