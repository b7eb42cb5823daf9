#pragma once

#include <type_traits>

#include "math/FunctionsLibrary.h"
#include "math/IFunction.h"

namespace Nexel::Math {

template <class F>
struct SLibraryEntry {
    F function;
    const char* typeName;
    const char* typeId;
};

using UnaryFunction = double (*)(double);
using BinaryFunction = double (*)(double, double);

// clang-format off
/// The library functions that exist as objects. Stored presets name them by these identifiers.
#define NEXEL_ENTRY(NAME, ID) {&FunctionsLibrary::NAME, "TFunction<&FunctionsLibrary::" #NAME ">", ID}
inline constexpr SLibraryEntry<UnaryFunction> kUnaryFunctions[] = {
    NEXEL_ENTRY(Identity, "{83A9F6B1-2360-44f2-9EA2-C0A75A47A554}"),
    NEXEL_ENTRY(Negate, "{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}"),
    NEXEL_ENTRY(Square, "{F31A0DDB-1670-420a-AA0B-4AED41271DBC}"),
    NEXEL_ENTRY(SquareRoot, "{9BA5267D-D300-4315-8C25-BDF46423F139}"),
    NEXEL_ENTRY(Exp, "{40211AEA-B310-4254-BE94-B7E5B99CE707}"),
    NEXEL_ENTRY(Log, "{7367BBAB-A156-48b9-A512-4F1912C56839}"),
    NEXEL_ENTRY(NormExp, "{FB1F81BF-F8E7-40ba-8EBE-403988A2E994}"),
    NEXEL_ENTRY(NormLog, "{94E073D9-BACD-49be-B08C-A70980F5E84E}"),
    NEXEL_ENTRY(NormExp1, "{8D0E0F88-5C79-4f48-AD24-1C6BE1A8904B}"),
    NEXEL_ENTRY(NormLog1, "{10DF14BD-357A-4458-905B-369AD2FD8B21}"),
    NEXEL_ENTRY(NormExp2, "{47C095AC-4502-4b60-97D3-B3D3F3A7A87A}"),
    NEXEL_ENTRY(NormLog2, "{716AB1B3-FEA8-4dec-B3EA-99B1CCDF852D}"),
    NEXEL_ENTRY(NormExp3, "{F9CA1474-22AE-400b-AFC8-D9A077738A81}"),
    NEXEL_ENTRY(NormLog3, "{7F4CF089-3DF2-40e4-83F3-736603B40160}"),
    NEXEL_ENTRY(TodB, "{9C5BC273-DBD2-4900-B2C7-BAA8A4284487}"),
    NEXEL_ENTRY(FromdB, "{18C4A2D7-BD79-486a-B12E-B21F32FBBF0F}"),
    NEXEL_ENTRY(Not, "{F6D3F1CB-9FC7-414e-A0EF-A5D60928AC52}"),
    NEXEL_ENTRY(Cos, "{8D84EA0E-1D78-4169-96A2-A6C37A8ACD46}"),
    NEXEL_ENTRY(Sin, "{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}"),
    NEXEL_ENTRY(Tan, "{4E0F4888-B561-4e5a-9563-315B667D1E18}"),
    NEXEL_ENTRY(Cosh, "{83C7C189-D7BB-4b92-899F-892D82545E44}"),
    NEXEL_ENTRY(Sinh, "{07429AE8-D018-4df8-B2F3-C9534773818F}"),
    NEXEL_ENTRY(Tanh, "{37350F24-0D6A-43ac-BAF2-EC78838DA237}"),
    NEXEL_ENTRY(Floor, "{D40F8690-718C-4618-8C0F-0557C0DE4093}"),
    NEXEL_ENTRY(Ceil, "{BC7532AE-67AC-4498-9173-B49FBADBBCD8}"),
    NEXEL_ENTRY(Round, "{D5FB4F0A-614D-422e-877F-87FB9894ADCB}"),
    NEXEL_ENTRY(Abs, "{7D162F87-5903-4052-9DE6-1A40211A5812}"),
};
#undef NEXEL_ENTRY

#define NEXEL_ENTRY(NAME, ID) {&FunctionsLibrary::NAME, "TBinaryFunction<&FunctionsLibrary::" #NAME ">", ID}
inline constexpr SLibraryEntry<BinaryFunction> kBinaryFunctions[] = {
    NEXEL_ENTRY(Average, "{9038848C-7E52-4f6e-AE4A-ED90434DA85A}"),
    NEXEL_ENTRY(Max, "{B48E24EF-CB0D-4bc6-B55E-370474A89CE7}"),
    NEXEL_ENTRY(Min, "{95C6E20A-3D3C-4087-AE9E-33900A0BE55C}"),
    NEXEL_ENTRY(Sum, "{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}"),
    NEXEL_ENTRY(Difference, "{B32E9916-D75D-4a9f-B240-C07B49A87E16}"),
    NEXEL_ENTRY(Product, "{6CD1764A-CCA1-4872-B522-E5D286388A08}"),
    NEXEL_ENTRY(Power, "{F9BD87B6-6B43-4678-BF35-84EB34DC47C2}"),
    NEXEL_ENTRY(Division, "{B5669294-5F80-4c67-B405-5D4B61363532}"),
    NEXEL_ENTRY(Module, "{5300A115-1DD0-4694-B21A-6D6E1232AF8A}"),
    NEXEL_ENTRY(Distance, "{9704DD1D-629D-45ea-AB62-D54657D47EC9}"),
    NEXEL_ENTRY(Equality, "{63B8D979-D152-438a-87B6-B48231AA2B6E}"),
    NEXEL_ENTRY(NotEqual, "{BA4B3571-18B4-41af-90BE-C43889CFB186}"),
    NEXEL_ENTRY(LowerThan, "{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}"),
    NEXEL_ENTRY(LowerThanEqual, "{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}"),
    NEXEL_ENTRY(GreaterThan, "{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}"),
    NEXEL_ENTRY(GreaterThanEqual, "{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}"),
    NEXEL_ENTRY(And, "{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}"),
    NEXEL_ENTRY(Or, "{31547569-62DE-4f2d-817B-E272ACD7E188}"),
    NEXEL_ENTRY(Modulo, "{531FD5C1-F795-41af-8E20-BB3B4C1DAEA4}"),
    NEXEL_ENTRY(X, "{665E9CCB-3130-40d1-A010-CF45501EF826}"),
    NEXEL_ENTRY(Y, "{5B8476AC-CC3B-4cd5-9F3B-3AB71CE7E2D0}"),
};
#undef NEXEL_ENTRY
// clang-format on

/// The row of a function in its table. One that is missing there does not compile.
template <const auto& entries, auto function, std::size_t index = 0>
consteval const auto& FindLibraryEntry() {
    // By type, because the sanitizers leave no constant comparison of function addresses.
    using Wanted = std::integral_constant<decltype(function), function>;
    using Found = std::integral_constant<decltype(function), entries[index].function>;
    if constexpr (std::is_same_v<Wanted, Found>)
        return entries[index];
    else
        return FindLibraryEntry<entries, function, index + 1>();
}

/// A unary function of the library as an object without parameters: `TFunction<&FunctionsLibrary::Abs>`.
template <UnaryFunction F>
class TFunction : public virtual IFunction {
public:
    static constexpr const char* kTypeName = FindLibraryEntry<kUnaryFunctions, F>().typeName;
    static constexpr const char* kTypeId = FindLibraryEntry<kUnaryFunctions, F>().typeId;

    /// The one shared object, which any thread may use and nobody deletes. Hold it as not owned, or hold a clone.
    static IFunction& GetInstance() {
        static TFunction instance;
        return instance;
    }

    double GetValue(double x) const override { return F(x); }

    const char* GetTypeId() const override { return kTypeId; }
    IFunction* Clone() const override { return new TFunction; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }
};

/// The same for a binary function of the library: `TBinaryFunction<&FunctionsLibrary::Sum>`.
template <BinaryFunction F>
class TBinaryFunction : public IBinaryFunction {
public:
    static constexpr const char* kTypeName = FindLibraryEntry<kBinaryFunctions, F>().typeName;
    static constexpr const char* kTypeId = FindLibraryEntry<kBinaryFunctions, F>().typeId;

    /// As `TFunction::GetInstance`.
    static IBinaryFunction& GetInstance() {
        static TBinaryFunction instance;
        return instance;
    }

    double GetValue(double x, double y) const override { return F(x, y); }

    const char* GetTypeId() const override { return kTypeId; }
    IBinaryFunction* Clone() const override { return new TBinaryFunction; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }
};

}
