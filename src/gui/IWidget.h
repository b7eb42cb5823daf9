#pragma once

#include "core/IIterator.h"
#include "gui/IObject.h"

namespace Nexel::GUI {

/// A widget or window as far as the platform's object behind it goes. It can exist before and after that one.
class ISystemObject {
public:
    virtual ~ISystemObject() = default;

    /// Takes the platform's object away; another one can be created afterwards.
    virtual void DestroySystemObject() = 0;
    virtual Core::IEventProvider& GetDestroyEventProvider() const = 0;
    /// Raised when this object itself is about to go.
    virtual Core::IEventProvider& GetDeleteEventProvider() const = 0;
    virtual bool IsSystemObjectCreated() const = 0;
    /// The size inside of all decorations.
    virtual Core::C2DSize GetClientSize() const = 0;
    virtual Core::C2DRectangle GetClientRect() const = 0;

    // For the thread that created the platform's object. They do nothing while there is none.

    virtual System::ITimerProvider* GetTimerProvider() = 0;
    virtual System::IThreadInvoker* GetThreadInvoker() = 0;
};

/// A widget with a view of the platform.
class IWidget : public virtual IWidgetBase, public virtual ISystemObject {
public:
    static constexpr const char* kTypeName = "IWidget";
    static constexpr const char* kTypeId = "{38101C8C-BF9A-4DC9-A467-2ED34D14D7CB}";

    /// The view, or none before it is created.
    virtual NativeObject* GetNativeHandle() const = 0;

    /// None for a widget that fills its window.
    virtual IWidget* GetParent() const = 0;
    /// Moves it into another widget, where it keeps its position.
    virtual void SetParent(IWidget& parent) = 0;
    /// From the back to the front. The caller deletes the iterator.
    virtual Containers::IIterator<IWidget>* GetChildren() = 0;
    /// Directly above a sibling.
    virtual void PlaceAbove(IWidget& sibling) = 0;

    /// Whether Tab stops here.
    virtual bool CanBecomeKeyView() const = 0;
    virtual void SetCanBecomeKeyView(bool can) = 0;

    /// The view's own position, without any cache.
    virtual Core::C2DPoint GetNativePosition() const = 0;
    virtual Core::C2DPoint GetScreenPosition() const = 0;
    /// Raised when the view has come into another window.
    virtual Core::IEventProvider& GetWindowChangeEventProvider() const = 0;

    /// 2: everything is drawn into a bitmap that is kept, and then copied. Any other value: straight into the view.
    virtual void SetBufferingMode(int mode) = 0;
    /// True: what is invalidated is painted soon by itself, also while no events come.
    virtual void SetAutoDisplay(bool automatic) = 0;
};

/// Creates the platform's object inside of another one. True when it exists afterwards.
class IChildCreate {
public:
    virtual ~IChildCreate() = default;

    virtual bool Create(ILightWidget& parent) = 0;
    virtual bool Create(IWidget& parent) = 0;
    virtual bool Create(IWindow& parent) = 0;
};

class ICreatableWidget : public virtual IWidget, public virtual IChildCreate {};

/// Presents an object of the platform that somebody else made.
class IObjectAdapter {
public:
    virtual ~IObjectAdapter() = default;

    /// Leaves the platform's object as it was before.
    virtual void Detach() = 0;
};

/// The widget of a view; none when it has none.
IWidget* GetWidgetOfView(NativeObject* view);
/// A view without a widget gets an adapter, which lives as long as the view.
IWidget* GetOrCreateWidgetOfView(NativeObject* view);

}
