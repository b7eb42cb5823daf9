#pragma once

#include "audio/IFilterProperties.h"
#include "core/DynamicCollection.h"
#include "core/VectorAdapters.h"

#include <array>

namespace Nexel::Audio::DSP {

/// Shows a part of another set, which must outlive this view, as a set of its own: for each kind a window of entries.
/// At first that is the whole source. A count of -1 stands for all that the source has.
class CFilterPropertiesAdapter : public virtual IConstFilterProperties {
public:
    explicit CFilterPropertiesAdapter(const IConstFilterProperties& source) { SetSource(source); }

    /// Shows the whole of another set.
    void SetSource(const IConstFilterProperties& source);
    void SetRange(int kind, int start, int count);
    /// Of several sets that are stored one after the other, each as large as the filter wants it, shows one.
    void SelectSlot(const IFilter& filter, int index);

    const Containers::IConstValueVector<double>& GetParamsValues() const override { return m_params; }
    const IConstItems<IStringItem>& GetStrings() const override { return m_strings; }
    const IConstItems<ICurveItem>& GetCurves() const override { return m_curves; }
    const IConstItems<ISurfaceItem>& GetSurfaces() const override { return m_surfaces; }
    const IConstItems<ICustomPropertyItem>& GetCustomProperties() const override { return m_customProperties; }
    const Containers::IConstVector<Core::IDirty>& GetDirtyFlags(int kind) const override { return m_dirtyFlags[kind]; }

private:
    const IConstFilterProperties* m_source = nullptr;
    Containers::TConstValueVectorAdapter<double> m_params;
    Containers::TConstValueVectorAdapter<IStringItem*> m_strings;
    Containers::TConstValueVectorAdapter<ICurveItem*> m_curves;
    Containers::TConstValueVectorAdapter<ISurfaceItem*> m_surfaces;
    Containers::TConstValueVectorAdapter<ICustomPropertyItem*> m_customProperties;
    std::array<Containers::TConstVectorAdapter<Core::IDirty>, InputKindsCount> m_dirtyFlags;
};

/// The same for the changes of a block. A window in which nothing changes has no increments.
class CFilterPropertiesVariationsAdapter : public virtual IConstFilterPropertiesVariations {
public:
    explicit CFilterPropertiesVariationsAdapter(const IConstFilterPropertiesVariations& source);

    void SetSource(const IConstFilterPropertiesVariations& source);
    void SetRange(int kind, int start, int count);
    void SetVariationsCount(int count);
    void SelectSlot(const IFilter& filter, int index);

    const IConstFilterProperties& GetActiveProperties() const override { return m_active; }
    const IConstFilterProperties& GetPendingProperties() const override { return m_pending; }
    const Containers::IConstVector<Containers::IConstValueVector<double>>& GetVariations(int kind) const override {
        return m_variations[kind];
    }

private:
    using CWindows =
        CoreUtilities::TDynamicCollection<Containers::TConstValueVectorAdapter<double>, Containers::IConstValueVector<double>,
                                          Containers::IConstVector<Containers::IConstValueVector<double>>>;

    const IConstFilterPropertiesVariations* m_source;
    CFilterPropertiesAdapter m_active;
    CFilterPropertiesAdapter m_pending;
    std::array<CWindows, InputKindsCount> m_variations;
};

}
