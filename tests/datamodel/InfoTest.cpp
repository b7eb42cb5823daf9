#include <gtest/gtest.h>

#include <limits>
#include <memory>

#include "EventCounter.h"
#include "core/ObjectFactory.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "datamodel/FunctionPositionMapper.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/ParamTextEnumValueBuilderString.h"
#include "datamodel/ParamValueToText.h"
#include "datamodel/RatioPositionMapper.h"
#include "datamodel/StringInfo.h"
#include "datamodel/SurfaceInfo.h"
#include "math/Function.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

std::string Show(const IConstParamInfo& info, double value) {
    return GetValueText(info.GetValueToText(), value).GetString();
}

TEST(ObjectInfo, FiresAtEveryTextAndOncePerCopy) {
    CObjectInfo info("a", nullptr);
    EXPECT_STREQ(info.GetComment(), "");
    CEventCounter changes(info.GetChangeEvent());
    info.SetName("b");
    info.SetName(info.GetName());
    EXPECT_STREQ(info.GetName(), "b");
    EXPECT_EQ(changes.Take(), 2);

    info.Copy(CObjectInfo("c", "d"));
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_TRUE(info == CObjectInfo("c", "d"));
    EXPECT_FALSE(info == CObjectInfo("C", "d"));

    CObjectInfo copy(info);
    copy.SetName("e");
    EXPECT_EQ(changes.Take(), 0);
}

TEST(ObjectInfo, JoinsNames) {
    Core::CCharString joined("x");
    JoinNames(joined, joined.GetString(), " y");
    EXPECT_STREQ(joined.GetString(), "x- y");
    JoinNames(joined, "a", nullptr);
    EXPECT_STREQ(joined.GetString(), "a-");
    JoinNames(joined, nullptr, "b");
    EXPECT_STREQ(joined.GetString(), "-b");
}

TEST(ParamInfo, OnlyItsOwnMapperFollowsTheRange) {
    CParamInfo info(kReal, 0.0, 10.0, 3.0, "n", nullptr, nullptr);
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(5.0), 0.5);
    info.SetMax(20.0);
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(5.0), 0.25);

    CParamInfo copy(info);
    copy.SetMax(40.0);
    EXPECT_EQ(copy.GetPositionMapper().ValueToPosition(5.0), 0.25);
    EXPECT_EQ(copy.GetUnit(), nullptr);
    EXPECT_EQ(copy.GetDefaultValue(), 3.0);
    copy.SetPositionMapper(nullptr, false);
    EXPECT_EQ(copy.GetPositionMapper().ValueToPosition(5.0), 0.125);
}

TEST(ParamInfo, FiresWhenItChanges) {
    CParamInfo info(kReal, 0.0, 10.0, 3.0, "n", nullptr, nullptr);
    CEventCounter changes(info.GetChangeEvent());
    info.SetMin(0.0);
    info.SetMin(kNaN);
    info.SetValueType(kReal);
    EXPECT_EQ(changes.Take(), 0);
    info.SetMin(1.0);
    info.SetValueType(kInteger);
    info.SetName("n");
    info.SetValueToText(new CParamValueToText("%.3f", false, "{value}"), true);
    EXPECT_EQ(changes.Take(), 4);
    info.Copy(info);
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_STREQ(info.GetName(), "n");
    EXPECT_EQ(Show(info, 2.0), "2.000");
}

TEST(ParamInfo, DefaultTextsGoByTheValueType) {
    const struct {
        int valueType;
        const char* text;
    } cases[] = {{kTwoState, "3"}, {kInteger, "3"}, {kReal, "3.14"}, {kTrigger, "3"}, {7, "3.14"}, {-1, "3.14"}};
    for (const auto& c : cases)
        EXPECT_EQ(Show(CParamInfo(c.valueType, 0, 1, 0, "", "", ""), 3.14159), c.text);
}

TEST(RatioPositionMapper, KeepsRatioOneInTheMiddle) {
    const auto exp2 = [] {
        return new CFunctionPositionMapper(kReal, 0.0, 1.0, Math::TFunction<&Math::FunctionsLibrary::Square>::GetInstance().Clone(),
                                           Math::TFunction<&Math::FunctionsLibrary::SquareRoot>::GetInstance().Clone());
    };
    // clang-format off
    const struct {
        double min, max;
        bool shaped;
        double value, position;
    } cases[] = {
        {0.05, 20.0, false, 1.0, 0.5},    {0.05, 20.0, false, 0.05, 0.0}, {0.05, 20.0, false, 20.0, 1.0},
        {0.05, 20.0, false, 10.5, 0.75},  {0.05, 20.0, false, 0.525, 0.25},
        {20.0, 0.05, false, 20.0, 0.0},   {20.0, 0.05, false, 0.05, 1.0}, {20.0, 0.05, false, 1.0, 0.5},
        {1.0, 20.0, false, 1.0, 0.0},     {1.0, 20.0, false, 10.5, 0.5},  {1.0, 20.0, false, 20.0, 1.0},
        {2.0, 0.0, false, 2.0, 0.0},      {2.0, 0.0, false, 0.0, 1.0},
        {0.0, 30.0, true, 0.5, 0.25},     {0.0, 30.0, true, 1.0 + 29.0 / 4.0, 0.75},
    };
    // clang-format on
    for (const auto& c : cases) {
        const CRatioPositionMapper mapper(c.min, c.max, nullptr, c.shaped ? exp2() : nullptr);
        const std::unique_ptr<IParamPositionMapper> clone(mapper.Clone());
        EXPECT_DOUBLE_EQ(clone->ValueToPosition(c.value), c.position) << c.min << ".." << c.max << ": " << c.value;
        EXPECT_NEAR(clone->PositionToValue(c.position), c.value, 1e-12) << c.min << ".." << c.max;
    }
}

