#pragma once

#include "core/ArgEventProvider.h"
#include "core/EventProvider.h"
#include "graphics/I2DGraphics.h"

namespace Nexel::Graphics {

/// A negative limit is none. The minimum counts more than the maximum.
Core::C2DSize LimitSize(const Core::C2DSize& size, const Core::C2DSize& minimum, const Core::C2DSize& maximum);

/// The size and the events that all drawing objects have. A new size asks for no redraw: the owner knows what to repaint.
class C2DGraphicsBase : public virtual I2DGraphics {
public:
    C2DGraphicsBase() = default;
    C2DGraphicsBase(const C2DGraphicsBase&) = delete;
    C2DGraphicsBase& operator=(const C2DGraphicsBase&) = delete;

    Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() const override { return m_redrawEvent; }
    void SetSize(const Core::C2DSize& size) override;
    Core::C2DSize GetSize() const override { return m_size; }
    Core::IEventProvider& GetSizeEvent() const override { return m_sizeEvent; }

protected:
    /// Asks for a redraw of the whole object, or of a part.
    void NotifyRedraw() const;
    void NotifyRedraw(const Core::C2DRectangle& area) const { m_redrawEvent.Notify(area); }

    /// Ends the setters of what is shown: a new value is stored and asks for a redraw.
    template <class T>
    bool Change(T& member, const T& value) {
        if (member == value)
            return false;
        member = value;
        NotifyRedraw();
        return true;
    }

    /// The part to draw: the region's bounds, or all of the object.
    Core::C2DRectangle GetDrawnArea(const ISimple2DRegion* region) const;

private:
    Core::C2DSize m_size;
    mutable Core::CEventProvider m_sizeEvent;
    mutable Core::TArgEventProvider<const Core::C2DRectangle&> m_redrawEvent;
};

}
