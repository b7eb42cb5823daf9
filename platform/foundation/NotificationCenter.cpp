#include "platform/foundation/NotificationCenter.h"

#include <mutex>
#include <unordered_map>
#include <vector>

#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Foundation {

namespace {

// clang-format off
const NativeClass<Notification> notificationClass("NSObject", {
    Method<&Notification::GetNameString>("name"),
    Method<&Notification::GetObject>("object"),
});
// clang-format on

struct Registration {
    Object* observer;
    Selector selector;
    Object* object;
    unsigned long number;
};

struct Center {
    std::mutex lock;
    std::unordered_map<std::string, std::vector<Registration>> registrations; ///< by name, under `lock`
    unsigned long lastNumber = 0;
};

// Before all objects that may want to remove themselves at the program's end.
__attribute__((init_priority(102))) Center center;

}

Ref<Notification> Notification::Create(const char* name, Object* object) {
    Ref<Notification> result = Make<Notification>();
    result->m_name = name;
    result->m_object = object;
    return result;
}

Object* Notification::GetNameString() const {
    return MakeString(m_name);
}

void AddObserver(Object* observer, Selector selector, const char* name, Object* object) {
    if (!observer || !selector || !name)
        return;
    std::lock_guard lock(center.lock);
    center.registrations[name].push_back({observer, selector, object, ++center.lastNumber});
}

void RemoveObserver(Object* observer, const char* name, Object* object) {
    std::lock_guard lock(center.lock);
    const auto remove = [&](std::vector<Registration>& registrations) {
        std::erase_if(registrations,
                      [&](const Registration& each) { return each.observer == observer && (!object || each.object == object); });
    };
    if (!name) {
        for (auto& [each, registrations] : center.registrations)
            remove(registrations);
    } else if (const auto found = center.registrations.find(name); found != center.registrations.end()) {
        remove(found->second);
    }
}

void PostNotification(const char* name, Object* object) {
    std::vector<Registration> called;
    {
        std::lock_guard lock(center.lock);
        const auto found = center.registrations.find(name);
        if (found == center.registrations.end())
            return;
        for (const Registration& each : found->second)
            if (!each.object || each.object == object)
                called.push_back(each);
    }
    if (called.empty())
        return;
    const Ref<Notification> notification = Notification::Create(name, object);
    for (const Registration& each : called) {
        Ref<> observer;
        {
            std::lock_guard lock(center.lock);
            for (const Registration& remaining : center.registrations[name])
                if (remaining.number == each.number)
                    observer = each.observer;
        }
        // An observer that releases itself here goes after the call.
        Send(observer.Get(), each.selector, notification.Get());
    }
}

}
