#include "hosting/au/AUHostParam.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::Audio::AUHost {

using AudioUnits::IAudioUnit;

namespace {

/// More than any unit has.
constexpr int kMaxParams = 1 << 16;

/// By the unit's code; everything else has no label.
constexpr const char* kUnitLabels[] = {"",      "",     "",      "%",    "s",   "Samps", "Degr.", "",     "Hz",
                                       "Cents", "S-T",  "MIDI",  "MIDI", "dB",  "Gain",  "Degr.", "%",    "Gain",
                                       "L/R",   "Mtrs", "Cents", "8ve",  "BPM", "Beats", "ms",    "Ratio"};

double ReadValue(const CUnitLink& link, std::uint32_t id) {
    const double value = link && *link ? (*link)->GetParameter(id) : 0.0;
    return std::isfinite(value) ? value : 0.0;
}

class CParamTexts : public DataModel::Objects::IParamValueToText {
public:
    CParamTexts(const CUnitLink& unit, const AudioUnits::ParameterInfo& info, int valueType)
        : m_unit(unit), m_id(info.id), m_valueType(valueType), m_minimum(info.minimum) {
        if (info.unit == AudioUnits::kIndexed)
            for (const char* text : (*unit)->GetValueStrings(m_id))
                m_valueStrings.emplace_back(text);
    }

    void ValueToText(double value, char*& text) const override {
        const double index = std::trunc(value - m_minimum);
        if (index >= 0 && index < static_cast<double>(m_valueStrings.size())) {
            text = m_valueStrings[static_cast<std::size_t>(index)].Duplicate();
            return;
        }
        char shown[256] = {};
        if (*m_unit && (*m_unit)->GetTextOfValue(m_id, static_cast<float>(value), shown, sizeof shown)) {
            shown[sizeof shown - 1] = 0;
            text = Core::CCharString(shown).Duplicate();
        } else {
            DataModel::Objects::ValueToText(value, text, m_valueType);
        }
    }
    bool TextToValue(const char* text, double& value) const override {
        float read = 0.0f;
        if (!*m_unit || !text)
            return false;
        // A string such as "12 dB" is no number.
        const auto listed = std::find(m_valueStrings.begin(), m_valueStrings.end(), text);
        if (listed != m_valueStrings.end()) {
            value = m_minimum + static_cast<double>(listed - m_valueStrings.begin());
            return true;
        }
        if (!(*m_unit)->GetValueOfText(m_id, text, read) || !std::isfinite(read))
            return DataModel::Objects::TextToValue(text, value, m_valueType);
        value = read;
        return true;
    }
    IParamValueToText* Clone() const override { return new CParamTexts(*this); }

private:
    CUnitLink m_unit;
    std::uint32_t m_id;
    int m_valueType;
    double m_minimum;
    std::vector<Core::CCharString> m_valueStrings;
};

}

void CAUHostParamAdapter::Bind(const CUnitLink& unit, int index) {
    using namespace DataModel::Objects;
    AudioUnits::ParameterInfo info{};
    if (!(*unit)->GetParameterInfo(index, info))
        return;
    for (float* number : {&info.minimum, &info.maximum, &info.defaultValue})
        if (!std::isfinite(*number))
            *number = 0.0f;
    m_unit = unit;
    m_id = info.id;
    info.name[sizeof info.name - 1] = info.unitName[sizeof info.unitName - 1] = 0;

    const char* label = info.unit == AudioUnits::kCustomUnit                                     ? info.unitName
                        : info.unit >= 0 && info.unit < static_cast<int>(std::size(kUnitLabels)) ? kUnitLabels[info.unit]
                                                                                                 : "";
    const bool isInteger = info.unit == AudioUnits::kIndexed || info.unit == AudioUnits::kMIDINoteNumber ||
                           info.unit == AudioUnits::kMIDIController;
    const int valueType = info.unit == AudioUnits::kBoolean ? kTwoState : isInteger ? kInteger : kReal;
    // A logarithm needs a range on one side of 0.
    const bool isLogarithmic = info.flags & AudioUnits::ParameterInfo::kDisplayLogarithmic && info.minimum * info.maximum > 0.0f;
    IParamPositionMapper* mapper =
        isLogarithmic ? static_cast<IParamPositionMapper*>(new CLogPositionMapper(valueType, info.minimum, info.maximum))
                      : new CLinearPositionMapper(valueType, info.minimum, info.maximum);
    GetWritableInfo() = CParamInfo(valueType, info.minimum, info.maximum, info.defaultValue, info.name, label, "",
                                   new CParamTexts(unit, info, valueType), mapper);
}

double CAUHostParamAdapter::GetValue() const {
    return ReadValue(m_unit, m_id);
}

void CAUHostParamAdapter::SetValue(double value) {
    if (!m_unit || !*m_unit || !std::isfinite(value) || static_cast<float>(value) == static_cast<float>(GetValue()))
        return;
    StoreValue(value);
    OnEvent(AudioUnits::kValueChange);
}

void CAUHostParamAdapter::StoreValue(double value) {
    if (m_unit && *m_unit)
        (*m_unit)->SetParameter(m_id, static_cast<float>(value));
}

void CAUHostParamAdapter::OnEvent(AudioUnits::EParameterEvent event) {
    switch (event) {
    case AudioUnits::kValueChange: m_hasChanged = true; break;
    case AudioUnits::kBeginGesture:
        if (!m_isHeld.exchange(true))
            m_wasTaken = true;
        break;
    case AudioUnits::kEndGesture: m_isHeld = false; break;
    }
}

void CAUHostParamAdapter::DeliverEvents() {
    // Read in the opposite order of a gesture, so that its changes are never told outside of it.
    const bool isHeld = m_isHeld;
    const bool hasChanged = m_hasChanged.exchange(false);
    const bool wasTaken = m_wasTaken.exchange(false);
    if (wasTaken || isHeld)
        BeginEdit();
    if (hasChanged) {
        // The unit may have told of what happened there, too.
        m_hasChanged = false;
        NotifyValueChanged();
    }
    if (!isHeld && !m_isHeld)
        SetCaptured(false);
    if (!m_wasTaken && !m_hasChanged)
        Remember();
}

CAUHostParamsAdapter::CAUHostParamsAdapter(const CUnitLink& unit)
    : THostedParams(std::clamp((*unit)->GetParameterCount(), 0, kMaxParams)) {
    for (int i = 0; i < GetCount(); ++i)
        GetItem(i).Bind(unit, i);
    RememberValues();
    m_listener.emplace([this] {
        for (int i = 0; i < GetCount(); ++i)
            GetItem(i).DeliverEvents();
    });
}

void CAUHostParamsAdapter::OnEvent(std::uint32_t parameter, AudioUnits::EParameterEvent event) {
    for (int i = 0; i < GetCount(); ++i)
        if (GetItem(i).HasID(parameter)) {
            GetItem(i).OnEvent(event);
            return;
        }
}

}
