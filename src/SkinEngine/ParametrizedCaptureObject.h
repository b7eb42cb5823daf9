#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/Life.h"
#include "core/TextMap.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "math/IFunction.h"
#include "math/IParametrizedFunction.h"

namespace Nexel::DataModel::Objects {

/// Whether a curve or a surface consists of far more functions than any formula that is written down.
bool IsOvergrown(const Serialization::ISerialize& function);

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

    /// Curves and surfaces are copied into the formula, so one that is made from it grows with every change. Once such a source is
    /// overgrown, it is no longer followed and this is called.
    void SetOnOvergrown(std::function<void()> report) { m_onOvergrown = std::move(report); }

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
            if (MustStopGrowing() || !m_owner.Bind(m_name.GetString(), m_source.GetValue()))
                return;
            // A listener may unload the skin.
            TParametrizedCaptureObject& owner = m_owner;
            const Core::CLifeWatch life(owner.m_life);
            const bool wasNotifying = std::exchange(owner.m_notifying, true);
            owner.NotifyValueChanged();
            if (!life.IsOver())
                owner.m_notifying = wasNotifying;
        }
        bool MustStopGrowing() {
            if constexpr (!std::is_same_v<Source, IConstCaptureParam>) {
                const bool mayBeOwn = m_owner.m_notifying && m_owner.m_onOvergrown;
                const bool wasOvergrown = std::exchange(m_overgrown, mayBeOwn && IsOvergrown(m_source.GetValue()));
                if (m_overgrown && !wasOvergrown)
                    m_owner.m_onOvergrown();
            }
            return m_overgrown;
        }

        TParametrizedCaptureObject& m_owner;
        Core::CCharString m_name;
        const Source& m_source;
        bool m_captured = false;
        bool m_overgrown = false;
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
    bool m_notifying = false;
    std::function<void()> m_onOvergrown;
    Core::CLife m_life;
    CBindings m_params;
    CBindings m_curves;
    CBindings m_surfaces;
};

}
