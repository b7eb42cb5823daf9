#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/TextMap.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "math/IFunction.h"
#include "math/IParametrizedFunction.h"

namespace Nexel::DataModel::Objects {

/// What a formula of each kind is as a model object.
template <class TFunction>
struct TFormulaCapture;
template <>
struct TFormulaCapture<Math::IConstant> {
    using Base = CConstantToCaptureParamAdapter;
    using Interface = IConstCaptureParam;
};
template <>
struct TFormulaCapture<Math::IFunction> {
    using Base = CConstCaptureCurve;
    using Interface = IConstCaptureCurve;
};
template <>
struct TFormulaCapture<Math::IBinaryFunction> {
    using Base = CConstCaptureSurface;
    using Interface = IConstCaptureSurface;
};

/// A read-only parameter, curve or surface that is worked out by a formula, whose names are bound to other objects. It
/// changes when one of them does, and is captured while any is.
///
/// The sources are not owned and must outlive the object or its `Disconnect`.
template <class TFunction>
class TParametrizedCaptureObject : public TFormulaCapture<TFunction>::Base,
                                   public virtual TIConstCaptureObjectWrapper<typename TFormulaCapture<TFunction>::Interface::Value,
                                                                              typename TFormulaCapture<TFunction>::Interface::Info> {
public:
    using CFormula = Math::TIParametrizedFunction<TFunction>;

    explicit TParametrizedCaptureObject(std::unique_ptr<CFormula> formula)
        : TFormulaCapture<TFunction>::Base(formula->GetFunction(), false), m_formula(std::move(formula)) {}

    /// Binds the name in the role that the source has, instead of the source that it had there.
    template <class Source>
    void ConnectParameter(const char* name, const Source& source) {
        std::unique_ptr<SBinding>& binding = GetBindings(source)[name];
        binding.reset();
        binding = std::make_unique<TSourceBinding<Source>>(*this, name, source);
    }

    void Disconnect() override {
        m_params.clear();
        m_curves.clear();
        m_surfaces.clear();
    }

private:
    struct SBinding {
        virtual ~SBinding() = default;
    };
    using CBindings = Core::TTextMap<std::unique_ptr<SBinding>>;

    template <class Source>
    class TSourceBinding : public SBinding {
    public:
        TSourceBinding(TParametrizedCaptureObject& owner, const char* name, const Source& source)
            : m_owner(owner),
              m_name(name),
              m_source(source),
              m_beginListener(source.GetBeginCaptureEvent(), &m_begin),
              m_endListener(source.GetEndCaptureEvent(), &m_end),
              m_changeListener(source.GetValueChangedEvent(), &m_change) {
            OnValueChanged();
        }
        /// Fires nothing. What is left of the gesture goes with the source.
        ~TSourceBinding() override { m_owner.m_captures -= m_captured; }

    private:
        void OnBeginCapture() {
            if (std::exchange(m_captured, true))
                return;
            if (m_owner.m_captures++ == 0)
                m_owner.SetCaptured(true);
        }
        void OnEndCapture() {
            if (!std::exchange(m_captured, false))
                return;
            if (--m_owner.m_captures == 0)
                m_owner.SetCaptured(false);
        }
        void OnValueChanged() {
            // A curve or a surface is copied into the formula. One that is made from this formula would grow with every change.
            if (*m_owner.m_notifying && !std::is_same_v<Source, IConstCaptureParam>)
                return;
            if (!m_owner.Bind(m_name.GetString(), m_source.GetValue()))
                return;
            const std::shared_ptr<bool> notifying = m_owner.m_notifying;
            const bool wasNotifying = std::exchange(*notifying, true);
            m_owner.NotifyValueChanged();
            *notifying = wasNotifying;
        }

        TParametrizedCaptureObject& m_owner;
        Core::CCharString m_name;
        const Source& m_source;
        bool m_captured = false;
        Core::TCommand<TSourceBinding> m_begin{this, &TSourceBinding::OnBeginCapture};
        Core::TCommand<TSourceBinding> m_end{this, &TSourceBinding::OnEndCapture};
        Core::TCommand<TSourceBinding> m_change{this, &TSourceBinding::OnValueChanged};
        CoreUtilities::CCallbackHelper m_beginListener;
        CoreUtilities::CCallbackHelper m_endListener;
        CoreUtilities::CCallbackHelper m_changeListener;
    };

    bool Bind(const char* name, double value) { return m_formula->SetConstantParameter(name, value); }
    bool Bind(const char* name, const Math::IFunction& curve) { return m_formula->SetFunctionParameter(name, curve); }
    bool Bind(const char* name, const Math::IBinaryFunction& surface) { return m_formula->SetBinaryFunctionParameter(name, surface); }

    CBindings& GetBindings(const IConstCaptureParam&) { return m_params; }
    CBindings& GetBindings(const IConstCaptureCurve&) { return m_curves; }
    CBindings& GetBindings(const IConstCaptureSurface&) { return m_surfaces; }

    std::unique_ptr<CFormula> m_formula;
    /// How many sources are captured.
    int m_captures = 0;
    /// Outlives the object when a listener unloads the skin.
    std::shared_ptr<bool> m_notifying = std::make_shared<bool>(false);
    CBindings m_params;
    CBindings m_curves;
    CBindings m_surfaces;
};

}
