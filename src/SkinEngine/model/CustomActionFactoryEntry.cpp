#include "SkinEngine/model/CustomActionFactoryEntry.h"

#include "core/IMessageLog.h"
#include "core/INamedAttributes.h"
#include "SkinEngine/model/CustomActionWrapper.h"
#include "SkinEngine/model/ISkinModel.h"

namespace Nexel::AppEngine {
namespace {

/// Knows no objects yet and only notes down who is asked for.
class CPreProAppModel : public IAppModelConnect {
public:
    explicit CPreProAppModel(const ICustomActionOwner& owner) : m_owner(owner) {}

    Runtime::IDynamicObject* GetObject(const char* name) override {
        m_owner.GetUsedNames().Expose(name);
        return nullptr;
    }
    System::IThreadInvoker& GetThreadInvoker() const override { return m_owner.GetTargetModel().GetThreadInvoker(); }
    System::ITimerProvider& GetTimerProvider() const override { return m_owner.GetTargetModel().GetTimerProvider(); }

protected:
    const ICustomActionOwner& m_owner;
};

class CLinkAppModel : public CPreProAppModel {
public:
    using CPreProAppModel::CPreProAppModel;
    Runtime::IDynamicObject* GetObject(const char* name) override {
        Runtime::IDynamicObject* object = m_owner.GetObjects().GetObject(name);
        m_owner.GetTargetModel().AddHold(DataModel::HoldObject(object));
        return object;
    }
};

bool ConnectAction(ICustomAction& action, IAppModelConnect& model, Core::IMessageLog* log) {
    Core::IMessageLog* ownLog = action.SetMessageLog(log);
    const bool connected = action.Connect(model);
    action.SetMessageLog(ownLog);
    return connected;
}

class CCustomActionConnect : public Core::TIReturnCommand<bool> {
public:
    CCustomActionConnect(const ICustomActionOwner& owner, ICustomAction& action) : m_owner(owner), m_action(action) {}

    bool Execute() override {
        CLinkAppModel model(m_owner);
        return ConnectAction(m_action, model, m_owner.GetMessageLog());
    }

private:
    const ICustomActionOwner& m_owner;
    /// Belongs to its wrapper, which the model keeps.
    ICustomAction& m_action;
};

}

CCustomActionFactoryEntry::CCustomActionFactoryEntry(ICustomActionOwner& owner, const char* typeName, ICustomActionFactory* factory,
                                                     bool owned)
    : m_typeName(typeName), m_factory(factory, owned), m_owner(owner) {}

bool CCustomActionFactoryEntry::PreParseAction(const Containers::IConstNamedAttributes& attributes) {
    const std::unique_ptr<ICustomAction> action(m_factory.GetObject()->CreateAction(attributes));
    if (!action)
        return false;
    CPreProAppModel model(m_owner);
    ConnectAction(*action, model, nullptr);
    action->Disconnect();
    return true;
}

bool CCustomActionFactoryEntry::ParseAction(const Containers::IConstNamedAttributes& attributes) {
    std::unique_ptr<ICustomAction> created(m_factory.GetObject()->CreateAction(attributes));
    if (!created)
        return false;
    ICustomAction& action = *created;
    auto wrapper = std::make_unique<CCustomActionWrapper>(std::move(created));

    const char* id = attributes.GetAttribute("id");
    if (!id || !*id) {
        Core::CCharString text("Cannot create action of type ");
        text.Append(m_typeName);
        text.Append(": id field is empty.");
        if (Core::IMessageLog* log = m_owner.GetMessageLog())
            log->Log(Core::IMessageLog::Error, text.GetString(), 0);
        return false;
    }
    const ISkinModelExposure& usedNames = m_owner.GetUsedNames();
    if (!usedNames.IsExposed(id))
        return true;

    m_owner.AddLinkCommand(std::make_unique<CCustomActionConnect>(m_owner, action));
    m_owner.ExposeEnabledState(*wrapper, attributes);
    m_owner.ApplyNameAndComment(wrapper->GetWritableInfo(), attributes);
    m_owner.GetTargetModel().AddActionLink(id, wrapper.release(), &usedNames, true);
    return true;
}

}
