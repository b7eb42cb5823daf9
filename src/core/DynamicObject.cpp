#include "core/DynamicObject.h"

#include "core/Ownership.h"
#include "core/TextMap.h"

namespace Nexel::Runtime {

struct CDynamicObject::SHolders {
    Core::TTextMap<std::unique_ptr<Core::IVoid>> holders;
};

CDynamicObject::CDynamicObject(int expectedCount) : m_holders(std::make_unique<SHolders>()) {
    if (expectedCount > 0)
        m_holders->holders.reserve(static_cast<std::size_t>(expectedCount));
}

CDynamicObject::~CDynamicObject() = default;

bool CDynamicObject::AddObject(Core::IVoid* holder, const char* name) {
    std::unique_ptr<Core::IVoid> owned(holder);
    return name && *name && !Find(name) && m_holders->holders.emplace(name, std::move(owned)).second;
}

void CDynamicObject::RemoveObject(const char* name) {
    const auto found = Core::FindText(m_holders->holders, name);
    if (found != m_holders->holders.end())
        m_holders->holders.erase(found);
}

Core::IVoid* CDynamicObject::Find(const char* name) const {
    if (!name || m_holders->holders.empty())
        return nullptr;
    const auto found = Core::FindText(m_holders->holders, name);
    return found == m_holders->holders.end() ? nullptr : found->second.get();
}

const void* CDynamicObject::GetObject(const char* name) const {
    const Core::IVoid* holder = Find(name);
    return holder ? holder->Get() : nullptr;
}

void* CDynamicObject::GetObject(const char* name) {
    Core::IVoid* holder = Find(name);
    return holder ? holder->Get() : nullptr;
}

}
