#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "datamodel/ObjectHold.h"
#include "script/Forward.h"

namespace Nexel::AppEngineAngelScript {

/// What a script sees of an object of the model. A proxy is built in the memory of a block and never deleted by itself.
///
/// It can lose its object: when the model or the item of a collection goes, scripts may still hold the proxy. Whatever they
/// do with it then stops them with the exception "Dead object access".
///
/// Each class has a static `Register` that adds its operations to a script type in the namespace Nx. Without a class name
/// this is the general type of its kind, such as "Param"; with one it is a new type for a single object, which turns into the
/// general one where that is wanted.
class CASProxyBase {
public:
    explicit CASProxyBase(CASProxyBlock& block) : CASProxyBase(block, 0) {}
    CASProxyBase(const CASProxyBase&) = delete;
    CASProxyBase& operator=(const CASProxyBase&) = delete;

    /// Forgets the object and stops listening to it.
    virtual void Invalidate() {}
    /// Ends the proxy where it is.
    virtual void Destroy() {}

    /// See ASProxyKinds.h.
    int GetKind() const { return m_kind; }

    static const char* GetScriptTypeName() { return "Object"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

    // For scripts: a reference to one proxy holds the whole block.
    void AddRef();
    void Release();

protected:
    CASProxyBase(CASProxyBlock& block, int kind);
    ~CASProxyBase() = default;

    static void ReportDeadObject();

    int m_kind;

private:
    CASProxyBlock* m_block;
};

/// The memory of proxies that live and die together. It begins with one reference, and the last one to go ends all proxies.
/// One thread at a time.
class CASProxyBlock {
public:
    explicit CASProxyBlock(int size) { Reallocate(size); }
    CASProxyBlock(const CASProxyBlock&) = delete;
    CASProxyBlock& operator=(const CASProxyBlock&) = delete;

    void AddRef() { ++m_references; }
    void Release();

    /// Invalidates all proxies before it ends the first.
    void Clear();
    void InvalidateProxies();
    /// For the object of one of its proxies, until they are invalidated. May be null.
    void AddHold(DataModel::CObjectHold hold);

    /// The place at that offset; null when the block has no memory.
    void* GetProxy(int offset) { return m_memory ? m_memory.get() + offset : nullptr; }
    const void* GetProxy(int offset) const { return m_memory ? m_memory.get() + offset : nullptr; }
    int GetSize() const { return m_size; }
    bool HasProxies() const { return !m_proxies.empty(); }

    /// Only while there are no proxies.
    void Reallocate(int size);

private:
    friend class CASProxyBase;
    ~CASProxyBlock() = default;

    std::vector<CASProxyBase*> m_proxies;
    std::vector<DataModel::CObjectHold> m_holds;
    int m_references = 1;
    int m_size = 0;
    std::unique_ptr<std::byte[]> m_memory;
};

}
