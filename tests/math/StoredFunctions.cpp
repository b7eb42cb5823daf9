#include "core/TextEncoder.h"
#include "core/TypeSerializer.h"
#include "core/XmlDataObject.h"
#include "math/Formula.h"
#include "math/FormulaParser.h"
#include "math/IFunction.h"
#include "tests/core/Streams.h"

#include <memory>
#include <string>

#include <gtest/gtest.h>

namespace Nexel::Math {
namespace {

using namespace Serialization;

/// An element that holds an object with its class; attributes and children are the object's own values.
std::string Typed(const std::string& name, const std::string& typeId, const std::string& attributes = "",
                  const std::string& children = "") {
    const std::string source = "content" + typeId;
    const std::string key = std::unique_ptr<char[]>(Core::CTextEncoder::Base64Encode(source.data(), source.size())).get();
    return "<" + name + " isNull=\"0\" type=\"" + typeId + "\"><" + key + attributes +
           (children.empty() ? "/>" : ">" + children + "</" + key + ">") + "</" + name + ">";
}

std::string Number(const std::string& name, const char* typeId, int value) {
    return Typed(name, typeId, " value=\"" + std::to_string(value) + "\"");
}

constexpr const char* kConstant = "{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}";
constexpr const char* kFlatCurve = "{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}";
constexpr const char* kFlatSurface = "{D21815E0-885C-4996-B493-90E08E953055}";
constexpr const char* kNegate = "{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}";
constexpr const char* kDifference = "{B32E9916-D75D-4a9f-B240-C07B49A87E16}";
constexpr const char* kComposition = "{C6B18AB7-10C4-46c3-975E-91255060ECA9}";
constexpr const char* kSweptCurves = "{D4E5AB2C-72BD-446e-BC18-BA7745DCA94A}";

const std::string kRing = R"( version="1" currentIndex="1" mask="1" pointsCount="2" duration="8" pointsPerSecond="0.5")";
const std::string kTimes = R"(<times timeCount="2" time0="0" time1="2"/>)";
const std::string kCurvesOverTime = Typed("r", kSweptCurves, kRing,
                                          R"(<values valueCount="2">)" + Number("value0", kFlatCurve, 10) + Typed("value1", kNegate) +
                                              "</values>" + kTimes + Number("defaultValue", kFlatCurve, 9));

template <class I>
std::unique_ptr<I> Read(const std::string& xml) {
    I* object = nullptr;
    TRuntimeDeSerializer<I> reader(&object);
    EXPECT_TRUE(FromXml(xml.c_str(), reader)) << xml;
    return std::unique_ptr<I>(object);
}

/// The text gives a function with this value, whose clone writes the same text.
template <class I, class... Arguments>
void ExpectStored(const std::string& xml, double value, Arguments... arguments) {
    const std::unique_ptr<I> read = Read<I>(xml);
    ASSERT_TRUE(read) << xml;
    const std::unique_ptr<I> clone(read->Clone());
    EXPECT_EQ(clone->GetValue(arguments...), value) << xml;
    EXPECT_EQ(ToXml(CTypeSerializer(clone.get())), xml);
}

// Presets of every age hold these identifiers and keys.
TEST(StoredFunctionsTest, EveryClassKeepsItsDocumentForm) {
    const std::string slots = R"(<functions itemCount="3">)" + Number("item0", kFlatCurve, 6) + R"(<item1 isNull="1"/>)" +
                              Typed("item2", kNegate) + "</functions>";
    const auto parts = [](const char* typeId) {
        return Number("func1", typeId, 5) + Number("func2", typeId, 3) + Typed("combineFunction", kDifference);
    };
    // The floats 1, 2 and 1.
    const std::string table = R"(<table min="-2" max="0" valuesCount="3" values="AACAPwAAAEAAAIA/"/>)";

    const std::pair<std::string, double> curves[] = {
        {Number("r", kFlatCurve, 4), 4},
        {Typed("r", "{971F2261-2DC1-4dcb-9D31-CA9FBF3448FC}", R"( a="2" b="7")"), 6},
        {Typed("r", kComposition, "", slots), -6},
        {Typed("r", "{B8280134-87FF-44ae-809E-1B645160B214}", "", slots), 6.5},
        {Typed("r", "{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}", "", slots), 5.5},
        {Typed("r", "{3D5E106B-C306-476c-8817-24E755168A5C}", "", slots), 3},
        {Typed("r", "{41B8F3B2-540C-4c85-B874-FFA435C71129}", "", slots), 12},
        {Typed("r", "{FEC6B81A-965B-4a54-81E8-17EE06F6E35E}", "", slots), 6},
        {Typed("r", "{FA439331-DF20-4e00-8922-1FEEE83F9B39}", "", parts(kFlatCurve)), 2},
        {Typed("r", "{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}", "", Typed("value", kNegate)), 0.5},
        {Typed("r", "{1AB22102-22F5-45b9-BDAF-54B85C61968F}", "", table), 1.5},
        {Typed("r", "{1591F27D-516A-4D26-806D-BCAF5444EE31}", R"( offset="1" currentIndex="1" count="3" limit="2")",
               "<function>" + table + "</function>"),
         2},
        {Typed("r", "{C2D27847-1FD3-461e-9E92-922EAE3D07E2}", R"( offsetValue="1.5")", table), 2},
        {Typed("r", "{852FDB81-5DDA-4440-9598-AF98A8CFBC3D}", kRing + R"( defaultValue="9")",
               R"(<values valueCount="2" value0="10" value1="30"/>)" + kTimes),
         25},
    };
    for (const auto& [xml, value] : curves)
        ExpectStored<IFunction>(xml, value, -0.5);

    const std::pair<std::string, double> surfaces[] = {
        {Number("r", kFlatSurface, 4), 4},
        {Typed("r", "{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}", "", Typed("function", kNegate) + Typed("binaryFunction", kDifference)),
         5},
        {Typed("r", "{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}", "", parts(kFlatSurface)), 2},
        {Typed("r", "{3F409A8F-20F5-4531-80DA-99441215C125}", "", Typed("value", kDifference)), -5},
        {kCurvesOverTime, 3},
    };
    for (const auto& [xml, value] : surfaces)
        ExpectStored<IBinaryFunction>(xml, value, -1.0, 4.0);

    const std::pair<std::string, double> constants[] = {
        {Number("r", kConstant, 4), 4},
        {Typed("r", "{83F37E7C-0ABF-4083-9F35-DD6310CC0951}", "", Typed("function", kNegate) + Number("constFunction", kConstant, 4)),
         -4},
        {Typed("r", "{5145420A-1DCF-449e-8AC4-0006CF96D0F2}", "", parts(kConstant)), 2},
    };
    for (const auto& [xml, value] : constants)
        ExpectStored<IConstant>(xml, value);
}

/// XML that holds, at every depth, only what changed.
class CChanges : public CXmlBaseDataObject {
public:
    explicit CChanges(tinyxml2::XMLElement* element) : CXmlBaseDataObject(element, kXmlAttributes, 0) {}

