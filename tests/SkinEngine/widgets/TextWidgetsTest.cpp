#include "datamodel/CaptureString.h"
#include "SkinEngine/widgets/ParamDropDownList.h"
#include "SkinEngine/widgets/StringFineEditDialog.h"
#include "SkinEngine/widgets/SystemControls.h"
#include "SkinEngine/widgets/TextWidgets.h"
#include "tests/SkinEngine/widgets/Desk.h"

namespace Nexel::DataModel::GUIWidgets {
namespace {

class TextWidgets : public Desk {
protected:
    Objects::CCaptureString name;
};

TEST_F(TextWidgets, DragAndTypeValues) {
    CWatchedParam gain(kReal, -60, 0, -12);
    CGUIParamTextControl control(gain, true);
    control.GetGraphics().SetTextColor(PushableWidget::Normal, {255, 255, 255});
    control.GetGraphics().SetTextColor(PushableWidget::Pushed, {255, 160, 0});
    control.SetPixelRange(60);
    Put(control, 20, 20);
    EXPECT_STREQ(control.GetTextViewer().GetValue(), "-12.00 dB");
    Do([&] { driver.Drag(view, 30, 27, 30, 33); });
    EXPECT_EQ(gain.Take(), "[ -15 -18 ]");

    const auto edit = [&](const char* text, char32_t key) {
        driver.Wait(1);
        driver.DoubleClick(view, 30, 27);
        gain.Take();
        driver.Type(text);
        Show("typing");
        driver.Type(key);
        driver.RunUntilIdle();
        return gain.Take();
    };
    EXPECT_EQ(edit("-6", AppKit::kReturn), "[ -6 ]");
    EXPECT_TRUE(control.HasFocus());
    EXPECT_EQ(edit("-7 dB", AppKit::kEscape), "") << "given up";
    EXPECT_EQ(edit("loud", AppKit::kReturn), "[ ]") << "no number";
    EXPECT_EQ(edit("12", AppKit::kReturn), "[ 0 ]") << "too much";
    EXPECT_EQ(edit("", AppKit::kReturn), "") << "nothing typed";

    driver.Wait(1);
    driver.DoubleClick(view, 30, 27);
    driver.Type("-20");
    driver.Click(view, 300, 300);
    EXPECT_EQ(gain.GetValue(), -20) << "a click elsewhere takes it, too";

    CGUIParamTextControl plain(gain, false);
    Put(plain, 200, 20);
    gain.Take();
    driver.Wait(1);
    Do([&] { driver.DoubleClick(view, 210, 27); });
    EXPECT_EQ(gain.Take(), "[ ] [ -12 ]") << "brings back the default";
}

TEST_F(TextWidgets, EditTexts) {
    name.SetValue("Drums");
    CGUIStringViewer label(name);
    CGUIStringEditableViewer field(name);
    field.GetGraphics().SetTextColor({255, 255, 255});
    Put(label, 20, 50);
    Put(field, 20, 20);
    const Core::C2DSize size = label.GetSize();
    Do([&] { driver.Click(view, 30, 27); });
    driver.Type("Drum Room");
    driver.Type(AppKit::kReturn);
    EXPECT_STREQ(name.GetValue(), "Drum Room");
    EXPECT_GT(label.GetSize().width, size.width) << "follows its text";

    // Gone in the middle of typing.
    {
        CGUIStringEditableViewer other(name);
        Put(other, 200, 20);
        Do([&] { driver.Click(view, 210, 27); });
        driver.Type("Lost");
    }
    EXPECT_STREQ(name.GetValue(), "Drum Room");
}

TEST_F(TextWidgets, ChooseFromMenus) {
    CWatchedParam mode(kInteger, 0, 2, 1);
    mode.GetWritableInfo().SetUnit("x");
    CGUIInvisibleParamDropDownList list(mode);
    list.SetSize({60, 20});
    Put(list, 20, 20);
    driver.ChooseFromMenu("2");
    Do([&] { driver.Click(view, 30, 30); });
    EXPECT_EQ(mode.Take(), "[ 2 ]");
    EXPECT_FALSE(list.GetPushedState().IsPushed());
    driver.ChooseFromMenu("");
    Do([&] {
        driver.Wait(1);
        driver.Click(view, 30, 30);
    });
    EXPECT_EQ(mode.Take(), "");
    EXPECT_EQ(driver.GetShown(), std::vector<std::string>(2, "0|1|2"));
}

TEST_F(TextWidgets, TieNativeControls) {
    GUI::IWidget& parent = *adapter;
    CWatchedParam bypass(kTwoState, 0, 1);
    CGUISysParamCheckBox box(bypass);
    box.SetPosition({20, 20});
    ASSERT_TRUE(box.Create(parent));
    Do([&] { driver.Click(box.GetNativeHandle()); });
    EXPECT_EQ(bypass.Take(), "[ 1 ]");
    bypass.SetValue(0);
    EXPECT_FALSE(box.IsChecked());

    CWatchedParam curve(kInteger, 0, 2, 1);
    CGUISysParamDropDownList list(curve);
    list.SetPosition({20, 60});
    ASSERT_TRUE(list.Create(parent));
    for (const char* item : {"Slow", "Linear", "Fast"})
        list.AddItem(item);
    list.Refresh();
    EXPECT_EQ(list.GetSelectedItem(), 1);
    curve.Take();
    driver.ChooseFromMenu("Fast");
    Do([&] { driver.Click(list.GetNativeHandle()); });
    EXPECT_EQ(curve.Take(), "[ 2 ]");
    curve.SetValue(0);
    EXPECT_EQ(list.GetSelectedItem(), 0);

    CWatchedParam rate(kReal, 0, 100, 20);
    CGUISysParamTextEditBox text(rate);
    text.GetViewer().GetConverter().SetContent("{value}");
    text.SetPosition({20, 100});
    ASSERT_TRUE(text.Create(parent));
    EXPECT_STREQ(text.GetText(), "20.0");
    Do([&] { driver.Click(text.GetNativeHandle()); });
    text.SelectText();
    driver.Type("250");
    EXPECT_EQ(rate.Take(), "[") << "not while typing";
    driver.Type(AppKit::kReturn);
    EXPECT_EQ(rate.Take(), "100 ]");
    EXPECT_STREQ(text.GetText(), "100.0");
    Show("controls");
}

TEST_F(TextWidgets, RenameInADialog) {
    name.SetValue("Compressor");
    CGUISysStringFineEditDialog dialog(name);
    dialog.SetTextWidth(120);
    const auto run = [&](const char* text, char32_t key) {
        ASSERT_TRUE(dialog.CreateIn(window));
        driver.Then([this, text, key] {
            driver.Type(text);
            driver.Type(key);
        });
        dialog.RunModal();
    };
    run("Glue", AppKit::kReturn);
    EXPECT_STREQ(name.GetValue(), "Glue");
    run("Mud", AppKit::kEscape);
    EXPECT_STREQ(name.GetValue(), "Glue");
}

}
}
