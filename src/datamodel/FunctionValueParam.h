#pragma once

#include <array>
#include <memory>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"

namespace Nexel::DataModel::Objects {

/// A read-only parameter whose value is a function, from a curve or a surface, at the values of other parameters. It
/// changes and is captured whenever one of these is, and its description is a copy of the function's value axis.
/// While something is missing it has the default value of that description.
///
/// The sources are not owned and must outlive it or its `Disconnect`.
template <class TFunctionSource, int ArgumentsCount>
class TFunctionValueParam : public TConstCaptureObjectBase<TIConstCaptureObjectWrapper<double, IConstParamInfo>, CParamInfo> {
public:
    ~TFunctionValueParam() override;

    double GetValue() const override;
    void Disconnect() override;

protected:
    TFunctionValueParam();

    /// Null takes a source off.
    void SetFunctionSource(TFunctionSource* source);
    void SetArgument(int index, IConstCaptureParam* param);

private:
    struct CWatch;

    template <class S>
    void Watch(int index, S* source);
    void UpdateCaptured();
    void OnInfoChanged();

    TFunctionSource* m_function = nullptr;
    std::array<IConstCaptureParam*, ArgumentsCount> m_arguments{};
    /// The arguments', then the function's.
    std::array<std::unique_ptr<CWatch>, ArgumentsCount + 1> m_watches;
    Core::TCommand<TFunctionValueParam> m_infoListener;
};

extern template class TFunctionValueParam<IConstCaptureCurve, 1>;
extern template class TFunctionValueParam<IConstCaptureSurface, 2>;

/// A curve at the value of a parameter.
class CCaptureCurveValueParam : public TFunctionValueParam<IConstCaptureCurve, 1> {
public:
    explicit CCaptureCurveValueParam(IConstCaptureCurve* curve = nullptr, IConstCaptureParam* x = nullptr) {
        SetCurve(curve);
        SetXParam(x);
    }
    void SetCurve(IConstCaptureCurve* curve) { SetFunctionSource(curve); }
    void SetXParam(IConstCaptureParam* param) { SetArgument(0, param); }
};

/// A surface at the values of two parameters.
class CCaptureSurfaceValueParam : public TFunctionValueParam<IConstCaptureSurface, 2> {
public:
    explicit CCaptureSurfaceValueParam(IConstCaptureSurface* surface = nullptr, IConstCaptureParam* x = nullptr,
                                       IConstCaptureParam* y = nullptr) {
        SetSurface(surface);
        SetXParam(x);
        SetYParam(y);
    }
    void SetSurface(IConstCaptureSurface* surface) { SetFunctionSource(surface); }
    void SetXParam(IConstCaptureParam* param) { SetArgument(0, param); }
    void SetYParam(IConstCaptureParam* param) { SetArgument(1, param); }
};

}
