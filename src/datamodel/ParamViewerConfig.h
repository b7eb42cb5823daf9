#pragma once

#include <optional>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "datamodel/IParamViewerConfig.h"

namespace Nexel::DataModel::Controls {

/// The configuration of every axis. It follows the description, which is not owned and must outlive it or be replaced.
class CParamViewerConfig : public virtual IParamViewerConfig {
public:
    explicit CParamViewerConfig(const Objects::IConstParamInfo& info);
    CParamViewerConfig(const CParamViewerConfig&) = delete;
    CParamViewerConfig& operator=(const CParamViewerConfig&) = delete;

    /// All settings stay, but a positions count that the new description does not allow.
    void SetParamInfo(const Objects::IConstParamInfo& info);

    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return m_reverse; }
    Core::IEventProvider& GetReverseChangeEvent() const override { return m_reverseChangeEvent; }

    const Objects::IConstParamInfo& GetParamInfo() const override { return *m_info; }
    void SetResponseCurve(int code) override;
    void SetCurveFunctions(const Math::IFunction* function, const Math::IFunction* inverse) override;
    void SetLogScale(bool logScale) override;
    void SetUseParameterCurve(bool use) override;
    void SetZoom(double zoom) override;
    double GetZoom() const override { return m_zoom; }
    void SetOffset(double offset) override;
    double GetOffset() const override { return m_offset; }
    void EnablePositionsZoom(bool enable) override;
    bool IsPositionsZoomEnabled() const override { return m_positionsZoomEnabled; }
    void SetPositionsZoomBaseFactor(int factor) override;
    void SetMaxPositionsZoom(int zoom) override;
    void SetPositionsCount(int count) override;
    int GetPositionsCount() const override { return m_positionsCount; }
    int GetZoomedPositionsCount() const override;
    double GetVisiblePositionsCount() const override;
    void ResetPositionsCount() override;
    double GetDefaultPosition(bool clamp) const override;
    double GetRangeStartPosition(bool clamp) const override;
    double GetRangeEndPosition(bool clamp) const override;
    double ValueToPosition(double value, bool clamp) const override;
    double PositionToValue(double position) const override;
    Core::IEventProvider& GetChangeEvent() const override { return m_changeEvent; }
    Core::IEventProvider& GetZoomChangeEvent() const override { return m_zoomChangeEvent; }
    Core::IEventProvider& GetOffsetChangeEvent() const override { return m_offsetChangeEvent; }
    Core::IEventProvider& GetParamInfoChangeEvent() const override { return m_paramInfoChangeEvent; }

    /// Where the value lies between the positions of the axis, for lines and labels.
    double ValueToExactPosition(double value) const;

    /// What the value type asks for: -1 for real numbers, one position for each value of others.
    int GetDefaultPositionsCount() const;

protected:
    /// As `SetPositionsCount`, without the event.
    void StorePositionsCount(int count);

private:
    template <class T>
    void Change(T& setting, T value);
    void UpdateFromParamInfo();
    double GetPositionsZoomFactor() const;
    /// The steps between all positions, with the zoom; below 0 for a continuous axis.
    double GetStepsCount() const;
    double ValueToPosition(double value, double stepsCount) const;
    double ValueToNormalized(double value) const;
    double NormalizedToValue(double normalized) const;

    const Objects::IConstParamInfo* m_info;
    Core::TCommand<CParamViewerConfig> m_infoCommand;
    std::optional<CoreUtilities::CCallbackHelper> m_infoListener;

    int m_positionsCount = -1;
    bool m_reverse = false;
    bool m_logScale = false;
    bool m_useParameterCurve = true;
    bool m_positionsZoomEnabled = false;
    double m_positionsZoomBaseFactor = 1.0;
    double m_maxPositionsZoom = -1.0;
    double m_zoom = 1.0;
    double m_offset = 0.0;
    const Math::IFunction* m_function = nullptr;
    const Math::IFunction* m_inverse = nullptr;

    // Of the description, worked out once for all conversions.
    double m_min = 0.0;
    double m_max = 0.0;
    double m_inverseRange = 0.0;
    double m_rangeRatio = 1.0;
    double m_inverseLogRatio = 0.0;

    mutable Core::CEventProvider m_reverseChangeEvent;
    mutable Core::CEventProvider m_zoomChangeEvent;
    mutable Core::CEventProvider m_offsetChangeEvent;
    mutable Core::CEventProvider m_changeEvent;
    mutable Core::CEventProvider m_paramInfoChangeEvent;
};

}
