#include "ModelFixture.h"

#include "SkinEngine/model/ModelMerging.h"
#include "SkinEngine/model/ModelState.h"
#include "SkinEngine/model/ObjectsGroup.h"
#include "core/MessageLoopThread.h"
#include "datamodel/CaptureParamLink.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/Streams.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Names = std::set<std::string>;

class ModelMerging : public CModelTest {
protected:
    ModelMerging() {
        model.SetName("plugin");
        for (const char* name : {"gain", "mute"}) {
            AddGain(name);
            model.AddPublicObject(name, nullptr);
        }
        AddGain("private");
    }
    CSkinModel other{timers, thread, &log};
};

TEST_F(ModelMerging, SharesPublicObjects) {
    CSkinModelExposure used;
    used.Expose("plugin.gain");
    EXPECT_TRUE(MergeModel(other, model, &used));
    EXPECT_EQ(GetNames(other.GetObjects()), Names{"plugin.gain"});
    EXPECT_EQ(other.GetObjects().GetObject("plugin.gain"), model.GetObjects().GetObject("gain"));
    EXPECT_FALSE(MergeModel(other, model, nullptr));
    EXPECT_EQ(GetNames(other.GetObjects()), (Names{"plugin.gain", "plugin.mute"}));

    RemoveModelObjects(other, model);
    EXPECT_EQ(GetNames(other.GetObjects()).size(), 2u);
    other.Clear();
    model.SetName("");
    EXPECT_TRUE(MergeModel(other, model, nullptr));
    RemoveModelObjects(other, model);
    EXPECT_TRUE(GetNames(other.GetObjects()).empty());
}

TEST_F(ModelMerging, ShowsEveryKindOnAnotherThread) {
    model.AddCurve("curve", new Objects::CCaptureCurve, nullptr, true);
    model.AddConstSurface("surface", new Objects::CCaptureSurface, nullptr, true);
    model.AddActionLink("action", new Objects::CAction, nullptr, true);
    for (const char* name : {"curve", "surface", "action", "gain.unit", "gain.max"})
        EXPECT_TRUE(model.AddPublicObject(name, nullptr));
    CSkinModelExposure used;
    for (const char* name : {"plugin.gain", "plugin.curve", "plugin.surface", "plugin.action"})
        used.Expose(name);
    used.Expose("plugin.gain.unit");
    EXPECT_TRUE(ExposeModelObjects(other, model, &used));
    EXPECT_EQ(GetNames(other.GetObjects()), (Names{"plugin.gain", "plugin.gain.unit", "plugin.curve", "plugin.surface"}));
    // A public part can be written to, as it can in its own model.
    EXPECT_TRUE(GetDynamicObject<ICaptureString>(other.GetObjects(), "plugin.gain.unit"));
    EXPECT_TRUE(GetDynamicObject<ICaptureCurve>(other.GetObjects(), "plugin.curve"));
    EXPECT_FALSE(GetDynamicObject<ICaptureSurface>(other.GetObjects(), "plugin.surface"));
    other.Clear();
}

/// Runs a function on a loop's thread.
template <class Function>
void RunOn(System::IThreadInvoker& thread, Function function) {
    Tests::CLambdaCommand command(function);
    thread.Invoke(&command, false);
}

// A plug-in's model and an editor's, each on a thread of its own: what one edits, the other shows and saves.
TEST(ModelOfTwoThreads, IsEditedFromTheOther) {
    using Objects::CCaptureParam;
    System::CMessageLoopThread modelThread, editorThread;
    CSkinModel model(modelThread, modelThread), editor(editorThread, editorThread);
    RunOn(modelThread, [&] {
        const auto add = [&](const char* name) {
            auto* param = new CCaptureParam;
            param->GetWritableInfo() = Objects::CParamInfo(2, 0, 1000, 0, name, "", "");
            model.AddEditableParam(name, param, nullptr, true);
            model.AddPublicObject(name, nullptr);
            return param;
        };
        auto* link = new Objects::CCaptureParamLink;
        model.AddConnection(link, true);
        link->SetSource(add("input"));
        link->SetTarget(add("output"));
        link->SetEnabled(true);
        auto* group = new CObjectsGroup;
        model.AddObjectsGroup("all", group, nullptr, true);
        for (const char* name : {"input", "output"})
            group->AddObject(name, *model.GetObjects().GetObject(name));
        model.AddStateObject("all", nullptr, true);
        model.SetEnabled(true);
    });
    RunOn(editorThread, [&] {
        EXPECT_TRUE(ExposeModelObjects(editor, model, nullptr));
        editor.SetEnabled(true);
    });

    for (int value = 1; value <= 200; ++value) {
        RunOn(editorThread, [&] { GetDynamicObject<ICaptureParam>(editor.GetObjects(), "input")->SetValue(value); });
        if (value % 50 == 0)
            RunOn(modelThread, [&] {
                GetDynamicObject<ICaptureParam>(model.GetObjects(), "input")->SetValue(value + 0.5);
                GetDynamicObject<ICaptureParam>(model.GetObjects(), "input.max")->SetValue(1000 + value);
            });
    }
    std::string document;
    RunOn(modelThread, [&] { document = Serialization::ToXml(model); });
    EXPECT_NE(document.find("name=\"output\" value=\"200.5\""), std::string::npos) << document;
    // Comes after everything that the model's thread has posted to the editor's.
    System::CEvent shown(false);
    Tests::CLambdaCommand last([&] {
        EXPECT_EQ(GetDynamicObject<IConstCaptureParam>(editor.GetObjects(), "output")->GetValue(), 200.5);
        EXPECT_EQ(GetDynamicObject<IConstCaptureParam>(editor.GetObjects(), "input.max")->GetValue(), 1200);
        shown.Set();
    });
    editorThread.InvokeAsync(&last, false);
    shown.Wait(-1);

    RunOn(editorThread, [&] { editor.Clear(); });
    RunOn(modelThread, [&] { model.Clear(); });
}

}
}
