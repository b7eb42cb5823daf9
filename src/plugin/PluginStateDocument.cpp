#include "plugin/PluginStateDocument.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>

#include "SkinEngine/model/ISkinModel.h"
#include "core/MemDataObject.h"
#include "core/SerializationTemplates.h"
#include "core/StringFunctions.h"
#include "core/TypeSerializer.h"
#include "core/XmlDataObject.h"
#include "datamodel/AppNamedObjectsMTProxyFactory.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/ChangeCause.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/AudioPluginInternalsBase.h"
#include "plugin/ConnectObjectToPlugin.h"
#include "plugin/ICustomPluginGUI.h"

// The saved state of an instance. Versions: 3 added everything below "inputParams" up to the custom properties, 4 the
// processor's internal state.
//
// A value that a whole document lacks, or holds in an unreadable form, goes back to its default. An undo step lacks what
// didn't change. The groups of the inputs that are no parameters stay as they are when a document lacks the whole group.

namespace Nexel::Audio::Plugin {

using namespace Serialization;

namespace {

constexpr int kVersion = 4;
constexpr int kVersionWithInputObjects = 3;
constexpr int kVersionWithInternalState = 4;

constexpr const char* kMIDISettingName = "setting";

/// The values of the host's parameters.
class CInputParamsSerializer : public ISerializable {
public:
    explicit CInputParamsSerializer(CAudioPluginInternalsBase::InputParams& params) : m_params(params) {}

    bool Serialize(IWriteDataStream& stream) const override {
        if (m_params.GetCount() == 0)
            return true;
        CItemKeys keys("p");
        bool ok = stream.WriteInt("count", m_params.GetCount());
        for (int i = 0; i < m_params.GetCount(); ++i)
            ok = stream.WriteDouble(keys.Item(i), m_params.Get(i).GetValue()) && ok;
        return ok;
    }

    bool DeSerialize(IReadDataStream& stream) override {
        CItemKeys keys("p");
        for (int i = 0; i < m_params.GetCount(); ++i) {
            DataModel::ICaptureParam& param = m_params.Get(i);
            // A value that is there but no number counts as read and leaves the variable as it was.
            double value = std::numeric_limits<double>::quiet_NaN();
            if (stream.ReadDouble(keys.Item(i), value) && !std::isnan(value))
                value = DataModel::Objects::ClampToRange(value, param.GetInfo());
            else if (stream.IsIncremental())
                continue;
            else
                value = param.GetInfo().GetDefaultValue();
            param.BeginCapture();
            param.SetValue(value);
            param.EndCapture();
        }
        return true;
    }

private:
    CAudioPluginInternalsBase::InputParams& m_params;
};

class CInputStringsSerializer : public ISerialize {
public:
    explicit CInputStringsSerializer(const CMTInputStrings& strings) : m_strings(strings) {}

    bool Serialize(IWriteDataStream& stream) const override {
        if (m_strings.GetCount() == 0)
            return true;
        CItemKeys keys("s");
        bool ok = stream.WriteInt("count", m_strings.GetCount());
        for (int i = 0; i < m_strings.GetCount(); ++i)
            ok = stream.WriteString(keys.Item(i), std::unique_ptr<char[]>(m_strings.GetItem(i).GetValue()).get()) && ok;
        return ok;
    }

private:
    const CMTInputStrings& m_strings;
};

class CInputStringsDeSerializer : public IDeSerialize {
public:
    explicit CInputStringsDeSerializer(CMTInputStrings& strings) : m_strings(strings) {}

    bool DeSerialize(IReadDataStream& stream) override {
        CItemKeys keys("s");
        for (int i = 0; i < m_strings.GetCount(); ++i) {
            char* text = nullptr;
            if (stream.ReadString(keys.Item(i), text))
                m_strings.GetItem(i).SetValue(std::unique_ptr<char[]>(text).get());
            else if (!stream.IsIncremental())
                m_strings.GetItem(i).SetToDefault();
        }
        return true;
    }

private:
    CMTInputStrings& m_strings;
};

/// Curves, surfaces and custom properties, each with its class.
template <class Inputs>
class TInputObjectsSerializer : public ISerialize {
public:
    explicit TInputObjectsSerializer(const Inputs& inputs) : m_inputs(inputs) {}

    bool Serialize(IWriteDataStream& stream) const override {
        if (m_inputs.GetCount() == 0)
            return true;
        CItemKeys keys("obj");
        bool ok = stream.WriteInt("count", m_inputs.GetCount());
        for (int i = 0; i < m_inputs.GetCount(); ++i) {
            const std::unique_ptr<ITypeSerializable> value(m_inputs.GetItem(i).GetValue());
            ok = stream.WriteObject(keys.Item(i), CTypeSerializer(value.get())) && ok;
        }
        return ok;
    }

private:
    const Inputs& m_inputs;
};

template <class Inputs, class I, class Info>
class TInputObjectsDeSerializer : public IDeSerialize {
public:
    using Callback = IPostCreateCallBack<I*, Info>;

