#include "script/ASCollectionProxy.h"

#include <algorithm>
#include <string>
#include <utility>

#include "SkinEngine/model/ICollection.h"
#include "script/ASEngine.h"
#include "script/ScriptException.h"
#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {

CASCollectionProxy::CASCollectionProxy(CASProxyBlock& block, DataModel::IConstCollection* collection, int elementSize,
                                       Core::ICommand& beginUpdate, Core::ICommand& endUpdate)
    : CASProxyBase(block, 10),
      m_collection(collection),
      m_elementSize(elementSize),
      m_beginUpdate(beginUpdate),
      m_endUpdate(endUpdate),
      m_countListener(this, &CASCollectionProxy::OnCountChanging),
      m_changeListener(this, &CASCollectionProxy::OnChanged) {
    if (!m_collection)
        return;
    m_collection->GetCountChangingEvent().AddListener(m_countListener);
    m_collection->GetCountChangedEvent().AddListener(m_changeListener);
}

void CASCollectionProxy::Invalidate() {
    if (DataModel::IConstCollection* collection = std::exchange(m_collection, nullptr)) {
        collection->GetCountChangingEvent().RemoveListener(&m_countListener);
        collection->GetCountChangedEvent().RemoveListener(&m_changeListener);
    }
    SetElementsCount(0);
    // The collection will not tell any more that its change is over.
    if (std::exchange(m_isUpdating, false))
        m_endUpdate.Execute();
}

void CASCollectionProxy::Destroy() {
    Invalidate();
    this->~CASCollectionProxy();
}

void CASCollectionProxy::SetElementsCount(int count) {
    const std::size_t size = std::size_t(std::max(0, count));
    if (size < m_elements.size()) {
        const std::vector<CASProxyBlock*> removed(m_elements.begin() + std::ptrdiff_t(size), m_elements.end());
        m_elements.resize(size);
        for (CASProxyBlock* element : removed) {
            element->InvalidateProxies();
            // A script may be just using one of them.
            AngelScriptEngine::CallAfterScripts([element] { element->Release(); });
        }
    }
    while (m_elements.size() < size)
        m_elements.push_back(new CASProxyBlock(m_elementSize));
}

void* CASCollectionProxy::GetElement(unsigned index) const {
    if (index < m_elements.size() && m_elements[index]->HasProxies())
        return m_elements[index]->GetProxy(0);
    AngelScriptEngine::ThrowInScript("Index out of bounds");
    return nullptr;
}

void CASCollectionProxy::OnCountChanging(int count) {
    if (!std::exchange(m_isUpdating, true))
        m_beginUpdate.Execute();
    if (count < GetElementsCount())
        SetElementsCount(count);
}

void CASCollectionProxy::OnChanged() {
    if (!std::exchange(m_isUpdating, false))
        m_beginUpdate.Execute();
    m_endUpdate.Execute();
}

bool CASCollectionProxy::Register(asIScriptEngine* engine, const char* className, const char* elementClassName) {
    const char* name = className ? className : GetScriptTypeName();
    if (!CASProxyBase::Register(engine, name))
        return false;
    CScriptType type(*engine, name);
    if (const std::string element = elementClassName ? elementClassName : ""; !element.empty())
        type.Add((element + "& opIndex(uint)").c_str(), asMETHOD(CASCollectionProxy, GetElement))
            .Add(("const " + element + "& opIndex(uint)const").c_str(), asMETHOD(CASCollectionProxy, GetElement));
    return type.IsOk();
}

}
