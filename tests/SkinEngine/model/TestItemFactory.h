#pragma once

#include <string>

#include "SkinEngine/model/SkinCollectionItems.h"
#include "SkinEngine/model/SkinModelCollectionItem.h"
#include "core/NamedAttributes.h"

namespace Nexel::AppEngine {

/// Each item is a parameter named by item_id, which belongs to the parent model's state. Writes down what happens:
/// "+name" and "-name", "?name" for an item on trial, "(+2" and "+2)" around a change of the count.
class CTestItemFactory : public TSkinCollectionItems<CSkinModelCollectionItem> {
public:
    CTestItemFactory(ISkinModel& parent, std::string& events) : m_parent(parent), m_events(events) {}

    void BeginCountChange(int delta) override {
        m_events += "(" + std::to_string(delta) + " ";
        TSkinCollectionItems::BeginCountChange(delta);
    }
    void EndCountChange(int delta) override {
        TSkinCollectionItems::EndCountChange(delta);
        m_events += std::to_string(delta) + ") ";
    }
    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override { Build(index, attributes, "+"); }
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override { Build(index, attributes, "?"); }
    void DeleteItem(int index) override {
        m_events += "-" + std::to_string(index) + " ";
        TSkinCollectionItems::DeleteItem(index);
    }

private:
    void Build(int index, const Containers::IConstNamedAttributes& attributes, const char* kind) {
        const char* id = attributes.GetAttribute("item_id");
        m_events += kind + std::string(id) + " ";
        if (const char* source = attributes.GetAttribute("a_item_id"))
            m_events += "<" + std::string(source) + "> ";

        auto item = std::make_unique<CSkinModelCollectionItem>(m_parent);
        auto* param = new DataModel::Objects::CCaptureParam;
        param->GetWritableInfo().SetMax(100);
        item->GetModel().AddEditableParam(id, param, nullptr, true);
        Runtime::IDynamicObject* object = item->GetModel().GetObjects().GetObject(id);
        if (m_parent.GetObjects().AddObject(id, object, false))
            m_parent.AddStateObject(id, object, false);
        SetItem(index, std::move(item));
    }

    ISkinModel& m_parent;
    std::string& m_events;
};

}
