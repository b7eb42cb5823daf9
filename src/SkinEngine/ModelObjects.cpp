// The elements that make values: parameters, curves, surfaces and texts.

#include "datamodel/CaptureOverTime.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamAnimation.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/FunctionValueParam.h"
#include "math/Formula.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/ParametrizedCaptureObject.h"
#include "SkinEngine/model/Join.h"
#include "SkinEngine/model/ModelValues.h"
#include "SkinEngine/model/RemovedItems.h"

namespace Nexel::AppEngine {

using CAttributes = Containers::IConstNamedAttributes;

bool RequireOwnName(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (Containers::AttributeEquals(attributes, "persistent", "true") || Containers::AttributeEquals(attributes, "exposed", "true"))
        factory.RequireAttributeObject(attributes, "id");
    return true;
}

namespace {

using namespace DataModel;
using namespace DataModel::Objects;

/// Whether the object is to be made. Otherwise `result` is the handler's.
bool IsWanted(CSkinModelFactory& factory, const CAttributes& attributes, const char* noIdMessage, bool& result) {
    result = HasText(attributes, "id") || factory.ReportError({noIdMessage});
    return result && factory.IsUsed(attributes.GetAttribute("id"));
}

/// Runs a command of a script whenever an event fires.
class CEventConnector : public Core::IDisconnect, private Core::ICommand {
public:
    CEventConnector(Core::IEventProvider& event, Core::ICommand& command) : m_event(&event), m_command(command) {
        m_event->AddListener(*this);
    }
    void Disconnect() override {
        if (m_event)
            m_event->RemoveListener(this);
        m_event = nullptr;
    }

private:
    void Execute() override {
        const CRemovedItems::CWait wait;
        m_command.Execute();
    }

    Core::IEventProvider* m_event;
    Core::ICommand& m_command;
};

bool BuildParam(CSkinModelFactory& factory, const CAttributes& attributes) {
    bool ok = true;
    if (!IsWanted(factory, attributes, "Cannot create parameter, id field is empty.", ok))
        return ok;
    const char* id = attributes.GetAttribute("id");
    auto* param = new CCaptureParam;
    ok = factory.ReadParamInfoAttributes(param->GetWritableInfo(), attributes);
    SetToDefault(*param);
    if (!factory.GetTargetModel().AddEditableParam(id, param, &factory.GetUsedNames(), true))
        return false;
    factory.RegisterPersistentAndExposed(id, attributes);

    const char* script = attributes.GetAttribute("on_value_changed_script");
    if (!ok || !script)
        return ok;
    IAppScriptEngine* engine = factory.GetScriptEngine();
    if (Core::ICommand* command = engine ? engine->CreateCommand(script, id) : nullptr)
        factory.GetTargetModel().AddLink(new CEventConnector(param->GetValueChangedEvent(), *command), true);
    return ok;
}

/// How each kind of formula is compiled and registered, and which axes it has.
template <class TFunction>
struct TFormulaElement;

template <>
struct TFormulaElement<Math::IConstant> {
    static constexpr const char* kNoId = "Cannot create param, id field is empty.";
    static constexpr const char* kInvalid = "Cannot create param, invalid formula.";
    static constexpr auto kAdd = &ISkinModel::AddConstParamLink;

    template <class Variable>
    static auto* CompileFor(const char* formula, Variable) {
        return Math::CreateParametrizedConstantFromFormula(formula);
    }
};

template <>
struct TFormulaElement<Math::IFunction> {
    static constexpr const char* kNoId = "Cannot create curve, id field is empty.";
    static constexpr const char* kInvalid = "Cannot create curve, invalid formula.";
    static constexpr auto kAdd = &ISkinModel::AddConstCurveLink;

    template <class Variable>
    static auto* CompileFor(const char* formula, Variable variable) {
        return Math::CreateParametrizedFunctionFromFormula(formula, variable("variable", "x"));
    }
};

template <>
struct TFormulaElement<Math::IBinaryFunction> {
    static constexpr const char* kNoId = "Cannot create surface, id field is empty.";
    static constexpr const char* kInvalid = "Cannot create surface, invalid formula.";
    static constexpr auto kAdd = &ISkinModel::AddConstSurfaceLink;

