#include "editor/GUISkinAboutDialog.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "tests/editor/DialogFixture.h"

namespace Nexel::AppEngine {
namespace {

class AboutDialog : public Audio::Plugin::DialogTest {
protected:
    ~AboutDialog() override { std::filesystem::remove(path); }

    void Write(const std::string& skin) { std::ofstream(path) << skin; }

    const std::string path = testing::TempDir() + "about-" + std::to_string(getpid()) + ".xml";
};

TEST_F(AboutDialog, WrapsItsSkinAndClosesByIt) {
    Write(
        "<SKIN><LAYER_STACK width='$EXTRA$' height='$SOFTWARE_VERSION$'><TEXT value='$SOFTWARE_NAME$'/>"
        "<INVISIBLE_ACTION_BUTTON action_id='CloseWindow' width='50' height='20' h_align='left' v_align='top'/></LAYER_STACK></SKIN>");
    CGUISkinAboutDialog dialog(path.c_str());
    dialog.SetProductInfo(DataModel::Objects::CProductInfo("Maker", "Product", "120", "(c)", ""));
    dialog.SetSkinVariable("EXTRA", "200");
    ASSERT_TRUE(dialog.CreateIn(nullptr));
    EXPECT_STREQ(dialog.GetTitle(), "About Product");
    EXPECT_EQ(dialog.GetClientSize(), Core::C2DSize(200, 120));

    driver.Then([&] { driver.Click(Foundation::Cast<AppKit::Window>(dialog.GetNativeHandle())->GetContentView(), 10, 10); });
    dialog.RunModal();
    EXPECT_FALSE(dialog.IsSystemObjectCreated());

    ASSERT_TRUE(dialog.CreateIn(nullptr));
    driver.Then([&] { driver.Type(AppKit::kEscape); });
    dialog.RunModal();
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
}

TEST_F(AboutDialog, NeedsASkinWithoutErrors) {
    Write("<SKIN><NONE/>");
    CGUISkinAboutDialog dialog(path.c_str());
    driver.AnswerAlert("OK");
    EXPECT_FALSE(dialog.CreateIn(nullptr));
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
}

}
}
