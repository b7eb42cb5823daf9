#include "hosting/au/AUPluginAdapter.h"

#include <algorithm>

#include "core/DecimalPoint.h"
#include "hosting/PluginTurn.h"

namespace Nexel::Audio::AUHost {

namespace {

constexpr std::int32_t kStateVersion = 1;
/// A unit is known by its codes, and its module only when that has been found: all count as one.
constexpr const char* kModule = "Audio Units";

using EKind = PluginHost::CPluginStateData::EKind;

constexpr PluginHost::CPluginStateData::SKey kKeys[] = {{"version", EKind::Int},           {"bypassed", EKind::Bool},
                                                        {"auId.type", EKind::Int},         {"auId.subType", EKind::Int},
                                                        {"auId.manufacturer", EKind::Int}, {"chunk", EKind::Block}};

int GetProductCode(std::uint32_t type) {
    // clang-format off
    constexpr struct {
        std::uint32_t type;
        int code;
    } kCodes[] = {{AudioUnits::FourCharCode("aufx"), DSP::EffectProduct},        {AudioUnits::FourCharCode("aumf"), DSP::EffectProduct},
                  {AudioUnits::FourCharCode("augn"), DSP::GeneratorProduct},     {AudioUnits::FourCharCode("aumi"), DSP::MIDIProcessorProduct},
                  {AudioUnits::FourCharCode("aumu"), DSP::InstrumentProduct},    {AudioUnits::FourCharCode("aupn"), DSP::UnspecifiedProduct}};
    // clang-format on
    for (const auto& known : kCodes)
        if (known.type == type)
            return known.code;
    return DSP::OtherProduct;
}

}

bool CAUEditorAdapter::OpenPluginView(GUI::NativeObject*) {
    void* window = OpenChildWindow();
    if (!window)
        return false;
    PluginHost::CPluginTurn::BeginEditor(kModule);
    if (!m_unit.OpenView(window)) {
        PluginHost::CPluginTurn::EndEditor(kModule);
        return false;
    }
    FollowViewSize();
    return true;
}

void CAUEditorAdapter::ClosePluginView() {
    m_unit.CloseView();
    PluginHost::CPluginTurn::EndEditor(kModule);
}

void CAUEditorAdapter::IdlePluginView() {
    m_unit.IdleView();
    FollowViewSize();
}

void CAUEditorAdapter::FollowViewSize() {
    int width = 0, height = 0;
    m_unit.GetViewSize(width, height);
    Resize(width, height);
}

void CAUPreset::Bind(const CUnitLink& unit, int index) {
    m_unit = unit;
    m_index = index;
}

const char* CAUPreset::GetName() const {
    if (m_unit && *m_unit) {
        const auto presets = (*m_unit)->GetFactoryPresets();
        const auto found = std::ranges::find(presets, m_index, &AudioUnits::Preset::number);
        if (found != presets.end())
            m_name = found->name;
    }
    return m_name.GetString();
}

bool CAUPreset::Apply() {
    if (!m_unit || !*m_unit)
        return false;
    (*m_unit)->SetPreset(m_index);
    return true;
}

CAUStateData::CAUStateData() : CPluginStateData(kKeys) {}

std::unique_ptr<CAUPluginAdapter> CAUPluginAdapter::Create(const AUPluginID& id) {
    return PluginHost::CPluginTurn().RunHere(kModule, [&] {
        std::unique_ptr<CAUInstance> instance = CAUInstance::Open(id);
        return instance ? std::unique_ptr<CAUPluginAdapter>(new CAUPluginAdapter(std::move(instance))) : nullptr;
    });
}

CAUPluginAdapter::CAUPluginAdapter(std::unique_ptr<CAUInstance> instance)
    : m_instance(std::move(instance)),
      m_unit(std::make_shared<AudioUnits::IAudioUnit*>(&m_instance->GetUnit())),
      m_productInfo(m_instance->GetManufacturer().GetString(), m_instance->GetName().GetString(), "", "", "",
                    GetProductCode(m_instance->GetID().type), ""),
      m_processor(m_unit) {
    if ((*m_unit)->HasView())
        m_editor = std::make_unique<CAUEditorAdapter>(**m_unit);
    m_presets.SetSize(static_cast<int>((*m_unit)->GetFactoryPresets().size()));
    for (int i = 0; i < m_presets.GetCount(); ++i)
        m_presets.GetItem(i).Bind(m_unit, i);
    (*m_unit)->SetHost(this);
}

CAUPluginAdapter::~CAUPluginAdapter() {
    m_processor.GetHostParams().StopEvents();
    if (m_editor) {
        m_editor->Close();
        if (m_editor->HasBeenOpen())
            m_instance->KeepLoaded();
    }
    m_processor.Suspend();
    (*m_unit)->SetHost(nullptr);
    m_editor.reset();
    *m_unit = nullptr;
    m_instance.reset();
}

void CAUPluginAdapter::ReceiveMIDI(const unsigned char* bytes, int length, int offset) {
    // A part of a longer message would be another one, or one that never ends.
    if (!bytes || length < 1 || length > kLongestMIDIEvent)
        return;
    MIDI::CMIDIEvent event;
    event.SetLength(length);
    std::copy_n(bytes, event.GetLength(), event.GetData());
    event.SetTime(offset);
    m_processor.SendMIDIOutput(event);
}

bool CAUPluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    const Core::CDecimalPoint point;
    const AUPluginID& id = m_instance->GetID();
    bool ok = stream.WriteInt("version", kStateVersion);
    ok = stream.WriteBool("bypassed", m_processor.IsBypassed()) && ok;
    ok = stream.WriteInt("auId.type", static_cast<std::int32_t>(id.type)) && ok;
    ok = stream.WriteInt("auId.subType", static_cast<std::int32_t>(id.subType)) && ok;
    ok = stream.WriteInt("auId.manufacturer", static_cast<std::int32_t>(id.manufacturer)) && ok;
    std::size_t size = 0;
    const void* state = (*m_unit)->GetClassInfo(size);
    if (!state || size > 0x7fffffff)
        return ok;
    return stream.WriteData("chunk", state, static_cast<unsigned>(size)) && ok;
}

bool CAUPluginAdapter::DeSerialize(Serialization::IReadDataStream& stream) {
    const Core::CDecimalPoint point;
    std::int32_t type = 0, subType = 0, manufacturer = 0;
    const bool hasType = stream.ReadInt("auId.type", type);
    const bool hasSubType = stream.ReadInt("auId.subType", subType);
    const bool hasID = stream.ReadInt("auId.manufacturer", manufacturer) && hasType && hasSubType;
    const AUPluginID id{static_cast<std::uint32_t>(type), static_cast<std::uint32_t>(subType),
                        static_cast<std::uint32_t>(manufacturer)};
    if (hasID && !(id == m_instance->GetID()))
        return false;

    bool bypassed = false;
    const bool hasBypass = stream.ReadBool("bypassed", bypassed);
    if (hasBypass)
        m_processor.SetBypass(bypassed);
    void* chunk = nullptr;
    unsigned size = 0;
    const bool hasChunk = stream.ReadData("chunk", chunk, size);
    const std::unique_ptr<char[]> owner(static_cast<char*>(chunk));
    if (hasChunk && size > 0)
        (*m_unit)->SetClassInfo(chunk, size);
    m_processor.GetHostParams().RememberValues();
    return (hasID && hasBypass && hasChunk) || stream.IsIncremental();
}

}