    template <class Variable>
    static auto* CompileFor(const char* formula, Variable variable) {
        return Math::CreateParametrizedBinaryFunctionFromFormula(formula, variable("x_variable", "x"), variable("y_variable", "y"));
    }
};

template <class TFunction>
std::unique_ptr<Math::TIParametrizedFunction<TFunction>> CompileFormula(const CAttributes& attributes) {
    const auto variable = [&attributes](const char* name, const char* usual) {
        const char* text = attributes.GetAttribute(name);
        return text ? text : usual;
    };
    return std::unique_ptr<Math::TIParametrizedFunction<TFunction>>(
        TFormulaElement<TFunction>::CompileFor(attributes.GetAttribute("formula"), variable));
}

/// The description without a prefix for a parameter, otherwise one for each axis.
template <class Object>
bool ReadDescription(CSkinModelFactory& factory, const CAttributes& attributes, Object& object) {
    auto& info = object.GetWritableInfo();
    if constexpr (requires { info.GetWritableAxis(0); }) {
        constexpr const char* kPrefixes[] = {"x_", "y_", "z_"};
        constexpr int kAxes = (requires { info.GetZInfo(); }) ? 3 : 2;
        bool ok = true;
        for (int axis = 0; axis < kAxes; ++axis)
            ok = factory.ReadParamInfoAttributes(info.GetWritableAxis(axis), attributes, kPrefixes[axis]) && ok;
        return ok;
    } else {
        return factory.ReadParamInfoAttributes(info, attributes);
    }
}

template <class TFunction>
bool BuildFormula(CSkinModelFactory& factory, const CAttributes& attributes) {
    using Element = TFormulaElement<TFunction>;
    if (!HasText(attributes, "id"))
        return factory.ReportError({Element::kNoId});
    auto formula = CompileFormula<TFunction>(attributes);
    if (!formula)
        return factory.ReportError({Element::kInvalid});
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;

    const auto& names = *formula;
    auto* object = new TParametrizedCaptureObject<TFunction>(std::move(formula));
    object->SetOnOvergrown(
        [&skin = factory.GetSkinModel(), text = Join({id, ": this formula is made from itself, and cannot grow any more."})] {
            skin.ReportLimit(text.GetString());
        });
    const bool ok = ReadDescription(factory, attributes, *object);
    if (!(factory.GetTargetModel().*Element::kAdd)(id, object, &factory.GetUsedNames(), true))
        return false;
    factory.RegisterPersistentAndExposed(id, attributes);
    ConnectFormulaNames(factory, names, *object);
    return ok;
}

template <class TFunction>
bool PreParseFormula(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id"))
        return true;
    const bool ok = RequireFormulaNames(factory, attributes.GetAttribute("id"), CompileFormula<TFunction>(attributes));
    return RequireOwnName(factory, attributes) && ok;
}

/// CURVE and SURFACE. Unlike other objects, they are persistent and exposed even when their name is taken.
template <class Object, auto Add>
bool BuildFunction(CSkinModelFactory& factory, const CAttributes& attributes, const char* noIdMessage) {
    bool ok = true;
    if (!IsWanted(factory, attributes, noIdMessage, ok))
        return ok;
    const char* id = attributes.GetAttribute("id");
    auto* object = new Object;
    ok = ReadDescription(factory, attributes, *object);
    SetToDefault(*object);
    ok = (factory.GetTargetModel().*Add)(id, object, &factory.GetUsedNames(), true) && ok;
    factory.RegisterPersistentAndExposed(id, attributes);
    return ok;
}

bool BuildCurve(CSkinModelFactory& factory, const CAttributes& attributes) {
    return BuildFunction<CCaptureCurve, &ISkinModel::AddCurve>(factory, attributes, "Cannot create curve, id field is empty.");
}

bool BuildSurface(CSkinModelFactory& factory, const CAttributes& attributes) {
    return BuildFunction<CCaptureSurface, &ISkinModel::AddSurface>(factory, attributes, "Cannot create surface, id field is empty.");
}

bool BuildString(CSkinModelFactory& factory, const CAttributes& attributes) {
    bool ok = true;
    if (!IsWanted(factory, attributes, "Cannot create string, id field is empty.", ok))
        return ok;
    const char* id = attributes.GetAttribute("id");
    auto* string = new CCaptureString;
    string->GetWritableInfo().SetDefaultValue(attributes.GetAttribute("default"));
    factory.ReadNameAndComment(string->GetWritableInfo(), attributes, "");
    SetToDefault(*string);
    factory.GetTargetModel().AddString(id, string, &factory.GetUsedNames(), true);
    factory.RegisterPersistentAndExposed(id, attributes);
    return true;
}

bool BuildParamAnimator(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id") || !HasText(attributes, "param_id"))
        return factory.ReportError({"Cannot create parameter animator, id or param_id field is empty."});
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;
    ISkinModel& model = factory.GetTargetModel();
    auto* animator = new CCaptureParamAnimation(model.GetTimerProvider());
    if (!model.AddParam(id, animator, &factory.GetUsedNames(), true))
        return false;
    factory.RegisterPersistentAndExposed(id, attributes);
    model.AddConnection(animator, false);
    animator->JoinGlides(factory.GetSkinModel().GetGlides());
    factory.ConnectLater<ICaptureParam>(attributes.GetAttribute("param_id"),
                                        [animator](ICaptureParam& target) { animator->Connect(&target); });
    bool ok = factory.ExposeRefreshTime(*animator, attributes);
    ok = factory.ExposeEnabledState(*animator, attributes) && ok;
    const int duration = Containers::GetIntAttribute(attributes, "duration_ms", -1);
    if (duration != -1)
        animator->SetDuration(duration);
    return ok;
}

/// `Source` is recorded by `Recorder`. The name of the source is that of an object even when there is none, so that it is
/// reported.
template <class Recorder, class Source, auto Add>
bool BuildRecorder(CSkinModelFactory& factory, const CAttributes& attributes, const char* noIdMessage, Source& notFound,
                   const char* sourceAttribute) {
    bool ok = true;
    if (!IsWanted(factory, attributes, noIdMessage, ok))
        return ok;
    const char* id = attributes.GetAttribute("id");
    ISkinModel& model = factory.GetTargetModel();
    auto* recorder = new Recorder(&notFound, model.GetTimerProvider());
    recorder->SetDuration(Containers::GetIntAttribute(attributes, "duration_ms", 5000));
    ok = factory.ExposeRefreshTime(*recorder, attributes);
    recorder->GetWritableInfo().SetComment(attributes.GetAttribute("comment"));
    recorder->GetWritableInfo().SetName(attributes.GetAttribute("name"));
    recorder->SetPaused(Containers::AttributeEquals(attributes, "paused", "true"));
    if (!(model.*Add)(id, recorder, &factory.GetUsedNames(), true))
        return false;
    factory.RegisterPersistentAndExposed(id, attributes);
    factory.ConnectLater<Source>(attributes.GetAttribute(sourceAttribute), [recorder](Source& source) { recorder->Connect(&source); });
    return ok &&
           factory.ExposeSetting(attributes, "paused", CSkinModelFactory::DescribeSwitch("running;paused", recorder->IsPaused()),
                                 std::make_unique<TCaptureValueWrapper<double>>(recorder, &Recorder::IsPaused, &Recorder::SetPaused));
}

bool BuildCurveOverTime(CSkinModelFactory& factory, const CAttributes& attributes) {
    return BuildRecorder<CCurveFromParamOverTime, IConstCaptureParam, &ISkinModel::AddConstCurveLink>(
        factory, attributes, "Cannot create curve, id field is empty.", factory.GetTargetModel().GetNotFoundParam(), "param_id");
}

bool BuildSurfaceOverTime(CSkinModelFactory& factory, const CAttributes& attributes) {
    return BuildRecorder<CCaptureSurfaceFromCurveOverTime, IConstCaptureCurve, &ISkinModel::AddConstSurfaceLink>(
        factory, attributes, "Cannot create surface, id field is empty.", factory.GetTargetModel().GetNotFoundCurve(), "curve_id");
}

/// Connects the sources in their order, up to the first whose name is missing.
template <class Object>
struct TSourceAttribute {
    const char* name;
    void (*connect)(CSkinModelFactory& factory, const char* id, Object& object);
};

template <class I, class Object, auto Set>
void ConnectSource(CSkinModelFactory& factory, const char* id, Object& object) {
    factory.ConnectLater<I>(id, [&object](I& source) { (object.*Set)(&source); });
}

template <class Object, std::size_t Count>
bool BuildValueParam(CSkinModelFactory& factory, const CAttributes& attributes, Object* object,
                     const TSourceAttribute<Object> (&sources)[Count], const char* missingMessage) {
    if (!factory.GetTargetModel().AddConstParamLink(attributes.GetAttribute("id"), object, &factory.GetUsedNames(), true))
        return false;
    for (const TSourceAttribute<Object>& source : sources) {
        const char* id = attributes.GetAttribute(source.name);
        if (!id)
            return factory.ReportError({missingMessage});
        source.connect(factory, id, *object);
    }
    return true;
}

bool BuildCurveValueParam(CSkinModelFactory& factory, const CAttributes& attributes) {
    using Param = CCaptureCurveValueParam;
    bool ok = true;
    if (!IsWanted(factory, attributes, "Cannot create curve, id field is empty.", ok))
        return ok;
    ISkinModel& model = factory.GetTargetModel();
    return BuildValueParam<Param>(factory, attributes, new Param(&model.GetNotFoundCurve(), &model.GetNotFoundParam()),
                                  {{"curve_id", &ConnectSource<IConstCaptureCurve, Param, &Param::SetCurve>},
                                   {"x_param_id", &ConnectSource<IConstCaptureParam, Param, &Param::SetXParam>}},
                                  "Cannot create curve, an id field is missing.");
}

bool BuildSurfaceValueParam(CSkinModelFactory& factory, const CAttributes& attributes) {
    using Param = CCaptureSurfaceValueParam;
    bool ok = true;
    if (!IsWanted(factory, attributes, "Cannot create surface, id field is empty.", ok))
        return ok;
    ISkinModel& model = factory.GetTargetModel();
    ICaptureParam& notFound = model.GetNotFoundParam();
    return BuildValueParam<Param>(factory, attributes, new Param(&model.GetNotFoundSurface(), &notFound, &notFound),
                                  {{"surface_id", &ConnectSource<IConstCaptureSurface, Param, &Param::SetSurface>},
                                   {"x_param_id", &ConnectSource<IConstCaptureParam, Param, &Param::SetXParam>},
                                   {"y_param_id", &ConnectSource<IConstCaptureParam, Param, &Param::SetYParam>}},
                                  "Cannot create surface, an id field is missing.");
}

/// Makes the objects used that these attributes name.
template <const char*... Names>
bool RequireSources(CSkinModelFactory& factory, const CAttributes& attributes) {
    (factory.RequireAttributeObject(attributes, Names), ...);
    return RequireOwnName(factory, attributes);
}

constexpr char kParam[] = "param_id";
constexpr char kCurve[] = "curve_id";
constexpr char kSurface[] = "surface_id";
constexpr char kXParam[] = "x_param_id";
constexpr char kYParam[] = "y_param_id";

constexpr SModelElement kElements[] = {
    {"PARAM", &RequireOwnName, &BuildParam},
    {"FORMULA_PARAM", &PreParseFormula<Math::IConstant>, &BuildFormula<Math::IConstant>},
    {"PARAM_ANIMATOR", &RequireSources<kParam>, &BuildParamAnimator},
    {"CURVE", &RequireOwnName, &BuildCurve},
    {"FORMULA_CURVE", &PreParseFormula<Math::IFunction>, &BuildFormula<Math::IFunction>},
    {"CURVE_FROM_PARAM_OVER_TIME", &RequireSources<kParam>, &BuildCurveOverTime},
    {"CURVE_VALUE_PARAM", &RequireSources<kCurve, kXParam>, &BuildCurveValueParam},
    {"SURFACE", &RequireOwnName, &BuildSurface},
    {"FORMULA_SURFACE", &PreParseFormula<Math::IBinaryFunction>, &BuildFormula<Math::IBinaryFunction>},
    {"SURFACE_FROM_CURVE_OVER_TIME", &RequireSources<kCurve>, &BuildSurfaceOverTime},
    {"SURFACE_VALUE_PARAM", &RequireSources<kSurface, kXParam, kYParam>, &BuildSurfaceValueParam},
    {"STRING", &RequireOwnName, &BuildString},
};

}

const std::span<const SModelElement> kObjectElements = kElements;

}
