#pragma once

#include <functional>
#include <memory>

namespace Nexel::Audio::AUHost {

/// Calls a function from the main thread's loop, again and again, so that it can tell what a unit's threads have noted down.
///
/// Any thread may make or destroy one, without waiting for that loop; the destructor only waits for a call that is under way. The
/// function must not destroy its listener.
class CAUEventListener {
public:
    /// In milliseconds.
    static constexpr int kInterval = 50;

    explicit CAUEventListener(std::function<void()> deliver);
    ~CAUEventListener();
    CAUEventListener(const CAUEventListener&) = delete;
    CAUEventListener& operator=(const CAUEventListener&) = delete;

private:
    struct SCallback;
    class CTimer;

    std::shared_ptr<SCallback> m_callback;
};

}
