#pragma once

#include <optional>

#include "core/CallbackHelper.h"
#include "core/Capture.h"
#include "core/Command.h"
#include "core/IDisconnect.h"
#include "core/IUpdate.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamDataToText.h"

namespace Nexel::DataModel::Controls {

/// A parameter as a text: the text changes with the value, and the gesture is the parameter's.
class IParamTextViewer : public virtual TIConstCaptureValue<const char*> {
public:
    virtual IConstCaptureParam& GetParam() const = 0;
};

class IParamTextControl : public virtual IParamTextViewer, public virtual TICaptureValue<const char*> {
public:
    ICaptureParam& GetParam() const override = 0;
};

/// Shows value and unit at first, through a converter that its owner may set up. The parameter is not owned and must
/// outlive the viewer or be replaced.
class CBaseParamTextViewer : public virtual IParamTextViewer, public virtual Core::IUpdate {
public:
    CBaseParamTextViewer(const CBaseParamTextViewer&) = delete;
    CBaseParamTextViewer& operator=(const CBaseParamTextViewer&) = delete;

    IConstCaptureParam& GetParam() const override { return *m_param; }
    Objects::CParamDataToText& GetConverter() { return m_converter; }

    const char* GetValue() const override { return m_text.GetString(); }
    Core::IEventProvider& GetValueChangedEvent() const override { return m_valueChangedEvent; }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_beginCaptureEvent; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_endCaptureEvent; }
    bool IsCaptured() const override { return m_param->IsCaptured(); }
    void Update() override;

protected:
    explicit CBaseParamTextViewer(IConstCaptureParam& param);
    void Follow(IConstCaptureParam& param);
    void NotifyValueChanged() const { m_valueChangedEvent.Notify(); }

    Objects::CParamDataToText m_converter;
    /// As it was last shown or typed.
    Core::CCharString m_text;

private:
    using CListener = std::optional<CoreUtilities::CCallbackHelper>;

    void OnInfoChanged();

    IConstCaptureParam* m_param;
    mutable Core::CEventProvider m_valueChangedEvent;
    mutable Core::CEventProvider m_beginCaptureEvent;
    mutable Core::CEventProvider m_endCaptureEvent;
    Core::TCommand<CBaseParamTextViewer> m_updateCommand;
    Core::TCommand<CBaseParamTextViewer> m_infoCommand;
    Core::TConstCommand<Core::CEventProvider> m_beginCommand;
    Core::TConstCommand<Core::CEventProvider> m_endCommand;
    CListener m_valueListener;
    CListener m_beginListener;
    CListener m_endListener;
    CListener m_infoListener;
    CoreUtilities::CCallbackHelper m_converterListener;
};

class CParamTextViewer : public CBaseParamTextViewer, public virtual Core::TIConnect<IConstCaptureParam> {
public:
    explicit CParamTextViewer(IConstCaptureParam& param) : CBaseParamTextViewer(param) {}

    /// Never null.
    void Connect(IConstCaptureParam* param) override { Follow(*param); }
};

/// For typed texts: one that can be read sets the parameter, within its range; then the value's text takes its place. The gesture is
/// its own, and not that of others on the parameter.
class CParamTextControl : public CBaseParamTextViewer,
                          public virtual IParamTextControl,
                          public virtual Core::TIConnect<ICaptureParam> {
public:
    explicit CParamTextControl(ICaptureParam& param) : CBaseParamTextViewer(param), m_param(&param) {}

    /// Never null. Ends a gesture.
    void Connect(ICaptureParam* param) override;

    ICaptureParam& GetParam() const override { return *m_param; }
    void SetValue(const char* text) override;
    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_gesture.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_gesture.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return m_gesture.IsCaptured(); }
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureParam* m_param;
    Core::CCapture m_gesture;
};

}
