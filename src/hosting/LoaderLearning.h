#pragma once

#include "hosting/LoadAudioPluginAction.h"
#include "hosting/ParameterListener.h"

namespace Nexel::Audio::PluginHost {

/// Waits for the user to touch a parameter of the hosted plug-in, and has it assigned to a control.
class CLoadAudioPluginAction::CParamLearner : public CParameterListener {
public:
    CParamLearner(CLoadAudioPluginAction& loader, int index, DataModel::ICaptureParam& param, System::IThreadInvoker* invoker)
        : CParameterListener(param, invoker), m_loader(loader), m_index(index) {}

    /// Off while the parameter has a control.
    void SetLearning(bool learning) { m_learning = learning; }

    void OnBeginCapture() override { Learn(); }
    void OnValueChanged() override { Learn(); }
    void OnEndCapture() override { Learn(); }

private:
    void Learn();

    CLoadAudioPluginAction& m_loader;
    int m_index;
    bool m_learning = true;
};

}
