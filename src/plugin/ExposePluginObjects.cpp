#include "plugin/ExposePluginObjects.h"

#include <limits>
#include <memory>
#include <string>
#include <type_traits>

#include "SkinEngine/model/ISkinModel.h"
#include "audio/IMIDICCSetting.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/IProcessInfo.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "core/CallbackHelper.h"
#include "core/IDynamicPropertyValue.h"
#include "core/NamedAttributes.h"
#include "core/Ownership.h"
#include "datamodel/CaptureObjectTimerProxy.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/EnumToText.h"
#include "datamodel/IProductInfo.h"
#include "datamodel/InfoOf.h"
#include "datamodel/ParamValueToText.h"
#include "math/IFunction.h"
#include "math/ValueType.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IMIDIController.h"
#include "plugin/IPluginGUIConnections.h"
#include "plugin/PluginFolders.h"

namespace Nexel::Audio::Plugin {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;
using AppEngine::ISkinModel;
using CNumberWrapper = TConstCaptureValueWrapper<double>;
using CWritableNumberWrapper = TCaptureValueWrapper<double>;

/// What a change of an object runs. Any may be null.
struct SListeners {
    Core::ICommand* onChange = nullptr;
    Core::ICommand* onModification = nullptr;
};

/// Sets a field of a setting, and tells before it becomes another one.
template <class T>
struct TEditSetting {
    using Argument = T;

    void operator()(IMIDICCSetting* setting, T value) const {
        const T present = (setting->*get)();
        if (onEdit && (value < present || value > present))
            onEdit->Execute();
        (setting->*set)(value);
    }

    T (IMIDICCSetting::*get)() const;
    void (IMIDICCSetting::*set)(T);
    Core::ICommand* onEdit;
};

/// A proxy with a copy of its source's description. The model thread and the editor both listen to descriptions, whose events
/// are for one thread; those of a plug-in never change.
template <class TProxy>
class TWithOwnInfo : public TProxy {
public:
    using Info = typename TProxy::Info;

    template <class Source>
    TWithOwnInfo(Source& source, System::ITimerProvider& timers)
        : TProxy(source, timers), m_info(DataModel::CopyInfo(source.GetInfo())) {}

    const Info& GetInfo() const override { return m_info; }

private:
    const TInfoOf<Info> m_info;
};

/// Custom properties keep the plug-in's description: no editor listens to it, and their values, which outlive the proxy, point to it.
template <class TProxy>
using TExposed = std::conditional_t<std::is_same_v<typename TProxy::Info, IConstCustomPropertyInfo>, TProxy, TWithOwnInfo<TProxy>>;

// A proxy of the right kind. Those of read-only objects ask for modifiable ones and change nothing in them.

CCaptureParamTimerProxy* CreateProxy(ICaptureParam& source, System::ITimerProvider& timers, bool poll) {
    auto* proxy = new TExposed<CCaptureParamTimerProxy>(source, timers);
    proxy->SetPolling(poll);
    return proxy;
}
CConstCaptureParamTimerProxy* CreateProxy(const IConstCaptureParam& source, System::ITimerProvider& timers, bool poll) {
    auto* proxy = new TExposed<CConstCaptureParamTimerProxy>(const_cast<IConstCaptureParam&>(source), timers);
    proxy->SetPolling(poll);
    return proxy;
}
template <class T, class TInfo>
auto* CreateProxy(TICaptureObjectFactory<T, TInfo>& source, System::ITimerProvider& timers, bool) {
    return new TExposed<TCaptureObjectTimerProxy<T, TInfo>>(source, timers);
}
template <class T, class TInfo>
auto* CreateProxy(const TIConstCaptureObjectFactory<T, TInfo>& source, System::ITimerProvider& timers, bool) {
    return new TExposed<TConstCaptureObjectTimerProxy<T, TInfo>>(const_cast<TIConstCaptureObjectFactory<T, TInfo>&>(source), timers);
}

class CExposure {
public:
    CExposure(ISkinModel& model, const AppEngine::ISkinModelExposure* filter, bool pollSources)
        : m_model(model), m_filter(filter), m_pollSources(pollSources) {}

