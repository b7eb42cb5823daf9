#include "SkinEngine/model/IModelFileReader.h"

#include "core/INamedAttributes.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/plugin/UserHome.h"

namespace Nexel::AppEngine {
namespace {

using ModelFileReader = CModelTest;

TEST_F(ModelFileReader, BuildsWhatOthersPreparedFor) {
    Tests::CUserHome home;
    home.Write("m.model", "<MODEL id=\"own\"><PARAM id=\"limit\" max=\"$LIMIT$\" default=\"2\" persistent=\"true\"/>"
                          "<PARAM_LINK from=\"dsp.input0\" to=\"limit\"/></MODEL>");
    const auto reader = GetModelFileReaderFactory()->Create(model, log);
    reader->GetVariables().SetAttribute("LIMIT", "7");
    EXPECT_TRUE(reader->PreParse((home / "m.model").c_str()));
    EXPECT_TRUE(model.GetUsedNames().IsExposed("dsp.input0"));
    EXPECT_FALSE(model.GetUsedNames().IsExposed("dsp.input1"));
    AddGain("dsp.input0", &model.GetUsedNames());
    EXPECT_TRUE(reader->Parse((home / "m.model").c_str()));

    EXPECT_EQ(log.GetCount(Core::IMessageLog::Error), 0) << TakeMessages(log);
    EXPECT_STREQ(model.GetName(), "own");
    EXPECT_TRUE(model.IsEnabled());
    EXPECT_EQ(GetNumber("limit.max"), 7);
    Get<DataModel::ICaptureParam>("dsp.input0").SetValue(20);
    EXPECT_EQ(GetNumber("limit"), 7);
    EXPECT_TRUE(model.GetStateObjects().GetObject("limit"));
}

}
}
