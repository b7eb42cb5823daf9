#include "datamodel/MTCaptureParam.h"

#include "datamodel/CaptureParam.h"

namespace Nexel::DataModel::Objects {

double CMTCaptureParam::GetValue() const {
    return m_value.load(std::memory_order_relaxed);
}

void CMTCaptureParam::SetValue(double value) {
    value = ClampToRange(value, m_info);
    const double held = m_value.load(std::memory_order_relaxed);
    if (!(value < held) && !(value > held))
        return;
    m_value.store(value, std::memory_order_relaxed);
    NotifyValueChanged();
}

}
