#include "plugin/PluginInputs.h"

#include <algorithm>

#include "audio/IFilter.h"
#include "datamodel/EnumToText.h"
#include "math/ValueType.h"

namespace Nexel::Audio::Plugin {

using namespace DataModel::Objects;

namespace {

CParamInfo MakeBypassInfo() {
    return CParamInfo(kTwoState, 0.0, 1.0, 0.0, "Bypass", "", "", new CEnumToText("Off;On", 0));
}

/// Hands the values that are flagged as changed over to the processor's side, by reference.
template <class Inputs, class Items>
bool TakeChangedValues(Inputs& inputs, Items& items, Containers::IVector<Core::IDirty>& dirtyFlags) {
    bool changed = false;
    for (int i = 0; i < inputs.GetCount(); ++i) {
        auto& input = inputs.GetItem(i);
        if (!input.IsChanged())
            continue;
        auto* item = input.AcquireValueItem();
        items.Set(i, item);
        item->Release();
        input.ClearChanged();
        dirtyFlags.Get(i).SetDirty();
        changed = true;
    }
    return changed;
}

}

CPluginInputs::CPluginInputs(const DSP::IFilter& processor)
    : m_ownParamsInfo(1),
      m_paramsInfo(m_ownParamsInfo, processor.GetInputParamsInfo()),
      m_strings(processor.GetInputStringsInfo(), &m_lock),
      m_curves(processor.GetInputCurvesInfo(), &m_lock),
      m_surfaces(processor.GetInputSurfacesInfo(), &m_lock),
      m_customProperties(processor.GetInputCustomPropertiesInfo(), &m_lock) {
    m_ownParamsInfo.GetItem(0) = MakeBypassInfo();
    m_variations.InitDefaults(processor, 2);
}

bool CPluginInputs::HasObjects() const {
    return m_strings.GetCount() + m_curves.GetCount() + m_surfaces.GetCount() + m_customProperties.GetCount() > 0;
}

void CPluginInputs::PurgeReleaseLists(bool withCustomProperties) {
    ForEachKind([this, withCustomProperties](auto& objects) {
        if (static_cast<void*>(&objects) == &m_customProperties && !withCustomProperties)
            return;
        for (auto& object : objects.GetStorage())
            object.PurgeReleaseList();
    });
}

void CPluginInputs::InitVariations(const DSP::IFilter& processor, int variationsCount) {
    m_variations.InitInputs(processor, variationsCount);
}

void CPluginInputs::SetParams(Params* params) {
    m_params = params;
    m_processorParams.clear();
    const int count = params ? std::min(params->GetCount(), m_paramsInfo.GetCount()) : 0;
    for (int i = 1; i < count; ++i)
        m_processorParams.push_back(&params->Get(i));
}

bool CPluginInputs::CollectParams(DSP::CFilterProperties& pending) {
    DSP::CDynamicParamsValues& values = pending.GetParamsValues();
    bool changed = false;
    int index = 0;
    for (const Core::TIConstValue<double>* param : m_processorParams) {
        const double value = param->GetValue();
        if (value != values.Get(index)) {
            values.Set(index, value);
            pending.GetDirtyFlags(DSP::ParamsKind).Get(index).SetDirty();
            changed = true;
        }
        ++index;
    }
    return changed;
}

bool CPluginInputs::CollectObjects(DSP::CFilterProperties& pending, bool wait) {
    bool changed = false;
    ForEachObject([&changed](auto& object) { changed = changed || object.IsChanged(); });
    if (!changed)
        return false;
    if (wait)
        m_lock.Lock();
    else if (!m_lock.TryLock())
        return false;
    changed = TakeChangedValues(m_strings, pending.GetStrings(), pending.GetDirtyFlags(DSP::StringsKind));
    changed = TakeChangedValues(m_curves, pending.GetCurves(), pending.GetDirtyFlags(DSP::CurvesKind)) || changed;
    changed = TakeChangedValues(m_surfaces, pending.GetSurfaces(), pending.GetDirtyFlags(DSP::SurfacesKind)) || changed;
    changed = TakeChangedValues(m_customProperties, pending.GetCustomProperties(), pending.GetDirtyFlags(DSP::CustomPropertiesKind)) ||
              changed;
    m_lock.Unlock();
    return changed;
}

const DSP::IConstFilterProperties* CPluginInputs::CollectChanges(bool wait) {
    DSP::CFilterProperties& pending = m_variations.GetPendingProperties();
    bool changed = CollectParams(pending);
    changed = CollectObjects(pending, wait) || changed;
    if (m_allChanged) {
        m_allChanged = false;
        changed = true;
        for (int kind = 0; kind < DSP::InputKindsCount; ++kind)
            for (int i = 0; i < pending.GetDirtyFlags(kind).GetCount(); ++i)
                pending.GetDirtyFlags(kind).Get(i).SetDirty();
    }
    return changed ? &pending : nullptr;
}

const DSP::IConstFilterPropertiesVariations* CPluginInputs::PrepareChanges(int frameCount) {
    if (!CollectChanges(false))
        return nullptr;
    m_variations.PrepareVariations(frameCount);
    return &m_variations;
}

}
