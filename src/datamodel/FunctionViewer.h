#pragma once

#include <array>
#include <memory>
#include <optional>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/IDisconnect.h"
#include "core/IUpdate.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamViewerConfig.h"

namespace Nexel::DataModel::Controls {

/// What widgets that draw a curve or a surface share. Captures are those of the object shown.
class IFunctionViewer : public virtual Core::IConstCapture {
public:
    /// As `IParamViewerConfig::ResetPositionsCount`, for every axis.
    virtual void ResetPositionsCounts() = 0;

    /// Time to draw again: the function or the configuration of an axis changed.
    virtual Core::IEventProvider& GetUpdateEvent() const = 0;
    /// Fires before the update event.
    virtual Core::IEventProvider& GetConfigChangeEvent() const = 0;
    /// Fires before the other two.
    virtual Core::IEventProvider& GetZoomChangeEvent() const = 0;
};

class ICurveViewer : public virtual IFunctionViewer {
public:
    virtual void SetVertical(bool vertical) = 0;
    virtual bool IsVertical() const = 0;
    virtual const CParamViewerConfig& GetXConfig() const = 0;
    virtual CParamViewerConfig& GetXConfig() = 0;
    virtual const CParamViewerConfig& GetYConfig() const = 0;
    virtual CParamViewerConfig& GetYConfig() = 0;
    virtual IConstCaptureCurve& GetCurve() const = 0;

    /// The position of the curve on the y axis at a position on the x axis.
    virtual double GetValuePosition(double xPosition, bool clamp) const = 0;
};

class ISurfaceViewer : public virtual IFunctionViewer {
public:
    virtual const CParamViewerConfig& GetXConfig() const = 0;
    virtual CParamViewerConfig& GetXConfig() = 0;
    virtual const CParamViewerConfig& GetYConfig() const = 0;
    virtual CParamViewerConfig& GetYConfig() = 0;
    virtual const CParamViewerConfig& GetZConfig() const = 0;
    virtual CParamViewerConfig& GetZConfig() = 0;
    virtual IConstCaptureSurface& GetSurface() const = 0;

    /// The position of the surface on the z axis at a position on the x and one on the y axis.
    virtual double GetValuePosition(double xPosition, double yPosition, bool clamp) const = 0;
};

/// Follows a curve or a surface, with one configuration for each axis. What it shows is not owned and must outlive the
/// viewer or be replaced by `Connect`, which keeps the settings of the axes.
template <class TInterface, class TSource, int AxesCount>
class TFunctionViewer : public virtual TInterface, public virtual Core::IUpdate, public virtual Core::TIConnect<TSource> {
public:
    ~TFunctionViewer() override;

    /// Never null.
    void Connect(TSource* source) override;
    void Update() override { m_updateEvent.Notify(); }

    void ResetPositionsCounts() override;
    Core::IEventProvider& GetUpdateEvent() const override { return m_updateEvent; }
    Core::IEventProvider& GetConfigChangeEvent() const override { return m_configChangeEvent; }
    Core::IEventProvider& GetZoomChangeEvent() const override { return m_zoomChangeEvent; }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_beginCaptureEvent; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_endCaptureEvent; }
    bool IsCaptured() const override { return m_source->IsCaptured(); }

protected:
    explicit TFunctionViewer(TSource& source);

    TSource& GetSource() const { return *m_source; }
    CParamViewerConfig& GetAxis(int index) const;
    void OnConfigChanged();

private:
    struct CAxis;
    using CListener = std::optional<CoreUtilities::CCallbackHelper>;

    void Listen();

    TSource* m_source;
    mutable Core::CEventProvider m_updateEvent;
    mutable Core::CEventProvider m_configChangeEvent;
    mutable Core::CEventProvider m_zoomChangeEvent;
    mutable Core::CEventProvider m_beginCaptureEvent;
    mutable Core::CEventProvider m_endCaptureEvent;
    Core::TConstCommand<Core::CEventProvider> m_updateCommand;
    Core::TConstCommand<Core::CEventProvider> m_beginCommand;
    Core::TConstCommand<Core::CEventProvider> m_endCommand;
    CListener m_valueListener;
    CListener m_beginListener;
    CListener m_endListener;
    std::array<std::unique_ptr<CAxis>, AxesCount> m_axes;
};

extern template class TFunctionViewer<ICurveViewer, IConstCaptureCurve, 2>;
extern template class TFunctionViewer<ISurfaceViewer, IConstCaptureSurface, 3>;

class CCurveViewer : public TFunctionViewer<ICurveViewer, IConstCaptureCurve, 2> {
public:
    explicit CCurveViewer(IConstCaptureCurve& curve) : TFunctionViewer(curve) {}

    void SetVertical(bool vertical) override;
    bool IsVertical() const override { return m_vertical; }
    const CParamViewerConfig& GetXConfig() const override { return GetAxis(0); }
    CParamViewerConfig& GetXConfig() override { return GetAxis(0); }
    const CParamViewerConfig& GetYConfig() const override { return GetAxis(1); }
    CParamViewerConfig& GetYConfig() override { return GetAxis(1); }
    IConstCaptureCurve& GetCurve() const override { return GetSource(); }
    double GetValuePosition(double xPosition, bool clamp) const override;

private:
    bool m_vertical = false;
};

class CSurfaceViewer : public TFunctionViewer<ISurfaceViewer, IConstCaptureSurface, 3> {
public:
    explicit CSurfaceViewer(IConstCaptureSurface& surface) : TFunctionViewer(surface) {}

    const CParamViewerConfig& GetXConfig() const override { return GetAxis(0); }
    CParamViewerConfig& GetXConfig() override { return GetAxis(0); }
    const CParamViewerConfig& GetYConfig() const override { return GetAxis(1); }
    CParamViewerConfig& GetYConfig() override { return GetAxis(1); }
    const CParamViewerConfig& GetZConfig() const override { return GetAxis(2); }
    CParamViewerConfig& GetZConfig() override { return GetAxis(2); }
    IConstCaptureSurface& GetSurface() const override { return GetSource(); }
    double GetValuePosition(double xPosition, double yPosition, bool clamp) const override;
};

}
