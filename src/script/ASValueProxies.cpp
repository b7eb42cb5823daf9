#include "script/ASValueProxies.h"

#include "math/IFunction.h"
#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {
namespace {

/// What all `Register` functions do around the type's own operations. `TBase` is the proxy whose operations it has as well.
template <class TBase, class T, class F>
bool RegisterType(asIScriptEngine* engine, const char* className, F addOperations) {
    const char* name = className ? className : T::GetScriptTypeName();
    if (!TBase::Register(engine, name))
        return false;
    CScriptType type(*engine, name);
    addOperations(type);
    if (className)
        type.AddConversion(T::GetScriptTypeName());
    return type.IsOk();
}

double ConvertParam(const CASConstCaptureParamProxy& param) {
    return param.GetValue();
}
std::string ConvertString(const CASConstCaptureStringProxy& string) {
    return string.GetText();
}

}

double CASConstCaptureParamProxy::GetValue() const {
    const DataModel::IConstCaptureParam* param = GetObject();
    return param ? param->GetValue() : 0;
}

bool CASConstCaptureParamProxy::Register(asIScriptEngine* engine, const char* className) {
    using T = CASConstCaptureParamProxy;
    return RegisterType<CASProxyBase, T>(engine, className, [](CScriptType& type) {
        type.AddFunction("double opImplConv() const", asFUNCTION(ConvertParam))
            .Add("double opAdd(double) const", asMETHOD(T, Add))
            .Add("double opSub(double) const", asMETHOD(T, Subtract))
            .Add("double opMul(double) const", asMETHOD(T, Multiply))
            .Add("double opDiv(double) const", asMETHOD(T, Divide));
    });
}

CASCaptureParamProxy& CASCaptureParamProxy::SetValue(double value) {
    if (DataModel::ICaptureParam* param = GetWritableObject())
        param->SetValue(value);
    return *this;
}

bool CASCaptureParamProxy::Register(asIScriptEngine* engine, const char* className) {
    using T = CASCaptureParamProxy;
    return RegisterType<CASConstCaptureParamProxy, T>(engine, className, [](CScriptType& type) {
        type.Add("Param &opAssign(double)", asMETHOD(T, SetValue))
            .Add("Param &opAssign(bool)", asMETHOD(T, SetFlag))
            .Add("Param &opPostInc()", asMETHOD(T, Increase))
            .Add("Param &opPostDec()", asMETHOD(T, Decrease))
            .Add("Param &opAddAssign(double)", asMETHOD(T, AddAssign))
            .Add("Param &opSubAssign(double)", asMETHOD(T, SubtractAssign))
            .Add("Param &opMulAssign(double)", asMETHOD(T, MultiplyAssign))
            .Add("Param &opDivAssign(double)", asMETHOD(T, DivideAssign));
    });
}

const char* CASConstCaptureStringProxy::GetText() const {
    const DataModel::IConstCaptureString* string = GetObject();
    const char* text = string ? string->GetValue() : nullptr;
    return text ? text : "";
}

std::string CASConstCaptureStringProxy::AddString(const CASConstCaptureStringProxy& other) const {
    return std::string(GetText()) + other.GetText();
}
std::string CASConstCaptureStringProxy::AddText(const std::string& text) const {
    return GetText() + text;
}

bool CASConstCaptureStringProxy::Register(asIScriptEngine* engine, const char* className) {
    using T = CASConstCaptureStringProxy;
    return RegisterType<CASProxyBase, T>(engine, className, [](CScriptType& type) {
        type.AddFunction("string opImplConv() const", asFUNCTION(ConvertString))
            .Add("string opAdd(const ConstString &in) const", asMETHOD(T, AddString))
            .Add("string opAdd(const string &in) const", asMETHOD(T, AddText));
    });
}

CASCaptureStringProxy& CASCaptureStringProxy::SetText(const std::string& text) {
    if (DataModel::ICaptureString* string = GetWritableObject())
        string->SetValue(text.c_str());
    return *this;
}
CASCaptureStringProxy& CASCaptureStringProxy::SetString(const CASConstCaptureStringProxy& other) {
    return SetText(other.GetText());
}
CASCaptureStringProxy& CASCaptureStringProxy::AddAssignString(const CASConstCaptureStringProxy& other) {
    return SetText(std::string(GetText()) + other.GetText());
}
CASCaptureStringProxy& CASCaptureStringProxy::AddAssignText(const std::string& text) {
    return SetText(GetText() + text);
}

bool CASCaptureStringProxy::Register(asIScriptEngine* engine, const char* className) {
    using T = CASCaptureStringProxy;
    return RegisterType<CASConstCaptureStringProxy, T>(engine, className, [](CScriptType& type) {
        type.Add("String &opAssign(const string&)", asMETHOD(T, SetText))
            .Add("String &opAssign(const ConstString&)", asMETHOD(T, SetString))
            .Add("String &opAddAssign(const ConstString&)", asMETHOD(T, AddAssignString))
            .Add("String &opAddAssign(const string&)", asMETHOD(T, AddAssignText));
    });
}

template <class T, class I, class... TArguments>
bool TASConstFunctionProxy<T, I, TArguments...>::Register(asIScriptEngine* engine, const char* className) {
    return RegisterType<CASProxyBase, T>(engine, className,
                                         [](CScriptType& type) { type.Add(kCallDeclaration, asMETHOD(T, Evaluate)); });
}

template <class T, class I, class TConst>
bool TASFunctionProxy<T, I, TConst>::Register(asIScriptEngine* engine, const char* className) {
    return RegisterType<CASProxyBase, T>(engine, className, [](CScriptType& type) {
        const std::string assign = T::GetScriptTypeName() + std::string(" &opAssign(const ");
        type.Add(TConst::kCallDeclaration, asMETHOD(T, Evaluate))
            .AddConversion(TConst::GetScriptTypeName())
            .Add((assign + T::GetScriptTypeName() + " & )").c_str(), asMETHOD(T, Assign))
            .Add((assign + TConst::GetScriptTypeName() + " & )").c_str(), asMETHOD(T, Assign));
    });
}

template class TASConstFunctionProxy<CASConstCaptureCurveProxy, DataModel::IConstCaptureCurve, double>;
template class TASConstFunctionProxy<CASConstCaptureSurfaceProxy, DataModel::IConstCaptureSurface, double, double>;
template class TASFunctionProxy<CASCaptureCurveProxy, DataModel::ICaptureCurve, CASConstCaptureCurveProxy>;
template class TASFunctionProxy<CASCaptureSurfaceProxy, DataModel::ICaptureSurface, CASConstCaptureSurfaceProxy>;

void CASConstActionProxy::Execute() {
    AngelScriptEngine::CountWrite();
    if (DataModel::Objects::IConstAction* action = GetObject())
        action->Execute();
}

bool CASConstActionProxy::Register(asIScriptEngine* engine, const char* className) {
    return RegisterType<CASProxyBase, CASConstActionProxy>(
        engine, className, [](CScriptType& type) { type.Add("void opCall()", asMETHOD(CASConstActionProxy, Execute)); });
}

}
