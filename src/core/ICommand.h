#pragma once

namespace Nexel::Core {

/// One operation without arguments: the callback of the whole system.
/// Whoever takes a command says whether it also takes ownership; owned commands are deleted through the destructor.
class ICommand {
public:
    virtual ~ICommand() = default;
    virtual void Execute() = 0;
};

/// A command that is given one argument. `A` may be a reference.
template <class A>
class TIArgCommand {
public:
    using Argument = A;

    virtual ~TIArgCommand() = default;
    virtual void Execute(A argument) = 0;
};

template <class R>
class TIReturnCommand {
public:
    virtual ~TIReturnCommand() = default;
    virtual R Execute() = 0;
};

template <class R, class A>
class TIArgReturnCommand {
public:
    using Argument = A;

    virtual ~TIArgReturnCommand() = default;
    virtual R Execute(A argument) = 0;
};

}
