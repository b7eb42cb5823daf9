#include <gtest/gtest.h>

#include <limits>

#include "Fixtures.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/Function.h"
#include "math/FunctionProxy.h"
#include "math/FunctionsCombination.h"
#include "math/FunctionsComposition.h"
#include "math/FunctionsOperation.h"
#include "math/JoinedFunctions.h"

namespace Nexel::Math {
namespace {

using Serialization::CMemDataObject;

constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

IFunction* Negate() {
    return TFunction<&FunctionsLibrary::Negate>::GetInstance().Clone();
}
IFunction* Constant(double value) {
    return new CConstantFunction(value);
}
template <BinaryFunction F>
IBinaryFunction* Binary() {
    return TBinaryFunction<F>::GetInstance().Clone();
}

/// An aggregate that owns these functions.
template <class A>
A Make(std::initializer_list<IFunction*> functions) {
    A aggregate(static_cast<int>(functions.size()), true);
    int index = 0;
    for (IFunction* function : functions)
        aggregate.SetFunction(index++, function);
    return aggregate;
}

TEST(CompositeFunctions, Values) {
    const auto line = [](double a, double b) { return new CAffineFunction(a, b); };
    const struct {
        const char* what;
        double value;
        double expected;
    } cases[] = {
        {"a line", CAffineFunction(2, -1).GetValue(3), 5},
        {"a constant at no number", CConstantFunction(-120).GetValue(kNaN), -120},
        {"slot 0 first", Make<CFunctionsComposition>({Negate(), Constant(3)}).GetValue(7), 3},
        {"slot 0 first, swapped", Make<CFunctionsComposition>({Constant(3), Negate()}).GetValue(7), -3},
        {"an empty slot passes on", Make<CFunctionsComposition>({Negate(), nullptr, line(1, 1)}).GetValue(7), -6},
        {"no slot at all", CFunctionsComposition().GetValue(7), 7},
        {"sum", Make<CFunctionsSum>({line(1, 0), Constant(2), line(1, 0)}).GetValue(5), 12},
        {"difference from slot 0", Make<CFunctionsDiff>({line(1, 0), Constant(2), Constant(1)}).GetValue(5), 2},
        {"difference over an empty slot", Make<CFunctionsDiff>({line(1, 0), nullptr, Constant(1)}).GetValue(5), 4},
        {"product with an empty first slot", Make<CFunctionsProduct>({nullptr, Constant(1)}).GetValue(5), 0},
        {"ratio by zero", Make<CFunctionsRatio>({Constant(1), line(1, 0)}).GetValue(0), kInfinity},
        {"sum of nothing", CFunctionsSum().GetValue(5), 0},
        {"function of a surface",
         CBinaryFunctionComposition(TFunction<&FunctionsLibrary::Abs>::GetInstance().Clone(), Binary<&FunctionsLibrary::Sum>(), true)
             .GetValue(-2, -3),
         5},
        {"the first value is the first argument",
         CBinaryFunctionsCombination(Binary<&FunctionsLibrary::X>(), Binary<&FunctionsLibrary::Y>(),
                                     Binary<&FunctionsLibrary::Difference>(), true)
             .GetValue(2, 3),
         -1},
        {"a new proxy", CFunctionProxy().GetValue(7), 7},
        {"a new proxy of two arguments", CBinaryFunctionProxy().GetValue(2, 3), 2.5},
        {"a new composition of constants", CConstantComposition().GetValue(), 0},
        {"a new combination", CFunctionsCombination().GetValue(7), 7},
        {"a new combination of constants", CConstantsCombination().GetValue(), 0},
    };
    for (const auto& [what, value, expected] : cases)
        EXPECT_EQ(value, expected) << what;
}

TEST(CompositeFunctions, JoinedAtTheirJunctions) {
    CJoinedFunctions joined = Make<CJoinedFunctions>({Constant(0), Constant(1), Constant(2)});
    const auto expect = [&joined](std::initializer_list<std::pair<double, double>> values) {
        for (const auto& [x, expected] : values)
            EXPECT_EQ(joined.GetValue(x), expected) << "at " << x;
    };
    joined.SetJunction(0, 0);
    joined.SetJunction(1, 10);
    expect({{-1, 0}, {0, 0}, {5, 1}, {10, 1}, {11, 2}, {kNaN, 0}});
    joined.SetJunction(0, 10);
    joined.SetJunction(1, 0);
    expect({{5, 0}, {11, 2}});

    joined.SetJunction(2, 99);
    EXPECT_EQ(joined.GetJunction(2), 0);
    joined.SetCount(2);
    joined.SetCount(3);
    EXPECT_EQ(joined.GetJunction(0), 10);
    EXPECT_EQ(joined.GetJunction(1), 0) << "a new junction, not the old one";
    expect({{11, 0}});
}

// Reading once made junctions at 0, so that the last function covered everything above.
TEST(CompositeFunctions, JunctionsAreNotInDocuments) {
    CMemDataObject document;
    ASSERT_TRUE(Make<CJoinedFunctions>({Constant(1), Constant(2), Constant(3)}).Serialize(document));
    CJoinedFunctions read;
    ASSERT_TRUE(read.DeSerialize(document));
    EXPECT_EQ(read.GetCount(), 3);
    EXPECT_EQ(read.GetValue(5), 1) << "function 0 everywhere";

    CJoinedFunctions joined = Make<CJoinedFunctions>({Constant(7), Constant(8)});
    joined.SetJunction(0, 10);
    ASSERT_TRUE(joined.DeSerialize(document));
    EXPECT_EQ(joined.GetValue(5), 1);
    EXPECT_EQ(joined.GetValue(11), 2);
}

// Reading fewer functions than there are junctions once selected a slot behind the last one.
TEST(CompositeFunctions, JoinedWithMoreJunctionsThanFunctions) {
    CMemDataObject document;
    ASSERT_TRUE(Make<CJoinedFunctions>({Constant(7)}).Serialize(document));
    CJoinedFunctions joined(4, true);
    ASSERT_TRUE(joined.DeSerialize(document));
    EXPECT_EQ(joined.GetValue(100), 7);
    EXPECT_EQ(CJoinedFunctions(2, true).GetValue(1), 0);
}

TEST(CompositeFunctions, AggregatesDeleteWhatTheyOwn) {
    const int before = CCountedFunction::alive;
    CCountedFunction shared(2);
    {
        CFunctionsComposition borrowed(1, false);
        borrowed.SetFunction(0, &shared);
        const std::unique_ptr<CFunctionsComposition> copy(borrowed.Clone());
        EXPECT_EQ(CCountedFunction::alive, before + 2);
        EXPECT_EQ(copy->GetValue(3), 6);

        copy->SetFunction(0, copy->GetFunction(0));
        EXPECT_EQ(copy->GetValue(3), 6);
        copy->SetCount(3);
        EXPECT_EQ(copy->GetFunction(2), nullptr);
        copy->SetFunction(5, &shared);
        copy->SetFunction(2, new CCountedFunction(5));
        EXPECT_EQ(copy->GetValue(1), 10);
        copy->SetCount(2);
        copy->SetCount(3);
        EXPECT_EQ(copy->GetFunction(2), nullptr);
        EXPECT_EQ(CCountedFunction::alive, before + 2);
    }
    EXPECT_EQ(CCountedFunction::alive, before + 1);
}

TEST(CompositeFunctions, ProxiesDeleteWhatTheyOwn) {
    const int before = CCountedFunction::alive;
    CCountedFunction shared(2);
    {
        CFunctionProxy proxy(&shared, false);
        auto* own = new CCountedFunction(3);
        proxy.SetFunction(own, true);
        proxy.SetFunction(own, true);
        EXPECT_EQ(proxy.GetValue(1), 3);
        const std::unique_ptr<IFunction> copy(proxy.Clone());
        proxy.SetFunction(&shared, false);
        EXPECT_EQ(copy->GetValue(1), 3);
    }
    EXPECT_EQ(CCountedFunction::alive, before + 1);
}

TEST(CompositeFunctions, ComeBackFromDocuments) {
    CFunctionsCombination combination(Negate(), Constant(2), Binary<&FunctionsLibrary::Product>(), true);
    CFunctionProxy proxy(new CAffineFunction(3, 4), true);
    CFunctionsComposition nested = Make<CFunctionsComposition>(
        {combination.Clone(), nullptr, proxy.Clone(), Make<CFunctionsDiff>({Constant(1), new CAffineFunction(1, 0)}).Clone()});
    const std::unique_ptr<IFunction> read = WriteAndRead<IFunction>(nested);
    ASSERT_TRUE(read);
    for (double x : {-1.0, 0.0, 2.5})
        EXPECT_EQ(read->GetValue(x), 1 - (3 * (-x * 2) + 4));

    const CBinaryFunctionsCombination surface(new CBinaryFunctionComposition(Negate(), Binary<&FunctionsLibrary::X>(), true),
                                              new CConstantBinaryFunction(2.5), Binary<&FunctionsLibrary::Sum>(), true);
    const std::unique_ptr<IBinaryFunction> readSurface = WriteAndRead<IBinaryFunction>(surface);
    ASSERT_TRUE(readSurface);
    EXPECT_EQ(readSurface->GetValue(1, 9), 1.5);

    const CConstantsCombination constant(new CConstantComposition(Negate(), new CConstant(4), true), new CConstant(1),
                                         Binary<&FunctionsLibrary::Difference>(), true);
    const std::unique_ptr<IConstant> readConstant = WriteAndRead<IConstant>(constant);
    ASSERT_TRUE(readConstant);
    EXPECT_EQ(readConstant->GetValue(), -5);
}

/// Reads a document without values into an object, as a full and as an incremental one.
template <class C, class Evaluate>
void ExpectMissing(const C& object, Evaluate evaluate, double reset, bool incrementalResult = true) {
    SCOPED_TRACE(C::kTypeName);
    const double before = evaluate(object);
    C incremental(object);
    CIncrementalDocument changes;
    EXPECT_EQ(incremental.DeSerialize(changes), incrementalResult);
    EXPECT_EQ(evaluate(incremental), before);

    C full(object);
    CMemDataObject document;
    EXPECT_FALSE(full.DeSerialize(document));
    EXPECT_EQ(evaluate(full), reset);
}

TEST(CompositeFunctions, MissingValuesAreResetByFullDocumentsOnly) {
    const auto at3 = [](const IFunction& function) { return function.GetValue(3); };
    const auto at35 = [](const IBinaryFunction& function) { return function.GetValue(3, 5); };
    const auto value = [](const IConstant& constant) { return constant.GetValue(); };
    ExpectMissing(CConstant(5), value, 0);
    ExpectMissing(CConstantFunction(5), at3, 0);
    ExpectMissing(CAffineFunction(2, 1), at3, 0);
    ExpectMissing(CFunctionProxy(Negate(), true), at3, 3);
    ExpectMissing(CBinaryFunctionProxy(Binary<&FunctionsLibrary::Y>(), true), at35, 4);
    ExpectMissing(Make<CFunctionsComposition>({Negate()}), at3, 3);
    ExpectMissing(CBinaryFunctionComposition(Negate(), Binary<&FunctionsLibrary::Y>(), true), at35, 4);
    ExpectMissing(CConstantComposition(Negate(), new CConstant(5), true), value, 0, false);
    ExpectMissing(CFunctionsCombination(Negate(), Constant(2), Binary<&FunctionsLibrary::Product>(), true), at3, 3);
    ExpectMissing(CConstantsCombination(new CConstant(1), new CConstant(2), Binary<&FunctionsLibrary::Sum>(), true), value, 0);

    CAffineFunction line(2, 1);
    CMemDataObject onlyOffset;
    onlyOffset.WriteDouble("b", 4);
    EXPECT_FALSE(line.DeSerialize(onlyOffset));
    EXPECT_EQ(line, CAffineFunction(0, 4));
}

// Damaged presets once left these members without a function, and evaluating them ended the process.
TEST(CompositeFunctions, MembersStoredAsNullBecomeDefaults) {
    CMemDataObject document;
    for (const char* name : {"function", "binaryFunction", "constFunction", "value"}) {
        document.WriteObject(name, Serialization::CTypeSerializer(nullptr));
    }
    CBinaryFunctionComposition surface(Negate(), Binary<&FunctionsLibrary::Y>(), true);
    EXPECT_TRUE(surface.DeSerialize(document));
    EXPECT_EQ(surface.GetValue(3, 5), 4);
    CConstantComposition constant(Negate(), new CConstant(5), true);
    EXPECT_TRUE(constant.DeSerialize(document));
    EXPECT_EQ(constant.GetValue(), 0);
    CFunctionProxy proxy(Negate(), true);
    EXPECT_TRUE(proxy.DeSerialize(document));
    EXPECT_EQ(proxy.GetValue(3), 3);
}

TEST(CompositeFunctions, ReadingNeverChangesBorrowedFunctions) {
    CAffineFunction shared(1, 0);
    CMemDataObject document;
    ASSERT_TRUE(Make<CFunctionsComposition>({new CAffineFunction(5, 0), nullptr, Constant(9)}).Serialize(document));

    CFunctionsComposition borrower(1, false);
    borrower.SetFunction(0, &shared);
    ASSERT_TRUE(borrower.DeSerialize(document));
    EXPECT_EQ(shared.a, 1);
    EXPECT_TRUE(borrower.IsOwner());
    ASSERT_EQ(borrower.GetCount(), 3);
    EXPECT_EQ(borrower.GetFunction(1), nullptr);

    IBinaryFunction& sum = TBinaryFunction<&FunctionsLibrary::Sum>::GetInstance();
    CFunctionsCombination combination(&shared, &shared, &sum, false);
    CMemDataObject first;
    first.WriteObject("func1", Serialization::CTypeSerializer(&static_cast<const IFunction&>(CAffineFunction(5, 0))));
    EXPECT_FALSE(combination.DeSerialize(first));
    EXPECT_EQ(shared.a, 1);
    EXPECT_EQ(combination.GetValue(1), 3) << "the average of 5x and the default x";
}

TEST(CompositeFunctions, ReadingUpdatesOwnFunctionsInPlace) {
    CFunctionsComposition composition = Make<CFunctionsComposition>({new CAffineFunction(1, 0), Constant(1), Constant(2)});
    const IFunction* line = composition.GetFunction(0);
    CMemDataObject document;
    ASSERT_TRUE(Make<CFunctionsComposition>({new CAffineFunction(5, 0), Negate()}).Serialize(document));
    ASSERT_TRUE(composition.DeSerialize(document));
    EXPECT_EQ(composition.GetFunction(0), line);
    EXPECT_EQ(composition.GetCount(), 2);
    EXPECT_EQ(composition.GetValue(1), -5);
}

TEST(CompositeFunctions, AnUnknownClassReadsAsFailure) {
    CMemDataObject document;
    const CCountedFunction unregistered;
    CFunctionsComposition source(2, false);
    CAffineFunction line(5, 0);
    source.SetFunction(0, &line);
    source.SetFunction(1, const_cast<CCountedFunction*>(&unregistered));
    ASSERT_TRUE(source.Serialize(document));

    CFunctionsComposition read = Make<CFunctionsComposition>({Negate()});
    EXPECT_FALSE(read.DeSerialize(document));
    EXPECT_EQ(read.GetCount(), 0);
}

}
}
