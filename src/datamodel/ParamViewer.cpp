#include "datamodel/ParamViewer.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "datamodel/IParamInfo.h"

namespace Nexel::DataModel::Controls {

CBaseParamViewer::CBaseParamViewer(IConstCaptureParam& param)
    : CParamViewerConfig(param.GetInfo()),
      m_updateCommand(this, &CBaseParamViewer::Update),
      m_beginCommand(&m_paramCapture, &Core::CCapture::BeginCapture),
      m_endCommand(&m_paramCapture, &Core::CCapture::EndCapture),
      m_configListener(GetChangeEvent(), &m_updateCommand) {
    Follow(param);
}

void CBaseParamViewer::Follow(IConstCaptureParam& param) {
    m_param = &param;
    m_valueListener.emplace(param.GetValueChangedEvent(), &m_updateCommand);
    m_beginListener.emplace(param.GetBeginCaptureEvent(), &m_beginCommand);
    m_endListener.emplace(param.GetEndCaptureEvent(), &m_endCommand);
    if (param.IsCaptured())
        m_paramCapture.BeginCapture();
    else
        m_paramCapture.EndCapture();

    // Changes the configuration, which brings the position along.
    SetParamInfo(param.GetInfo());
}

void CBaseParamViewer::Update() {
    const double position = ValueToPosition(m_param->GetValue(), true);
    if (std::exchange(m_position, position) != position)
        m_positionChangeEvent.Notify();
}

void CParamControl::Connect(ICaptureParam* param) {
    // Whoever watches the old parameter would wait for the end forever.
    EndCapture();
    m_param = param;
    Follow(*param);
}

void CParamControl::BeginCapture() {
    if (IsCaptured())
        return;
    SetCaptured(true);
    m_param->BeginCapture();
}

void CParamControl::EndCapture() {
    if (!IsCaptured())
        return;
    SetCaptured(false);
    m_param->EndCapture();
}

void CParamControl::SetPosition(double position) {
    if (IsEnabled())
        m_param->SetValue(PositionToValue(std::max(0.0, std::min(1.0, position))));
}

void CParamControl::SetToDefault() {
    if (IsEnabled())
        m_param->SetValue(m_param->GetInfo().GetDefaultValue());
}

void CParamControl::SetFineMode(bool fine) {
    if (fine == m_fineMode)
        return;
    m_fineMode = fine;
    const int count = GetPositionsCount();
    if (count < 0)
        return;
    if (!fine) {
        StorePositionsCount((count - 1) / m_fineRatio + 1);
        return;
    }
    const std::int64_t fineCount = std::int64_t{count - 1} * m_fineRatio + 1;
    SetPositionsCount(static_cast<int>(std::min<std::int64_t>(fineCount, std::numeric_limits<int>::max())));
    if (GetPositionsCount() == fineCount)
        return;
    SetPositionsCount(count);
    m_fineMode = false;
}

void CParamControl::SetFineRatio(int ratio) {
    ratio = std::max(ratio, 1);
    if (ratio == m_fineRatio)
        return;
    const bool fine = m_fineMode;
    SetFineMode(false);
    m_fineRatio = ratio;
    SetFineMode(fine);
}

}