    /// A value without a description of its own.
    template <class T>
    void ExposeValue(const char* name, Core::TIConstValue<T>* value, const CParamInfo& info) {
        if (!value || !IsWanted(name))
            return;
        auto* wrapper = Keep(new CNumberWrapper(value, &Core::TIConstValue<T>::GetValue, &value->GetValueChangedEvent()));
        wrapper->GetWritableInfo() = info;
        Add(name, static_cast<const IConstCaptureParam&>(*wrapper), &ISkinModel::AddConstParamTimerProxy, {});
    }

    /// Each item as "dsp.kind0" and so on, with its switch. `add`: the model's operation for such proxies.
    template <class Items, class Operation>
    void ExposeItems(const char* kind, Items* items, Operation add, const SListeners& listeners = {}) {
        for (int index = 0; items && index < items->GetCount(); ++index) {
            const std::string name = "dsp." + std::string(kind) + std::to_string(index);
            if (!IsWanted(name))
                continue;
            auto& item = items->Get(index);
            SListeners itemListeners = listeners;
            if constexpr (requires { item.GetInfo().GetValueType(); })
                if (item.GetInfo().GetValueType() == kTrigger)
                    itemListeners.onModification = nullptr;
            CTimerProxyBase& proxy = Add(name, item, add, itemListeners);

            const std::string switchName = name + ".paused";
            if (!IsWanted(switchName))
                continue;
            auto* wrapper = new CWritableNumberWrapper(&proxy, &CTimerProxyBase::IsPaused, &CTimerProxyBase::SetPaused);
            wrapper->GetWritableInfo() = CParamInfo(kTwoState, 0, 1, 0, switchName.c_str(), "", "");
            m_model.AddParam(switchName.c_str(), wrapper, m_filter, true);
        }
    }

    void ExposeLastMIDIMessage(const IConstMIDICCMessage& message) {
        auto* proxy = Keep(new CConstMIDICCMessageTimerProxy(message, m_model.GetTimerProvider()));
        // Whatever the filter holds: skins set its refresh time.
        auto* entry = new Runtime::CDynamicObject;
        entry->AddObject(new Core::TOwnership<Core::IRefreshTime>(proxy, false), Runtime::TypeIdOf<Core::IRefreshTime>());
        m_model.GetObjects().AddObject("midi.last_message", entry, true);

        const auto expose = [&](const char* name, int (IConstMIDICCMessage::*get)() const, const CParamInfo& info) {
            if (!IsWanted(name))
                return;
            auto* wrapper = new CNumberWrapper(static_cast<const IConstMIDICCMessage*>(proxy), get, &proxy->GetChangeEvent());
            wrapper->GetWritableInfo() = info;
            m_model.AddConstParamLink(name, wrapper, m_filter, true);
        };
        expose("midi.last_message.channel", &IConstMIDICCMessage::GetChannel, CParamInfo(kInteger, 1, 16, 1, "Channel", "", ""));
        expose("midi.last_message.cc", &IConstMIDICCMessage::GetNumber, CParamInfo(kInteger, 0, 127, 0, "CC", "", ""));
    }

    /// `params`: those that the settings belong to. `onEdit` runs when the skin changes a setting, but not when others do.
    template <class Params>
    void ExposeMIDISettings(const char* kind, Containers::IVector<IMIDICCSetting>& settings, const Params* params,
                            const SListeners& listeners, Core::ICommand* onEdit) {
        for (int index = 0; index < settings.GetCount(); ++index) {
            IMIDICCSetting& setting = settings.Get(index);
            const CParamInfo param = params && index < params->GetCount() ? CParamInfo(params->Get(index).GetInfo()) : CParamInfo();
            const std::string paramName = param.GetName() ? param.GetName() : "";

            const auto expose = [&]<class T>(const char* field, const char* nameEnd, const CParamInfo& info,
                                             T (IMIDICCSetting::*get)() const, void (IMIDICCSetting::*set)(T)) {
                const std::string name = "midi." + std::string(kind) + std::to_string(index) + field;
                if (!IsWanted(name))
                    return;
                auto* wrapper =
                    Keep(new CWritableNumberWrapper(&setting, get, TEditSetting<T>{get, set, onEdit}, &setting.GetChangeEvent()));
                wrapper->GetWritableInfo() = info;
                wrapper->GetWritableInfo().SetName((paramName + nameEnd).c_str());
                Add(name, static_cast<ICaptureParam&>(*wrapper), &ISkinModel::AddParamTimerProxy, listeners);
            };
            const auto number = [](int max, int defaultValue) {
                return CParamInfo(kInteger, 0, max, defaultValue, "", "", "", new CParamValueToText("%.0f", false, "{value}"));
            };
            expose(".channel", " Channel", number(16, 0), &IMIDICCSetting::GetChannel, &IMIDICCSetting::SetChannel);
            expose(".cc", " CC", number(127, 65), &IMIDICCSetting::GetNumber, &IMIDICCSetting::SetNumber);
            expose(".min", " min", param, &IMIDICCSetting::GetMin, &IMIDICCSetting::SetMin);
            expose(".max", " max", param, &IMIDICCSetting::GetMax, &IMIDICCSetting::SetMax);
            expose(".enabled", " Enabled", CParamInfo(kTwoState, 0, 1, 0, "", "", "", new CEnumToText("Off;On", 0)),
                   &IMIDICCSetting::IsMIDIEnabled, &IMIDICCSetting::SetMIDIEnabled);
        }
    }

private:
    bool IsWanted(const std::string& name) const { return !m_filter || m_filter->IsExposed(name.c_str()); }

