#include "SkinEngine/model/SkinItemBase.h"

#include <utility>

#include "core/Ownership.h"
#include "SkinEngine/model/ISkinModel.h"
#include "SkinEngine/model/ModelMerging.h"
#include "SkinEngine/model/RemovedItems.h"
#include "SkinEngine/model/SkinBudget.h"

namespace Nexel::AppEngine {

using DataModel::CObjectKeeper;

CSkinItemBase::CSkinItemBase(ISkinModel& skin) : m_skin(skin), m_timers(skin.GetTimerProvider()) {}

void CSkinItemBase::SetModel(ISkinModel& model) {
    m_connectedModel = &model;
    model.GetObjects().GetEntryAddedEvent().AddListener(m_onObjectAdded);
}

void CSkinItemBase::FollowSkin() {
    m_skinListener.emplace(m_skin.GetEnableChangeEvent(), &m_onSkinEnabled);
    UpdateEnabled();
}

void CSkinItemBase::UpdateEnabled() {
    if (m_connectedModel)
        m_connectedModel->SetEnabled(m_skin.IsEnabled());
}

void CSkinItemBase::OnObjectAdded(ISkinDynamicObjectsDictionary::Entry& entry) {
    if (auto* object = dynamic_cast<Runtime::CDynamicObject*>(entry.object))
        object->AddObject(new Core::TOwnership<CObjectKeeper>(&m_keeper, false), Runtime::TypeIdOf<CObjectKeeper>());
}

void CSkinItemBase::Remove(std::unique_ptr<CSkinItemBase> item) {
    if (!item)
        return;
    item->Disconnect();
    item->Close();
    CRemovedItems& removed = item->m_skin.GetRemovedItems();
    removed.Add(std::move(item));
}

void CSkinItemBase::Disconnect() {
    const ISkinModel* model = std::exchange(m_connectedModel, nullptr);
    if (!model)
        return;
    m_skinListener.reset();
    RemoveModelObjects(m_skin, *model);
    DisconnectContent();
    m_timers.StopForGood();
    if (m_budget)
        m_budget->GiveBack();
}

std::size_t CSkinItemBase::GetSize() const {
    return m_budget ? m_budget->GetSpent() : 0;
}

void CSkinItemBase::CTimers::StartTimer(int milliseconds, Core::ICommand* command) {
    if (m_stopped)
        return;
    m_running.push_back(command);
    m_provider.StartTimer(milliseconds, command);
}

void CSkinItemBase::CTimers::StopTimer(Core::ICommand* command, bool destroy) {
    if (std::erase(m_running, command) > 0 || destroy)
        m_provider.StopTimer(command, destroy);
}

void CSkinItemBase::CTimers::StopForGood() {
    m_stopped = true;
    for (Core::ICommand* command : std::exchange(m_running, {}))
        m_provider.StopTimer(command, false);
}

}
