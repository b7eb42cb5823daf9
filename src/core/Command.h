#pragma once

#include <type_traits>
#include <utility>

#include "core/ICommand.h"

namespace Nexel::Core {

/// What the commands below have in common: they call a member function of an object that they don't own.
/// The member function may be virtual; the object must outlive the last Execute.
template <class Interface, class Object, class Method, class Result, class... Arguments>
class TMemberCommand : public Interface {
public:
    TMemberCommand(Object* object, Method method) : m_method(method), m_object(object) {}

    Result Execute(Arguments... arguments) override { return (m_object->*m_method)(std::forward<Arguments>(arguments)...); }

private:
    Method m_method;
    Object* m_object;
};

/// `TCommand<CDialog> m_onClose{this, &CDialog::OnClose};`
template <class T>
class TCommand : public TMemberCommand<ICommand, T, void (T::*)(), void> {
public:
    using TMemberCommand<ICommand, T, void (T::*)(), void>::TMemberCommand;
};

/// For const member functions; with `INotify::Notify` it chains one event to another.
template <class T>
class TConstCommand : public TMemberCommand<ICommand, const T, void (T::*)() const, void> {
public:
    using TMemberCommand<ICommand, const T, void (T::*)() const, void>::TMemberCommand;
};

template <class T, class A>
class TArgCommand : public TMemberCommand<TIArgCommand<A>, T, void (T::*)(A), void, A> {
public:
    using TMemberCommand<TIArgCommand<A>, T, void (T::*)(A), void, A>::TMemberCommand;
};

template <class T, class A>
class TConstArgCommand : public TMemberCommand<TIArgCommand<A>, const T, void (T::*)(A) const, void, A> {
public:
    using TMemberCommand<TIArgCommand<A>, const T, void (T::*)(A) const, void, A>::TMemberCommand;
};

template <class T, class R>
class TReturnCommand : public TMemberCommand<TIReturnCommand<R>, T, R (T::*)(), R> {
public:
    using TMemberCommand<TIReturnCommand<R>, T, R (T::*)(), R>::TMemberCommand;
};

template <class T, class R, class A>
class TArgReturnCommand : public TMemberCommand<TIArgReturnCommand<R, A>, T, R (T::*)(A), R, A> {
public:
    using TMemberCommand<TIArgReturnCommand<R, A>, T, R (T::*)(A), R, A>::TMemberCommand;
};

template <class T>
TCommand(T*, void (T::*)()) -> TCommand<T>;
template <class T>
TConstCommand(const T*, void (T::*)() const) -> TConstCommand<T>;
template <class T, class A>
TArgCommand(T*, void (T::*)(A)) -> TArgCommand<T, A>;
template <class T, class A>
TConstArgCommand(const T*, void (T::*)(A) const) -> TConstArgCommand<T, A>;
template <class T, class R>
TReturnCommand(T*, R (T::*)()) -> TReturnCommand<T, R>;
template <class T, class R, class A>
TArgReturnCommand(T*, R (T::*)(A)) -> TArgReturnCommand<T, R, A>;

/// Makes an ICommand of a command with an argument (`C` is a TArgCommand or TConstArgCommand) and the argument for it:
/// `new TArgCommandWrapper(TArgCommand(this, &CLink::OnSource), &source)`.
/// A reference argument refers to the caller's object, which must live as long as the command.
template <class C>
class TArgCommandWrapper : public ICommand {
public:
    using Argument = typename C::Argument;

    /// `owned`: a pointer argument is deleted with the command (texts as arrays). Means nothing for other arguments.
    TArgCommandWrapper(const C& command, Argument argument, bool owned = false)
        : m_command(command), m_argument(std::forward<Argument>(argument)), m_owned(owned) {}

    ~TArgCommandWrapper() override {
        if constexpr (std::is_pointer_v<Argument>) {
            using Pointee = std::remove_cv_t<std::remove_pointer_t<Argument>>;
            if (!m_owned)
                return;
            if constexpr (std::is_same_v<Pointee, char>)
                delete[] m_argument;
            else if constexpr (!std::is_void_v<Pointee> && !std::is_function_v<Pointee>)
                delete m_argument;
        }
    }

    TArgCommandWrapper(const TArgCommandWrapper&) = delete;
    TArgCommandWrapper& operator=(const TArgCommandWrapper&) = delete;

    void Execute() override {
        if constexpr (std::is_reference_v<Argument>)
            m_command.Execute(static_cast<Argument>(m_argument));
        else
            m_command.Execute(m_argument);
    }

private:
    C m_command;
    Argument m_argument;
    bool m_owned;
};

}
