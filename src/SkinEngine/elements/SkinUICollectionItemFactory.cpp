#include "SkinEngine/elements/SkinUICollectionItemFactory.h"

#include <vector>

#include "core/NamedAttributes.h"
#include "graphics/3DObjectBase.h"
#include "gui/layout/IGroupLayoutCell.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/elements/ItemErrors.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

CSkinUICollectionItem::CSkinUICollectionItem(ISkinUI& parent)
    : CSkinItemBase(parent.GetSkinModel()),
      m_parent(parent),
      m_data(std::make_unique<CGUISkinData>(GetTimers(), parent.GetSkinModel().GetThreadInvoker(), nullptr)) {
    SetModel(m_data->GetModel());
    parent.TrackCapture(*m_data);
}

CSkinUICollectionItem::~CSkinUICollectionItem() {
    Disconnect();
}

void CSkinUICollectionItem::DisconnectContent() {
    m_parent.UntrackCapture(*m_data);
    m_data->Disconnect();
}

void CSkinUICollectionItem::Close() {
    m_data->Close();
}

void CSkinUICollectionItem::DeleteWidgets() {
    m_data->DeleteWidgets();
}

/// Stands for the collection in a 3D view, where objects can be added, but not taken away.
class CSkinUICollectionItemFactory::C3DItems : public GUI::OpenGL::C3DObjectBase {
public:
    /// Not owned.
    void Add(I3DObject& item) {
        m_items.push_back(&item);
        item.GetChangeEvent().AddListener(m_invalidate);
    }
    void Remove(I3DObject& item) {
        std::erase(m_items, &item);
        item.GetChangeEvent().RemoveListener(&m_invalidate);
        Invalidate();
    }

protected:
    void Draw() override {
        for (I3DObject* item : m_items)
            item->Render();
    }

private:
    std::vector<I3DObject*> m_items;
};

CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, ISkinUI& parent,
                                                           std::unique_ptr<IParsedTemplate> content)
    : m_parent(parent),
      m_content(handler.GetParser(), std::move(content)),
      m_resources(handler.GetResources()),
      m_handler(&handler),
      m_place(handler.CaptureState()) {
    if (m_place.object3D)
        m_place.object3D->AddChild(m_items3D = new C3DItems);
    handler.AddItemFactory(*this);
    handler.AddDisconnectCommand([this, life = Core::CLifeWatch(m_life)] {
        if (!life.IsOver())
            LeavePlace();
    });
}

CSkinUICollectionItemFactory::~CSkinUICollectionItemFactory() {
    if (m_handler)
        m_handler->RemoveItemFactory(*this);
}

void CSkinUICollectionItemFactory::LeavePlace() {
    m_left = true;
    for (int index = GetCount(); index-- > 0;)
        DeleteItem(index);
    m_place.cell = nullptr;
}

void CSkinUICollectionItemFactory::BeginCountChange(int delta) {
    if (m_place.cell) {
        m_layoutWasActive = m_place.cell->IsLayoutActive();
        m_place.cell->SetLayoutActive(false);
    }
    m_place.itemErrors->BeginChange();
    TSkinCollectionItems::BeginCountChange(delta);
}

void CSkinUICollectionItemFactory::EndCountChange(int delta) {
    TSkinCollectionItems::EndCountChange(delta);
    if (m_place.cell)
        m_place.cell->SetLayoutActive(m_layoutWasActive);
    m_place.itemErrors->EndChange();
}

void CSkinUICollectionItemFactory::DeleteItem(int index) {
    CSkinUICollectionItem* item = GetItem(index);
    if (item && m_handler)
        for (const auto& widget : item->GetSkinData().GetNativeWidgets())
            m_handler->GetOpenWidgetList().RemoveOpenWidget(*widget);
    TSkinCollectionItems::DeleteItem(index);
}

void CSkinUICollectionItemFactory::BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile) {
    if (m_left)
        return;
    auto item = std::make_unique<CSkinUICollectionItem>(m_parent);
    // Names are looked up in the skin's model, which would report them to a log that nobody reads any more.
    Core::IMessageLog& log = m_place.itemErrors->GetLog();
    ISkinDynamicObjectsDictionary& objects = m_parent.GetSkinModel().GetObjects();
    Core::IMessageLog* const skinLog = objects.SetMessageLog(&log);

    CSkinParser parser(log);
    CSkinUIElementsHandler handler(log, parser, item->GetSkinData(), m_resources, &m_parent);
    if (m_handler && !preCompile)
        handler.SetOpenWidgetList(&m_handler->GetOpenWidgetList());
    handler.SetLayoutOnBuild(false);
    handler.GetModelFactory().SetEnablesModel(false);
    CSkinUIElementsHandler::CHandlerState place = m_place;
    if (m_items3D) {
        place.object3D = new GUI::OpenGL::C3DCompositeObject;
        handler.GetModel().AddDestroyable(new CoreUtilities::TDestroyAdapter(place.object3D));
        m_items3D->Add(*place.object3D);
        handler.AddDisconnectCommand([items = m_items3D, own = place.object3D] { items->Remove(*own); });
    }
    handler.SetItemState(std::move(place), index);
    handler.ApplyRootAttributes(Containers::CNamedAttributes());
    const bool isWhole = m_content.Replay(parser, attributes, *item);
    if (isWhole)
        handler.Build(preCompile);
    objects.SetMessageLog(skinLog);
    if (!isWhole || m_left)
        return CSkinItemBase::Remove(std::move(item));

    SetItem(index, std::move(item));
    if (!preCompile)
        GetItem(index)->FollowSkin();
}

}
