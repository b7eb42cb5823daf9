#include "datamodel/MultipleCaptureCurveLink.h"

#include "math/FunctionsOperation.h"

namespace Nexel::DataModel::Objects {

CMultipleCaptureCurveLink::CMultipleCaptureCurveLink() : m_combiner(std::make_unique<Math::CFunctionsSum>(0, true)) {}

CMultipleCaptureCurveLink::~CMultipleCaptureCurveLink() = default;

void CMultipleCaptureCurveLink::SetCombiner(const Combiner& combiner) {
    m_combiner.reset(combiner.Clone());
    m_combiner->Clear();
    OnSettingChanged();
}

void CMultipleCaptureCurveLink::Update(const IConstCaptureCurve* changed) {
    m_combiner->SetCount(static_cast<int>(m_sources.size()));
    int index = 0;
    for (const auto& item : m_sources)
        m_combiner->SetFunction(index++, item->source.GetValue().Clone());
    for (ICaptureCurve* target : m_targets) {
        if (changed != target)
            target->SetValue(*m_combiner);
    }
    m_combiner->Clear();
}

}
