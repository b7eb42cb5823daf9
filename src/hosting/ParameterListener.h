#pragma once

#include <atomic>
#include <deque>

#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/IThreadInvoker.h"
#include "core/Life.h"
#include "datamodel/ICaptureObject.h"

namespace Nexel::Audio::PluginHost {

/// Follows a parameter of a hosted plug-in. Its events come on any thread; the handlers run on that of the invoker, later and in the
/// same order, but once for several changes of the value that come close together. Without an invoker they run at once.
///
/// Belongs to the invoker's thread. What still waits when the listener goes never runs.
class CParameterListener {
public:
    CParameterListener(DataModel::ICaptureParam& param, System::IThreadInvoker* invoker);
    virtual ~CParameterListener() { StopListening(); }
    CParameterListener(const CParameterListener&) = delete;
    CParameterListener& operator=(const CParameterListener&) = delete;

    /// Before the parameter goes. A second call does nothing.
    virtual void Detach() { StopListening(); }

    /// Runs what has been waiting.
    void CatchUp();

    virtual void OnBeginCapture() {}
    virtual void OnValueChanged() {}
    virtual void OnEndCapture() {}

protected:
    /// Null once detached.
    DataModel::ICaptureParam* m_param;

private:
    void StopListening();
    using CHandler = void (CParameterListener::*)();

    void Post(CHandler handler);
    void RelayBegin() { Post(&CParameterListener::OnBeginCapture); }
    void RelayValue();
    void RelayEnd() { Post(&CParameterListener::OnEndCapture); }
    void TakeValue();

    System::IThreadInvoker* m_invoker;
    Core::CLife m_life;
    System::CCriticalSection m_lock;
    std::deque<CHandler> m_waiting; ///< under the lock
    std::atomic<bool> m_valuePosted{false};
    Core::TCommand<CParameterListener> m_onBegin{this, &CParameterListener::RelayBegin};
    Core::TCommand<CParameterListener> m_onValue{this, &CParameterListener::RelayValue};
    Core::TCommand<CParameterListener> m_onEnd{this, &CParameterListener::RelayEnd};
};

/// Copies what happens to a hosted parameter to one of our own controls, so that the host records it. The two meet on the position of
/// their knobs; their ranges may differ.
class CMappedParameter : public CParameterListener {
public:
    CMappedParameter(DataModel::ICaptureParam& param, DataModel::ICaptureParam& control, System::IThreadInvoker* invoker)
        : CParameterListener(param, invoker), m_control(&control) {}
    ~CMappedParameter() override { CMappedParameter::Detach(); }

    /// Also ends a gesture that is under way.
    void Detach() override;

    void OnBeginCapture() override;
    /// Does nothing while the user holds the control itself.
    void OnValueChanged() override;
    void OnEndCapture() override;

private:
    DataModel::ICaptureParam* m_control;
    bool m_inGesture = false;
};

/// Brings a parameter's knob to where another one's is.
void CopyPosition(const DataModel::ICaptureParam& from, DataModel::ICaptureParam& to);

}
