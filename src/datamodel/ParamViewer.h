#pragma once

#include "core/Capture.h"
#include "core/IDisconnect.h"
#include "core/IUpdate.h"
#include "datamodel/IParamViewer.h"
#include "datamodel/ParamViewerConfig.h"

namespace Nexel::DataModel::Controls {

/// Follows a parameter as a display position, and is the configuration of its axis. The parameter is not owned and must
/// outlive the viewer or be replaced.
class CBaseParamViewer : public Core::TConstCapture<IParamViewer>, public CParamViewerConfig, public virtual Core::IUpdate {
public:
    IConstCaptureParam& GetParam() const override { return *m_param; }
    double GetPosition() const override { return m_position; }
    Core::IEventProvider& GetPositionChangeEvent() const override { return m_positionChangeEvent; }
    const Core::IConstCapture& GetParamCaptureState() const override { return m_paramCapture; }
    void Update() override;

protected:
    explicit CBaseParamViewer(IConstCaptureParam& param);
    void Follow(IConstCaptureParam& param);

private:
    using CListener = std::optional<CoreUtilities::CCallbackHelper>;

    IConstCaptureParam* m_param;
    double m_position = 0.0;
    Core::CCapture m_paramCapture;
    mutable Core::CEventProvider m_positionChangeEvent;
    Core::TCommand<CBaseParamViewer> m_updateCommand;
    Core::TCommand<Core::CCapture> m_beginCommand;
    Core::TCommand<Core::CCapture> m_endCommand;
    CListener m_valueListener;
    CListener m_beginListener;
    CListener m_endListener;
    CoreUtilities::CCallbackHelper m_configListener;
};

class CParamViewer : public CBaseParamViewer, public virtual Core::TIConnect<IConstCaptureParam> {
public:
    explicit CParamViewer(IConstCaptureParam& param) : CBaseParamViewer(param) {}

    /// Never null.
    void Connect(IConstCaptureParam* param) override { Follow(*param); }
};

/// The viewer that also edits. Beginning and ending a gesture works while it is disabled, too.
class CParamControl : public CBaseParamViewer,
                      public Core::CEnable,
                      public virtual IParamControl,
                      public virtual Core::TIConnect<ICaptureParam> {
public:
    explicit CParamControl(ICaptureParam& param) : CBaseParamViewer(param), m_param(&param) {}

    /// Never null. Ends a gesture.
    void Connect(ICaptureParam* param) override;

    ICaptureParam& GetParam() const override { return *m_param; }
    void BeginCapture() override;
    void EndCapture() override;
    void SetPosition(double position) override;
    void SetToDefault() override;
    void SetFineMode(bool fine) override;
    bool IsFineMode() const override { return m_fineMode; }
    void SetFineRatio(int ratio) override;
    int GetFineRatio() const override { return m_fineRatio; }
    double GetLargeStepFactor() const override { return 5.0; }

private:
    ICaptureParam* m_param;
    int m_fineRatio = 10;
    bool m_fineMode = false;
};

}
