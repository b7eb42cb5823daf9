#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "core/ObjectFactory.h"
#include "Fixtures.h"
#include "math/Function.h"
#include "math/ResponseCurves.h"

namespace Nexel::Math {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

// Presets of every age name the library functions by these identifiers.
struct SStoredFunction {
    const char* typeId;
    double x;
    double value;
};
constexpr SStoredFunction kStoredFunctions[] = {
    {"{83A9F6B1-2360-44f2-9EA2-C0A75A47A554}", 0.75, 0.75},
    {"{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}", 0.75, -0.75},
    {"{F31A0DDB-1670-420a-AA0B-4AED41271DBC}", 0.75, 0.5625},
    {"{9BA5267D-D300-4315-8C25-BDF46423F139}", 0.75, 0.8660254037844386},
    {"{40211AEA-B310-4254-BE94-B7E5B99CE707}", 0.75, 2.117000016612675},
    {"{7367BBAB-A156-48b9-A512-4F1912C56839}", 0.75, -0.2876820724517809},
    {"{FB1F81BF-F8E7-40ba-8EBE-403988A2E994}", 0.75, 0.681792830507429},
    {"{94E073D9-BACD-49be-B08C-A70980F5E84E}", 0.75, 0.8073549220576041},
    {"{8D0E0F88-5C79-4f48-AD24-1C6BE1A8904B}", 0.75, 0.5040105354537237},
    {"{10DF14BD-357A-4458-905B-369AD2FD8B21}", 0.75, 0.8924769099689619},
    {"{47C095AC-4502-4b60-97D3-B3D3F3A7A87A}", 0.75, 0.30859652191026976},
    {"{716AB1B3-FEA8-4dec-B3EA-99B1CCDF852D}", 0.75, 0.9383792523906672},
    {"{F9CA1474-22AE-400b-AFC8-D9A077738A81}", 0.75, 0.17696129529521823},
    {"{7F4CF089-3DF2-40e4-83F3-736603B40160}", 0.75, 0.9584079712292861},
    {"{9C5BC273-DBD2-4900-B2C7-BAA8A4284487}", 0.75, -2.4987747321659985},
    {"{18C4A2D7-BD79-486a-B12E-B21F32FBBF0F}", 0.75, 1.0901844923851276},
    {"{F6D3F1CB-9FC7-414e-A0EF-A5D60928AC52}", 0, 1},
    {"{8D84EA0E-1D78-4169-96A2-A6C37A8ACD46}", 0.75, 0.7316888688738209},
    {"{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}", 0.75, 0.6816387600233341},
    {"{4E0F4888-B561-4e5a-9563-315B667D1E18}", 0.75, 0.9315964599440725},
    {"{83C7C189-D7BB-4b92-899F-892D82545E44}", 0.75, 1.2946832846768448},
    {"{07429AE8-D018-4df8-B2F3-C9534773818F}", 0.75, 0.82231673193583},
    {"{37350F24-0D6A-43ac-BAF2-EC78838DA237}", 0.75, 0.6351489523872873},
    {"{D40F8690-718C-4618-8C0F-0557C0DE4093}", -1.5, -2},
    {"{BC7532AE-67AC-4498-9173-B49FBADBBCD8}", -1.5, -1},
    {"{D5FB4F0A-614D-422e-877F-87FB9894ADCB}", -1.5, -2},
    {"{7D162F87-5903-4052-9DE6-1A40211A5812}", -1.5, 1.5},
};

struct SStoredBinaryFunction {
    const char* typeId;
    double x;
    double y;
    double value;
};
constexpr SStoredBinaryFunction kStoredBinaryFunctions[] = {
    {"{9038848C-7E52-4f6e-AE4A-ED90434DA85A}", 7.5, -2.5, 2.5},
    {"{B48E24EF-CB0D-4bc6-B55E-370474A89CE7}", 7.5, -2.5, 7.5},
    {"{95C6E20A-3D3C-4087-AE9E-33900A0BE55C}", 7.5, -2.5, -2.5},
    {"{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}", 7.5, -2.5, 5},
    {"{B32E9916-D75D-4a9f-B240-C07B49A87E16}", 7.5, -2.5, 10},
    {"{6CD1764A-CCA1-4872-B522-E5D286388A08}", 7.5, -2.5, -18.75},
    {"{F9BD87B6-6B43-4678-BF35-84EB34DC47C2}", 7.5, -2.5, 0.006491526607468635},
    {"{B5669294-5F80-4c67-B405-5D4B61363532}", 7.5, -2.5, -3},
    {"{5300A115-1DD0-4694-B21A-6D6E1232AF8A}", 7.5, -2.5, 7.905694150420948},
    {"{9704DD1D-629D-45ea-AB62-D54657D47EC9}", 7.5, -2.5, 10},
    {"{63B8D979-D152-438a-87B6-B48231AA2B6E}", 2, 2, 1},
    {"{63B8D979-D152-438a-87B6-B48231AA2B6E}", 2, 3, 0},
    {"{BA4B3571-18B4-41af-90BE-C43889CFB186}", 2, 2, 0},
    {"{BA4B3571-18B4-41af-90BE-C43889CFB186}", 2, 3, 1},
    {"{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}", 2, 3, 1},
    {"{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}", 2, 2, 0},
    {"{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}", 3, 2, 0},
    {"{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}", 2, 3, 1},
    {"{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}", 2, 2, 1},
    {"{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}", 3, 2, 0},
    {"{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}", 3, 2, 1},
    {"{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}", 2, 2, 0},
    {"{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}", 2, 3, 0},
    {"{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}", 3, 2, 1},
    {"{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}", 2, 2, 1},
    {"{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}", 2, 3, 0},
    {"{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}", 2, -3, 1},
    {"{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}", 0, 5, 0},
    {"{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}", 5, 0, 0},
    {"{31547569-62DE-4f2d-817B-E272ACD7E188}", 0, 0, 0},
    {"{31547569-62DE-4f2d-817B-E272ACD7E188}", 0, 0.1, 1},
    {"{31547569-62DE-4f2d-817B-E272ACD7E188}", 0.1, 0, 1},
    {"{531FD5C1-F795-41af-8E20-BB3B4C1DAEA4}", 7.5, -2.5, 1},
    {"{665E9CCB-3130-40d1-A010-CF45501EF826}", 7.5, -2.5, 7.5},
    {"{5B8476AC-CC3B-4cd5-9F3B-3AB71CE7E2D0}", 7.5, -2.5, -2.5},
};

void ExpectNear(double value, double expected) {
    EXPECT_NEAR(value, expected, 4e-15 * std::max(1.0, std::fabs(expected)));
}

TEST(LibraryFunctions, StoredIdentifiersGiveTheirFunctions) {
    for (const SStoredFunction& stored : kStoredFunctions) {
        SCOPED_TRACE(stored.typeId);
        const auto function = Runtime::CreateObjectAs<IFunction>(stored.typeId);
        ASSERT_TRUE(function);
        EXPECT_STREQ(function->GetTypeId(), stored.typeId);
        ExpectNear(function->GetValue(stored.x), stored.value);
        EXPECT_FALSE(Runtime::CreateObjectAs<IBinaryFunction>(stored.typeId));
    }
    for (const SStoredBinaryFunction& stored : kStoredBinaryFunctions) {
        SCOPED_TRACE(stored.typeId);
        const auto function = Runtime::CreateObjectAs<IBinaryFunction>(stored.typeId);
        ASSERT_TRUE(function);
        EXPECT_STREQ(function->GetTypeId(), stored.typeId);
        ExpectNear(function->GetValue(stored.x, stored.y), stored.value);
    }
}

TEST(LibraryFunctions, EdgesOfTheirDomains) {
    using namespace FunctionsLibrary;
    const struct {
        const char* what;
        double value;
        double expected;
    } cases[] = {
        {"half away from zero", Round(2.5), 3},
        {"half away from zero, negative", Round(-2.5), -3},
        {"the sum with one half rounds up", Round(0.49999999999999994), 1},
        {"beyond 32 bits", Round(1e300), 2147483647},
        {"not a number", Round(kNaN), 0},
        {"remainder of truncated values", Modulo(7.9, 3.2), 1},
        {"sign of the dividend", Modulo(-7, 3), -1},
        {"sign of the divisor", Modulo(7, -3), 1},
        {"remainder by zero", Modulo(7, 0.9), 0},
        {"the least integer by -1", Modulo(-2147483648.0, -1), 0},
        {"root of a negative value", SquareRoot(-4), 0},
        {"no floor under silence", TodB(0), -kInfinity},
        {"equal bounds", Normalize(5, 2, 2), 3},
        {"position in a range", Normalize(3, 2, 4), 0.5},
        {"value in a range", Denormalize(0.5, 2, 4), 3},
    };
    for (const auto& [what, value, expected] : cases)
        EXPECT_EQ(value, expected) << what;
}

TEST(LibraryFunctions, SharedObjectsOutliveTheirClones) {
    IFunction& shared = TFunction<&FunctionsLibrary::Log>::GetInstance();
    EXPECT_EQ(&shared, &TFunction<&FunctionsLibrary::Log>::GetInstance());
    const std::unique_ptr<IFunction> clone(shared.Clone());
    EXPECT_NE(clone.get(), &shared);
    EXPECT_EQ(shared.GetValue(1.0), 0.0);
}

TEST(ResponseCurves, EveryCodeIsUndoneByItsInverse) {
    for (int code = 0; code < kCurveTypeCount; ++code) {
        SCOPED_TRACE(CurveTypeNames[code]);
        const IFunction* function = nullptr;
        const IFunction* inverse = nullptr;
        GetCurveFunctions(code, function, inverse);
        for (double x : {0.0, 0.1, 0.5, 0.9, 1.0})
            EXPECT_NEAR(inverse->GetValue(function->GetValue(x)), x, 1e-14);
        ExpectNear(function->GetValue(1.0), 1.0);
    }
}

TEST(ResponseCurves, CodesOfStoredSettings) {
    // clang-format off
    const struct {
        int code;
        const char* name;
        const char* label;
        double half;
    } cases[] = {
        {0, "Log3", "Fast 5", 0.89981571}, {1, "Log2", "Fast 4", 0.85194430}, {2, "Log1", "Fast 3", 0.74722174},
        {3, "Log0", "Fast 2", 0.5},        {4, "Square Root", "Fast 1", 0.70710678}, {5, "Log", "Fast", 0.58496250},
        {6, "Linear", "Linear", 0.5},      {7, "Exp", "Slow", 0.41421356},    {8, "Square", "Slow 1", 0.25},
        {9, "Exp0", "Slow 2", 0.5},        {10, "Exp1", "Slow 3", 0.23166248}, {11, "Exp2", "Slow 4", 0.09049876},
        {12, "Exp3", "Slow 5", 0.03063858},
    };
    // clang-format on
    for (const auto& [code, name, label, half] : cases) {
        SCOPED_TRACE(name);
        EXPECT_STREQ(CurveTypeNames[code], name);
        EXPECT_STREQ(CurveTypeLabels[code], label);
        const IFunction* function = nullptr;
        const IFunction* inverse = nullptr;
        GetCurveFunctions(code, function, inverse);
        EXPECT_NEAR(function->GetValue(0.5), half, 1e-8);
    }
    for (int code : {-1, 13}) {
        const IFunction* function = nullptr;
        const IFunction* inverse = nullptr;
        GetCurveFunctions(code, function, inverse);
        EXPECT_EQ(function->GetValue(0.3), 0.3);
        EXPECT_EQ(inverse->GetValue(0.3), 0.3);
    }
}

}
}
