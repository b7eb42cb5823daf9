// The elements that make a skin do something: actions, what triggers them, and timers.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "core/FunctionCommand.h"
#include "core/Life.h"
#include "core/OpenWithApplication.h"
#include "core/ITimerProvider.h"
#include "core/IThreadInvoker.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureString.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/IDisconnectAndPause.h"
#include "math/Formula.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/ParametrizedCaptureObject.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/RemovedItems.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Core::CCharString;
using CAttributes = Containers::IConstNamedAttributes;

/// Runs an action whenever an event fires, unless its condition is 0 then. What fires while it is paused makes for one run
/// afterwards.
///
/// The invoker goes on until nothing is posted any more, which is never when actions trigger each other in a circle. So after some
/// rounds the runs of a circle wait for the next tick.
class CActionTrigger : public virtual IDisconnectAndPause, public Core::ICommand {
public:
    /// None of this is owned. Without an invoker the action runs at once, otherwise later on its thread. `condition` and
    /// `gestures` may be null: a gesture that is going on lasts until the action is over.
    CActionTrigger(System::IThreadInvoker* invoker, System::ITimerProvider& timers, const IConstCaptureParam* condition,
                   Core::ICapture* gestures)
        : m_invoker(invoker), m_timers(timers), m_condition(condition), m_gestures(gestures) {}
    ~CActionTrigger() override { CActionTrigger::Disconnect(); }

    void SetAction(IConstAction* action) { m_action = action; }
    void SetEvent(Core::IEventProvider* event) {
        if (m_event)
            m_event->RemoveListener(this);
        m_event = event;
        if (m_event)
            m_event->AddListener(*this);
    }

    void Disconnect() override {
        SetEvent(nullptr);
        m_action = nullptr;
        m_condition = nullptr;
        m_life.Renew();
        if (std::exchange(m_waitingRuns, 0) > 0)
            m_timers.StopTimer(&m_wakeUp, false);
        while (m_openGestures > 0)
            EndGesture();
    }

    void Pause(bool paused) override {
        m_paused = paused;
        if (!paused && std::exchange(m_pending, false))
            Execute();
    }

    void Execute() override { Start(m_invoker && s_cause ? *s_cause : SCause()); }

private:
    /// How a posted run came about.
    struct SCause {
        /// Those whose posted runs have led to it, one after the other.
        std::vector<const CActionTrigger*> triggers;
        /// How often the runs that come from the same first one have gone round.
        std::shared_ptr<int> rounds;
    };

    void Start(SCause cause) {
        if (m_paused) {
            m_pending = true;
            return;
        }
        if (m_invoker && !Follow(cause)) {
            if (m_waitingRuns++ == 0)
                m_timers.StartTimer(kWaitingTime, &m_wakeUp);
            return;
        }
        if (m_gestures && m_gestures->IsCaptured()) {
            ++m_openGestures;
            m_gestures->BeginCapture();
        }
        if (!m_invoker)
            return Run();
        // Where no gesture waits for the run, it may come when the user's is over.
        const ECause source = std::max(CChangeCause::Get(), m_gestures ? ECause::Caller : ECause::Later);
        auto run = [this, cause = std::move(cause), life = Core::CLifeWatch(m_life), source] {
            const CChangeCause present(source);
            const SCause* outer = std::exchange(s_cause, &cause);
            if (!life.IsOver())
                Run();
            s_cause = outer;
        };
        m_invoker->InvokeAsync(new Core::CFunctionCommand(std::move(run)), true);
    }

    /// Makes it the cause of a run of this trigger. False when that has to wait.
    bool Follow(SCause& cause) const {
        if (!cause.rounds)
            cause.rounds = std::make_shared<int>(0);
        // A circle through items that are built anew has other triggers in each round.
        if (cause.triggers.size() == kLongestCause || std::ranges::count(cause.triggers, this) > 0)
            return ++*cause.rounds <= kMostRounds;
        cause.triggers.push_back(this);
        return true;
    }

    void WakeUp() {
        const SCause cause{{}, std::make_shared<int>(0)};
        for (int run = 0; run < kMostRounds && m_waitingRuns > 0; ++run) {
            if (--m_waitingRuns == 0)
                m_timers.StopTimer(&m_wakeUp, false);
            Start(cause);
        }
    }

    void Run() {
        const CRemovedItems::CWait wait;
        const Core::CLifeWatch life(m_life);
        const double condition = m_condition ? m_condition->GetValue() : 1.0;
        if (m_paused)
            m_pending = true;
        else if (m_action && condition != 0.0 && !std::isnan(condition))
            m_action->Execute();
        // The action may have unloaded the skin.
        if (!life.IsOver() && m_openGestures > 0)
            EndGesture();
    }

    void EndGesture() {
        --m_openGestures;
        m_gestures->EndCapture();
    }

    static constexpr int kMostRounds = 100;
    static constexpr std::size_t kLongestCause = 1000;
    static constexpr int kWaitingTime = 20;
    /// Of the posted run that is going on, whichever trigger it belongs to.
    static inline thread_local const SCause* s_cause = nullptr;

