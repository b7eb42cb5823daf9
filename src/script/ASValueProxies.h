#pragma once

#include <string>

#include "datamodel/IAction.h"
#include "datamodel/ICaptureObject.h"
#include "script/ASProxyBase.h"
#include "script/ScriptException.h"

namespace Nexel::AppEngineAngelScript {

/// A proxy that only reads its object, which may be null from the start.
template <class I>
class TASConstProxy : public CASProxyBase {
public:
    void Invalidate() override { m_object = nullptr; }

protected:
    TASConstProxy(CASProxyBlock& block, int kind, I* object) : CASProxyBase(block, kind), m_object(object) {}

    /// Null, and the script stops, when the object is gone.
    I* GetObject() const {
        if (!m_object)
            ReportDeadObject();
        return m_object;
    }

private:
    I* m_object;
};

/// The same for an object that can also be written. `TConst` is the proxy that reads.
template <class I, class TConst>
class TASProxy : public TConst {
public:
    void Invalidate() override {
        TConst::Invalidate();
        m_object = nullptr;
    }

protected:
    TASProxy(CASProxyBlock& block, int kind, I* object) : TConst(block, object), m_object(object) { this->m_kind = kind; }

    I* GetWritableObject() const {
        AngelScriptEngine::CountWrite();
        if (!m_object)
            this->ReportDeadObject();
        return m_object;
    }

private:
    I* m_object;
};

/// "ConstParam": a number in calculations.
class CASConstCaptureParamProxy : public TASConstProxy<DataModel::IConstCaptureParam> {
public:
    CASConstCaptureParamProxy(CASProxyBlock& block, DataModel::IConstCaptureParam* param) : TASConstProxy(block, 2, param) {}

    double GetValue() const;

    static const char* GetScriptTypeName() { return "ConstParam"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    double Add(double value) const { return GetValue() + value; }
    double Subtract(double value) const { return GetValue() - value; }
    double Multiply(double value) const { return GetValue() * value; }
    double Divide(double value) const { return GetValue() / value; }
};

/// "Param": can also be assigned. Each assignment is a change of its own, without a gesture around it.
class CASCaptureParamProxy : public TASProxy<DataModel::ICaptureParam, CASConstCaptureParamProxy> {
public:
    CASCaptureParamProxy(CASProxyBlock& block, DataModel::ICaptureParam* param) : TASProxy(block, 1, param) {}

    CASCaptureParamProxy& SetValue(double value);

    static const char* GetScriptTypeName() { return "Param"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    CASCaptureParamProxy& SetFlag(bool value) { return SetValue(value ? 1 : 0); }
    CASCaptureParamProxy& Increase() { return SetValue(GetValue() + 1); }
    CASCaptureParamProxy& Decrease() { return SetValue(GetValue() - 1); }
    CASCaptureParamProxy& AddAssign(double value) { return SetValue(GetValue() + value); }
    CASCaptureParamProxy& SubtractAssign(double value) { return SetValue(GetValue() - value); }
    CASCaptureParamProxy& MultiplyAssign(double value) { return SetValue(GetValue() * value); }
    CASCaptureParamProxy& DivideAssign(double value) { return SetValue(GetValue() / value); }
};

/// "ConstString".
class CASConstCaptureStringProxy : public TASConstProxy<DataModel::IConstCaptureString> {
public:
    CASConstCaptureStringProxy(CASProxyBlock& block, DataModel::IConstCaptureString* string) : TASConstProxy(block, 4, string) {}

    /// Never null.
    const char* GetText() const;

    static const char* GetScriptTypeName() { return "ConstString"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    std::string AddString(const CASConstCaptureStringProxy& other) const;
    std::string AddText(const std::string& text) const;
};

/// "String".
class CASCaptureStringProxy : public TASProxy<DataModel::ICaptureString, CASConstCaptureStringProxy> {
public:
    CASCaptureStringProxy(CASProxyBlock& block, DataModel::ICaptureString* string) : TASProxy(block, 3, string) {}

    CASCaptureStringProxy& SetText(const std::string& text);

    static const char* GetScriptTypeName() { return "String"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    CASCaptureStringProxy& SetString(const CASConstCaptureStringProxy& other);
    CASCaptureStringProxy& AddAssignString(const CASConstCaptureStringProxy& other);
    CASCaptureStringProxy& AddAssignText(const std::string& text);
};

/// A proxy of a curve or a surface is called like a function, with one number or two.
template <class T, class I, class... TArguments>
class TASConstFunctionProxy : public TASConstProxy<I> {
public:
    using TASConstProxy<I>::GetObject;

    static constexpr const char* kCallDeclaration = sizeof...(TArguments) == 1 ? "double opCall(double)const"
                                                                               : "double opCall(double,double)const";
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

    double Evaluate(TArguments... arguments) const {
        I* object = GetObject();
        return object ? object->GetValue().GetValue(arguments...) : 0;
    }

protected:
    using TASConstProxy<I>::TASConstProxy;
};

/// Can be assigned from a proxy of either kind: it gets a copy of that one's current function.
template <class T, class I, class TConst>
class TASFunctionProxy : public TASProxy<I, TConst> {
public:
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

    T& Assign(const TConst& other) {
        const auto* source = other.GetObject();
        I* target = this->GetWritableObject();
        if (source && target)
            target->SetValue(source->GetValue());
        return static_cast<T&>(*this);
    }

protected:
    using TASProxy<I, TConst>::TASProxy;
};

/// "ConstCurve".
class CASConstCaptureCurveProxy : public TASConstFunctionProxy<CASConstCaptureCurveProxy, DataModel::IConstCaptureCurve, double> {
public:
    CASConstCaptureCurveProxy(CASProxyBlock& block, DataModel::IConstCaptureCurve* curve) : TASConstFunctionProxy(block, 6, curve) {}
    static const char* GetScriptTypeName() { return "ConstCurve"; }
};

/// "Curve".
class CASCaptureCurveProxy : public TASFunctionProxy<CASCaptureCurveProxy, DataModel::ICaptureCurve, CASConstCaptureCurveProxy> {
public:
    CASCaptureCurveProxy(CASProxyBlock& block, DataModel::ICaptureCurve* curve) : TASFunctionProxy(block, 5, curve) {}
    static const char* GetScriptTypeName() { return "Curve"; }
};

/// "ConstSurface".
class CASConstCaptureSurfaceProxy
    : public TASConstFunctionProxy<CASConstCaptureSurfaceProxy, DataModel::IConstCaptureSurface, double, double> {
public:
    CASConstCaptureSurfaceProxy(CASProxyBlock& block, DataModel::IConstCaptureSurface* surface)
        : TASConstFunctionProxy(block, 8, surface) {}
    static const char* GetScriptTypeName() { return "ConstSurface"; }
};

/// "Surface".
class CASCaptureSurfaceProxy
    : public TASFunctionProxy<CASCaptureSurfaceProxy, DataModel::ICaptureSurface, CASConstCaptureSurfaceProxy> {
public:
    CASCaptureSurfaceProxy(CASProxyBlock& block, DataModel::ICaptureSurface* surface) : TASFunctionProxy(block, 7, surface) {}
    static const char* GetScriptTypeName() { return "Surface"; }
};

/// "Action": is called like a function.
class CASConstActionProxy : public TASConstProxy<DataModel::Objects::IConstAction> {
public:
    CASConstActionProxy(CASProxyBlock& block, DataModel::Objects::IConstAction* action) : TASConstProxy(block, 9, action) {}

    static const char* GetScriptTypeName() { return "Action"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    void Execute();
};

}