    bool IsIncremental() const override { return true; }
    bool ReadObject(const char* name, IDeSerialize& target) const override {
        CChanges inner(FindChild(name));
        return inner.GetElementName() && target.DeSerialize(inner);
    }
};

bool ApplyChanges(const std::string& xml, IDeSerialize& target) {
    CXmlDataObject document("r", kXmlAttributes);
    document.LoadFromMemory(("<r><changes>" + xml + "</changes></r>").c_str(), -1);
    CChanges changes(document.FindChild("changes"));
    return target.DeSerialize(changes);
}

// As when undo goes back from abs(x) to -x: the count of the slots is the same, and so is not among the changes.
TEST(StoredFunctionsTest, ChangesBringAnotherClassIntoASlot) {
    const std::unique_ptr<IFunction> curve(CreateFunctionFromFormula("abs(x + 1)", "x"));
    EXPECT_TRUE(ApplyChanges("<functions>" + Typed("item1", kNegate) + "</functions>", *curve));
    EXPECT_EQ(curve->GetValue(2), -3);

    const std::unique_ptr<IBinaryFunction> surface = Read<IBinaryFunction>(kCurvesOverTime);
    ASSERT_TRUE(surface);
    EXPECT_TRUE(ApplyChanges("<values>" + Number("value1", kFlatCurve, 20) + "</values>", *surface));
    EXPECT_EQ(surface->GetValue(-1, 4), 15);
}

/// Every operator is an object in the one before it, far more than the XML library reads at once.
void ExpectSurvivesSaving(const char* left, const char* right, int operators) {
    SCOPED_TRACE(left);
    std::string formula = "x";
    for (int level = 0; level < operators; ++level)
        formula = left + formula + right;
    const std::unique_ptr<IFunction> function(CreateFunctionFromFormula(formula.c_str(), "x"));
    ASSERT_TRUE(function);

    CXmlDataObject document("Preset", kXmlAttributes);
    ASSERT_TRUE(document.WriteObject("curve", CTypeSerializer(function.get())));
    char* text = nullptr;
    ASSERT_TRUE(document.SaveToMemory(text));
    const std::unique_ptr<char[]> owned(text);

    CXmlDataObject loaded("Preset", kXmlAttributes);
    ASSERT_TRUE(loaded.LoadFromMemory(text, -1));
    IFunction* read = nullptr;
    TRuntimeDeSerializer<IFunction> reader(&read);
    ASSERT_TRUE(loaded.ReadObject("curve", reader));
    const std::unique_ptr<IFunction> copy(read);
    EXPECT_EQ(copy->GetValue(1e30), function->GetValue(1e30));
    EXPECT_NE(copy->GetValue(1e30), copy->GetValue(2e30));
}

TEST(StoredFunctionsTest, TheDeepestFormulasSurviveSaving) {
    ExpectSurvivesSaving("(", ")/2+1", 100);
    // Calls and signs take most levels of a document.
    ExpectSurvivesSaving("-(", ")", FormulaParser::kMaxDepth - 2);
}

}
}
