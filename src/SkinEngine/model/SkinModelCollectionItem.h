#pragma once

#include "SkinEngine/model/SkinItemBase.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

/// An item made of model content.
class CSkinModelCollectionItem : public CSkinItemBase {
public:
    explicit CSkinModelCollectionItem(ISkinModel& parent);
    ~CSkinModelCollectionItem() override { Disconnect(); }

    CSkinModel& GetModel() { return m_model; }

private:
    void DisconnectContent() override { m_model.DisconnectAll(); }

    CSkinModel m_model;
};

}
