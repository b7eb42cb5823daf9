#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::DSP {

/// What a filter takes in besides sound and MIDI. Lists for each kind are in this order everywhere.
enum EInputKind : int {
    ParamsKind = 0,
    StringsKind = 1,
    CurvesKind = 2,
    SurfacesKind = 3,
    CustomPropertiesKind = 4,
    InputKindsCount = 5
};

// Everything but numbers is shared, not copied, on its way to the filter.
using IStringItem = Core::IRefCountItem<const char*>;
using ICurveItem = Core::IRefCountItem<const Math::IFunction&>;
using ISurfaceItem = Core::IRefCountItem<const Math::IBinaryFunction&>;
using ICustomPropertyItem = Core::IRefCountItem<const DataModel::Objects::IDynamicPropertyValue&>;

/// Null in a place that has no value yet.
template <class Item>
using IConstItems = Containers::IConstValueVector<Item*>;
/// Storing an item adds a reference to it and releases the one that was there.
template <class Item>
using IItems = Containers::IValueVector<Item*>;

/// One complete set of a filter's input values: an entry for each of its input descriptions, at the same
/// index, and a flag for each entry that tells whether it changed.
class IConstFilterProperties {
public:
    virtual const Containers::IConstValueVector<double>& GetParamsValues() const = 0;
    virtual const IConstItems<IStringItem>& GetStrings() const = 0;
    virtual const IConstItems<ICurveItem>& GetCurves() const = 0;
    virtual const IConstItems<ISurfaceItem>& GetSurfaces() const = 0;
    virtual const IConstItems<ICustomPropertyItem>& GetCustomProperties() const = 0;
    /// `kind`: an EInputKind.
    virtual const Containers::IConstVector<Core::IDirty>& GetDirtyFlags(int kind) const = 0;
    virtual ~IConstFilterProperties() = default;
};

/// Whoever writes a value sets its flag too.
class IFilterProperties : public virtual IConstFilterProperties {
public:
    using IConstFilterProperties::GetCurves;
    using IConstFilterProperties::GetCustomProperties;
    using IConstFilterProperties::GetDirtyFlags;
    using IConstFilterProperties::GetParamsValues;
    using IConstFilterProperties::GetStrings;
    using IConstFilterProperties::GetSurfaces;

    virtual Containers::IValueVector<double>& GetParamsValues() = 0;
    virtual IItems<IStringItem>& GetStrings() = 0;
    virtual IItems<ICurveItem>& GetCurves() = 0;
    virtual IItems<ISurfaceItem>& GetSurfaces() = 0;
    virtual IItems<ICustomPropertyItem>& GetCustomProperties() = 0;
    virtual Containers::IVector<Core::IDirty>& GetDirtyFlags(int kind) = 0;
};

/// How a filter's input values change during one block. The filter starts from the active values and adds
/// the increments at every sample; the owner makes the pending values the active ones after the block.
class IConstFilterPropertiesVariations {
public:
    /// The values in force before the block.
    virtual const IConstFilterProperties& GetActiveProperties() const = 0;
    /// The values at the end of the block, with flags on those that changed.
    virtual const IConstFilterProperties& GetPendingProperties() const = 0;
    /// Vectors with one increment for each entry of the kind: for parameters what leads from the active to the
    /// pending value, for the others the steps of a cross-fade from 0 to 1; 0 for entries that stay.
    /// Empty when nothing of the kind changes.
    virtual const Containers::IConstVector<Containers::IConstValueVector<double>>& GetVariations(int kind) const = 0;
    virtual ~IConstFilterPropertiesVariations() = default;
};

}
