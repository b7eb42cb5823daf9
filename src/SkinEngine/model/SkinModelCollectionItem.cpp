#include "SkinEngine/model/SkinModelCollectionItem.h"

#include "SkinEngine/model/ModelMerging.h"

namespace Nexel::AppEngine {

CSkinModelCollectionItem::CSkinModelCollectionItem(ISkinModel& parent)
    : m_parent(parent), m_model(std::make_unique<CSkinModel>(parent.GetTimerProvider(), parent.GetThreadInvoker())) {}

CSkinModelCollectionItem::~CSkinModelCollectionItem() {
    CSkinModelCollectionItem::Disconnect();
    if (m_keepObjects)
        m_parent.AddDestroyable(new CoreUtilities::TDestroyAdapter(m_model.release()));
}

void CSkinModelCollectionItem::Disconnect() {
    RemoveModelObjects(m_parent, *m_model);
    m_model->DisconnectAll();
}

}
