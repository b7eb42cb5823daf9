#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/foundation/Encoding.h"
#include "platform/foundation/Object.h"

namespace Foundation {

/// A function that carries out a method. It is called with the receiver, the selector and the arguments.
using Function = void (*)();

/// A class: methods by name, and variables of its instances by name. Classes are objects too and have methods of their own.
///
/// Classes are made at run time: allocate, add methods and variables, register. The layer's own classes come about in the same
/// way, so that any of them can be derived from, overridden and exchanged on a living object. For any thread.
class Class final : public Object {
public:
    /// A new class, which can be found once it is registered. A null superclass means NSObject.
    /// None when the name is null or taken.
    static Class* Allocate(const char* name, Class* superclass);
    /// None when nothing is registered under that name.
    static Class* Find(const char* name);
    /// Frees a class. Refused while it has instances or subclasses.
    static bool Dispose(Class* disposed);

    /// `encoding` as in Encoding.h. Overrides what the superclass has; false when this class itself has such a method already,
    /// which then stays.
    bool AddMethod(Selector selector, Function function, const char* encoding);
    /// The same with the encoding taken from the function.
    template <class Result, class... Arguments>
    bool AddMethod(Selector selector, Result (*function)(Object*, Selector, Arguments...)) {
        return AddMethod(selector, reinterpret_cast<Function>(function), MakeEncoding<Result, Arguments...>().c_str());
    }
    /// Zero in new instances. Only before the class is registered. `alignment` is a power of two's exponent.
    bool AddVariable(const char* name, std::size_t size, int alignment, const char* encoding);
    /// From now on the class can be found and have instances, and no variable can be added. False when the name was taken meanwhile.
    bool Register();

    /// With one reference and zeroed variables; `init...` isn't sent. None before the class is registered.
    Object* CreateInstance();

    const char* GetName() const { return m_name; }
    Class* GetSuperclass() const { return m_superclass; }
    std::size_t GetInstanceSize() const { return m_instanceSize; }
    /// Whether this is the given class or derived from it.
    bool IsKindOf(const Class* ancestor) const;
    /// Whether instances have such a method, their own or inherited.
    bool RespondsTo(Selector selector) const;

    /// The function that a message to instances of this class runs. Null, and a fault reported, when there is none or its signature
    /// doesn't fit in the bits of `mask`.
    Function LookUp(Selector selector, Signature signature, Signature mask) const {
        if (const MethodTable* table = m_table.load(std::memory_order_acquire)) [[likely]] {
            const MethodTable::Entry& entry = table->Find(selector);
            if (entry.function && ((entry.signature ^ signature) & mask) == 0) [[likely]]
                return entry.function;
        }
        return LookUpSlowly(selector, signature, mask);
    }

private:
    friend class Runtime;
    friend Class* SetClass(Object* object, Class* newClass);
    friend void* GetVariable(const Object* object, const char* name);
    friend bool SetVariable(Object* object, const char* name, void* value);

    struct Method {
        Selector selector;
        Function function = nullptr;
        Signature signature = 0;
        std::string encoding;
    };
    struct Variable {
        std::string name;
        std::size_t offset;
        std::size_t size;
    };
    /// All methods that instances know, the inherited ones too.
    struct MethodTable {
        struct Entry {
            Selector selector;
            Function function = nullptr;
            Signature signature = 0;
        };
        std::size_t mask;
        std::unique_ptr<Entry[]> entries;

        /// Where the selector is, or an entry without function.
        Entry& Find(Selector selector) const {
            std::size_t i = selector.GetNumber() & mask;
            while (entries[i].function && entries[i].selector != selector)
                i = (i + 1) & mask;
            return entries[i];
        }
    };

    Class() = default;
    ~Class() = default;

    Function LookUpSlowly(Selector selector, Signature signature, Signature mask) const;
    const Variable* FindVariable(const char* name) const;
    /// Reports a fault when this is what the class of an object becomes at the object's end.
    bool IsGone() const;

    const char* m_name = nullptr;
    Class* m_superclass = nullptr;
    std::size_t m_instanceSize = 0;
    bool m_registered = false;
    std::atomic<int> m_instances{0};
    /// The class of this class's objects after their end: it has the name and nothing else. Null in such a class itself.
    Class* m_afterwards = nullptr;
    /// Run the constructor and destructor of the C++ class that the instances are.
    void (*m_construct)(void* memory) = nullptr;
    void (*m_destroy)(Object* object) = nullptr;
    std::vector<Method> m_methods;
    std::vector<Variable> m_variables;
    mutable std::atomic<const MethodTable*> m_table{nullptr};
};

/// None for null.
inline Class* GetClass(const Object* object) {
    return object ? object->GetClass() : nullptr;
}

/// Gives a living object another class, whose instances must be of the same size. Answers the class that it had, or none when
/// nothing was changed.
Class* SetClass(Object* object, Class* newClass);

/// False for null.
inline bool IsKindOf(const Object* object, const Class* ancestor) {
    return object && ancestor && object->GetClass()->IsKindOf(ancestor);
}

/// A pointer variable of an object. Null when the object has no such variable.
void* GetVariable(const Object* object, const char* name);
/// False, and nothing happens, when the object has no such variable.
bool SetVariable(Object* object, const char* name, void* value);

}