    /// `onCreate` gets every new object, defaults too, before it becomes an input's value.
    explicit TInputObjectsDeSerializer(Inputs& inputs, Callback* onCreate = nullptr) : m_inputs(inputs), m_onCreate(onCreate) {}

    bool DeSerialize(IReadDataStream& stream) override {
        CItemKeys keys("obj");
        for (int i = 0; i < m_inputs.GetCount(); ++i) {
            auto& input = m_inputs.GetItem(i);
            if (m_onCreate)
                m_onCreate->Connect(&input.GetInfo());
            if (I* value = ReadValue(stream, keys.Item(i), input))
                input.AdoptValue(value);
        }
        return stream.IsIncremental() || stream.HasValue("count");
    }

private:
    /// A new value for the input, or null when it keeps its own.
    template <class Input>
    I* ReadValue(IReadDataStream& stream, const char* key, Input& input) const {
        CTypeDeSerializerTester entry;
        stream.ReadObject(key, entry);
        // An undo step names the class only when it became another one.
        std::unique_ptr<I> present;
        if (stream.IsIncremental() && entry.visited && !entry.hasType)
            present.reset(input.GetValue());

        I* value = present.get();
        TRuntimeDeSerializer<I> reader(&value, m_onCreate);
        if (stream.ReadObject(key, reader)) {
            if (value == present.get())
                present.release();
            return value;
        }
        if (stream.IsIncremental())
            return nullptr;
        value = GetDefaultOf(input.GetInfo()).Clone();
        if (m_onCreate)
            m_onCreate->Execute(value);
        return value;
    }