TEST(ParamTextEnumValueBuilderString, LabelsItsParameter) {
    CParamInfo info(kInteger, 2.6, 9.0, 0.0, "", "", "");
    {
        CParamTextEnumValueBuilderString labels(info, new CParamValueToText("%.1f", false, "{value}"));
        EXPECT_EQ(Show(info, 3.0), "3.0");
        labels.SetValue("Low;High");
        EXPECT_EQ(Show(info, 3.0), "Low");
        info.SetMin(-0.5);
        EXPECT_EQ(Show(info, 0.0), "High");
        labels.SetValue("");
        EXPECT_EQ(Show(info, 3.0), "3.0");
        labels.SetValue("a;b");
    }
    // The builder is gone; its labels stay.
    EXPECT_EQ(Show(info, -1.0), "a");
    info.SetMin(5.0);
    EXPECT_EQ(Show(info, -1.0), "a");
}

TEST(CurveInfo, DefaultCurveFollowsTheValueAxis) {
    CCurveInfo info("curve", nullptr);
    EXPECT_EQ(info.GetComment(), nullptr);
    EXPECT_EQ(info.GetDefaultCurve().GetValue(7.0), 0.0);

    CEventCounter changes(info.GetChangeEvent());
    info.SetYInfo(CParamInfo(kReal, 0.0, 1.0, 0.5, "y", "", ""));
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(info.GetDefaultCurve().GetValue(7.0), 0.5);

    CCurveInfo copy;
    CEventCounter copied(copy.GetChangeEvent());
    copy.Copy(info);
    copy = copy;
    EXPECT_EQ(copied.Take(), 2);
    EXPECT_STREQ(copy.GetName(), "curve");
    EXPECT_STREQ(copy.GetYInfo().GetName(), "y");

    // The copy has a default of its own now.
    copy.SetYInfo(CParamInfo());
    EXPECT_EQ(copy.GetDefaultCurve().GetValue(7.0), 0.5);
}

TEST(SurfaceInfo, DefaultSurfaceFollowsTheZAxis) {
    const CParamInfo x;
    const CParamInfo y(kReal, 0.0, 100.0, 100.0, "", "", "");
    const CParamInfo z(kReal, -60.0, 0.0, -6.0, "", "", "");
    const CSurfaceInfo info("", "", x, y, z);
    EXPECT_EQ(info.GetDefaultSurface().GetValue(1.0, 2.0), -6.0);

    CSurfaceInfo other;
    CEventCounter changes(other.GetChangeEvent());
    other = CSurfaceInfo(static_cast<const IConstSurfaceInfo&>(info));
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(other.GetDefaultSurface().GetValue(1.0, 2.0), -6.0);
    EXPECT_EQ(other.GetYInfo().GetMax(), 100.0);
}

TEST(StringInfo, CopiesAllTextsWithOneEvent) {
    CStringInfo source;
    source.SetName("n");
    source.SetDefaultValue("d");
    CStringInfo info;
    CEventCounter changes(info.GetChangeEvent());
    info.Copy(static_cast<const IConstStringInfo&>(source));
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_STREQ(info.GetName(), "n");
    info.SetDefaultValue(info.GetDefaultValue());
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_STREQ(info.GetDefaultValue(), "d");
}

TEST(CustomPropertyInfo, KeepsItsOwnPrototype) {
    CCustomPropertyInfo source;
    source.SetName("routing");
    CCustomPropertyInfo info;
    CEventCounter changes(info.GetChangeEvent());
    info = source;
    info = info;
    EXPECT_EQ(changes.Take(), 2);
    EXPECT_STREQ(info.GetName(), "routing");
    EXPECT_NE(&info.GetValuePrototype(), &source.GetValuePrototype());
    EXPECT_STREQ(info.GetValuePrototype().GetTypeId(), "{161949FE-1A10-44e5-80F6-0B946CA65F5B}");
    EXPECT_EQ(info.GetDefaultValue(), nullptr);
    EXPECT_NE(CCustomPropertyInfo(&source.GetValuePrototype()).GetDefaultValue(), nullptr);
}

TEST(EmptyDynamicPropertyValue, ComesFromTheFactory) {
    const char* type = "{161949FE-1A10-44e5-80F6-0B946CA65F5B}";
    const auto value = Runtime::CreateObjectAs<IDynamicPropertyValue>(type);
    ASSERT_TRUE(value);
    EXPECT_TRUE(value->IsEqual(CEmptyDynamicPropertyValue()));
    EXPECT_NE(value->GetObject(type), nullptr);
    EXPECT_EQ(value->GetObject("{DED55871-A4C3-4ccf-856E-9EBFB0637FD9}"), nullptr);
    EXPECT_EQ(value->GetObject(nullptr), nullptr);
    EXPECT_FALSE(Runtime::CreateObjectAs<Math::IFunction>(type));
}

}
}
