#include "SkinEngine/elements/SkinUICollectionItemFactory.h"

#include "core/IThreadInvoker.h"
#include "core/NamedAttributes.h"
#include "graphics/3DObjectBase.h"
#include "gui/layout/IGroupLayoutCell.h"
#include "SkinEngine/SkinErrorReport.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/model/ModelMerging.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

namespace {

/// What is left of an item that has gone. Its widgets wait until whatever has removed the item is over, which may be a click on one of
/// them. Its objects stay as long as the skin: links and other items may have found them by name.
class CItemRemains : public Core::IDestroy {
public:
    explicit CItemRemains(std::unique_ptr<CGUISkinData> data) : m_data(std::make_shared<CData>(std::move(data))) {
        (*m_data)->GetModel().GetThreadInvoker().InvokeAsync(new CDeleteWidgets(m_data), true);
    }

private:
    using CData = std::unique_ptr<CGUISkinData>;

    class CDeleteWidgets : public Core::ICommand {
    public:
        explicit CDeleteWidgets(std::weak_ptr<CData> data) : m_data(std::move(data)) {}

        void Execute() override {
            const std::shared_ptr<CData> data = m_data.lock();
            if (!data)
                return;
            (*data)->DeleteWidgets();
            if (!HasObjects((*data)->GetModel()))
                data->reset();
        }

    private:
        static bool HasObjects(const ISkinModel& model) {
            const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(model.GetObjects().CreateNamesIterator());
            name->First();
            return !name->IsEnd();
        }

        std::weak_ptr<CData> m_data;
    };

    std::shared_ptr<CData> m_data;
};

}

CSkinUICollectionItem::CSkinUICollectionItem(ISkinUI& parent)
    : m_parent(parent),
      m_data(std::make_unique<CGUISkinData>(parent.GetSkinModel().GetTimerProvider(), parent.GetSkinModel().GetThreadInvoker(),
                                            nullptr)) {
    parent.TrackCapture(*m_data);
}

CSkinUICollectionItem::~CSkinUICollectionItem() {
    CSkinUICollectionItem::Disconnect();
    m_data->Close();
    m_parent.GetSkinModel().AddDestroyable(new CItemRemains(std::move(m_data)));
}

void CSkinUICollectionItem::FollowParent() {
    m_parentListener.emplace(m_parent.GetSkinModel().GetEnableChangeEvent(), &m_onParentEnabled);
    UpdateEnabled();
}

void CSkinUICollectionItem::UpdateEnabled() {
    m_data->GetModel().SetEnabled(m_parent.GetSkinModel().IsEnabled());
}

void CSkinUICollectionItem::Disconnect() {
    m_parentListener.reset();
    m_parent.UntrackCapture(*m_data);
    RemoveModelObjects(m_parent.GetSkinModel(), m_data->GetModel());
    m_data->Disconnect();
}

/// What an item has in a 3D view: objects can be added there, but not taken away.
class CSkinUICollectionItemFactory::C3DItem : public GUI::OpenGL::C3DObjectBase {
public:
    C3DItem() { m_content->GetChangeEvent().AddListener(m_invalidate); }

    I3DObject& GetContent() { return *m_content; }
    void DeleteContent() {
        m_content.reset();
        Invalidate();
    }

protected:
    void Draw() override {
        if (m_content)
            m_content->Render();
    }

private:
    std::unique_ptr<GUI::OpenGL::C3DCompositeObject> m_content = std::make_unique<GUI::OpenGL::C3DCompositeObject>();
};

CSkinUICollectionItemFactory::CState CSkinUICollectionItemFactory::SPlaces::GetStart() const {
    CState start = states.front();
    if (previous) {
        const CState before = previous->GetEnd();
        start.insertAfter = before.insertAfter;
        start.row = before.row;
    }
    return start;
}

CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, ISkinUI& parent,
                                                           std::unique_ptr<IParsedTemplate> content)
    : m_parent(parent), m_content(handler.GetParser(), std::move(content)), m_resources(handler.GetResources()), m_handler(&handler) {
    const CState place = handler.CaptureState();
    m_places->states.push_back(place);
    // Both would begin at the same cell. The items of the one that comes first go first, whichever are built later.
    if (const CSkinUICollectionItemFactory* last = handler.GetLastItemFactory()) {
        const CState& other = last->m_places->states.front();
        if (other.cell == place.cell && other.insertAfter == place.insertAfter && other.table == place.table && other.row == place.row)
            m_places->previous = last->m_places;
    }
    handler.AddItemFactory(*this);
    handler.AddDisconnectCommand([this, life = std::weak_ptr(m_life)] {
        if (!life.expired())
            LeavePlaces();
    });
}

CSkinUICollectionItemFactory::~CSkinUICollectionItemFactory() {
    if (m_handler)
        m_handler->RemoveItemFactory(*this);
}

void CSkinUICollectionItemFactory::LeavePlaces() {
    m_left = true;
    for (int index = GetCount(); index-- > 0;)
        DeleteItem(index);
    for (CState& state : m_places->states)
        state = {};
}

void CSkinUICollectionItemFactory::BeginCountChange(int delta) {
    if (Layout::IGroupLayoutCell* cell = m_places->states.front().cell) {
        m_layoutWasActive = cell->IsLayoutActive();
        cell->SetLayoutActive(false);
    }
    TSkinCollectionItems::BeginCountChange(delta);
}

void CSkinUICollectionItemFactory::EndCountChange(int delta) {
    TSkinCollectionItems::EndCountChange(delta);
    m_places->states.resize(GetCount() + 1);
    if (Layout::IGroupLayoutCell* cell = m_places->states.front().cell)
        cell->SetLayoutActive(m_layoutWasActive);
    if (!m_reported && m_log.GetCount(Core::IMessageLog::Error) > 0) {
        m_reported = true;
        if (m_content.GetBudget().TakeReport())
            ReportSkinMessages(m_log, nullptr, true, false);
    }
    m_log.Clear();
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
    ISkinDynamicObjectsDictionary& objects = m_parent.GetSkinModel().GetObjects();
    Core::IMessageLog* const skinLog = objects.SetMessageLog(&m_log);

    CSkinParser parser(m_log);
    CSkinUIElementsHandler handler(m_log, parser, item->GetSkinData(), m_resources, &m_parent);
    if (m_handler && !preCompile)
        handler.SetOpenWidgetList(&m_handler->GetOpenWidgetList());
    handler.SetLayoutOnBuild(false);
    handler.GetModelFactory().SetEnablesModel(false);
    CState state = index == 0 ? m_places->GetStart() : m_places->states[index];
    C3DItem* object3D = nullptr;
    if (GUI::OpenGL::I3DObject* parent = m_places->states.front().object3D) {
        parent->AddChild(object3D = new C3DItem);
        state.object3D = &object3D->GetContent();
    }
    handler.SetState(state);
    handler.ApplyRootAttributes(Containers::CNamedAttributes());
    m_content.Replay(parser, attributes);
    handler.Build(preCompile);
    // After all commands that connections in it have left.
    if (object3D)
        handler.AddDisconnectCommand([object3D] { object3D->DeleteContent(); });
    objects.SetMessageLog(skinLog);
    if (m_left)
        return;

    m_places->states.resize(index + 1);
    m_places->states.push_back(handler.GetState());
    SetItem(index, std::move(item), parser.GetBudget());
    // Last of all: its links may do anything now, even remove it.
    if (!preCompile)
        GetItem(index)->FollowParent();
}

}
