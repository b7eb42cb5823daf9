#include "core/TypeSerializer.h"
#include "core/XmlDataObject.h"
#include "math/Formula.h"

#include <limits>
#include <memory>
#include <string>

// Takes any bytes as a stored function and as a formula, and uses whatever comes of them. Built by hand:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc -I. tests/math/fuzz/Functions.cpp
//         src/core/*.cpp src/math/*.cpp -ltinyxml2 -lxerces-c -ldl -o fuzz
//     ./fuzz -close_fd_mask=2 -max_len=4000 CORPUS
//
// It won't guess a class identifier: begin the corpus with the documents of StoredFunctions.cpp and a few formulas.
// Keep what it finds as a case of the tests.

using namespace Nexel::Math;
using namespace Nexel::Serialization;

namespace {

using Limits = std::numeric_limits<double>;
constexpr double kArguments[] = {0, -0.5, -3, 1e300, -Limits::denorm_min(), -Limits::infinity(), Limits::quiet_NaN()};

void Evaluate(const IConstant& constant) {
    constant.GetValue();
}

void Evaluate(const IFunction& curve) {
    for (const double x : kArguments)
        curve.GetValue(x);
}

void Evaluate(const IBinaryFunction& surface) {
    for (const double x : kArguments)
        surface.GetValue(x, -x);
}

template <class I>
void Use(const I& function) {
    const std::unique_ptr<I> clone(function.Clone());
    Evaluate(*clone);
    CXmlDataObject document("r", kXmlAttributes);
    CTypeSerializer(clone.get()).Serialize(document);
}

/// Reads a function, and then what the document has under "next" over it, as a preset is loaded over a setting.
template <class I>
void Read(CXmlDataObject& document) {
    Nexel::Core::TOwnershipWithClone<const I> holder;
    TOwnershipWithCloneTypeDeSerializer<I> reader(holder);
    reader.DeSerialize(document);
    if (holder.GetObject())
        Use(*holder.GetObject());
    document.ReadObject("next", reader);
    if (holder.GetObject())
        Use(*holder.GetObject());
}

template <class I>
void Bind(TIParametrizedFunction<I>* compiled) {
    const std::unique_ptr<TIParametrizedFunction<I>> formula(compiled);
    if (!formula)
        return;
    const std::unique_ptr<IFunction> curve(CreateFunctionFromFormula("x + 1", "x"));
    for (int round = 0; round < 2; ++round) {
        formula->SetConstantParameter("a", -1);
        formula->SetFunctionParameter("f", *curve);
        Use(*formula->GetFunction());
    }
}

}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(bytes), size);
    CXmlDataObject document("r", kXmlAttributes);
    if (document.LoadFromMemory(text.c_str(), -1)) {
        Read<IConstant>(document);
        Read<IFunction>(document);
        Read<IBinaryFunction>(document);
    }
    Bind(CreateParametrizedConstantFromFormula(text.c_str()));
    Bind(CreateParametrizedFunctionFromFormula(text.c_str(), "x"));
    Bind(CreateParametrizedBinaryFunctionFromFormula(text.c_str(), "x", "y"));
    return 0;
}
