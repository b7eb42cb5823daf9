#pragma once

#include <new>

namespace Nexel::Core {

/// The place of a static object that other statics and threads may still use while the process ends. It lies in the
/// program itself, so that nothing is lost when a bundle is unloaded: `static TNeverDestroyed<CClock> clock;`
template <class T>
class TNeverDestroyed {
public:
    TNeverDestroyed() { new (m_storage) T(); }
    TNeverDestroyed(const TNeverDestroyed&) = delete;
    TNeverDestroyed& operator=(const TNeverDestroyed&) = delete;

    T& Get() { return *std::launder(reinterpret_cast<T*>(m_storage)); }

private:
    alignas(T) unsigned char m_storage[sizeof(T)];
};

}
