#include "gui/osx/RuntimeClass.h"

#include <cstdio>
#include <string>
#include <vector>

#include "platform/foundation/Module.h"

namespace Nexel::GUI::OSX {

namespace {

std::string MakeClassName(const char* role, const Foundation::Class* superclass) {
    static const std::string prefix = [] {
        char text[32];
        std::snprintf(text, sizeof text, "%p_", Foundation::GetModuleAddress(reinterpret_cast<const void*>(&MakeClassName)));
        return std::string(text);
    }();
    return superclass ? prefix + role + "_" + superclass->GetName() : prefix + role;
}

class CNativeClassRegistry {
public:
    static CNativeClassRegistry& GetInstance() {
        static CNativeClassRegistry instance;
        return instance;
    }

    ~CNativeClassRegistry() {
        // Derived classes first.
        for (auto each = m_classes.rbegin(); each != m_classes.rend(); ++each)
            Foundation::Class::Dispose(*each);
    }

    bool Register(Foundation::Class* created) {
        if (!created || !created->Register())
            return false;
        const Core::CAutoLock lock(m_lock);
        m_classes.push_back(created);
        return true;
    }

private:
    System::CCriticalSection m_lock;
    std::vector<Foundation::Class*> m_classes; ///< under m_lock
};

}

Foundation::Class* AllocateClass(const char* role, Foundation::Class* superclass) {
    return role ? Foundation::Class::Allocate(MakeClassName(role, superclass).c_str(), superclass) : nullptr;
}

Foundation::Class* FindClass(const char* role, Foundation::Class* superclass) {
    return role ? Foundation::Class::Find(MakeClassName(role, superclass).c_str()) : nullptr;
}

bool RegisterClass(Foundation::Class* created) {
    return CNativeClassRegistry::GetInstance().Register(created);
}

void AddPointerVariable(Foundation::Class* created, const char* name) {
    constexpr int alignmentExponent = sizeof(void*) == 8 ? 3 : 2;
    created->AddVariable(name, sizeof(void*), alignmentExponent, "^v");
}

Foundation::Class* GetPlatformClass(NativeObject* object, Foundation::Selector marker) {
    Foundation::Class* found = Foundation::GetClass(object);
    while (found && found->RespondsTo(marker))
        found = found->GetSuperclass();
    return found;
}

}
