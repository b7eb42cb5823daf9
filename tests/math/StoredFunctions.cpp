#include "core/TypeSerializer.h"
#include "core/XmlDataObject.h"
#include "math/Formula.h"
#include "math/FormulaParser.h"
#include "math/IFunction.h"

#include <memory>
#include <string>

#include <gtest/gtest.h>

namespace Nexel::Math {
namespace {

/// Every operator is an object in the one before it, far more than the XML library reads at once.
void ExpectSurvivesSaving(const char* left, const char* right, int operators) {
    SCOPED_TRACE(left);
    std::string formula = "x";
    for (int level = 0; level < operators; ++level)
        formula = left + formula + right;
    const std::unique_ptr<IFunction> function(CreateFunctionFromFormula(formula.c_str(), "x"));
    ASSERT_TRUE(function);

    Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
    ASSERT_TRUE(document.WriteObject("curve", Serialization::CTypeSerializer(function.get())));
    char* text = nullptr;
    ASSERT_TRUE(document.SaveToMemory(text));
    const std::unique_ptr<char[]> owned(text);

    Serialization::CXmlDataObject loaded("Preset", Serialization::kXmlAttributes);
    ASSERT_TRUE(loaded.LoadFromMemory(text, -1));
    IFunction* read = nullptr;
    Serialization::TRuntimeDeSerializer<IFunction> reader(&read);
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
