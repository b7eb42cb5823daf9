#pragma once

#include <mutex>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/foundation/Class.h"
#include "platform/foundation/NativeClass.h"

namespace Foundation {

/// For this layer's own sources: all selectors and classes of the module. It is made before and destroyed after every other static
/// object of the module, so that those can use classes and messages at any time.
class Runtime {
public:
    Runtime();
    ~Runtime();

    const Selector::Name* GetName(const char* text);
    void Announce(ClassDefinition definition);

    Class* Allocate(const char* name, Class* superclass);
    Class* Find(std::string_view name);
    bool Register(Class* registered);
    bool Dispose(Class* disposed);

    bool AddMethod(Class* target, Selector selector, Function function, std::string encoding);
    /// Of the method that instances have; empty when they have none.
    std::string GetEncoding(const Class* target, Selector selector);
    /// The table that messages are looked up in, worked out when the class has none. It stays readable when another thread adds a
    /// method and so takes it from the class.
    const Class::MethodTable& GetTable(const Class* target);

    /// Frees the memory of an object that has been destroyed, but not at once: for a while, messages to it are noticed.
    void FreeObject(Object* object);

private:
    Class* MakeClass(const char* name, Class* superclass);
    Class* Build(const ClassDefinition& definition);
    void Delete(Class* deleted);

    std::mutex m_namesLock;
    std::unordered_map<std::string_view, std::unique_ptr<Selector::Name>> m_names; ///< under m_namesLock

    std::recursive_mutex m_classesLock; // the following are under it, and so are the methods of all classes
    std::unordered_map<std::string_view, ClassDefinition> m_definitions;
    std::unordered_map<std::string_view, Class*> m_registered;
    std::vector<Class*> m_classes;                                   ///< with those of classes, and those for gone objects
    std::vector<std::unique_ptr<const Class::MethodTable>> m_tables; ///< old ones too: somebody may be reading them

    std::mutex m_freedLock;
    std::vector<void*> m_freed; ///< under m_freedLock: the youngest, as a ring
    std::size_t m_nextFreed = 0;
};

extern Runtime runtime;

}
