#include "audio/FilterPropertiesAdapter.h"
#include "audio/FilterPropertiesVariations.h"
#include "audio/LegacyPresets.h"
#include "audio/OutputDataSync.h"
#include "audio/ParamsValues.h"
#include "math/IFunction.h"
#include "tests/audio/AllocationCounter.h"
#include "tests/audio/ToyFilter.h"
#include "tests/core/LambdaCommand.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Nexel;
using namespace Nexel::Audio::DSP;
using Nexel::Tests::CToyFilter;

namespace {

std::vector<double> ToVector(const IConstParamsValues& values) {
    std::vector<double> result;
    for (int i = 0; i < values.GetCount(); ++i)
        result.push_back(values.Get(i));
    return result;
}

}

TEST(ParamsValues, KeepTheirLengthWhateverComes) {
    const double two[] = {1.0, 2.0};
    CParamsValues values(2, two);
    values.Set(-1, 9.0);
    values.Set(2, 9.0);
    EXPECT_EQ(values.Get(-1), 0.0);
    EXPECT_EQ(values.Get(2), 0.0);
    values.SetValues(CParamsValues(3));
    values.ComputeRampSteps(CParamsValues(3), 4);
    EXPECT_TRUE(values.IsEqual(CParamsValues(2, two)));

    const double previous[] = {0.0, 4.0};
    values.ComputeRampSteps(CParamsValues(2, previous), 4);
    EXPECT_EQ(ToVector(values), (std::vector<double>{0.25, -0.5}));
    values.ComputeRampSteps(CParamsValues(2, previous), 0);
    EXPECT_EQ(ToVector(values), (std::vector<double>{0.0, 0.0}));
}

TEST(ParamsValues, DynamicOnesStartAtZeroEachTime) {
    const double three[] = {1.0, 2.0, 3.0};
    CDynamicParamsValues values(3, three);
    values.SetCount(1);
    values.SetCount(3);
    EXPECT_EQ(ToVector(values), (std::vector<double>{1.0, 0.0, 0.0}));
    values = static_cast<const IConstParamsValues&>(CParamsValues(2, three));
    EXPECT_EQ(ToVector(values), (std::vector<double>{1.0, 2.0}));
}

TEST(FilterProperties, DefaultsComeFromTheDescriptionsAndAreAllNew) {
    const CToyFilter filter;
    CFilterProperties properties;
    properties.SetToDefaults(filter);
    EXPECT_EQ(ToVector(properties.GetParamsValues()), (std::vector<double>{1.0, 0.2, 0.2, 0.2, 0.2}));
    EXPECT_STREQ(properties.GetStrings().Get(0)->Get(), "default text");
    EXPECT_EQ(properties.GetStrings().Get(0)->GetRefCount(), 1);
    EXPECT_EQ(properties.GetCurves().Get(1)->Get().GetValue(0.3), 0.0);
    EXPECT_EQ(properties.GetSurfaces().GetCount(), 0);
    for (const int kind : {ParamsKind, StringsKind, CurvesKind})
        EXPECT_TRUE(IsKindDirty(properties, kind));
    EXPECT_FALSE(IsKindDirty(properties, SurfacesKind));
    properties.ClearDirtyFlags();
    EXPECT_FALSE(IsAnyDirty(properties));
}

TEST(FilterProperties, ItemsAreSharedNotCopied) {
    const CToyFilter filter;
    CFilterProperties properties;
    properties.SetToDefaults(filter);
    IStringItem* text = properties.GetStrings().Get(0);
    {
        CFilterProperties other;
        other.Assign(properties);
        EXPECT_EQ(other.GetStrings().Get(0), text);
        EXPECT_EQ(text->GetRefCount(), 2);
        EXPECT_TRUE(other.GetDirtyFlags(StringsKind).Get(0).IsDirty());
        properties.ReleaseItems();
        EXPECT_EQ(properties.GetStrings().Get(0), nullptr);
        EXPECT_STREQ(other.GetStrings().Get(0)->Get(), "default text");
        // Empty places travel too.
        other.Assign(properties);
        EXPECT_EQ(other.GetStrings().Get(0), nullptr);
    }
}

