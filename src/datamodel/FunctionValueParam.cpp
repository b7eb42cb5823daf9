#include "datamodel/FunctionValueParam.h"

#include <algorithm>

#include "datamodel/ICurveInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::DataModel::Objects {

namespace {

const IConstParamInfo& GetValueInfo(const IConstCurveInfo& info) {
    return info.GetYInfo();
}
const IConstParamInfo& GetValueInfo(const IConstSurfaceInfo& info) {
    return info.GetZInfo();
}

}

/// Follows one source.
template <class TFunctionSource, int ArgumentsCount>
struct TFunctionValueParam<TFunctionSource, ArgumentsCount>::CWatch {
    template <class S>
    CWatch(TFunctionValueParam& owner, const S& source)
        : owner(owner),
          valueCommand(&owner, &TFunctionValueParam::NotifyValueChanged),
          beginCommand(this, &CWatch::OnBeginCapture),
          endCommand(this, &CWatch::OnEndCapture),
          valueListener(source.GetValueChangedEvent(), &valueCommand),
          beginListener(source.GetBeginCaptureEvent(), &beginCommand),
          endListener(source.GetEndCaptureEvent(), &endCommand) {}

    void OnBeginCapture() {
        captured = true;
        owner.UpdateCaptured();
    }
    void OnEndCapture() {
        captured = false;
        owner.UpdateCaptured();
    }

    TFunctionValueParam& owner;
    bool captured = false;
    Core::TConstCommand<TFunctionValueParam> valueCommand;
    Core::TCommand<CWatch> beginCommand;
    Core::TCommand<CWatch> endCommand;
    CoreUtilities::CCallbackHelper valueListener;
    CoreUtilities::CCallbackHelper beginListener;
    CoreUtilities::CCallbackHelper endListener;
};

template <class TFunctionSource, int ArgumentsCount>
TFunctionValueParam<TFunctionSource, ArgumentsCount>::TFunctionValueParam()
    : m_infoListener(this, &TFunctionValueParam::OnInfoChanged) {}

template <class TFunctionSource, int ArgumentsCount>
TFunctionValueParam<TFunctionSource, ArgumentsCount>::~TFunctionValueParam() {
    if (m_function)
        m_function->GetInfo().GetChangeEvent().RemoveListener(&m_infoListener);
}

template <class TFunctionSource, int ArgumentsCount>
double TFunctionValueParam<TFunctionSource, ArgumentsCount>::GetValue() const {
    const bool complete = m_function && std::all_of(m_arguments.begin(), m_arguments.end(), [](auto* argument) { return argument; });
    if (!complete)
        return m_info.GetDefaultValue();
    return std::apply([this](auto*... arguments) { return m_function->GetValue().GetValue(arguments->GetValue()...); }, m_arguments);
}

template <class TFunctionSource, int ArgumentsCount>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::Disconnect() {
    SetFunctionSource(nullptr);
    for (int i = 0; i < ArgumentsCount; ++i)
        SetArgument(i, nullptr);
}

template <class TFunctionSource, int ArgumentsCount>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::SetFunctionSource(TFunctionSource* source) {
    if (m_function)
        m_function->GetInfo().GetChangeEvent().RemoveListener(&m_infoListener);
    m_function = source;
    Watch(ArgumentsCount, source);
    if (!source)
        return;
    OnInfoChanged();
    source->GetInfo().GetChangeEvent().AddListener(m_infoListener);
}

template <class TFunctionSource, int ArgumentsCount>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::SetArgument(int index, IConstCaptureParam* param) {
    m_arguments[index] = param;
    Watch(index, param);
}

template <class TFunctionSource, int ArgumentsCount>
template <class S>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::Watch(int index, S* source) {
    m_watches[index] = source ? std::make_unique<CWatch>(*this, *source) : nullptr;
    UpdateCaptured();
}

template <class TFunctionSource, int ArgumentsCount>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::UpdateCaptured() {
    SetCaptured(std::any_of(m_watches.begin(), m_watches.end(), [](const auto& watch) { return watch && watch->captured; }));
}

template <class TFunctionSource, int ArgumentsCount>
void TFunctionValueParam<TFunctionSource, ArgumentsCount>::OnInfoChanged() {
    m_info.Copy(GetValueInfo(m_function->GetInfo()));
}

template class TFunctionValueParam<IConstCaptureCurve, 1>;
template class TFunctionValueParam<IConstCaptureSurface, 2>;

}
