#pragma once

#include <memory>

#include "gui/IWidget.h"
#include "SkinEngine/elements/Forward.h"

namespace Nexel::DataModel::Objects {
class IConstAction;
}

namespace Nexel::Graphics {
class I2DGraphics;
}

namespace Nexel::AppEngine {

/// The native widget that shows a skin, as the SKIN element sets it up.
class ISkinWindow : public virtual GUI::ICreatableWidget {
public:
    virtual void SetAuthor(const char* author) = 0;
    virtual void SetComment(const char* comment) = 0;
    virtual void SetName(const char* name) = 0;
    /// The language that the skin says it is written in, and the one that it is read with.
    virtual void SetLanguageVersion(const char* version) = 0;
    virtual void SetEngineLanguageVersion(const char* version) = 0;

    /// What the report of errors lists beside them.
    virtual void SetShowInfo(bool show) = 0;
    virtual void SetShowWarnings(bool show) = 0;

    virtual const ISkinUI& GetSkinUI() const = 0;
    virtual ISkinUI& GetSkinUI() = 0;

    /// See ISkinUI.
    virtual void SetRefreshPriority(int priority) = 0;

    virtual bool IsLoaded() const = 0;
    virtual Core::IEventProvider& GetLoadedChangeEvent() const = 0;

    /// Drawn below all widgets, over the whole window. May be none.
    virtual void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) = 0;

    /// From 0 to 1.
    virtual void SetOpacity(double opacity) = 0;
    virtual double GetOpacity() const = 0;

    /// Not owned; none stands for the window's own.
    virtual void SetRightClickAction(DataModel::Objects::IConstAction* action) = 0;
};

}