TEST(FilterPropertiesVariations, ChangesRampThroughOneBlock) {
    const CToyFilter filter;
    CFilterPropertiesVariations variations;
    variations.InitDefaults(filter, 1);
    EXPECT_TRUE(IsAnyDirty(variations.GetActiveProperties()));
    EXPECT_FALSE(IsAnyDirty(std::as_const(variations).GetPendingProperties()));
    variations.ApplyPendingChanges();

    const long allocations = Tests::GetAllocationCount();
    variations.GetPendingProperties().GetParamsValues().Set(3, 0.6);
    variations.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(3).SetDirty();
    variations.PrepareVariations(100);
    ASSERT_EQ(variations.GetVariations(ParamsKind).GetCount(), 1);
    for (int i = 0; i < 5; ++i)
        EXPECT_DOUBLE_EQ(variations.GetVariations(ParamsKind).Get(0).Get(i), i == 3 ? 0.004 : 0.0);
    for (int kind = StringsKind; kind < InputKindsCount; ++kind)
        EXPECT_EQ(variations.GetVariations(kind).GetCount(), 0);

    variations.ApplyPendingChanges();
    EXPECT_EQ(variations.GetActiveProperties().GetParamsValues().Get(3), 0.6);
    EXPECT_EQ(variations.GetPendingProperties().GetParamsValues().Get(3), 0.6);
    EXPECT_FALSE(IsAnyDirty(variations.GetActiveProperties()));
    EXPECT_FALSE(IsAnyDirty(variations.GetPendingProperties()));
    EXPECT_EQ(variations.GetVariations(ParamsKind).GetCount(), 0);
    EXPECT_EQ(Tests::GetAllocationCount(), allocations);
}

TEST(FilterPropertiesVariations, ChangedItemsCrossfadeAndReplaceTheOldOnes) {
    const CToyFilter filter;
    CFilterPropertiesVariations variations;
    variations.InitDefaults(filter, 2);
    variations.ApplyPendingChanges();
    ICurveItem* oldCurve = variations.GetActiveProperties().GetCurves().Get(1);
    oldCurve->AddRef();
    CFilterProperties other;
    other.SetToDefaults(filter);
    ICurveItem* newCurve = other.GetCurves().Get(1);
    static_cast<IFilterProperties&>(variations.GetPendingProperties()).GetCurves().Set(1, newCurve);
    variations.GetPendingProperties().GetDirtyFlags(CurvesKind).Get(1).SetDirty();

    variations.PrepareVariations(0);
    ASSERT_EQ(variations.GetVariations(CurvesKind).GetCount(), 1);
    EXPECT_EQ(variations.GetVariations(CurvesKind).Get(0).Get(1), 0.0);
    variations.PrepareVariations(50);
    EXPECT_EQ(variations.GetVariations(CurvesKind).Get(0).Get(0), 0.0);
    EXPECT_EQ(variations.GetVariations(CurvesKind).Get(0).Get(1), 0.02);

    variations.ApplyPendingChanges();
    EXPECT_EQ(variations.GetActiveProperties().GetCurves().Get(1), newCurve);
    EXPECT_EQ(newCurve->GetRefCount(), 3);
    EXPECT_EQ(oldCurve->GetRefCount(), 1);
    oldCurve->Release();
}

