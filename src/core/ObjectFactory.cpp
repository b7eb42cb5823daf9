#include "core/ObjectFactory.h"

#include "core/TextMap.h"

namespace Nexel::Runtime {

namespace {

// The basic types that documents may create. A class that is its own interface has one identifier for both.
[[maybe_unused]] const bool registered[] = {
    TStaticFactory<float>::Register(),
    TStaticFactory<double>::Register(),
    TStaticFactory<char>::Register(),
};

Core::CCharString MakeKey(const char* classId, const char* interfaceId) {
    Core::CCharString key(classId);
    key.Append("-");
    key.Append(interfaceId);
    return key;
}

}

struct CObjectsFactory::SRegistrations {
    Core::TTextMap<const IObjectFactory*> factories;
};

CObjectsFactory& CObjectsFactory::GetInstance() {
    static CObjectsFactory factory;
    return factory;
}

CObjectsFactory::CObjectsFactory() : m_registrations(std::make_unique<SRegistrations>()) {}

CObjectsFactory::~CObjectsFactory() = default;

bool CObjectsFactory::Register(const char* classId, const char* interfaceId, const IObjectFactory& factory) {
    return m_registrations->factories.emplace(MakeKey(classId, interfaceId), &factory).second;
}

bool CObjectsFactory::IsRegistered(const char* classId, const char* interfaceId) const {
    return m_registrations->factories.count(MakeKey(classId, interfaceId)) != 0;
}

void CObjectsFactory::Unregister(const char* classId, const char* interfaceId) {
    m_registrations->factories.erase(MakeKey(classId, interfaceId));
}

void* CObjectsFactory::Create(const char* classId, const char* interfaceId) const {
    const auto found = m_registrations->factories.find(MakeKey(classId, interfaceId));
    return found == m_registrations->factories.end() ? nullptr : found->second->Create(classId, interfaceId);
}

void* CObjectsFactory::Create(const char* id) const {
    return Create(id, id);
}

bool IsObjectRegistered(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().IsRegistered(classId, interfaceId);
}

void* CreateObject(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().Create(classId, interfaceId);
}

void* CreateObject(const char* id) {
    return CObjectsFactory::GetInstance().Create(id);
}

bool RegisterObjectFactory(const char* classId, const char* interfaceId, const IObjectFactory& factory) {
    return CObjectsFactory::GetInstance().Register(classId, interfaceId, factory);
}

void UnregisterObjectFactory(const char* classId, const char* interfaceId) {
    CObjectsFactory::GetInstance().Unregister(classId, interfaceId);
}

}