    template <class T>
    T* Keep(T* object) {
        m_model.AddDestroyable(new CoreUtilities::TDestroyAdapter(object));
        return object;
    }

    template <class Source, class Operation>
    CTimerProxyBase& Add(const std::string& name, Source& source, Operation add, const SListeners& listeners) {
        auto* proxy = CreateProxy(source, m_model.GetTimerProvider(), m_pollSources);
        (m_model.*add)(name.c_str(), proxy, m_filter, true);
        for (Core::ICommand* listener : {listeners.onChange, listeners.onModification})
            if (listener)
                Keep(new CoreUtilities::CCallbackHelper(proxy->GetValueChangedEvent(), listener));
        return *proxy;
    }

    ISkinModel& m_model;
    const AppEngine::ISkinModelExposure* m_filter;
    bool m_pollSources;
};

}

void ExposePluginObjects(const IPluginGUIConnections& connections, ISkinModel& model, const AppEngine::ISkinModelExposure* filter,
                         Core::ICommand* onChange, Core::ICommand* onModification, Core::ICommand* onMIDIInputEdit,
                         Core::ICommand* onMIDIOutputEdit, bool pollSources) {
    CExposure exposure(model, filter, pollSources);

    const DSP::IProcessInfo* process = connections.GetProcessInfo();
    const auto exposeCount = [&](const char* name, Core::TIConstValue<int>* value, const char* title, auto getMax) {
        const int max = process ? getMax(*process) : std::numeric_limits<int>::max();
        exposure.ExposeValue(name, value, CParamInfo(kInteger, 0, max, 0, title, "", ""));
    };
    constexpr double kNoLimit = std::numeric_limits<double>::max();
    exposure.ExposeValue("dsp.sample_rate", connections.GetSampleRate(), CParamInfo(kReal, 0, kNoLimit, 0, "Sample Rate", "Hz", ""));
    exposure.ExposeValue("dsp.max_block_size", connections.GetMaxBlockSize(),
                         CParamInfo(kReal, 0, kNoLimit, 0, "Max Block Size", "samples", ""));
    exposeCount("dsp.connected_inputs_count", connections.GetConnectedInputsCount(), "Connected Audio Inputs",
                [](const DSP::IProcessInfo& info) { return info.GetInputs().GetCount(); });
    exposeCount("dsp.connected_outputs_count", connections.GetConnectedOutputsCount(), "Connected Audio Outputs",
                [](const DSP::IProcessInfo& info) { return info.GetOutputs().GetCount(); });
    exposeCount("dsp.input_busses_count", connections.GetInputBussesCount(), "Audio Input Busses", DSP::GetMaxInputBusesCount);
    exposeCount("dsp.output_busses_count", connections.GetOutputBussesCount(), "Audio Output Busses", DSP::GetMaxOutputBusesCount);

    const SListeners listeners{onChange, onModification};
    exposure.ExposeItems("input", connections.GetInputParams(), &ISkinModel::AddParamTimerProxy, listeners);
    exposure.ExposeItems("output", connections.GetOutputParams(), &ISkinModel::AddConstParamTimerProxy);
    exposure.ExposeItems("private_output", connections.GetPrivateOutputParams(), &ISkinModel::AddConstParamTimerProxy);
    exposure.ExposeItems("input_curve", connections.GetInputCurves(), &ISkinModel::AddCurveTimerProxy, listeners);
    exposure.ExposeItems("output_curve", connections.GetOutputCurves(), &ISkinModel::AddConstCurveTimerProxy);
    exposure.ExposeItems("input_string", connections.GetInputStrings(), &ISkinModel::AddStringTimerProxy, listeners);
    exposure.ExposeItems("output_string", connections.GetOutputStrings(), &ISkinModel::AddConstStringTimerProxy);
    exposure.ExposeItems("input_surface", connections.GetInputSurfaces(), &ISkinModel::AddSurfaceTimerProxy, listeners);
    exposure.ExposeItems("output_surface", connections.GetOutputSurfaces(), &ISkinModel::AddConstSurfaceTimerProxy);
    exposure.ExposeItems("input_property", connections.GetInputCustomProperties(), &ISkinModel::AddCustomPropertyTimerProxy,
                         listeners);
    exposure.ExposeItems("output_property", connections.GetOutputCustomProperties(), &ISkinModel::AddConstCustomPropertyTimerProxy);

    if (IMIDIController* controller = connections.GetMIDIController()) {
        exposure.ExposeLastMIDIMessage(controller->GetLastCCMessage());
        exposure.ExposeMIDISettings("input", controller->GetInputSettings(), connections.GetInputParams(), listeners, onMIDIInputEdit);
        exposure.ExposeMIDISettings("output", controller->GetOutputSettings(), connections.GetOutputParams(), listeners,
                                    onMIDIOutputEdit);
    }
}