    System::IThreadInvoker* m_invoker;
    System::ITimerProvider& m_timers;
    const IConstCaptureParam* m_condition;
    Core::ICapture* m_gestures;
    Core::IEventProvider* m_event = nullptr;
    IConstAction* m_action = nullptr;
    bool m_paused = false;
    bool m_pending = false;
    int m_openGestures = 0;
    std::int64_t m_waitingRuns = 0;
    Core::TCommand<CActionTrigger> m_wakeUp{this, &CActionTrigger::WakeUp};
    Core::CLife m_life;
};

/// Fires an event at a period; without one, as often as the timers allow.
class CAppEngineTimer : public Core::IRefreshTime, public Core::CEnable, public Core::ICommand, public Core::IDisconnect {
public:
    explicit CAppEngineTimer(System::ITimerProvider& provider) : CEnable(false), m_provider(provider) {}
    ~CAppEngineTimer() override { m_provider.StopTimer(this, false); }

    void SetRefreshTime(int milliseconds) override {
        if (milliseconds == m_period)
            return;
        m_period = milliseconds;
        Restart();
    }
    int GetRefreshTime() const override { return m_period; }

    void SetEnabled(bool enabled) override {
        if (enabled == IsEnabled())
            return;
        CEnable::SetEnabled(enabled);
        Restart();
    }

    void Disconnect() override { SetEnabled(false); }

    Core::IEventProvider& GetTickEvent() { return m_tick; }
    void Execute() override {
        const CChangeCause cause(ECause::Timer);
        m_tick.Notify();
    }

private:
    void Restart() {
        m_provider.StopTimer(this, false);
        if (IsEnabled())
            m_provider.StartTimer(m_period, this);
    }

    System::ITimerProvider& m_provider;
    int m_period = 0;
    Core::CEventProvider m_tick;
};

/// Opens the address, or the file, that a text names.
class COpenUrlFunctionWrapperCommand : public Core::ICommand, public Core::IDisconnect, public Core::TIConnect<IConstCaptureString> {
public:
    void Connect(IConstCaptureString* url) override { m_url = url; }
    void Disconnect() override { m_url = nullptr; }
    void Execute() override {
        if (m_url)
            System::OpenWithApplication(m_url->GetValue());
    }

private:
    IConstCaptureString* m_url = nullptr;
};

/// A text in single quotes stands for itself, any other for an object.
bool IsQuotedLiteral(const CCharString& text) {
    const int length = text.GetLength();
    return length >= 2 && *text.GetAt(0) == '\'' && *text.GetAt(length - 1) == '\'';
}

bool BuildFunctionInvokeAction(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id"))
        return factory.ReportError({"Cannot create action, id field is empty."});
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;
    if (!HasText(attributes, "function"))
        return factory.ReportError({"Cannot create action, 'function' field is empty."});
    if (!AttributeEquals(attributes, "function", "OpenUrl"))
        return factory.ReportError({attributes.GetAttribute("function"), ": unkown function"});
    const char* url = attributes.GetAttribute("arg_url");
    if (!url)
        return factory.ReportError({"Cannot create action, 'arg_url' field is empty."});

    ISkinModel& model = factory.GetTargetModel();
    auto* command = new COpenUrlFunctionWrapperCommand;
    model.AddLink(command, false);
    const CCharString text(url);
    if (IsQuotedLiteral(text)) {
        CCharString literal;
        literal.SetLeft(text, text.GetLength() - 1);
        auto* constant = new CConstCaptureString(literal.GetString() + 1);
        model.AddDestroyable(new CoreUtilities::TDestroyAdapter(constant));
        command->Connect(constant);
    } else {
        factory.ConnectLater<IConstCaptureString>(url, [command](IConstCaptureString& source) { command->Connect(&source); });
    }
    model.AddActionLink(id, new CAction(command, true), &factory.GetUsedNames(), true);
    return true;
}

bool RequireUrl(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (AttributeEquals(attributes, "function", "OpenUrl") && !IsQuotedLiteral(attributes.GetAttribute("arg_url")))
        factory.RequireAttributeObject(attributes, "arg_url");
    return true;
}

bool BuildScriptAction(CSkinModelFactory& factory, const CAttributes& attributes) {
    IAppScriptEngine* engine = factory.GetScriptEngine();
    if (!engine)
        return factory.ReportError({"no script engine available, cannot use script actions."});
    if (!HasText(attributes, "id"))
        return factory.ReportError({"cannot create script action, id field is empty"});
    factory.AddNameList(attributes.GetAttribute("requires"), factory.GetExposedNames());
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;
    auto* action = new CAction(engine->CreateCommand(attributes.GetAttribute("script"), id), false);
    factory.ExposeEnabledState(*action, attributes);
    factory.ReadNameAndComment(action->GetWritableInfo(), attributes, "");
    factory.GetTargetModel().AddActionLink(id, action, &factory.GetUsedNames(), true);
    factory.RegisterPersistentAndExposed(id, attributes);
    return true;
}

