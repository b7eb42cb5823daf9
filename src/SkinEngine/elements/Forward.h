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
class CSkinOrder;
class CItemErrors;

class CPopupMenuWidget;
class CDirectoryMenuBuilder;

}
