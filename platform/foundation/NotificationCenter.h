#pragma once

#include <string>

#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace Foundation {

/// What observers are called with, NSNotification: `name`, `object`.
class Notification final : public Object {
public:
    static constexpr const char* kClassName = "NSNotification";

    static Ref<Notification> Create(const char* name, Object* object);

    const std::string& GetName() const { return m_name; }
    Object* GetNameString() const;
    Object* GetObject() const { return m_object; }

private:
    std::string m_name;
    Ref<> m_object;
};

/// Calls `selector` (one argument, the notification) of the observer whenever `name` is posted for `object`, or for any object when
/// that is null. Neither is retained: remove the observer before either is gone. The same registration twice is called twice.
void AddObserver(Object* observer, Selector selector, const char* name, Object* object);
/// A null name or object stands for all.
void RemoveObserver(Object* observer, const char* name = nullptr, Object* object = nullptr);

/// Calls the observers on this thread, in the order of their registration, and returns afterwards. Observers may be removed, and be
/// released, by one of them: those are not called any more.
void PostNotification(const char* name, Object* object);

}
