#pragma once

#include <atomic>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "datamodel/ChangeCause.h"

namespace Nexel::Serialization {
class IHistoryManager;
}

namespace Nexel::System {
class CThreadInvokerSerializer;
class IThreadInvoker;
}

namespace Nexel::AppEngine {

class CGUISkinData;
class CSkinState;

/// Makes a step for undo of each gesture in which the user changes something that is saved, together with the glides that it starts.
/// A gesture lasts as long as the user holds a control, or as the run of a button's action. What others change
/// (datamodel/ChangeCause.h) is no edit. Undo goes back to what there was just before the user's first change.
class CSkinEdits {
public:
    /// `invoker` is that of the skin's thread, `modelInvoker` that of its model, which is on the same thread.
    CSkinEdits(CGUISkinData& skin, const CSkinState& state, System::CThreadInvokerSerializer& modelInvoker,
               System::IThreadInvoker& invoker);
    ~CSkinEdits();
    CSkinEdits(const CSkinEdits&) = delete;
    CSkinEdits& operator=(const CSkinEdits&) = delete;

    /// Not owned; may be null.
    void SetHistoryManager(Serialization::IHistoryManager* history);
    /// Runs after each change of something that is saved, on any thread.
    Core::ICommand& GetChangeListener() { return m_onChange; }
    /// Fires when a gesture has ended that changed something.
    Core::IEventProvider& GetGestureCommittedEvent() const { return m_committedEvent; }

    /// Whether the user has changed something in the gesture that is going on.
    bool IsGoingOn() const;
    /// Another state has come. A gesture that is going on begins anew.
    void BeginAnew();
    /// Ends the glides that move what is saved, since a state must not have them halfway. The others go on.
    void EndGlides();

private:
    void OnBegin();
    void OnWrite();
    void OnChange();
    void OnEnd();
    void OnLateChange();
    void OnStep();
    void UpdateHistory();

    CGUISkinData& m_skin;
    const CSkinState& m_state;
    System::CThreadInvokerSerializer& m_modelInvoker;
    System::IThreadInvoker& m_invoker;
    Serialization::IHistoryManager* m_history = nullptr;
    /// By the user, since the gesture began.
    std::atomic<bool> m_hasChanged{false};
    /// Changes count as the user's up to this cause. Once he has written something, a glide may bring the change later, and a timer
    /// while he holds the control, until there is a step of it.
    std::atomic<DataModel::ECause> m_userUpTo{DataModel::ECause::User};
    mutable Core::CEventProvider m_committedEvent;
    Core::TCommand<CSkinEdits> m_onBegin{this, &CSkinEdits::OnBegin};
    Core::TCommand<CSkinEdits> m_onWrite{this, &CSkinEdits::OnWrite};
    Core::TCommand<CSkinEdits> m_onChange{this, &CSkinEdits::OnChange};
    Core::TCommand<CSkinEdits> m_onStep{this, &CSkinEdits::OnStep};
    Core::TCommand<CSkinEdits> m_onEnd{this, &CSkinEdits::OnEnd};
};

}
