#include "plugin/PluginOutputs.h"

namespace Nexel::Audio::Plugin {

CPluginOutputs::CPluginOutputs(DSP::IFilter& processor, CProcessingLock& processingLock)
    : m_processor(processor),
      m_processingLock(processingLock),
      m_privateParams(processor.GetPrivateOutputParamsInfo().GetCount()),
      m_strings(processor.GetOutputStringsInfo(), processor.GetOutputStrings(), &m_lock),
      m_curves(processor.GetOutputCurvesInfo(), processor.GetOutputCurves(), &m_lock),
      m_surfaces(processor.GetOutputSurfacesInfo(), processor.GetOutputSurfaces(), &m_lock),
      m_customProperties(processor.GetOutputCustomPropertiesInfo(), processor.GetOutputCustomProperties(), &m_lock) {
    for (int i = 0; i < m_privateParams.GetCount(); ++i) {
        const DataModel::Objects::IConstParamInfo& info = processor.GetPrivateOutputParamsInfo().Get(i);
        m_privateParams.GetItem(i).GetWritableInfo() = info;
        m_privateParams.GetItem(i).SetValue(info.GetDefaultValue());
    }
}

bool CPluginOutputs::HasObjects() const {
    return m_strings.GetCount() + m_curves.GetCount() + m_surfaces.GetCount() + m_customProperties.GetCount() > 0;
}

bool CPluginOutputs::Update(bool wait) {
    const auto& privateValues = m_processor.GetPrivateOutputParamsValues();
    for (int i = 0; i < m_privateParams.GetCount(); ++i)
        m_privateParams.GetItem(i).SetValue(privateValues.Get(i));
    if (!HasObjects())
        return true;

    if (wait) {
        m_lock.Lock();
    } else if (!m_lock.TryLock()) {
        m_pending = true;
        return false;
    }
    {
        Core::CAutoLock processing(m_processingLock);
        m_processor.UpdateOutputData();
    }
    m_strings.ShareDirtyValues(m_processor.GetOutputStrings(), m_processor.GetOutputStringsDirty());
    m_curves.ShareDirtyValues(m_processor.GetOutputCurves(), m_processor.GetOutputCurvesDirty());
    m_surfaces.ShareDirtyValues(m_processor.GetOutputSurfaces(), m_processor.GetOutputSurfacesDirty());
    m_customProperties.ShareDirtyValues(m_processor.GetOutputCustomProperties(), m_processor.GetOutputCustomPropertiesDirty());
    m_lock.Unlock();
    m_pending = false;

    // Listeners may read the outputs at once.
    ForEachKind([](auto& outputs) { outputs.NotifyPendingChanges(); });
    return true;
}

}
