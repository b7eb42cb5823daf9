// What elements show of themselves to the model.

#include "core/CallbackHelper.h"
#include "datamodel/Action.h"
#include "datamodel/EnumToText.h"
#include "datamodel/ParamValueToText.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/model/SkinCollection.h"

namespace Nexel::AppEngine {

using namespace DataModel::Objects;
using Core::CCharString;
using DataModel::GUIWidgets::CPushableWidgetState;

namespace {

class CLayoutEvent : public Core::CEventProvider, public virtual Core::IDisconnect {
public:
    explicit CLayoutEvent(Core::IEventProvider& source) : m_listener(std::in_place, source, &m_pass) {}
    void Disconnect() override { m_listener.reset(); }

private:
    void Pass() {
        const CSkinCollection::CHold hold;
        Notify();
    }

    Core::TCommand<CLayoutEvent> m_pass{this, &CLayoutEvent::Pass};
    std::optional<CoreUtilities::CCallbackHelper> m_listener;
};

}

CCharString GetUsedSettingName(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name) {
    if (!HasText(attributes, "id"))
        return CCharString();
    const CCharString fullName = Join({attributes.GetAttribute("id"), ".", name});
    if (!handler.GetModelFactory().IsUsed(fullName.GetString()))
        return CCharString();
    handler.GetParser().Spend(CSkinBudget::kObject);
    return fullName;
}

Core::IEventProvider* GetLayoutEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name,
                                     Core::IEventProvider& source) {
    if (GetUsedSettingName(handler, attributes, name).IsEmpty())
        return nullptr;
    auto* event = new CLayoutEvent(source);
    handler.GetModel().AddLink(event, true);
    return event;
}

void DescribeSetting(CParamInfo& info, const SSetting& setting, const char* fullName, double usual) {
    IParamValueToText* converter = nullptr;
    if (setting.texts)
        converter = *setting.texts == '%'
                        ? new CParamValueToText(setting.texts, false, "{value}")
                        : static_cast<IParamValueToText*>(new CEnumToText(setting.texts, static_cast<int>(setting.min)));
    info = CParamInfo(setting.valueType, setting.min, setting.max, usual, setting.label ? setting.label : fullName, "", "", converter);
}

bool ExposePushedState(CSkinUIElementsHandler& handler, CPushableWidgetState& state, const CAttributes& attributes) {
    return ExposeConstSetting(handler, attributes, {"pushed", "Pushed", kTwoState, 0.0, 1.0, "up;down"}, state,
                              &CPushableWidgetState::IsPushed, &state.GetValueChangedEvent());
}

bool ExposeAction(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, const char* name,
                  Core::ICommand* command) {
    auto action = std::make_unique<CAction>(command, true);
    const CCharString fullName = GetUsedSettingName(handler, attributes, suffix);
    if (fullName.IsEmpty())
        return true;
    action->GetWritableInfo().SetName(name);
    return handler.GetModel().AddActionLink(fullName.GetString(), action.release(), &handler.GetModelFactory().GetUsedNames(), true);
}

bool ExposeEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, Core::IEventProvider& event) {
    const CCharString name = GetUsedSettingName(handler, attributes, suffix);
    return name.IsEmpty() || handler.GetModel().AddEvent(name.GetString(), &event, &handler.GetModelFactory().GetUsedNames(), false);
}

}
