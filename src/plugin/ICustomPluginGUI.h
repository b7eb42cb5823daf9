#pragma once

#include "core/Geometry.h"
#include "core/ISerializable.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// A plug-in's editor, as the instance and the host adapter see it. It belongs to the host's main thread; `Serialize`,
/// `DeSerialize`, `SetConnections` and the model update may come from any thread.
///
/// While the editor waits for the user, the host may close it, open it again and restore states. Its owner disconnects and deletes
/// it, and the instance, through `AppKit::Teardown`, which waits until no command of the editor is running.
class IPluginGUI : public virtual Serialization::ISerializable {
public:
    /// The editor keeps a copy of the record. What it refers to stays valid until `SetConnections(nullptr)`, which
    /// comes before anything of it goes away.
    virtual void SetConnections(const IPluginGUIConnections* connections) = 0;

    /// Builds the editor inside a native view of the host; false without one. An open editor moves there as it is.
    virtual bool Open(void* parentView) = 0;
    virtual void Close() = 0;
    virtual void Show(bool visible) = 0;
    virtual void SetBounds(const Core::C2DRectangle& bounds) = 0;
    virtual void Redraw() = 0;
    virtual Core::C2DSize GetSize() const = 0;
    /// Never null.
    virtual const char* GetInfoText() const = 0;
    /// Null while closed.
    virtual void* GetNativeView() const = 0;

    virtual Core::IEventProvider& GetSizeChangeEvent() const = 0;
    /// Fires when what `Serialize` writes has changed.
    virtual Core::IEventProvider& GetStateChangeEvent() const = 0;
    /// 0 to 1.
    virtual double GetOpacity() const = 0;
    virtual Core::IEventProvider& GetOpacityChangeEvent() const = 0;

    /// Around the reading of a whole state: the editor doesn't react to single values meanwhile.
    virtual void BeginModelUpdate() = 0;
    virtual void EndModelUpdate() = 0;
    /// Before a state is saved or replaced: what glides there gets to its end. Does nothing on other threads than the editor's.
    virtual void EndGlides() {}
};

/// An editor that whoever embeds it can extend before it opens.
class ICustomPluginGUI : public virtual IPluginGUI {
public:
    /// False when the name is taken. An owned factory is deleted by the editor, a refused one at once.
    virtual bool AddActionFactory(const char* name, AppEngine::ICustomActionFactory* factory, bool owned) = 0;
    virtual bool AddCustomWidgetFactory(const char* name, AppEngine::ICustomWidgetFactory* factory, bool owned) = 0;
    /// Skins loaded from now on can use the constant.
    virtual void SetSkinConstant(const char* name, const char* value) = 0;
};

}
