#pragma once

#include <span>
#include <type_traits>

#include "core/CharString.h"
#include "core/CharStringTokenizer.h"
#include "SkinEngine/SkinModelFactory.h"

namespace Nexel::AppEngine {

/// What an element of the MODEL section does in each of the two passes; null for nothing.
struct SModelElement {
    using CHandler = bool (*)(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes);

    const char* name;
    /// Makes the names used that the element needs.
    CHandler preParse;
    CHandler build;
};

extern const std::span<const SModelElement> kObjectElements;
extern const std::span<const SModelElement> kLinkElements;
extern const std::span<const SModelElement> kActionElements;
extern const std::span<const SModelElement> kGroupElements;

// What their handlers share.

inline bool HasText(const Containers::IConstNamedAttributes& attributes, const char* name) {
    const char* text = attributes.GetAttribute(name);
    return text && *text;
}

/// The object's own name, when something outside the skin wants it.
bool RequireOwnName(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes);

/// Calls back with each name between ";", empty ones included.
template <class Callback>
void ForEachName(const char* names, Callback callback) {
    const Core::CCharString text(names);
    Core::CCharStringTokenizer name(text, ';');
    for (name.First(); !name.IsDone(); name.Next())
        callback(name.GetToken().GetString());
}

/// Calls back with `type` (a std::type_identity of the read-only interface) and the name of all that a formula refers to.
template <class Formula, class Callback>
void ForEachFormulaName(const Formula& formula, Callback callback) {
    const auto walk = [&callback](Containers::IConstValueIterator<const char*>* iterator, auto type) {
        const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(iterator);
        for (name->First(); !name->IsEnd(); name->Next())
            callback(type, name->GetValue());
    };
    walk(formula.CreateConstantParameterNamesIterator(), std::type_identity<DataModel::IConstCaptureParam>());
    walk(formula.CreateFunctionParameterNamesIterator(), std::type_identity<DataModel::IConstCaptureCurve>());
    walk(formula.CreateBinaryFunctionParameterNamesIterator(), std::type_identity<DataModel::IConstCaptureSurface>());
}

/// Makes the names of a formula used. False, and reported for that element, when it did not compile.
template <class Formula>
bool RequireFormulaNames(CSkinModelFactory& factory, const char* id, const std::unique_ptr<Formula>& formula) {
    if (!formula)
        return factory.ReportError({id, ": cannot create object (invalid formula)"});
    ForEachFormulaName(*formula, [&factory](auto, const char* name) { factory.GetUsedNames().Expose(name); });
    return true;
}

/// Binds the names of a formula object once all objects exist.
template <class Object>
void ConnectFormulaNames(CSkinModelFactory& factory, const typename Object::CFormula& formula, Object& object) {
    ForEachFormulaName(formula, [&]<class I>(std::type_identity<I>, const char* name) {
        factory.ConnectLater<I>(
            name, [&object, name = Core::CCharString(name)](const I& source) { object.ConnectParameter(name.GetString(), source); });
    });
}

}
