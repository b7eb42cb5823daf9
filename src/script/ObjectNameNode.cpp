#include "script/ObjectNameNode.h"

#include <algorithm>

#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"

namespace Nexel::AppEngineAngelScript {
namespace {

/// Calls `use(part)` for every part between the separators that is not empty, until one answers false.
template <class F>
bool ForEachPart(std::string_view text, char separator, F use) {
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(separator), text.size());
        if (end > 0 && !use(text.substr(0, end)))
            return false;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
}

}

CObjectNameNode::CObjectNameNode(AppEngine::ISkinDynamicObjectsDictionary& objects) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(objects.CreateNamesIterator());
    const std::unique_ptr<Containers::IIterator<Runtime::IDynamicObject>> object(objects.CreateIterator());
    if (!name || !object)
        return;
    for (name->First(), object->First(); !name->IsEnd() && !object->IsEnd(); name->Next(), object->Next())
        AddObject(name->GetValue(), object->Get());
}

CObjectNameNode* CObjectNameNode::GetOrAddChild(std::string_view name) {
    const bool isIndex = name.front() == '[';
    if (isIndex && name.find(']') != name.size() - 1)
        return nullptr;
    std::unique_ptr<CObjectNameNode>& child = (isIndex ? m_indexed : m_named)[isIndex ? std::string(name) : GetScriptName(name)];
    if (!child)
        child = std::make_unique<CObjectNameNode>();
    return child.get();
}

void CObjectNameNode::AddObject(std::string_view name, Runtime::IDynamicObject* object) {
    CObjectNameNode* node = this;
    const bool isWellFormed = ForEachPart(name, '.', [&](std::string_view part) {
        // "x[1][2]" is x, [1] and [2].
        const std::size_t bracket = std::min(part.find('['), part.size());
        if (bracket == 0 || (bracket < part.size() && part.back() != ']'))
            return false;
        node = node->GetOrAddChild(part.substr(0, bracket));
        return ForEachPart(part.substr(bracket), '[', [&](std::string_view index) {
            node = node->GetOrAddChild("[" + std::string(index));
            return node != nullptr;
        });
    });
    if (isWellFormed && node != this)
        node->m_object = object;
}

const CObjectNameNode* CObjectNameNode::FindChild(const std::string& name) const {
    const auto child = m_named.find(name);
    return child == m_named.end() ? nullptr : child->second.get();
}

std::string GetScriptName(std::string_view name) {
    return name == "default" ? "defaultValue" : std::string(name);
}

}