TEST(FilterPropertiesAdapter, WindowShowsItsPartOfAChange) {
    const CToyFilter filter;
    CFilterPropertiesVariations variations;
    variations.InitDefaults(filter, 1);
    variations.ApplyPendingChanges();
    variations.GetPendingProperties().GetParamsValues().Set(3, 0.7);
    variations.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(3).SetDirty();
    variations.PrepareVariations(1);

    CFilterPropertiesVariationsAdapter window(variations);
    EXPECT_EQ(window.GetPendingProperties().GetParamsValues().GetCount(), 5);
    window.SetRange(ParamsKind, 2, 2);
    EXPECT_EQ(ToVector(window.GetPendingProperties().GetParamsValues()), (std::vector<double>{0.2, 0.7}));
    EXPECT_FALSE(window.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(0).IsDirty());
    EXPECT_TRUE(window.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(1).IsDirty());
    ASSERT_EQ(window.GetVariations(ParamsKind).GetCount(), 1);
    EXPECT_EQ(window.GetVariations(ParamsKind).Get(0).Get(0), 0.0);
    EXPECT_EQ(window.GetPendingProperties().GetCurves().GetCount(), 2);
    window.SetRange(ParamsKind, 0, 3);
    EXPECT_EQ(window.GetVariations(ParamsKind).GetCount(), 0);
}

TEST(OutputDataSync, IsDueOncePerPeriod) {
    COutputDataSync sync;
    EXPECT_TRUE(sync.IsDue());
    sync.SetRefreshRate(50.0);
    sync.SetSampleRate(44100.0);
    EXPECT_TRUE(sync.IsDue());
    sync.Reset();
    sync.AddSamples(881);
    EXPECT_FALSE(sync.IsDue());
    sync.AddSamples(1);
    EXPECT_TRUE(sync.IsDue());
}

TEST(OutputDataSync, DamagedRatesNeitherOverflowNorStopPublication) {
    const double infinity = std::numeric_limits<double>::infinity();
    COutputDataSync sync;
    sync.SetSampleRate(48000.0);
    for (const double rate : {0.0, -1.0, std::nan(""), infinity, -infinity}) {
        sync.SetRefreshRate(rate);
        sync.Reset();
        EXPECT_TRUE(sync.IsDue()) << rate;
    }
    sync.SetRefreshRate(1e-300);
    sync.Reset();
    sync.AddSamples(2000000000);
    EXPECT_FALSE(sync.IsDue());
    sync.AddSamples(2000000000);
    EXPECT_TRUE(sync.IsDue());
}

TEST(FilterProductInfo, FiresOnceForEachChange) {
    CFilterProductInfo info("Maker", "Name", "1", "c", "", DynamicsProduct, "");
    int events = 0;
    Tests::CLambdaCommand listener([&] { ++events; });
    info.GetChangeEvent().AddListener(listener);
    EXPECT_STREQ(info.GetShortName(), "Name");
    info.SetName("Name");
    EXPECT_EQ(events, 0);
    // The short name that the source doesn't have arrives as its name.
    info.Assign(CFilterProductInfo("Maker", "Name", "1", "c", nullptr, DynamicsProduct, nullptr));
    EXPECT_EQ(events, 2);
    info.Assign(CFilterProductInfo("Maker", "Name", "1", "c", "", DynamicsProduct, "Name"));
    EXPECT_EQ(events, 3);
    info.SetName("Other");
    EXPECT_STREQ(info.GetShortName(), "Name");
    info.SetShortName("");
    EXPECT_STREQ(info.GetShortName(), "Other");
}

TEST(LegacyPresets, CopiesKeepTextsAndValues) {
    const double values[] = {0.5, 1.0};
    const CLegacyPreset presets[] = {CLegacyPreset(StoredValuesPreset, CParamsValues(2, values), "Warm", nullptr),
                                     CLegacyPreset(RandomValuesPreset, CParamsValues(2), nullptr, "Surprise")};
    const CLegacyPresets table(2, presets);
    const CLegacyPresets copy(static_cast<const ILegacyPresets&>(table));
    EXPECT_EQ(copy.GetCount(), 2);
    EXPECT_EQ(copy.GetStandardPresetCount(), 1);
    EXPECT_STREQ(copy.GetPreset(0).GetName(), "Warm");
    EXPECT_EQ(copy.GetPreset(0).GetComment(), nullptr);
    EXPECT_EQ(ToVector(copy.GetPreset(0).GetValues()), (std::vector<double>{0.5, 1.0}));
    EXPECT_EQ(CLegacyPresets(5).GetCount(), 0);
}
