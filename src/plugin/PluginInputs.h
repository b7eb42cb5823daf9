#pragma once

#include <vector>

#include "audio/FilterPropertiesVariations.h"
#include "core/VectorAdapters.h"
#include "datamodel/ParamInfo.h"
#include "plugin/IPluginInstance.h"
#include "plugin/MTInputs.h"

namespace Nexel::Audio::Plugin {

/// What an instance's processor takes in besides sound and MIDI, and how it gets there. The parameters are those of the host
/// adapter; texts, curves, surfaces and custom properties live here. Any thread may change them. Changes are collected
/// when a block begins, by comparing the parameters and by the flags of the others.
class CPluginInputs {
public:
    using ParamInfos = IPluginInstance::ParamInfos;
    using Params = Containers::IVector<DataModel::ICaptureParam>;

    /// The processor's descriptions must outlive the inputs.
    explicit CPluginInputs(const DSP::IFilter& processor);

    /// "Bypass", which the processor never sees, and then the processor's.
    const ParamInfos& GetParamsInfo() const { return m_paramsInfo; }
    Params* GetParams() const { return m_params; }
    /// The parameters must not move from now on.
    void SetParams(Params* params);

    CMTInputStrings& GetStrings() { return m_strings; }
    const CMTInputStrings& GetStrings() const { return m_strings; }
    CMTInputCurves& GetCurves() { return m_curves; }
    const CMTInputCurves& GetCurves() const { return m_curves; }
    CMTInputSurfaces& GetSurfaces() { return m_surfaces; }
    const CMTInputSurfaces& GetSurfaces() const { return m_surfaces; }
    CMTInputCustomProperties& GetCustomProperties() { return m_customProperties; }
    const CMTInputCustomProperties& GetCustomProperties() const { return m_customProperties; }
    /// True when there is anything but parameters.
    bool HasObjects() const;

    /// Strings, curves, surfaces and custom properties, one after the other.
    template <class Function>
    void ForEachObject(Function function) {
        ForEachKind([&function](auto& objects) {
            for (auto& object : objects.GetStorage())
                function(object);
        });
    }

    /// Frees replaced values that nobody uses any more.
    void PurgeReleaseLists(bool withCustomProperties);

    // For the thread that runs the processor.

    void InitVariations(const DSP::IFilter& processor, int variationsCount);
    /// The next `CollectChanges` takes everything for changed.
    void SetAllChanged() { m_allChanged = true; }

    /// What has changed since the last `ApplyPendingChanges`, or null. Unless `wait` is set, objects that another thread
    /// is busy with are left for the next time.
    const DSP::IConstFilterProperties* CollectChanges(bool wait);
    /// The same with increments for a block; for the processor's context.
    const DSP::IConstFilterPropertiesVariations* PrepareChanges(int frameCount);
    /// Comes after the processor has taken the changes over.
    void ApplyPendingChanges() { m_variations.ApplyPendingChanges(); }
    void ReleaseValues() { m_variations.ReleaseItems(); }

private:
    template <class Function>
    void ForEachKind(Function function) {
        function(m_strings);
        function(m_curves);
        function(m_surfaces);
        function(m_customProperties);
    }
    bool CollectParams(DSP::CFilterProperties& pending);
    bool CollectObjects(DSP::CFilterProperties& pending, bool wait);

    CoreUtilities::TDynamicCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo, ParamInfos> m_ownParamsInfo;
    Containers::TConstVectorMux<DataModel::Objects::IConstParamInfo> m_paramsInfo;
    Params* m_params = nullptr;
    /// Those that the processor knows: every block asks all of them.
    std::vector<const Core::TIConstValue<double>*> m_processorParams;

    /// Held while a value is replaced or picked up.
    System::CCriticalSection m_lock;
    CMTInputStrings m_strings;
    CMTInputCurves m_curves;
    CMTInputSurfaces m_surfaces;
    CMTInputCustomProperties m_customProperties;

    DSP::CFilterPropertiesVariations m_variations;
    bool m_allChanged = true;
};

}