    Inputs& m_inputs;
    Callback* m_onCreate;
};

using CInputCurvesDeSerializer = TInputObjectsDeSerializer<CMTInputCurves, Math::IFunction, DataModel::Objects::IConstCurveInfo>;
using CInputSurfacesDeSerializer =
    TInputObjectsDeSerializer<CMTInputSurfaces, Math::IBinaryFunction, DataModel::Objects::IConstSurfaceInfo>;
using CInputCustomPropertiesDeSerializer =
    TInputObjectsDeSerializer<CMTInputCustomProperties, DataModel::Objects::IDynamicPropertyValue,
                              DataModel::Objects::IConstCustomPropertyInfo>;

/// Reads an object that goes back to its defaults when a whole document lacks it.
void ReadOrReset(const IReadDataStream& stream, const char* name, IDeSerialize& target) {
    if (stream.ReadObject(name, target) || stream.IsIncremental() || stream.HasValue(name))
        return;
    CMemDataObject nothing(stream.GetVersion());
    target.DeSerialize(nothing);
}

/// Either the settings follow the user's defaults, or the state has its own.
template <class Settings>
bool WriteMIDISettings(IWriteDataStream& stream, const char* defaultName, bool isDefault, const char* settingsName,
                       const Settings& settings) {
    const bool ok = stream.WriteBool(defaultName, isDefault);
    if (isDefault)
        return ok;
    return stream.WriteObject(settingsName, TVectorSerializer(settings.GetStorage(), kMIDISettingName)) && ok;
}

/// True when the defaults have to be copied.
template <class Settings>
bool ReadMIDISettings(const IReadDataStream& stream, const char* defaultName, Core::TIValue<bool>& isDefault, const char* settingsName,
                      Settings& settings) {
    bool value = isDefault.GetValue();
    stream.ReadBool(defaultName, value);
    isDefault.SetValue(value);
    if (!value) {
        TVectorDeSerializer reader(settings.GetStorage(), kMIDISettingName);
        stream.ReadObject(settingsName, reader);
    }
    return value;
}

}

bool IsStateDocument(const CXmlBaseDataObject& document) {
    // Not "version", which documents of every kind have.
    static constexpr const char* kKeys[] = {
        "progName",     "MIDIInputDefault", "MIDIInputSettings", "MIDIOutputDefault",     "MIDIOutputSettings", "inputParams",
        "inputStrings", "inputCurves",      "inputSurfaces",     "inputCustomProperties", "internalDSPState",   "model",
        "GUI"};
    return Core::StrEquals(document.GetElementName(), kStateRoot) ||
           std::ranges::any_of(kKeys, [&](const char* key) { return document.HasValue(key); });
}

bool CAudioPluginInternalsBase::Serialize(IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("version", kVersion);
    ok = m_presets.WriteCurrentPreset(stream) && ok;
    ok = WriteMIDISettings(stream, "MIDIInputDefault", m_midiInputDefault.GetValue(), "MIDIInputSettings",
                           m_midiController.GetInputSettings()) &&
         ok;
    ok = WriteMIDISettings(stream, "MIDIOutputDefault", m_midiOutputDefault.GetValue(), "MIDIOutputSettings",
                           m_midiController.GetOutputSettings()) &&
         ok;
    if (InputParams* params = GetInputParams())
        ok = stream.WriteObject("inputParams", CInputParamsSerializer(*params)) && ok;
    ok = stream.WriteObject("inputStrings", CInputStringsSerializer(m_inputs.GetStrings())) && ok;
    ok = stream.WriteObject("inputCurves", TInputObjectsSerializer(m_inputs.GetCurves())) && ok;
    ok = stream.WriteObject("inputSurfaces", TInputObjectsSerializer(m_inputs.GetSurfaces())) && ok;
    ok = stream.WriteObject("inputCustomProperties", TInputObjectsSerializer(m_inputs.GetCustomProperties())) && ok;
    if (const ISerializable* internalState = m_processor->GetInternalState()) {
        Core::CAutoLock processing(m_processingLock);
        ok = stream.WriteObject("internalDSPState", *internalState) && ok;
    }
    ok = stream.WriteObject("model", m_model) && ok;
    if (m_editor)
        ok = stream.WriteObject("GUI", *m_editor) && ok;
    return ok;
}

bool CAudioPluginInternalsBase::DeSerialize(IReadDataStream& stream) {
    Core::CAutoLock loading(m_presets.GetLoadLock());
    const DataModel::CChangeCause foreign(DataModel::ECause::Foreign);
    ++m_restoringCount;
    m_midi.ForgetSentValues();
    if (m_editor)
        m_editor->BeginModelUpdate();
    m_model.SetEnabled(false);

    std::int32_t version = 0;
    stream.ReadInt("version", version);
    const bool incremental = stream.IsIncremental();
    m_presets.ReadCurrentPreset(stream);

    const CAudioPluginDefaultSettings& defaults = m_staticSettings.GetDefaultSettings();
    if (ReadMIDISettings(stream, "MIDIInputDefault", m_midiInputDefault, "MIDIInputSettings", m_midiController.GetInputSettings()))
        defaults.GetInputCCSettings(m_midiController.GetInputSettings());
    if (ReadMIDISettings(stream, "MIDIOutputDefault", m_midiOutputDefault, "MIDIOutputSettings", m_midiController.GetOutputSettings()))
        defaults.GetOutputCCSettings(m_midiController.GetOutputSettings());

    if (InputParams* params = GetInputParams()) {
        CInputParamsSerializer reader(*params);
        ReadOrReset(stream, "inputParams", reader);
    }
    if (version >= kVersionWithInputObjects || incremental) {
        CInputStringsDeSerializer strings(m_inputs.GetStrings());
        stream.ReadObject("inputStrings", strings);
        CInputCurvesDeSerializer curves(m_inputs.GetCurves());
        stream.ReadObject("inputCurves", curves);
        CInputSurfacesDeSerializer surfaces(m_inputs.GetSurfaces());
        stream.ReadObject("inputSurfaces", surfaces);
        const DSP::AudioProcessingContext context = GetAudioContext();
        std::optional<AppEngine::CAppNamedObjectsMTProxyFactory> preferences;
        if (AppEngine::ISkinModel* model = m_model.GetGlobalModel())
            preferences.emplace(model->GetObjects(), model->GetThreadInvoker(), nullptr);
        CCustomPropertyValuePostCreateCallback onCreate(preferences ? &*preferences : nullptr, &context);
        CInputCustomPropertiesDeSerializer customProperties(m_inputs.GetCustomProperties(), &onCreate);
        stream.ReadObject("inputCustomProperties", customProperties);
    } else {
        ResetInputObjectsToDefaults();
    }

    bool internalStateRead = false;
    if (ISerializable* internalState = m_processor->GetInternalState();
        internalState && (version >= kVersionWithInternalState || incremental)) {
        Core::CAutoLock processing(m_processingLock);
        internalStateRead = stream.ReadObject("internalDSPState", *internalState);
    }
    ReadOrReset(stream, "model", m_model);
    if (m_editor)
        ReadOrReset(stream, "GUI", *m_editor);

    m_model.SetEnabled(true);
    if (m_editor)
        m_editor->EndModelUpdate();
    if (internalStateRead && m_inputChangeListener)
        m_inputChangeListener->Execute();
    --m_restoringCount;
    return true;
}

void CAudioPluginInternalsBase::EndGlides() const {
    if (m_editor)
        m_editor->EndGlides();
    m_model.EndGlides();
}

bool CAudioPluginInternalsBase::SerializeWhole(IWriteDataStream& stream) const {
    EndGlides();
    Core::CAutoLock loading(m_presets.GetLoadLock());
    return Serialize(stream);
}

bool CAudioPluginInternalsBase::SerializeState(IWriteDataStream& stream) const {
    return !m_settings.saveState || SerializeWhole(stream);
}

}
