#pragma once

#include <atomic>
#include <functional>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/IThreadInvoker.h"
#include "core/Life.h"
#include "datamodel/Action.h"
#include "datamodel/IAction.h"

namespace Nexel::DataModel::Objects {

/// What the wrappers below have in common: a description, the owner's own notice that the operation may or may not be called now, and
/// the events around a run.
template <class T, class IActionKind, class RunEvent>
class TActionWrapperBase : public virtual IActionKind {
public:
    using CRun = void (T::*)();
    using CIsEnabled = bool (T::*)() const;
    using CEnableEvent = Core::IEventProvider& (T::*)() const;

    ~TActionWrapperBase() override {
        if (m_enableEvent)
            (m_owner->*m_enableEvent)().RemoveListener(&m_ownerEventListener);
    }
    TActionWrapperBase(const TActionWrapperBase&) = delete;
    TActionWrapperBase& operator=(const TActionWrapperBase&) = delete;

    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChanged; }
    bool IsRunning() const override { return m_runDepth > 0; }
    Core::IEventProvider& GetRunEvent() const override { return m_runEvent; }
    const IConstActionInfo& GetInfo() const override { return m_info; }
    CActionInfo& GetWritableInfo() { return m_info; }

protected:
    TActionWrapperBase(T* owner, CRun run, CIsEnabled isEnabled, CEnableEvent enableEvent)
        : m_owner(owner), m_run(run), m_isEnabled(isEnabled), m_enableEvent(enableEvent) {
        if (m_enableEvent)
            (m_owner->*m_enableEvent)().AddListener(&m_ownerEventListener);
    }

    /// The work may delete the action.
    template <class Work>
    void Run(Work work) {
        const Core::CLifeWatch life(m_life);
        if (m_runDepth++ == 0)
            m_runEvent.Notify();
        if (!life.IsOver())
            work();
        if (!life.IsOver() && --m_runDepth == 0)
            m_runEvent.Notify();
    }
    void CallOwner() { (m_owner->*m_run)(); }

    T* m_owner;
    CRun m_run;
    CIsEnabled m_isEnabled;
    CEnableEvent m_enableEvent;
    mutable Core::CEventProvider m_enableChanged;
    Core::CLife m_life;

private:
    CActionInfo m_info{"", ""};
    mutable RunEvent m_runEvent;
    Core::TConstCommand<Core::INotify> m_ownerEventListener{&m_enableChanged, &Core::INotify::Notify};
    std::atomic<int> m_runDepth{0};
};

/// A member function of an object that is no action itself, as an action for menus and skins:
///
///     TActionWrapper<CEditor> m_save{this, &CEditor::Save};
///
/// It runs at once, also while it is disabled: whoever offers it asks first. The owner must outlive it. Of the owner's other member
/// functions, which may all be left out, the first says whether it is enabled; otherwise the action remembers that itself.
template <class T>
class TActionWrapper : public TActionWrapperBase<T, IAction, Core::CEventProvider> {
    using Base = TActionWrapperBase<T, IAction, Core::CEventProvider>;

public:
    using CSetEnabled = void (T::*)(bool);

    TActionWrapper(T* owner, typename Base::CRun run, typename Base::CIsEnabled isEnabled = nullptr,
                   typename Base::CEnableEvent enableEvent = nullptr, CSetEnabled setEnabled = nullptr)
        : Base(owner, run, isEnabled, enableEvent), m_setEnabled(setEnabled) {}

    bool IsEnabled() const override {
        if (this->m_isEnabled)
            m_enabled = (this->m_owner->*this->m_isEnabled)();
        return m_enabled;
    }

    void SetEnabled(bool enabled) override {
        if (enabled == m_enabled)
            return;
        m_enabled = enabled;
        if (m_setEnabled)
            std::invoke(m_setEnabled, this->m_owner, enabled);
        // Otherwise the owner's own event tells of it.
        if (!m_setEnabled || !this->m_enableEvent)
            this->m_enableChanged.Notify();
    }

    void Execute() override {
        this->Run([this] { this->CallOwner(); });
    }

private:
    CSetEnabled m_setEnabled;
    mutable bool m_enabled = true;
};

/// The same for operations that must not run inside the click that asks for them: it only posts them to the invoker, which must
/// outlive the action, too. `Execute` may come from any thread; the action belongs to the invoker's. The run event fires around the
/// posting and around the operation. What is still waiting when the action goes never runs.
template <class T>
class TConstAsyncActionWrapper : public TActionWrapperBase<T, IConstAction, System::CMTEventProvider> {
    using Base = TActionWrapperBase<T, IConstAction, System::CMTEventProvider>;

public:
    TConstAsyncActionWrapper(System::IThreadInvoker* invoker, T* owner, typename Base::CRun run,
                             typename Base::CIsEnabled isEnabled = nullptr, typename Base::CEnableEvent enableEvent = nullptr)
        : Base(owner, run, isEnabled, enableEvent), m_invoker(invoker) {}

    bool IsEnabled() const override { return !this->m_isEnabled || (this->m_owner->*this->m_isEnabled)(); }

    void Execute() override {
        this->Run([this] { m_invoker->InvokeAsync(new CPostedRun(*this), true); });
    }

private:
    class CPostedRun : public Core::ICommand {
    public:
        explicit CPostedRun(TConstAsyncActionWrapper& action) : m_action(action), m_life(action.m_life) {}
        void Execute() override {
            if (!m_life.IsOver())
                m_action.Run([this] { m_action.CallOwner(); });
        }

    private:
        TConstAsyncActionWrapper& m_action;
        Core::CLifeWatch m_life;
    };

    System::IThreadInvoker* m_invoker;
};

}
