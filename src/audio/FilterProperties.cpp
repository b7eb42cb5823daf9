#include "audio/FilterProperties.h"

#include "audio/IFilter.h"
#include "core/CharString.h"
#include "core/IDynamicPropertyValue.h"
#include "datamodel/ICurveInfo.h"
#include "datamodel/ICustomPropertyInfo.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/IStringInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::Audio::DSP {

namespace {

// The items of a set reach the audio thread and may be dropped there or anywhere else.
using CStringItem = Core::MTRefCountItem<const char*, Core::CCharString>;
template <class Object>
using TObjectItem = Core::MTRefCountItem<const Object&, Core::OwnedPtr<const Object>>;

/// Fills a vector with one new item for each description.
template <class Items, class Infos, class Create>
void SetToDefaultItems(Items& items, const Infos& infos, Create create) {
    items.SetCount(infos.GetCount());
    for (int i = 0; i < infos.GetCount(); ++i) {
        auto* item = create(infos.Get(i));
        items.Set(i, item);
        item->Release();
    }
}

template <class Items, class Source>
void ShareItems(Items& items, const Source& source) {
    if (items.GetCount() != source.GetCount())
        items.SetCount(source.GetCount());
    for (int i = 0; i < source.GetCount(); ++i)
        items.Set(i, source.Get(i));
}

}

template <class Function>
void CFilterProperties::ForEachItemKind(Function function) {
    function(m_strings);
    function(m_curves);
    function(m_surfaces);
    function(m_customProperties);
}

void CFilterProperties::Assign(const IConstFilterProperties& source) {
    m_params = source.GetParamsValues();
    ShareItems(m_strings, source.GetStrings());
    ShareItems(m_curves, source.GetCurves());
    ShareItems(m_surfaces, source.GetSurfaces());
    ShareItems(m_customProperties, source.GetCustomProperties());
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        const Containers::IConstVector<Core::IDirty>& flags = source.GetDirtyFlags(kind);
        m_dirtyFlags[kind].SetSize(flags.GetCount());
        for (int i = 0; i < flags.GetCount(); ++i)
            m_dirtyFlags[kind].GetItem(i) = Core::CDirty(flags.Get(i).IsDirty());
    }
}

void CFilterProperties::InitSizes(const IFilter& filter) {
    const int counts[InputKindsCount] = {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(),
                                         filter.GetInputCurvesInfo().GetCount(), filter.GetInputSurfacesInfo().GetCount(),
                                         filter.GetInputCustomPropertiesInfo().GetCount()};
    m_params.SetCount(counts[ParamsKind]);
    int kind = StringsKind;
    ForEachItemKind([&](auto& items) { items.SetCount(counts[kind++]); });
    for (kind = 0; kind < InputKindsCount; ++kind) {
        CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty>& flags = m_dirtyFlags[kind];
        const int oldCount = flags.GetCount();
        flags.SetSize(counts[kind]);
        for (int i = oldCount; i < counts[kind]; ++i)
            flags.GetItem(i).ClearDirty();
    }
}

void CFilterProperties::SetToDefaults(const IFilter& filter) {
    InitSizes(filter);
    for (int i = 0; i < m_params.GetCount(); ++i)
        m_params.Set(i, filter.GetInputParamsInfo().Get(i).GetDefaultValue());

    using namespace DataModel::Objects;
    SetToDefaultItems(m_strings, filter.GetInputStringsInfo(),
                      [](const IConstStringInfo& info) { return new CStringItem(info.GetDefaultValue()); });
    SetToDefaultItems(m_curves, filter.GetInputCurvesInfo(),
                      [](const IConstCurveInfo& info) { return new TObjectItem<Math::IFunction>(info.GetDefaultCurve().Clone()); });
    SetToDefaultItems(m_surfaces, filter.GetInputSurfacesInfo(), [](const IConstSurfaceInfo& info) {
        return new TObjectItem<Math::IBinaryFunction>(info.GetDefaultSurface().Clone());
    });
    SetToDefaultItems(m_customProperties, filter.GetInputCustomPropertiesInfo(), [](const IConstCustomPropertyInfo& info) {
        return new TObjectItem<IDynamicPropertyValue>(info.GetValuePrototype().Clone());
    });

    for (auto& flags : m_dirtyFlags)
        for (Core::CDirty& flag : flags.GetStorage())
            flag.SetDirty();
}

void CFilterProperties::ReleaseItems() {
    ForEachItemKind([](auto& items) {
        for (int i = 0; i < items.GetCount(); ++i)
            items.Set(i, nullptr);
    });
}

void CFilterProperties::ClearDirtyFlags() {
    for (auto& flags : m_dirtyFlags)
        for (Core::CDirty& flag : flags.GetStorage())
            flag.CDirty::ClearDirty();
}

bool IsKindDirty(const IConstFilterProperties& properties, int kind) {
    const Containers::IConstVector<Core::IDirty>& flags = properties.GetDirtyFlags(kind);
    for (int i = 0; i < flags.GetCount(); ++i)
        if (flags.Get(i).IsDirty())
            return true;
    return false;
}

bool IsAnyDirty(const IConstFilterProperties& properties) {
    for (int kind = 0; kind < InputKindsCount; ++kind)
        if (IsKindDirty(properties, kind))
            return true;
    return false;
}

}
