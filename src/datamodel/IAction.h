#pragma once

#include <type_traits>

#include "core/Enable.h"
#include "core/ICommand.h"
#include "core/IDisconnect.h"
#include "datamodel/IObjectInfo.h"

namespace Nexel::Graphics {
class I2DGraphics;
}

namespace Nexel::DataModel::Objects {

/// Describes an action. Buttons may show its graphic.
class IConstActionInfo : public virtual IConstObjectInfo {
public:
    /// Null when there is none.
    virtual const Graphics::I2DGraphics* GetGraphic() const = 0;
};

class IActionInfo : public virtual IConstActionInfo, public virtual IObjectInfo {
public:
    using DeleteGraphic = void (*)(const Graphics::I2DGraphics*);

    /// Replaces the graphic, which may be null, without an event. An owned one is deleted with the description. The
    /// caller includes the graphics: this layer does not know them.
    template <class TGraphics = Graphics::I2DGraphics>
    void SetGraphic(const std::type_identity_t<TGraphics>* graphic, bool owned) {
        StoreGraphic(graphic,
                     owned ? [](const Graphics::I2DGraphics* old) { delete static_cast<const TGraphics*>(old); } : DeleteGraphic());
    }

    /// `deleteGraphic`: null when the graphic is not owned.
    virtual void StoreGraphic(const Graphics::I2DGraphics* graphic, DeleteGraphic deleteGraphic) = 0;
};

/// A command that can be switched off, and that tells when it runs. `Execute` does nothing while it is disabled.
class IConstAction : public virtual Core::IConstEnable, public virtual Core::ICommand {
public:
    static constexpr const char* kTypeName = "IConstAction";
    static constexpr const char* kTypeId = "{4C631B07-8FDD-4987-9124-736B79C0F3E0}";

    virtual bool IsRunning() const = 0;

    /// Fires before and after a run. Runs inside a run don't count.
    virtual Core::IEventProvider& GetRunEvent() const = 0;

    virtual const IConstActionInfo& GetInfo() const = 0;
};

class IAction : public virtual IConstAction, public virtual Core::IEnable {};

/// An action that presents something else. After `Disconnect` it no longer touches what it presented.
class IConstActionWrapper : public virtual IAction, public virtual Core::IDisconnect {};

}
