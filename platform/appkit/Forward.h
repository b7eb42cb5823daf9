#pragma once

#include "platform/foundation/Forward.h"

namespace Quartz {
class Context;
class Font;
class Region;
struct IntRectangle;
}

/// Windows and what is in them, as native objects that are spoken to by messages (platform/foundation/Message.h). Everything here
/// belongs to the main thread.
///
/// Each native class is a C++ type with the class's name in `kClassName` and its messages in the comment above it. Others send
/// messages, so that what a derived class overrides counts; the C++ members are for this layer's own sources.
namespace AppKit {

// Objects, messages and geometry are foundation's.
using namespace Foundation;

class Alert;
class Application;
class Button;
class Cell;
class Color;
class Control;
class Cursor;
class Event;
class HostWindow;
class Menu;
class MenuItem;
class Pasteboard;
class PopUpButton;
class Responder;
class ScrollView;
class TabView;
class TabViewItem;
class TextField;
class TrackingArea;
class View;
class Window;

class Driver;
class IBackend;
class IBackendWindow;

}
