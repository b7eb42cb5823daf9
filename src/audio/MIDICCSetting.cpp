#include "audio/MIDICCSetting.h"

#include "core/StringFunctions.h"

#include <iterator>
#include <memory>

namespace Nexel::Audio::Plugin {

namespace {

constexpr int RecordVersion = 3;
constexpr const char* TypeNames[] = {"CC", "NoteOnOff", "Note"};

/// Values that are no number never count as different, so that they cannot fire events for ever.
template <class T>
bool Differ(T a, T b) {
    return a < b || a > b;
}

/// Codes without a name are not written.
template <std::size_t Count>
bool WriteCode(Serialization::IWriteDataStream& stream, const char* key, const char* const (&names)[Count], int code) {
    return code >= 0 && code < static_cast<int>(Count) && stream.WriteString(key, names[code]);
}

/// A missing or unknown name leaves the code as it was.
template <std::size_t Count>
bool ReadCode(const Serialization::IReadDataStream& stream, const char* key, const char* const (&names)[Count], int& code) {
    char* text = nullptr;
    if (!stream.ReadString(key, text))
        return false;
    const std::unique_ptr<char[]> name(text);
    for (std::size_t i = 0; i < Count; ++i) {
        if (Core::StrEquals(name.get(), names[i])) {
            code = static_cast<int>(i);
            return true;
        }
    }
    return false;
}

}

/// What documents keep of a setting.
struct CMIDICCSetting::SValues {
    int channel;
    int number;
    bool midiEnabled;
    bool automationEnabled;
    int curve;
    double min;
    double max;
    int type;

    bool DiffersFrom(const SValues& other) const {
        return channel != other.channel || number != other.number || midiEnabled != other.midiEnabled ||
               automationEnabled != other.automationEnabled || curve != other.curve || Differ(min, other.min) ||
               Differ(max, other.max) || type != other.type;
    }
};

CMIDICCSetting::CMIDICCSetting(bool automationEnabled)
    : m_automationEnabled(automationEnabled), m_automationDefault(automationEnabled) {}

CMIDICCSetting::CMIDICCSetting(const CMIDICCSetting& source)
    : IMIDICCSetting(), ISerialize(), IDeSerialize(), ISerializable(), m_automationDefault(source.m_automationDefault.load()) {
    SetValues(GetValues(source));
}

CMIDICCSetting::CMIDICCSetting(const IMIDICCSetting& source) : m_automationDefault(false) {
    SetValues(GetValues(source));
}

CMIDICCSetting& CMIDICCSetting::operator=(const CMIDICCSetting& source) {
    Assign(source);
    return *this;
}

void CMIDICCSetting::Assign(const CMIDICCSetting& source) {
    m_automationDefault = source.m_automationDefault.load();
    SetValues(GetValues(source));
}

CMIDICCSetting::SValues CMIDICCSetting::GetValues(const IMIDICCSetting& setting) {
    return {setting.GetChannel(), setting.GetNumber(), setting.IsMIDIEnabled(), setting.IsAutomationEnabled(),
            setting.GetCurve(),   setting.GetMin(),    setting.GetMax(),        setting.GetType()};
}

void CMIDICCSetting::SetValues(const SValues& values) {
    m_channel = values.channel;
    m_number = values.number;
    m_midiEnabled = values.midiEnabled;
    m_automationEnabled = values.automationEnabled;
    m_curve = values.curve;
    m_min = values.min;
    m_max = values.max;
    m_type = values.type;
}

template <class T>
void CMIDICCSetting::SetField(std::atomic<T>& field, T value) {
    if (!Differ<T>(field, value))
        return;
    field = value;
    m_changeEvent.Notify();
}

void CMIDICCSetting::SetMIDIEnabled(bool enabled) {
    SetField(m_midiEnabled, enabled);
}
bool CMIDICCSetting::IsMIDIEnabled() const {
    return m_midiEnabled;
}
int CMIDICCSetting::GetType() const {
    return m_type;
}
void CMIDICCSetting::SetType(int type) {
    SetField(m_type, type);
}
int CMIDICCSetting::GetChannel() const {
    return m_channel;
}
void CMIDICCSetting::SetChannel(int channel) {
    SetField(m_channel, channel);
}
int CMIDICCSetting::GetNumber() const {
    return m_number;
}
void CMIDICCSetting::SetNumber(int number) {
    SetField(m_number, number);
}
void CMIDICCSetting::SetAutomationEnabled(bool enabled) {
    SetField(m_automationEnabled, enabled);
}
bool CMIDICCSetting::IsAutomationEnabled() const {
    return m_automationEnabled;
}
int CMIDICCSetting::GetCurve() const {
    return m_curve;
}
void CMIDICCSetting::SetCurve(int curve) {
    SetField(m_curve, curve);
}
double CMIDICCSetting::GetMin() const {
    return m_min;
}
void CMIDICCSetting::SetMin(double min) {
    SetField(m_min, min);
}
double CMIDICCSetting::GetMax() const {
    return m_max;
}
void CMIDICCSetting::SetMax(double max) {
    SetField(m_max, max);
}
Core::IEventProvider& CMIDICCSetting::GetChangeEvent() const {
    return m_changeEvent;
}

bool CMIDICCSetting::Serialize(Serialization::IWriteDataStream& stream) const {
    const SValues values = GetValues(*this);
    bool ok = stream.WriteInt("channel", values.channel);
    ok &= stream.WriteInt("version", RecordVersion);
    ok &= stream.WriteInt("number", values.number);
    ok &= stream.WriteBool("midiEnabled", values.midiEnabled);
    ok &= stream.WriteBool("automationEnabled", values.automationEnabled);
    ok &= WriteCode(stream, "curve", Math::CurveTypeNames, values.curve);
    ok &= stream.WriteDouble("min", values.min);
    ok &= stream.WriteDouble("max", values.max);
    ok &= WriteCode(stream, "type", TypeNames, values.type);
    return ok;
}

bool CMIDICCSetting::DeSerialize(Serialization::IReadDataStream& stream) {
    const SValues oldValues = GetValues(*this);
    SValues values = oldValues;
    const bool incremental = stream.IsIncremental();

    int version = 0;
    bool ok = stream.ReadInt("version", version);
    ok &= stream.ReadInt("channel", values.channel);
    ok &= stream.ReadInt("number", values.number);
    if (version > 2 || incremental) {
        ok &= stream.ReadBool("midiEnabled", values.midiEnabled);
        ok &= stream.ReadBool("automationEnabled", values.automationEnabled);
    } else {
        // One switch stood for both, and host automation could not be switched off.
        ok &= stream.ReadBool("enabled", values.midiEnabled);
        values.automationEnabled = m_automationDefault;
    }
    if (!incremental)
        values.curve = Math::kLinearCurve;
    ok &= ReadCode(stream, "curve", Math::CurveTypeNames, values.curve);
    ok &= stream.ReadDouble("min", values.min);
    ok &= stream.ReadDouble("max", values.max);
    if (version > 1 || incremental)
        ok &= ReadCode(stream, "type", TypeNames, values.type);

    SetValues(values);
    if (values.DiffersFrom(oldValues))
        m_changeEvent.Notify();
    return ok;
}

}