bool BuildAction(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (AttributeEquals(attributes, "type", "Script"))
        return BuildScriptAction(factory, attributes);
    CCustomActionFactoryEntry* type = factory.FindActionFactory(attributes);
    return type && type->ParseAction(attributes);
}

bool PreParseAction(CSkinModelFactory& factory, const CAttributes& attributes) {
    bool ok = true;
    if (AttributeEquals(attributes, "type", "Script")) {
        factory.AddNameList(attributes.GetAttribute("requires"), factory.GetUsedNames());
    } else {
        CCustomActionFactoryEntry* type = factory.FindActionFactory(attributes);
        ok = type && type->PreParseAction(attributes);
    }
    return RequireOwnName(factory, attributes) && ok;
}

/// "event_ids" or else "event_id".
const char* GetEventNames(const CAttributes& attributes) {
    return attributes.GetAttribute(HasText(attributes, "event_ids") ? "event_ids" : "event_id");
}

bool BuildActionTrigger(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "action_id") && !HasText(attributes, "script"))
        return factory.ReportError({"Cannot create action trigger: empty 'action_id' and 'script' attributes."});
    if (!HasText(attributes, "event_id") && !HasText(attributes, "event_ids"))
        return factory.ReportError({"Cannot create action trigger: 'event_id' field is empty."});

    ISkinModel& model = factory.GetTargetModel();
    CAction* scriptAction = nullptr;
    if (const char* script = attributes.GetAttribute("script")) {
        if (IAppScriptEngine* engine = factory.GetScriptEngine()) {
            factory.AddNameList(attributes.GetAttribute("requires"), factory.GetExposedNames());
            scriptAction = new CAction(engine->CreateCommand(script, ""), false);
            model.AddDestroyable(new CoreUtilities::TDestroyAdapter(scriptAction));
        } else {
            factory.ReportError({"no script engine available, cannot use script actions."});
        }
    }

    // All triggers of the element share the condition, which the model keeps for them.
    bool ok = true;
    TParametrizedCaptureObject<Math::IConstant>* condition = nullptr;
    if (const char* text = attributes.GetAttribute("condition_formula")) {
        std::unique_ptr<Math::TIParametrizedFunction<Math::IConstant>> formula(Math::CreateParametrizedConstantFromFormula(text));
        if (formula) {
            const auto& names = *formula;
            condition = new TParametrizedCaptureObject<Math::IConstant>(std::move(formula));
            model.AddLink(condition, true);
            ConnectFormulaNames(factory, names, *condition);
        } else {
            ok = factory.ReportError({"Cannot create action trigger, invalid condition formula."});
        }
    }

    System::IThreadInvoker* invoker = AttributeEquals(attributes, "async", "true") ? &model.GetThreadInvoker() : nullptr;
    ForEachName(GetEventNames(attributes), [&](const char* eventName) {
        if (factory.GetParser().HasStopped())
            return;
        auto* trigger = new CActionTrigger(invoker, model.GetTimerProvider(), condition, factory.GetSkinUI());
        model.AddConnection(trigger, true);
        if (scriptAction)
            trigger->SetAction(scriptAction);
        else
            factory.ConnectLater<IConstAction>(attributes.GetAttribute("action_id"),
                                               [trigger](IConstAction& action) { trigger->SetAction(&action); });
        factory.ConnectLater<Core::IEventProvider>(eventName, [trigger](Core::IEventProvider& event) { trigger->SetEvent(&event); });
    });
    return ok;
}

bool PreParseActionTrigger(CSkinModelFactory& factory, const CAttributes& attributes) {
    factory.RequireAttributeObject(attributes, "action_id");
    for (const char* names : {"event_id", "event_ids", "requires"})
        factory.AddNameList(attributes.GetAttribute(names), factory.GetUsedNames());
    const char* formula = attributes.GetAttribute("condition_formula");
    return !formula || RequireFormulaNames(factory, "ACTION_TRIGGER",
                                           std::unique_ptr<Math::TIParametrizedFunction<Math::IConstant>>(
                                               Math::CreateParametrizedConstantFromFormula(formula)));
}

bool BuildTimer(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id"))
        return factory.ReportError({"Cannot create timer, id field is empty."});
    ISkinModel& model = factory.GetTargetModel();
    auto* timer = new CAppEngineTimer(model.GetTimerProvider());
    model.AddLink(timer, true);
    factory.ExposeEnabledState(*timer, attributes);
    factory.ExposeRefreshTime(*timer, attributes);
    CCharString name(attributes.GetAttribute("id"));
    name.Append(".elapsed");
    model.AddEvent(name.GetString(), &timer->GetTickEvent(), &factory.GetUsedNames(), false);
    return true;
}

constexpr SModelElement kElements[] = {
    {"FUNCTION_INVOKE_ACTION", &RequireUrl, &BuildFunctionInvokeAction},
    {"ACTION", &PreParseAction, &BuildAction},
    {"ACTION_TRIGGER", &PreParseActionTrigger, &BuildActionTrigger},
    {"TIMER", nullptr, &BuildTimer},
};

}

const std::span<const SModelElement> kActionElements = kElements;

}
