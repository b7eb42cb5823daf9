#pragma once

#include "audio/IFilter.h"
#include "core/DynamicCollection.h"
#include "datamodel/MTCaptureParam.h"
#include "plugin/MTOutputs.h"
#include "plugin/ProcessingLock.h"

namespace Nexel::Audio::Plugin {

/// What the rest of the plug-in sees of an instance's processor, besides the parameters that the host sees too. Any thread
/// may read and watch it; one thread at a time publishes.
class CPluginOutputs {
public:
    using PrivateParams = CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::IConstCaptureParam,
                                                            Containers::IConstVector<DataModel::IConstCaptureParam>,
                                                            Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>;

    /// The processor must live until nobody reads the outputs any more, except for the private parameters.
    CPluginOutputs(DSP::IFilter& processor, CProcessingLock& processingLock);

    const PrivateParams& GetPrivateParams() const { return m_privateParams; }
    CMTOutputStrings& GetStrings() { return m_strings; }
    CMTOutputCurves& GetCurves() { return m_curves; }
    CMTOutputSurfaces& GetSurfaces() { return m_surfaces; }
    CMTOutputCustomProperties& GetCustomProperties() { return m_customProperties; }

    /// Publishes what the processor has flagged as changed. Without `wait` it answers false when somebody reads an output
    /// just now; then only the private parameters are new, and `Retry` makes up for the others.
    bool Update(bool wait);
    void Retry() {
        if (m_pending)
            Update(false);
    }

private:
    template <class Function>
    void ForEachKind(Function function) {
        function(m_strings);
        function(m_curves);
        function(m_surfaces);
        function(m_customProperties);
    }
    bool HasObjects() const;

    DSP::IFilter& m_processor;
    CProcessingLock& m_processingLock;
    PrivateParams m_privateParams;
    /// Held while the processor changes its outputs, and while a reader copies one.
    System::CCriticalSection m_lock;
    CMTOutputStrings m_strings;
    CMTOutputCurves m_curves;
    CMTOutputSurfaces m_surfaces;
    CMTOutputCustomProperties m_customProperties;
    bool m_pending = false;
};

}
