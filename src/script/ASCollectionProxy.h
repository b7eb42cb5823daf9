#pragma once

#include <vector>

#include "core/Command.h"
#include "script/ASProxyBase.h"

namespace Nexel::DataModel {
class IConstCollection;
}

namespace Nexel::AppEngineAngelScript {

/// A collection of the model: its items are reached as `knobs[2]`, each in a block of its own. An index without an item stops
/// the script.
///
/// Items that go are dead for scripts before the collection changes. Whoever publishes the objects builds the proxies of new
/// items when the last end-update command has run.
class CASCollectionProxy : public CASProxyBase {
public:
    /// The commands are not owned and must outlive the proxy or its `Invalidate`. `elementSize`: the memory for each item.
    CASCollectionProxy(CASProxyBlock& block, DataModel::IConstCollection* collection, int elementSize, Core::ICommand& beginUpdate,
                       Core::ICommand& endUpdate);

    void Invalidate() override;
    void Destroy() override;

    void SetElementsCount(int count);
    int GetElementsCount() const { return int(m_elements.size()); }
    CASProxyBlock& GetElementBlock(int index) const { return *m_elements[std::size_t(index)]; }

    static const char* GetScriptTypeName() { return "Collection"; }
    /// `elementClassName`: the type of the items; empty when there are none.
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className, const char* elementClassName);

private:
    void* GetElement(unsigned index) const;
    void OnCountChanging(int count);
    void OnChanged();

    DataModel::IConstCollection* m_collection;
    int m_elementSize;
    std::vector<CASProxyBlock*> m_elements;
    Core::ICommand& m_beginUpdate;
    Core::ICommand& m_endUpdate;
    bool m_isUpdating = false;
    Core::TArgCommand<CASCollectionProxy, int> m_countListener;
    Core::TCommand<CASCollectionProxy> m_changeListener;
};

}
