#include "hosting/vst/VSTHostParam.h"

#include <cmath>

#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::Audio::VSTHost {

namespace {

double ReadParameter(const CEffectLink& link, int index) {
    AEffect* effect = link ? *link : nullptr;
    const double value = effect ? effect->getParameter(effect, index) : 0.0;
    return std::isfinite(value) ? value : 0.0;
}

class CParamTexts : public DataModel::Objects::IParamValueToText {
public:
    CParamTexts(const CEffectLink& effect, int index) : m_effect(effect), m_index(index) {}

    void ValueToText(double value, char*& text) const override {
        text = nullptr;
        // A plug-in only knows how to show the value that it has.
        if (*m_effect && static_cast<float>(value) == ReadParameter(m_effect, m_index)) {
            const Core::CCharString shown = AskText(**m_effect, effGetParamDisplay, m_index);
            if (!shown.IsEmpty()) {
                text = shown.Duplicate();
                return;
            }
        }
        DataModel::Objects::ValueToText(value, text, DataModel::Objects::kReal);
    }
    bool TextToValue(const char* text, double& value) const override {
        return DataModel::Objects::TextToValue(text, value, DataModel::Objects::kReal);
    }
    IParamValueToText* Clone() const override { return new CParamTexts(*this); }

private:
    CEffectLink m_effect;
    int m_index;
};

}

void CVSTHostParamAdapter::Bind(const CEffectLink& effect, int index) {
    m_effect = effect;
    m_index = index;
    const Core::CCharString name = AskText(**effect, effGetParamName, index);
    const Core::CCharString unit = AskText(**effect, effGetParamLabel, index);
    GetWritableInfo() = DataModel::Objects::CParamInfo(DataModel::Objects::kReal, 0.0, 1.0, 0.0, name.GetString(), unit.GetString(),
                                                       "", new CParamTexts(effect, index));
}

double CVSTHostParamAdapter::GetValue() const {
    return ReadParameter(m_effect, m_index);
}

void CVSTHostParamAdapter::SetValue(double value) {
    AEffect* effect = m_effect ? *m_effect : nullptr;
    if (!effect || !std::isfinite(value) || effect->getParameter(effect, m_index) == static_cast<float>(value))
        return;
    StoreValue(value);
    NotifyValueChanged();
}

void CVSTHostParamAdapter::StoreValue(double value) {
    if (AEffect* effect = m_effect ? *m_effect : nullptr)
        effect->setParameter(effect, m_index, static_cast<float>(value));
}

CVSTHostParamsAdapter::CVSTHostParamsAdapter(const CEffectLink& effect) : THostedParams((*effect)->numParams) {
    for (int i = 0; i < GetCount(); ++i)
        GetItem(i).Bind(effect, i);
}

}
