#pragma once

#include "SkinEngine/Forward.h"

namespace Nexel::AppEngine {

class ISkinUI;
class ISkinWindow;
class ISkinWidgetOpenList;
class ICustomWidgetFactory;

class CGUISkinData;
class CSkinUIElementsHandler;
class CSkinUIFactory;
class CSkinUICollectionItemFactory;

class CPopupMenuWidget;
class CDirectoryMenuBuilder;

}
