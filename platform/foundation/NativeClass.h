#pragma once

#include <new>

#include "platform/foundation/Message.h"

namespace Foundation {

/// One method of a class that is written in C++. Made from a function or, by `Method<&View::SetFrame>(...)`, from a member.
struct MethodEntry {
    Selector selector;
    Function function;
    std::string encoding;
};

namespace Private {

template <auto Member>
struct MemberThunk;

template <class T, class Result, class... Arguments, Result (T::*Member)(Arguments...)>
struct MemberThunk<Member> {
    static Result Call(Object* self, Selector, Passed<Arguments>... arguments) {
        // It may speak to others, who may release the object.
        const Ref<> keep(self);
        return (static_cast<T*>(self)->*Member)(static_cast<Arguments>(arguments)...);
    }
    static std::string Encode() { return MakeEncoding<Result, Arguments...>(); }
};
template <class T, class Result, class... Arguments, Result (T::*Member)(Arguments...) const>
struct MemberThunk<Member> {
    static Result Call(Object* self, Selector, Passed<Arguments>... arguments) {
        return (static_cast<T*>(self)->*Member)(static_cast<Arguments>(arguments)...);
    }
    static std::string Encode() { return MakeEncoding<Result, Arguments...>(); }
};

}

/// The object stays alive while a member that isn't const runs. Arguments that are objects must be declared as `Object*`, and results
/// too: nobody checks what kind of object comes in.
template <auto Member>
MethodEntry Method(const char* selector) {
    using Thunk = Private::MemberThunk<Member>;
    return {Selector(selector), reinterpret_cast<Function>(&Thunk::Call), Thunk::Encode()};
}

template <class Result, class... Arguments>
MethodEntry Method(const char* selector, Result (*function)(Object*, Selector, Arguments...)) {
    return {Selector(selector), reinterpret_cast<Function>(function), MakeEncoding<Result, Arguments...>()};
}

/// A class whose instances are C++ objects.
struct ClassDefinition {
    const char* name;
    const char* superclass;
    std::size_t size;
    void (*construct)(void* memory);
    void (*destroy)(Object* object);
    std::vector<MethodEntry> methods;
    std::vector<MethodEntry> classMethods;
};

/// Has the class made when somebody first looks for it.
void AnnounceClass(ClassDefinition definition);

/// Defines the class of the C++ type T, as a constant in the source file of T:
///
///     const NativeClass<View> viewClass("NSResponder", {Method<&View::SetFrame>("setFrame:"), ...});
///
/// T is derived from the C++ type of the superclass, without virtual functions: overriding is done by messages. It has the
/// class's name as `kClassName`. Its destructor runs at the object's end and must not send messages to the object itself.
template <class T>
class NativeClass {
public:
    NativeClass(const char* superclass, std::vector<MethodEntry> methods, std::vector<MethodEntry> classMethods = {}) {
        AnnounceClass({T::kClassName, superclass, sizeof(T), [](void* memory) { new (memory) T; },
                       [](Object* object) { static_cast<T*>(object)->~T(); }, std::move(methods), std::move(classMethods)});
    }
};

template <class T>
Class* ClassOf() {
    static Class* const found = Class::Find(T::kClassName);
    return found;
}

/// The object when it is of that class or one derived from it, else null.
template <class T>
T* Cast(Object* object) {
    return IsKindOf(object, ClassOf<T>()) ? static_cast<T*>(object) : nullptr;
}

/// A new object, before any `init...`.
template <class T>
Ref<T> Make() {
    return Ref<T>::Adopt(static_cast<T*>(ClassOf<T>()->CreateInstance()));
}

}
