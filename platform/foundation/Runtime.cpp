#include "platform/foundation/Runtime.h"

#include <cstdlib>
#include <cstring>

#include "platform/foundation/Fault.h"

namespace Foundation {

// The lowest number that programs may use: first to be made, last to be destroyed.
__attribute__((init_priority(101))) Runtime runtime;

namespace {

/// How many objects are remembered after their end.
constexpr std::size_t kFreedCount = 1024;

/// The reference count of objects that nobody's release ends: those that are ending already, and classes.
constexpr int kManyReferences = 0x40000000;

// The methods that every object has.

Object* AllocateInstance(Object* self, Selector) {
    return static_cast<Class*>(self)->CreateInstance();
}
Object* Init(Object* self, Selector) {
    return self;
}
Object* RetainMessage(Object* self, Selector) {
    return Retain(self);
}
void ReleaseMessage(Object* self, Selector) {
    Release(self);
}
Object* AutoreleaseMessage(Object* self, Selector) {
    return Autorelease(self);
}
Object* GetClassMessage(Object* self, Selector) {
    return self->GetClass();
}
bool RespondsToMessage(Object* self, Selector, Selector asked) {
    return self->GetClass()->RespondsTo(asked);
}
bool IsKindOfMessage(Object* self, Selector, Object* ancestor) {
    return IsKindOf(self, static_cast<Class*>(ancestor));
}
bool IsEqual(Object* self, Selector, Object* other) {
    return self == other;
}

}

Runtime::Runtime() {
    m_freed.resize(kFreedCount);

    Class* const root = MakeClass("NSObject", nullptr);
    root->m_construct = [](void* memory) { new (memory) Object; };
    root->m_destroy = [](Object* object) { object->~Object(); };
    root->m_instanceSize = sizeof(Object);
    root->AddMethod(Selector("init"), &Init);
    root->AddMethod(Selector("retain"), &RetainMessage);
    root->AddMethod(Selector("release"), &ReleaseMessage);
    root->AddMethod(Selector("autorelease"), &AutoreleaseMessage);
    root->AddMethod(Selector("class"), &GetClassMessage);
    root->AddMethod(Selector("respondsToSelector:"), &RespondsToMessage);
    root->AddMethod(Selector("isKindOfClass:"), &IsKindOfMessage);
    root->AddMethod(Selector("isEqual:"), &IsEqual);
    root->AddMethod(
        Selector("dealloc"), +[](Object* self, Selector) { runtime.FreeObject(self); });
    root->GetClass()->AddMethod(Selector("alloc"), &AllocateInstance);
    Register(root);
}

Runtime::~Runtime() {
    for (void* freed : m_freed)
        std::free(freed);
    for (Class* each : m_classes)
        delete each;
    for (const auto& [text, name] : m_names)
        delete[] text.data();
}

const Selector::Name* Runtime::GetName(const char* text) {
    std::lock_guard lock(m_namesLock);
    const auto found = m_names.find(text);
    if (found != m_names.end())
        return found->second.get();
    const std::size_t length = std::strlen(text) + 1;
    char* const copy = new char[length];
    std::memcpy(copy, text, length);
    auto name = std::make_unique<Selector::Name>(copy, static_cast<std::uint32_t>(m_names.size()));
    return m_names.emplace(copy, std::move(name)).first->second.get();
}

void Runtime::Announce(ClassDefinition definition) {
    std::lock_guard lock(m_classesLock);
    const char* const name = definition.name;
    m_definitions.emplace(name, std::move(definition));
}

/// With the class of the class, whose methods are the class's own, and the class for gone objects.
Class* Runtime::MakeClass(const char* name, Class* superclass) {
    const auto make = [this, name = GetName(name)->text] {
        Class* const made = new Class;
        made->m_name = name;
        made->m_references = kManyReferences;
        m_classes.push_back(made);
        return made;
    };
    Class* const made = make();
    Class* const meta = make();
    made->m_class = meta;
    made->m_superclass = superclass;
    made->m_afterwards = make();
    if (superclass) {
        made->m_instanceSize = superclass->m_instanceSize;
        made->m_construct = superclass->m_construct;
        made->m_destroy = superclass->m_destroy;
    }
    // Classes are objects as well: what their own chain lacks is looked for among the methods of all objects.
    meta->m_superclass = superclass ? superclass->GetClass() : made;
    meta->m_class = superclass ? superclass->GetClass()->GetClass() : meta;
    return made;
}

Class* Runtime::Allocate(const char* name, Class* superclass) {
    if (!name || !*name)
        return nullptr;
    std::lock_guard lock(m_classesLock);
    if (Find(name))
        return nullptr;
    return MakeClass(name, superclass ? superclass : Find("NSObject"));
}

Class* Runtime::Find(std::string_view name) {
    std::lock_guard lock(m_classesLock);
    if (const auto found = m_registered.find(name); found != m_registered.end())
        return found->second;
    if (const auto found = m_definitions.find(name); found != m_definitions.end())
        return Build(found->second);
    return nullptr;
}

Class* Runtime::Build(const ClassDefinition& definition) {
    Class* const made = MakeClass(definition.name, Find(definition.superclass));
    made->m_instanceSize = definition.size;
    made->m_construct = definition.construct;
    made->m_destroy = definition.destroy;
    for (const MethodEntry& method : definition.methods)
        AddMethod(made, method.selector, method.function, method.encoding);
    for (const MethodEntry& method : definition.classMethods)
        AddMethod(made->GetClass(), method.selector, method.function, method.encoding);
    Register(made);
    return made;
}

bool Runtime::Register(Class* registered) {
    std::lock_guard lock(m_classesLock);
    if (!m_registered.emplace(registered->m_name, registered).second)
        return false;
    registered->m_registered = true;
    return true;
}

bool Runtime::Dispose(Class* disposed) {
    std::lock_guard lock(m_classesLock);
    if (disposed->m_instances.load() != 0)
        return false;
    for (const Class* each : m_classes)
        if (each->m_superclass == disposed)
            return false;
    if (const auto found = m_registered.find(disposed->m_name); found != m_registered.end() && found->second == disposed)
        m_registered.erase(found);
    // What gone objects have for a class stays with the runtime, since they may still be remembered.
    Delete(disposed->GetClass());
    Delete(disposed);
    return true;
}

void Runtime::Delete(Class* deleted) {
    std::erase(m_classes, deleted);
    std::erase_if(m_tables, [table = deleted->m_table.load()](const auto& each) { return each.get() == table; });
    delete deleted;
}

bool Runtime::AddMethod(Class* target, Selector selector, Function function, std::string encoding) {
    std::lock_guard lock(m_classesLock);
    for (const Class::Method& method : target->m_methods)
        if (method.selector == selector)
            return false;
    const Signature signature = GetSignature(encoding.c_str());
    target->m_methods.push_back({selector, function, signature, std::move(encoding)});
    for (Class* each : m_classes)
        if (each->m_table.load(std::memory_order_relaxed) && each->IsKindOf(target))
            each->m_table.store(nullptr, std::memory_order_release);
    return true;
}

std::string Runtime::GetEncoding(const Class* target, Selector selector) {
    std::lock_guard lock(m_classesLock);
    for (; target; target = target->m_superclass)
        for (const Class::Method& method : target->m_methods)
            if (method.selector == selector)
                return method.encoding;
    return {};
}

const Class::MethodTable& Runtime::GetTable(const Class* target) {
    std::lock_guard lock(m_classesLock);
    if (const Class::MethodTable* existing = target->m_table.load(std::memory_order_relaxed))
        return *existing;
    std::size_t count = 0;
    for (const Class* each = target; each; each = each->m_superclass)
        count += each->m_methods.size();
    std::size_t size = 4;
    while (size < 2 * count)
        size *= 2;

    auto table = std::make_unique<Class::MethodTable>();
    table->mask = size - 1;
    table->entries = std::make_unique<Class::MethodTable::Entry[]>(size);
    // From the class upwards: what comes first is what overrides.
    for (const Class* each = target; each; each = each->m_superclass)
        for (const Class::Method& method : each->m_methods) {
            Class::MethodTable::Entry& entry = table->Find(method.selector);
            if (!entry.function)
                entry = {method.selector, method.function, method.signature};
        }
    target->m_table.store(table.get(), std::memory_order_release);
    return *m_tables.emplace_back(std::move(table));
}

void Runtime::FreeObject(Object* object) {
    Class* const last = object->GetClass();
    last->m_destroy(object);
    Class* const afterwards = last->m_afterwards;
    last->m_instances.fetch_sub(1, std::memory_order_relaxed);
    Object* const gone = new (object) Object;
    gone->m_class = afterwards;
    gone->m_references = 0;

    void* oldest = gone;
    {
        std::lock_guard lock(m_freedLock);
        std::swap(m_freed[m_nextFreed], oldest);
        m_nextFreed = (m_nextFreed + 1) % m_freed.size();
    }
    std::free(oldest);
}

Selector::Selector(const char* text) : m_name(text ? runtime.GetName(text) : nullptr) {}

void AnnounceClass(ClassDefinition definition) {
    runtime.Announce(std::move(definition));
}

Object* Retain(Object* object) {
    if (object && object->m_references.fetch_add(1, std::memory_order_relaxed) <= 0) {
        object->m_references.fetch_sub(1, std::memory_order_relaxed);
        ReportFault("A %s that is gone was retained", object->GetClass()->GetName());
    }
    return object;
}

void Release(Object* object) {
    if (!object)
        return;
    const int before = object->m_references.fetch_sub(1, std::memory_order_acq_rel);
    if (before == 1) {
        object->m_references.store(kManyReferences, std::memory_order_relaxed);
        Send(object, "dealloc"_sel);
    } else if (before <= 0) {
        object->m_references.fetch_add(1, std::memory_order_relaxed);
        ReportFault("A %s that is gone was released", object->GetClass()->GetName());
    }
}

Class* Class::Allocate(const char* name, Class* superclass) {
    return runtime.Allocate(name, superclass);
}

Class* Class::Find(const char* name) {
    return name ? runtime.Find(name) : nullptr;
}

bool Class::Dispose(Class* disposed) {
    return disposed && runtime.Dispose(disposed);
}

bool Class::AddMethod(Selector selector, Function function, const char* encoding) {
    return selector && function && encoding && runtime.AddMethod(this, selector, function, encoding);
}

bool Class::AddVariable(const char* name, std::size_t size, int alignment, const char* encoding) {
    if (m_registered || !name || !encoding || alignment < 0 || alignment > 4 || FindVariable(name))
        return false;
    const std::size_t step = std::size_t(1) << alignment;
    const std::size_t offset = (m_instanceSize + step - 1) & ~(step - 1);
    m_variables.push_back({name, offset, size});
    m_instanceSize = offset + size;
    return true;
}

bool Class::Register() {
    return !m_registered && runtime.Register(this);
}

Object* Class::CreateInstance() {
    if (!m_registered)
        return nullptr;
    void* const memory = std::calloc(1, m_instanceSize);
    if (!memory)
        return nullptr;
    m_construct(memory);
    Object* const object = static_cast<Object*>(memory);
    object->m_class.store(this, std::memory_order_relaxed);
    m_instances.fetch_add(1, std::memory_order_relaxed);
    return object;
}

bool Class::IsKindOf(const Class* ancestor) const {
    for (const Class* each = this; each; each = each->m_superclass)
        if (each == ancestor)
            return true;
    return false;
}

bool Class::IsGone() const {
    // Classes of classes have nothing for afterwards either, but methods of their own.
    if (m_afterwards || m_superclass)
        return false;
    ReportFault("A %s that is gone was asked for something", m_name);
    return true;
}

bool Class::RespondsTo(Selector selector) const {
    if (IsGone())
        return false;
    const MethodTable* const table = m_table.load(std::memory_order_acquire);
    return (table ? *table : runtime.GetTable(this)).Find(selector).function;
}

Function Class::LookUpSlowly(Selector selector, Signature signature, Signature mask) const {
    const char* const text = selector ? selector.GetText() : "(none)";
    if (!m_afterwards && !m_superclass) {
        ReportFault("'%s' was sent to a %s that is gone", text, m_name);
        return nullptr;
    }
    const MethodTable::Entry& entry = runtime.GetTable(this).Find(selector);
    if (entry.function && ((entry.signature ^ signature) & mask) == 0)
        return entry.function;
    if (entry.function)
        ReportFault("'%s' was sent to a %s with other types than its method has: %s", text, m_name,
                    runtime.GetEncoding(this, selector).c_str());
    else
        ReportFault("A %s doesn't know '%s'", m_name, text);
    return nullptr;
}

const Class::Variable* Class::FindVariable(const char* name) const {
    if (IsGone() || !name)
        return nullptr;
    for (const Class* each = this; each; each = each->m_superclass)
        for (const Variable& variable : each->m_variables)
            if (variable.name == name)
                return &variable;
    return nullptr;
}

Class* SetClass(Object* object, Class* newClass) {
    if (!object || !newClass)
        return nullptr;
    Class* const previous = object->GetClass();
    if (newClass->m_instanceSize != previous->m_instanceSize || newClass->m_destroy != previous->m_destroy ||
        !newClass->m_registered) {
        ReportFault("A %s can't become a %s", previous->m_name, newClass->m_name);
        return nullptr;
    }
    object->m_class.store(newClass, std::memory_order_relaxed);
    newClass->m_instances.fetch_add(1, std::memory_order_relaxed);
    previous->m_instances.fetch_sub(1, std::memory_order_relaxed);
    return previous;
}

void* GetVariable(const Object* object, const char* name) {
    const Class::Variable* const variable = object ? object->GetClass()->FindVariable(name) : nullptr;
    if (!variable || variable->size < sizeof(void*))
        return nullptr;
    void* value;
    std::memcpy(&value, reinterpret_cast<const char*>(object) + variable->offset, sizeof value);
    return value;
}

bool SetVariable(Object* object, const char* name, void* value) {
    const Class::Variable* const variable = object ? object->GetClass()->FindVariable(name) : nullptr;
    if (!variable || variable->size < sizeof(void*))
        return false;
    std::memcpy(reinterpret_cast<char*>(object) + variable->offset, &value, sizeof value);
    return true;
}

Object* Create(const char* className) {
    Class* const found = Class::Find(className);
    return found ? Send<Object*>(found->CreateInstance(), "init"_sel) : nullptr;
}

Signature GetSignature(const char* encoding) {
    const char* text = encoding;
    if (!*text)
        return 0;
    const std::uint32_t result = Private::HashCode(text, Private::kHashStart);
    // The receiver and the selector are the same for all.
    for (const char expected : {'@', ':'})
        if (*text == expected)
            ++text;
    std::uint32_t arguments = Private::kHashStart;
    while (*text)
        arguments = Private::HashCode(text, arguments);
    return std::uint64_t(result) << 32 | arguments;
}

}
