#include "audio/FilterPropertiesAdapter.h"

#include "audio/IFilter.h"
#include "core/Dirty.h"

namespace Nexel::Audio::DSP {

namespace {

std::array<int, InputKindsCount> GetInputCounts(const IFilter& filter) {
    return {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(), filter.GetInputCurvesInfo().GetCount(),
            filter.GetInputSurfacesInfo().GetCount(), filter.GetInputCustomPropertiesInfo().GetCount()};
}

/// Gives each kind the window of the filter's `index`th set.
template <class Adapter>
void SelectSlotOf(Adapter& adapter, const IFilter& filter, int index) {
    const std::array<int, InputKindsCount> counts = GetInputCounts(filter);
    for (int kind = 0; kind < InputKindsCount; ++kind)
        adapter.SetRange(kind, index * counts[kind], counts[kind]);
}

bool HasChange(const Containers::IConstValueVector<double>& increments) {
    for (int i = 0; i < increments.GetCount(); ++i)
        if (increments.Get(i) != 0.0)
            return true;
    return false;
}

}

void CFilterPropertiesAdapter::SetSource(const IConstFilterProperties& source) {
    m_source = &source;
    for (int kind = 0; kind < InputKindsCount; ++kind)
        SetRange(kind, 0, -1);
}

void CFilterPropertiesAdapter::SetRange(int kind, int start, int count) {
    switch (kind) {
    case ParamsKind: m_params.Set(m_source->GetParamsValues(), start, count); break;
    case StringsKind: m_strings.Set(m_source->GetStrings(), start, count); break;
    case CurvesKind: m_curves.Set(m_source->GetCurves(), start, count); break;
    case SurfacesKind: m_surfaces.Set(m_source->GetSurfaces(), start, count); break;
    case CustomPropertiesKind: m_customProperties.Set(m_source->GetCustomProperties(), start, count); break;
    }
    m_dirtyFlags[kind].Set(m_source->GetDirtyFlags(kind), start, count);
}

void CFilterPropertiesAdapter::SelectSlot(const IFilter& filter, int index) {
    SelectSlotOf(*this, filter, index);
}

CFilterPropertiesVariationsAdapter::CFilterPropertiesVariationsAdapter(const IConstFilterPropertiesVariations& source)
    : m_source(&source), m_active(source.GetActiveProperties()), m_pending(source.GetPendingProperties()) {
    SetSource(source);
}

void CFilterPropertiesVariationsAdapter::SetSource(const IConstFilterPropertiesVariations& source) {
    m_source = &source;
    m_active.SetSource(source.GetActiveProperties());
    m_pending.SetSource(source.GetPendingProperties());
    for (int kind = 0; kind < InputKindsCount; ++kind)
        SetRange(kind, 0, -1);
}

void CFilterPropertiesVariationsAdapter::SetRange(int kind, int start, int count) {
    m_active.SetRange(kind, start, count);
    m_pending.SetRange(kind, start, count);

    const auto& variations = m_source->GetVariations(kind);
    CWindows& windows = m_variations[kind];
    int windowsCount = variations.GetCount();
    windows.SetSize(windowsCount);
    for (int i = 0; i < windowsCount; ++i)
        windows.GetItem(i).Set(variations.Get(i), start, count);
    // Only the last ones can be left out: the place of an increment vector has a meaning.
    const bool isWhole = start == 0 && count == -1;
    while (!isWhole && windowsCount > 0 && !HasChange(windows.GetItem(windowsCount - 1)))
        --windowsCount;
    windows.SetSize(windowsCount);
}

void CFilterPropertiesVariationsAdapter::SetVariationsCount(int count) {
    for (CWindows& windows : m_variations)
        windows.SetSize(count, true);
}

void CFilterPropertiesVariationsAdapter::SelectSlot(const IFilter& filter, int index) {
    SelectSlotOf(*this, filter, index);
}

}
