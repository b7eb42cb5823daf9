#pragma once

#include "platform/foundation/Class.h"

namespace Foundation {

namespace Private {

template <class Result, class... Arguments>
Result Call(const Class* lookUpFrom, Object* receiver, Selector selector, Arguments... arguments) {
    constexpr Signature mask = std::is_void_v<Result> ? 0xffffffffu : ~Signature(0);
    const Function function = lookUpFrom->LookUp(selector, GetSignature<Result, Arguments...>(), mask);
    if (!function) [[unlikely]]
        return Result();
    return reinterpret_cast<Result (*)(Object*, Selector, Arguments...)>(function)(receiver, selector, arguments...);
}

}

/// Sends a message: `const bool hidden = Send<bool>(view, "isHidden"_sel);`
///
/// The types of result and arguments must be the method's own: 1.0f for a float, true for a yes; only the result may be left out.
/// A null receiver answers null, 0, false or a zero structure. What the receiver doesn't know is a fault (Fault.h) with the same
/// answer; so is a message to an object that is gone, for some time after its end.
template <class Result = void, class... Arguments>
Result Send(Object* receiver, Selector selector, Arguments... arguments) {
    if (!receiver)
        return Result();
    return Private::Call<Result, Passed<Arguments>...>(receiver->GetClass(), receiver, selector, arguments...);
}

/// Sends a message as if the receiver were of the given class: how an overriding method reaches the overridden one, with the class
/// that its own class was derived from.
template <class Result = void, class... Arguments>
Result SendFrom(const Class* lookUpFrom, Object* receiver, Selector selector, Arguments... arguments) {
    if (!receiver || !lookUpFrom)
        return Result();
    return Private::Call<Result, Passed<Arguments>...>(lookUpFrom, receiver, selector, arguments...);
}

inline bool RespondsTo(const Object* object, Selector selector) {
    return object && object->GetClass()->RespondsTo(selector);
}

/// `alloc` and `init` of the class with this name; the caller releases the object. None when there is no such class.
Object* Create(const char* className);

}
