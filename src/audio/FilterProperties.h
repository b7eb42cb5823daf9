#pragma once

#include "audio/IFilterProperties.h"
#include "audio/ParamsValues.h"
#include "core/Dirty.h"
#include "core/DynamicCollection.h"
#include "core/RefCountItem.h"
#include "core/VectorAdapters.h"

#include <array>

namespace Nexel::Audio::DSP {

/// A set of input values. It belongs to one thread at a time; only the items in it are shared. Sizing allocates,
/// everything else doesn't.
class CFilterProperties : public virtual IFilterProperties {
public:
    using CDirtyFlags = CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty>;

    /// Takes everything over; items are shared with the source.
    void Assign(const IConstFilterProperties& source);
    /// One entry for each input that the filter describes. New ones are 0 or empty and not flagged.
    void InitSizes(const IFilter& filter);
    /// Gives every input its default value and flags it as changed.
    void SetToDefaults(const IFilter& filter);
    /// Lets go of all items, on the thread that calls this. Their places stay, empty.
    void ReleaseItems();
    void ClearDirtyFlags();

    const CDynamicParamsValues& GetParamsValues() const override { return m_params; }
    const IConstItems<IStringItem>& GetStrings() const override { return m_strings; }
    const IConstItems<ICurveItem>& GetCurves() const override { return m_curves; }
    const IConstItems<ISurfaceItem>& GetSurfaces() const override { return m_surfaces; }
    const IConstItems<ICustomPropertyItem>& GetCustomProperties() const override { return m_customProperties; }
    const CDirtyFlags& GetDirtyFlags(int kind) const override { return m_dirtyFlags[kind]; }

    CDynamicParamsValues& GetParamsValues() override { return m_params; }
    IItems<IStringItem>& GetStrings() override { return m_strings; }
    IItems<ICurveItem>& GetCurves() override { return m_curves; }
    IItems<ISurfaceItem>& GetSurfaces() override { return m_surfaces; }
    IItems<ICustomPropertyItem>& GetCustomProperties() override { return m_customProperties; }
    CDirtyFlags& GetDirtyFlags(int kind) override { return m_dirtyFlags[kind]; }

private:
    template <class T>
    using TItems = Containers::ValueVector<Core::IRefCountItem<T>*, Core::RefCountItemPtr<T>>;

    template <class Function>
    void ForEachItemKind(Function function);

    CDynamicParamsValues m_params;
    TItems<const char*> m_strings;
    TItems<const Math::IFunction&> m_curves;
    TItems<const Math::IBinaryFunction&> m_surfaces;
    TItems<const DataModel::Objects::IDynamicPropertyValue&> m_customProperties;
    std::array<CDirtyFlags, InputKindsCount> m_dirtyFlags;
};

/// True when an input of the kind has changed.
bool IsKindDirty(const IConstFilterProperties& properties, int kind);
bool IsAnyDirty(const IConstFilterProperties& properties);

}
