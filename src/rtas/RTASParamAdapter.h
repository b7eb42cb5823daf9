#pragma once

#include <atomic>
#include <cstdint>

#include "audio/Forward.h"
#include "core/DynamicCollection.h"
#include "core/DynamicVector.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"
#include "rtas/PendingEchoes.h"

class CProcess;

namespace NexelExt::RTASPlugin {

/// A parameter of the plug-in as one of the host's controls. It holds the value that the audio thread reads, tells the host
/// about edits of the plug-in's own, and takes the host's automation. Any thread may set and read it; listeners run on the
/// setting thread.
///
/// Values outside the parameter's range become its ends, and what is no number changes nothing.
class CRTASParamAdapter
    : public Nexel::Core::TCapture<
          Nexel::DataModel::ICaptureParam,
          Nexel::DataModel::TConstCaptureObjectBase<Nexel::DataModel::IConstCaptureParam, Nexel::DataModel::Objects::CParamInfo,
                                                    Nexel::System::CMTEventProvider, std::atomic<bool>>> {
public:
    /// The value becomes the parameter's default. `control` counts from 1; process and setting must outlive the adapter.
    void Bind(CProcess& process, int control, const Nexel::DataModel::Objects::IConstParamInfo& info,
              const Nexel::Audio::Plugin::IMIDICCSetting& setting);

    int GetControl() const { return m_control; }

    double GetValue() const override;
    /// The host hears of the new value and echoes it, which changes nothing here, however late it comes.
    void SetValue(double value) override;
    /// For outputs that the host doesn't record as automation.
    void SetValueFromProcessor(double value);
    /// The host's automation, and its echo. Answers what the host's control has to show afterwards.
    std::int32_t SetHostValue(std::int32_t hostValue);

    void BeginCapture() override;
    void EndCapture() override;

    std::int32_t ValueToHostValue(double value) const;
    double HostValueToValue(std::int32_t hostValue) const;

private:
    bool ChangeValue(double value);

    CProcess* m_process = nullptr;
    int m_control = 0;
    const Nexel::Audio::Plugin::IMIDICCSetting* m_setting = nullptr;
    std::atomic<double> m_value{0.0};
    /// What stood for the value when it was last set. With another range in the setting, that is no longer true.
    std::atomic<std::int32_t> m_hostValue{0};
    CPendingEchoes m_echoes;
};

/// The parameters of one direction, in the order of the host's controls. Resizing makes new adapters.
template <class ICaptureObject, class IVector>
class TRTASParamsAdapter : public Nexel::CoreUtilities::TDynamicCollection<
                               CRTASParamAdapter, ICaptureObject, IVector,
                               Nexel::Core::TNCDynamicVector<CRTASParamAdapter, Nexel::Core::CStepGrowthStrategy>> {
public:
    /// Parameter i becomes control `firstControl` + i.
    void Fill(CProcess& process, const Nexel::Containers::IConstVector<Nexel::DataModel::Objects::IConstParamInfo>& infos,
              const Nexel::Containers::IConstVector<Nexel::Audio::Plugin::IMIDICCSetting>& settings, int firstControl) {
        this->SetSize(infos.GetCount(), true);
        for (int i = 0; i < infos.GetCount(); ++i)
            this->GetItem(i).Bind(process, firstControl + i, infos.Get(i), settings.Get(i));
    }
};

/// The inputs, which the plug-in edits.
class CRTASParamsAdapter
    : public TRTASParamsAdapter<Nexel::DataModel::ICaptureParam, Nexel::Containers::IVector<Nexel::DataModel::ICaptureParam>> {};

/// The outputs, which others only watch.
class CConstRTASParamsAdapter : public TRTASParamsAdapter<Nexel::DataModel::IConstCaptureParam,
                                                          Nexel::Containers::IConstVector<Nexel::DataModel::IConstCaptureParam>> {};

}
