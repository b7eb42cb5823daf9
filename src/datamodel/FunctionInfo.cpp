#include "datamodel/FunctionInfo.h"

#include "math/Constant.h"

namespace Nexel::DataModel::Objects {

template <class TFunction, class TConstantFunction, int AxesCount>
TFunctionInfo<TFunction, TConstantFunction, AxesCount>::TFunctionInfo(const char* name, const char* comment)
    : m_name(name),
      m_comment(comment),
      m_axisListener(this, &TFunctionInfo::OnAxisChanged),
      m_constantDefault(new TConstantFunction()) {
    FollowAxes(true);
}

template <class TFunction, class TConstantFunction, int AxesCount>
TFunctionInfo<TFunction, TConstantFunction, AxesCount>::TFunctionInfo(const char* name, const char* comment, const Axes& axes,
                                                                      const TFunction* defaultFunction)
    : TFunctionInfo(name, comment) {
    for (int i = 0; i < AxesCount; ++i)
        m_axes[i].Copy(*axes[i]);
    if (defaultFunction)
        m_defaultFunction.reset(defaultFunction->Clone());
}

template <class TFunction, class TConstantFunction, int AxesCount>
TFunctionInfo<TFunction, TConstantFunction, AxesCount>::TFunctionInfo(const TFunctionInfo& other)
    : TFunctionInfo(other.GetName(), other.GetComment()) {
    for (int i = 0; i < AxesCount; ++i)
        m_axes[i].Copy(other.m_axes[i]);
    if (other.m_defaultFunction)
        m_defaultFunction.reset(other.m_defaultFunction->Clone());
}

template <class TFunction, class TConstantFunction, int AxesCount>
TFunctionInfo<TFunction, TConstantFunction, AxesCount>::~TFunctionInfo() {
    FollowAxes(false);
}

template <class TFunction, class TConstantFunction, int AxesCount>
const char* TFunctionInfo<TFunction, TConstantFunction, AxesCount>::GetName() const {
    return m_name.Get();
}

template <class TFunction, class TConstantFunction, int AxesCount>
const char* TFunctionInfo<TFunction, TConstantFunction, AxesCount>::GetComment() const {
    return m_comment.Get();
}

template <class TFunction, class TConstantFunction, int AxesCount>
Core::IEventProvider& TFunctionInfo<TFunction, TConstantFunction, AxesCount>::GetChangeEvent() const {
    return m_changeEvent;
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::SetName(const char* name) {
    m_name.Set(name);
    m_changeEvent.Notify();
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::SetComment(const char* comment) {
    m_comment.Set(comment);
    m_changeEvent.Notify();
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::Assign(const char* name, const char* comment, const Axes& axes,
                                                                    const TFunction& defaultFunction) {
    // The clone comes first: the default of the other description may change with its axes, or be this one's own.
    std::unique_ptr<TFunction> clone(defaultFunction.Clone());
    FollowAxes(false);
    for (int i = 0; i < AxesCount; ++i)
        m_axes[i].Copy(*axes[i]);
    m_name.Set(name);
    m_comment.Set(comment);
    m_defaultFunction = std::move(clone);
    FollowAxes(true);
    OnAxisChanged();
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::SetAxis(int index, const IConstParamInfo& info) {
    m_axes[index].Copy(info);
}

template <class TFunction, class TConstantFunction, int AxesCount>
const TFunction& TFunctionInfo<TFunction, TConstantFunction, AxesCount>::GetDefaultFunction() const {
    if (m_defaultFunction)
        return *m_defaultFunction;
    return *m_constantDefault;
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::FollowAxes(bool follow) {
    for (CParamInfo& axis : m_axes) {
        if (follow)
            axis.GetChangeEvent().AddListener(m_axisListener);
        else
            axis.GetChangeEvent().RemoveListener(&m_axisListener);
    }
}

template <class TFunction, class TConstantFunction, int AxesCount>
void TFunctionInfo<TFunction, TConstantFunction, AxesCount>::OnAxisChanged() {
    m_constantDefault->SetValue(m_axes.back().GetDefaultValue());
    m_changeEvent.Notify();
}

template class TFunctionInfo<Math::IFunction, Math::CConstantFunction, 2>;
template class TFunctionInfo<Math::IBinaryFunction, Math::CConstantBinaryFunction, 3>;

}