void DefinePluginConstants(const IPluginGUIConnections& connections, Containers::INamedAttributes& variables) {
    const auto setCount = [&](const char* name, int count) { variables.SetAttribute(name, std::to_string(count).c_str()); };
    if (const DSP::IProcessInfo* process = connections.GetProcessInfo()) {
        setCount("PLUGIN_AUDIO_INPUTS_COUNT", process->GetInputs().GetCount());
        setCount("PLUGIN_AUDIO_OUTPUTS_COUNT", process->GetOutputs().GetCount());
    }
    if (const IConstProductInfo* product = connections.GetProductInfo()) {
        variables.SetAttribute("PLUGIN_NAME", product->GetName());
        variables.SetAttribute("PLUGIN_VERSION", product->GetVersion());
        variables.SetAttribute("PLUGIN_COPYRIGHT", product->GetCopyright());
        variables.SetAttribute("PLUGIN_MANUFACTURER", product->GetManufacturer());
    }
    const std::unique_ptr<char[]> dataPath(GetPluginDataPath());
    variables.SetAttribute("PLUGIN_DATA_PATH", dataPath.get());
    if (const IAudioPluginDataPath* paths = connections.GetDataPath())
        variables.SetAttribute("PLUGIN_USER_DOCUMENTS_PATH", paths->GetUserDataFolder());

    const auto setItemsCount = [&](const char* name, const Containers::IConstCount* items) {
        setCount(name, items ? items->GetCount() : 0);
    };
    setItemsCount("PLUGIN_INPUT_PARAMS_COUNT", connections.GetInputParams());
    setItemsCount("PLUGIN_INPUT_CURVES_COUNT", connections.GetInputCurves());
    setItemsCount("PLUGIN_INPUT_SURFACES_COUNT", connections.GetInputSurfaces());
    setItemsCount("PLUGIN_INPUT_CUSTOM_PROPERTIES_COUNT", connections.GetInputCustomProperties());
    setItemsCount("PLUGIN_OUTPUT_PARAMS_COUNT", connections.GetOutputParams());
    setItemsCount("PLUGIN_PRIVATE_OUTPUT_PARAMS_COUNT", connections.GetPrivateOutputParams());
    setItemsCount("PLUGIN_OUTPUT_CURVES_COUNT", connections.GetOutputCurves());
    setItemsCount("PLUGIN_OUTPUT_SURFACES_COUNT", connections.GetOutputSurfaces());
    setItemsCount("PLUGIN_OUTPUT_CUSTOM_PROPERTIES_COUNT", connections.GetOutputCustomProperties());
}

}
