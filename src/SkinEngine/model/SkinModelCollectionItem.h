#pragma once

#include <memory>

#include "SkinEngine/model/ISkinCollectionItemFactory.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

/// An item made of model content. It has a model of its own, whose objects the parent model knows too.
class CSkinModelCollectionItem : public ISkinCollectionItem {
public:
    explicit CSkinModelCollectionItem(ISkinModel& parent);
    ~CSkinModelCollectionItem() override;

    CSkinModel& GetModel() { return *m_model; }

    /// Takes the item's objects out of the parent model too.
    void Disconnect() override;

    /// For items whose objects others may have found by name, such as links of the skin. When the item goes, the parent model
    /// then keeps the objects, disconnected, until it is cleared.
    void KeepObjects() { m_keepObjects = true; }

private:
    ISkinModel& m_parent;
    std::unique_ptr<CSkinModel> m_model;
    bool m_keepObjects = false;
};

}
