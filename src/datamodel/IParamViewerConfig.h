#pragma once

#include "datamodel/IReverse.h"

namespace Nexel::Math {
class IFunction;
}

namespace Nexel::DataModel::Objects {
class IConstParamInfo;
}

namespace Nexel::DataModel::Controls {

/// How a parameter is laid out along one axis of a widget: converts its values into display positions and back.
///
/// 0 and 1 are the ends of the visible window; zoomed in, positions outside denote values outside the window. The
/// change event fires after every change of the configuration or of the parameter's description, after the event of
/// the property itself.
class IParamViewerConfig : public virtual IReverse {
public:
    virtual const Objects::IConstParamInfo& GetParamInfo() const = 0;

    /// By its code (math/ResponseCurves.h): bends the way from the position to the value.
    virtual void SetResponseCurve(int code) = 0;
    /// From position to value, and its inverse. Neither is owned.
    virtual void SetCurveFunctions(const Math::IFunction* function, const Math::IFunction* inverse) = 0;

    /// Spreads the values logarithmically, in place of the parameter's own position mapper.
    virtual void SetLogScale(bool logScale) = 0;
    /// On at first: without a log scale, the parameter's own mapper spreads the values; off: they lie evenly.
    virtual void SetUseParameterCurve(bool use) = 0;

    /// At least 1.
    virtual void SetZoom(double zoom) = 0;
    virtual double GetZoom() const = 0;
    /// The position that stays where it is while zooming.
    virtual void SetOffset(double offset) = 0;
    virtual double GetOffset() const = 0;

    /// Lets the zoom divide the steps between positions: by the largest power of the base factor that is not above the
    /// zoom, or by the whole part of the zoom for a base factor of 1; by no more than the maximum, unless that is -1.
    virtual void EnablePositionsZoom(bool enable) = 0;
    virtual bool IsPositionsZoomEnabled() const = 0;
    virtual void SetPositionsZoomBaseFactor(int factor) = 0;
    virtual void SetMaxPositionsZoom(int zoom) = 0;

    /// The number of positions that a value can take, -1 for a continuous axis. Integer and two-state parameters never
    /// have more positions than values.
    virtual void SetPositionsCount(int count) = 0;
    virtual int GetPositionsCount() const = 0;
    /// With the zoom, on the whole axis.
    virtual int GetZoomedPositionsCount() const = 0;
    /// With the zoom, in the window.
    virtual double GetVisiblePositionsCount() const = 0;
    /// Back to what the parameter's value type asks for.
    virtual void ResetPositionsCount() = 0;

    /// `clamp` keeps a position within the window.
    virtual double GetDefaultPosition(bool clamp) const = 0;
    /// Of the minimum, or of the maximum on a reversed axis.
    virtual double GetRangeStartPosition(bool clamp) const = 0;
    virtual double GetRangeEndPosition(bool clamp) const = 0;

    virtual double ValueToPosition(double value, bool clamp) const = 0;
    virtual double PositionToValue(double position) const = 0;

    virtual Core::IEventProvider& GetChangeEvent() const = 0;
    virtual Core::IEventProvider& GetZoomChangeEvent() const = 0;
    virtual Core::IEventProvider& GetOffsetChangeEvent() const = 0;
    /// Another description has taken the place of the old one.
    virtual Core::IEventProvider& GetParamInfoChangeEvent() const = 0;
};

}
