// The elements that make a skin do something: actions, what triggers them, and timers.

#include <algorithm>
#include <cmath>

#include "core/OpenWithApplication.h"
#include "core/ITimerProvider.h"
#include "core/IThreadInvoker.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureString.h"
#include "datamodel/IDisconnectAndPause.h"
#include "math/Formula.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/ParametrizedCaptureObject.h"
#include "SkinEngine/SkinParser.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Core::CCharString;
using CAttributes = Containers::IConstNamedAttributes;

/// Runs an action whenever an event fires, unless its condition is 0 then. What fires while it is paused makes for one run
/// afterwards.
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
        m_alive.reset();
        if (std::exchange(m_resting, false))
            m_timers.StopTimer(&m_wakeUp, false);
        while (m_openGestures > 0)
            EndGesture();
    }

    void Pause(bool paused) override {
        m_paused = paused;
        if (!paused && std::exchange(m_pending, false))
            Execute();
    }

    void Execute() override {
        if (m_paused) {
            m_pending = true;
            return;
        }
        if (m_invoker && MustRest())
            return;
        if (m_gestures && m_gestures->IsCaptured()) {
            ++m_openGestures;
            m_gestures->BeginCapture();
        }
        if (m_invoker)
            m_invoker->InvokeAsync(new CRun(*this), true);
        else
            Run();
    }

private:
    /// Is run later, when there may be no trigger any more.
    class CRun : public Core::ICommand {
    public:
        explicit CRun(CActionTrigger& trigger) : m_trigger(trigger), m_alive(trigger.m_alive) {}
        void Execute() override {
            const bool wasRunning = std::exchange(s_runningLater, true);
            if (!m_alive.expired())
                m_trigger.Run();
            s_runningLater = wasRunning;
        }

    private:
        CActionTrigger& m_trigger;
        std::weak_ptr<bool> m_alive;
    };

    /// The invoker goes on until nothing is posted any more, which is never when actions trigger each other in a circle. After
    /// many such runs in a row the others become one, at the next tick.
    bool MustRest() {
        m_runsInRow = s_runningLater ? std::min(m_runsInRow, kMostRunsInRow) + 1 : 0;
        if (m_runsInRow <= kMostRunsInRow)
            return false;
        if (!std::exchange(m_resting, true))
            m_timers.StartTimer(kRestTime, &m_wakeUp);
        return true;
    }

    void WakeUp() {
        m_resting = false;
        m_runsInRow = 0;
        m_timers.StopTimer(&m_wakeUp, false);
        Execute();
    }

    void Run() {
        const std::weak_ptr<bool> alive = m_alive;
        const double condition = m_condition ? m_condition->GetValue() : 1.0;
        if (m_paused)
            m_pending = true;
        else if (m_action && condition != 0.0 && !std::isnan(condition))
            m_action->Execute();
        // The action may have unloaded the skin.
        if (!alive.expired() && m_openGestures > 0)
            EndGesture();
    }

    void EndGesture() {
        --m_openGestures;
        m_gestures->EndCapture();
    }

    static constexpr int kMostRunsInRow = 100;
    static constexpr int kRestTime = 20;
    /// While a posted run of any trigger is going on.
    static inline thread_local bool s_runningLater = false;

    System::IThreadInvoker* m_invoker;
    System::ITimerProvider& m_timers;
    const IConstCaptureParam* m_condition;
    Core::ICapture* m_gestures;
    Core::IEventProvider* m_event = nullptr;
    IConstAction* m_action = nullptr;
    bool m_paused = false;
    bool m_pending = false;
    int m_openGestures = 0;
    int m_runsInRow = 0;
    bool m_resting = false;
    Core::TCommand<CActionTrigger> m_wakeUp{this, &CActionTrigger::WakeUp};
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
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
    void Execute() override { m_tick.Notify(); }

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
