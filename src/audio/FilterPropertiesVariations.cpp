#include "audio/FilterPropertiesVariations.h"

#include "audio/IFilter.h"

#include <utility>

namespace Nexel::Audio::DSP {

namespace {

/// Without the way through the interface, which would be most of the work here.
bool IsDirty(const CFilterProperties::CDirtyFlags& flags, int index) {
    return flags.GetItem(index).CDirty::IsDirty();
}

/// Takes over the items that are flagged as changed.
template <class Items>
void ApplyItems(Items& active, const Items& pending, const CFilterProperties::CDirtyFlags& flags) {
    for (int i = 0, count = active.GetCount(); i < count; ++i)
        if (IsDirty(flags, i))
            active.Set(i, pending.Get(i));
}

}

void CFilterPropertiesVariations::InitInputs(const IFilter& filter, int variationsCount) {
    m_active->InitSizes(filter);
    m_pending->InitSizes(filter);
    PreallocateVariations(variationsCount);
}

void CFilterPropertiesVariations::InitDefaults(const IFilter& filter, int variationsCount) {
    m_active->SetToDefaults(filter);
    m_pending->Assign(*m_active);
    m_pending->ClearDirtyFlags();
    PreallocateVariations(variationsCount);
}

void CFilterPropertiesVariations::PreallocateVariations(int count) {
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        CVariations& variations = m_variations[kind];
        variations.SetSize(count);
        for (CDynamicParamsValues& values : variations.GetStorage())
            values.SetCount(m_pending->GetDirtyFlags(kind).GetCount());
        // The vectors stay in the storage, ready for the next block.
        variations.SetSize(0);
    }
}

void CFilterPropertiesVariations::PrepareVariations(int frameCount) {
    const double step = frameCount == 0 ? 0.0 : 1.0 / frameCount;
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        const CFilterProperties::CDirtyFlags& flags = std::as_const(*m_pending).GetDirtyFlags(kind);
        CVariations& variations = m_variations[kind];
        variations.SetSize(1);
        CDynamicParamsValues& increments = variations.GetItem(0);
        const int count = flags.GetCount();
        increments.SetCount(count);
        bool changed = false;
        for (int i = 0; i < count; ++i) {
            double change = 0.0;
            if (IsDirty(flags, i)) {
                changed = true;
                change = kind == ParamsKind ? m_pending->GetParamsValues().Get(i) - m_active->GetParamsValues().Get(i) : 1.0;
            }
            increments.Set(i, change * step);
        }
        if (!changed)
            variations.SetSize(0);
    }
}

void CFilterPropertiesVariations::ApplyPendingChanges() {
    const CFilterProperties& pending = *m_pending;
    ApplyItems(m_active->GetParamsValues(), pending.GetParamsValues(), pending.GetDirtyFlags(ParamsKind));
    ApplyItems(m_active->GetStrings(), m_pending->GetStrings(), pending.GetDirtyFlags(StringsKind));
    ApplyItems(m_active->GetCurves(), m_pending->GetCurves(), pending.GetDirtyFlags(CurvesKind));
    ApplyItems(m_active->GetSurfaces(), m_pending->GetSurfaces(), pending.GetDirtyFlags(SurfacesKind));
    ApplyItems(m_active->GetCustomProperties(), m_pending->GetCustomProperties(), pending.GetDirtyFlags(CustomPropertiesKind));
    std::swap(m_active, m_pending);
    m_active->ClearDirtyFlags();
    m_pending->ClearDirtyFlags();
    SetVariationsCount(0);
}

void CFilterPropertiesVariations::Assign(const IConstFilterPropertiesVariations& source) {
    m_active->Assign(source.GetActiveProperties());
    m_pending->Assign(source.GetPendingProperties());
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        const auto& variations = source.GetVariations(kind);
        m_variations[kind].SetSize(variations.GetCount());
        for (int i = 0; i < variations.GetCount(); ++i)
            m_variations[kind].GetItem(i) = variations.Get(i);
    }
}

void CFilterPropertiesVariations::SetVariationsCount(int count) {
    for (CVariations& variations : m_variations)
        variations.SetSize(count);
}

void CFilterPropertiesVariations::ReleaseItems() {
    m_active->ReleaseItems();
    m_pending->ReleaseItems();
}

}
