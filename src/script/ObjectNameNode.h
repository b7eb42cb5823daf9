#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "SkinEngine/model/Forward.h"

namespace Nexel::Runtime {
class IDynamicObject;
}

namespace Nexel::AppEngineAngelScript {

/// The names of a dictionary as a tree: "presets[2].name" is the child "name" of the child "[2]" of "presets". Scripts cannot
/// have a name "default", so it becomes "defaultValue".
class CObjectNameNode {
public:
    using CChildren = std::map<std::string, std::unique_ptr<CObjectNameNode>>;

    CObjectNameNode() = default;
    explicit CObjectNameNode(AppEngine::ISkinDynamicObjectsDictionary& objects);

    /// Names with an index that is not closed, or followed by more, are passed over.
    void AddObject(std::string_view name, Runtime::IDynamicObject* object);

    /// In the order of their bytes.
    const CChildren& GetNamedChildren() const { return m_named; }
    /// By their index in brackets.
    const CChildren& GetIndexedChildren() const { return m_indexed; }
    const CObjectNameNode* FindChild(const std::string& name) const;

    /// Null for a node that only has children. It is not owned.
    Runtime::IDynamicObject* GetObject() const { return m_object; }

private:
    /// Null when the name is malformed.
    CObjectNameNode* GetOrAddChild(std::string_view name);

    CChildren m_named;
    CChildren m_indexed;
    Runtime::IDynamicObject* m_object = nullptr;
};

/// The name by which scripts know what is called so in a skin.
std::string GetScriptName(std::string_view name);

}
