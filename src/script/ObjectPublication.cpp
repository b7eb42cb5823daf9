#include "script/ObjectPublication.h"

#include <charconv>
#include <cstring>
#include <new>

#include "SkinEngine/model/ICollection.h"
#include "core/IDynamicObject.h"
#include "script/ASCollectionProxy.h"
#include "script/ASProxyKinds.h"
#include "script/ObjectNameNode.h"
#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {

/// A script type with the place of everything below it.
struct CObjectPublication::SType {
    int kind = 0;
    std::string name;
    /// Of its own proxy and those of all members.
    int size = 0;
    std::vector<SMember> members;
    /// Of a collection's items; may be null.
    std::unique_ptr<SType> element;
};

struct CObjectPublication::SMember {
    std::string name;
    int offset;
    std::unique_ptr<SType> type;
};

namespace {

constexpr int kCollection = 10;

bool IsIdentifier(const asIScriptEngine& engine, const std::string& name) {
    asUINT length = 0;
    return engine.ParseToken(name.c_str(), name.size(), &length) == asTC_IDENTIFIER && length == name.size();
}

/// The library refuses to build anything at all after it was given a global name twice.
bool IsGlobalNameFree(const asIScriptEngine& engine, const std::string& name) {
    if (name == "Nx" || engine.GetTypeInfoByName(name.c_str()) || engine.GetGlobalPropertyIndexByName(name.c_str()) >= 0)
        return false;
    for (asUINT index = 0; index < engine.GetGlobalFunctionCount(); ++index)
        if (name == engine.GetGlobalFunctionByIndex(index)->GetName())
            return false;
    return true;
}

/// -1 for the item on trial and other texts that are no number.
int ParseIndex(const std::string& bracketed) {
    int index = -1;
    const char* end = bracketed.data() + bracketed.size() - 1;
    return std::from_chars(bracketed.data() + 1, end, index).ptr == end && end > bracketed.data() + 1 ? index : -1;
}

}

CObjectPublication::CObjectPublication(Core::ICommand& beginUpdate, Core::ICommand& endUpdate)
    : m_beginUpdate(beginUpdate), m_endUpdate(endUpdate) {}

CObjectPublication::~CObjectPublication() = default;

void CObjectPublication::Clear() {
    m_root.reset();
}

int CObjectPublication::Declare(asIScriptEngine& engine, const CObjectNameNode& root) {
    m_root = std::make_unique<SType>();
    AddMembers(engine, root, *m_root);
    return m_root->size;
}

void CObjectPublication::AddMembers(asIScriptEngine& engine, const CObjectNameNode& node, SType& type) {
    for (const auto& [name, child] : node.GetNamedChildren()) {
        if (!IsIdentifier(engine, name))
            continue;
        std::unique_ptr<SType> member = DeclareType(engine, *child);
        if (!member)
            continue;
        const int offset = type.size;
        type.size += member->size;
        type.members.push_back({name, offset, std::move(member)});
    }
}

std::unique_ptr<CObjectPublication::SType> CObjectPublication::DeclareType(asIScriptEngine& engine, const CObjectNameNode& node) {
    auto type = std::make_unique<SType>();
    type->kind = GetProxyKind(node.GetObject());
    type->name = GetProxyTypeName(type->kind);
    type->size = GetProxySize(type->kind);
    AddMembers(engine, node, *type);
    if (!node.GetIndexedChildren().empty())
        type->element = DeclareType(engine, *node.GetIndexedChildren().begin()->second);
    if (type->members.empty() && !type->element) {
        // There is no general type of collections, whose items would have no type either.
        if (type->kind == kCollection)
            return nullptr;
        return type;
    }

    type->name = "_" + type->name + "_Class" + std::to_string(++m_classCount);
    RegisterProxyClass(type->kind, &engine, type->name.c_str(), type->element ? type->element->name.c_str() : "");
    const CScriptType scriptType(engine, type->name.c_str());
    const asITypeInfo* info = engine.GetTypeInfoByName(type->name.c_str());
    for (const SMember& member : type->members)
        if (info && !info->GetMethodByName(member.name.c_str()))
            engine.RegisterObjectProperty(type->name.c_str(), (member.type->name + " " + member.name).c_str(), member.offset);
    return type;
}

void CObjectPublication::Instantiate(asIScriptEngine& engine, const CObjectNameNode& root, CASProxyBlock& block) {
    if (!m_root || block.GetSize() < m_root->size)
        return;
    for (const SMember& member : m_root->members) {
        Build(*member.type, root.FindChild(member.name), block, member.offset);
        if (IsGlobalNameFree(engine, member.name))
            engine.RegisterGlobalProperty(("Nx::" + member.type->name + " " + member.name).c_str(), block.GetProxy(member.offset));
    }
}

void CObjectPublication::Build(const SType& type, const CObjectNameNode* node, CASProxyBlock& block, int offset) {
    Runtime::IDynamicObject* object = node ? node->GetObject() : nullptr;
    block.AddHold(DataModel::HoldObject(object));
    void* place = block.GetProxy(offset);
    if (type.kind == kCollection) {
        auto* collection = object ? Runtime::QueryObject<DataModel::IConstCollection>(*object) : nullptr;
        const int elementSize = type.element ? type.element->size : 0;
        UpdateElements(type, node, *new (place) CASCollectionProxy(block, collection, elementSize, m_beginUpdate, m_endUpdate));
    } else {
        ConstructProxy(type.kind, place, block, object);
    }
    for (const SMember& member : type.members)
        Build(*member.type, node ? node->FindChild(member.name) : nullptr, block, offset + member.offset);
}

void CObjectPublication::Refresh(const CObjectNameNode& root, CASProxyBlock& block) {
    if (!m_root || !block.HasProxies())
        return;
    for (const SMember& member : m_root->members)
        Update(*member.type, root.FindChild(member.name), block, member.offset);
}

void CObjectPublication::Update(const SType& type, const CObjectNameNode* node, CASProxyBlock& block, int offset) {
    if (type.kind == kCollection)
        UpdateElements(type, node, *static_cast<CASCollectionProxy*>(block.GetProxy(offset)));
    for (const SMember& member : type.members)
        Update(*member.type, node ? node->FindChild(member.name) : nullptr, block, offset + member.offset);
}

void CObjectPublication::UpdateElements(const SType& type, const CObjectNameNode* node, CASCollectionProxy& collection) {
    if (!type.element || !node)
        return collection.SetElementsCount(0);
    int count = 0;
    for (const auto& [name, child] : node->GetIndexedChildren())
        count += ParseIndex(name) >= 0;
    collection.SetElementsCount(count);
    for (const auto& [name, child] : node->GetIndexedChildren()) {
        const int index = ParseIndex(name);
        if (index < 0 || index >= count)
            continue;
        CASProxyBlock& block = collection.GetElementBlock(index);
        if (block.HasProxies())
            Update(*type.element, child.get(), block, 0);
        else
            Build(*type.element, child.get(), block, 0);
    }
}

}
