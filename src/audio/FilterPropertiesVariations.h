#pragma once

#include "audio/FilterProperties.h"

namespace Nexel::Audio::DSP {

/// Brings input changes into a block. Its owner writes changed values into the pending set and flags them, calls
/// `PrepareVariations`, gives this object to the filter with the block, and calls `ApplyPendingChanges` afterwards,
/// when both sets are equal and clean again. In a block without changes it does nothing of that.
///
/// The two sets change places with every `ApplyPendingChanges`: keep no reference to either. Once the inputs are
/// initialised nothing here allocates. One thread at a time.
class CFilterPropertiesVariations : public virtual IConstFilterPropertiesVariations {
public:
    CFilterPropertiesVariations() = default;
    CFilterPropertiesVariations(const CFilterPropertiesVariations&) = delete;
    CFilterPropertiesVariations& operator=(const CFilterPropertiesVariations&) = delete;

    /// Makes room for the filter's inputs; values stay. `variationsCount`: vectors of increments for each kind.
    void InitInputs(const IFilter& filter, int variationsCount);
    /// All inputs get their default values, which the active set flags as changed.
    void InitDefaults(const IFilter& filter, int variationsCount);

    /// Works out the increments for a block of so many frames.
    void PrepareVariations(int frameCount);
    void ApplyPendingChanges();

    void Assign(const IConstFilterPropertiesVariations& source);
    void SetVariationsCount(int count);
    /// Lets go of all items of both sets.
    void ReleaseItems();

    const CFilterProperties& GetActiveProperties() const override { return *m_active; }
    const CFilterProperties& GetPendingProperties() const override { return *m_pending; }
    /// The set to write changes to.
    CFilterProperties& GetPendingProperties() { return *m_pending; }
    const Containers::IConstVector<Containers::IConstValueVector<double>>& GetVariations(int kind) const override {
        return m_variations[kind];
    }

private:
    using CVariations = CoreUtilities::TDynamicCollection<CDynamicParamsValues, Containers::IConstValueVector<double>,
                                                          Containers::IConstVector<Containers::IConstValueVector<double>>>;

    void PreallocateVariations(int count);

    CFilterProperties m_sets[2];
    CFilterProperties* m_active = &m_sets[0];
    CFilterProperties* m_pending = &m_sets[1];
    std::array<CVariations, InputKindsCount> m_variations;
};

}
