#include "SkinEngine/model/SkinModelCollectionItem.h"

namespace Nexel::AppEngine {

CSkinModelCollectionItem::CSkinModelCollectionItem(ISkinModel& parent)
    : CSkinItemBase(parent), m_model(GetTimers(), parent.GetThreadInvoker()) {
    SetModel(m_model);
}

}
