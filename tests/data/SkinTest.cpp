#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <sstream>

#include "core/DynamicObject.h"
#include "editor/AudioPluginSkinGUI.h"
#include "math/ValueType.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/Values.h"
#include "plugin/IMIDIController.h"
#include "tests/data/Product.h"
#include "tests/platform/appkit/Controls.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Tests {
namespace {

using Core::C2DPoint;
using CValues = std::map<std::string, double>;

/// The factory skin in a host's window. Its controls are found as a user finds them: by their tips.
class FactorySkin : public testing::TestWithParam<int> {
protected:
    void SetUp() override {
        ASSERT_TRUE(editor->Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
        editor->Show(true);
        Wait();
    }

    Foundation::Object* GetView() const { return static_cast<Foundation::Object*>(editor->GetNativeView()); }
    /// Until the editor has looked at the plug-in again.
    void Wait() { driver.Wait(0.6); }

    std::string GetTip(const C2DPoint& place) {
        driver.MoveTo(GetView(), place.x, place.y);
        driver.Wait(1.0);
        return AppKit::Application::Get().GetToolTipText();
    }

    /// Places all over what has a tip that begins so, from the top down.
    const std::vector<C2DPoint>& FindAll(const std::string& begin) {
        constexpr int kStep = 14;
        static std::map<int, std::map<std::string, std::vector<C2DPoint>>> tipsOfProducts;
        auto& tips = tipsOfProducts[product.channels];
        if (tips.empty())
            for (int y = 1; y < editor->GetSize().height; y += kStep)
                for (int x = 1; x < editor->GetSize().width; x += kStep)
                    tips[GetTip({x, y})].emplace_back(x, y);
        const auto found = tips.lower_bound(begin);
        if (found == tips.end() || !found->first.starts_with(begin))
            throw std::out_of_range("no tip begins with " + begin);
        return found->second;
    }
    C2DPoint Find(const std::string& begin) {
        const std::vector<C2DPoint>& places = FindAll(begin);
        return {(places.front().x + places.back().x + 1) / 2, (places.front().y + places.back().y + 1) / 2};
    }
    /// The nearest thing in a direction that has this tip.
    C2DPoint FindFrom(C2DPoint place, const Core::C2DVector& step, const std::string& begin) {
        for (int i = 0; i < 12; ++i)
            if (GetTip(place += step).starts_with(begin))
                return place += Core::C2DVector(step.dx / 5, step.dy / 5);
        throw std::out_of_range("no tip nearby begins with " + begin);
    }

    void Click(const C2DPoint& place) {
        driver.Click(GetView(), place.x, place.y);
        Wait();
    }
    void Drag(const C2DPoint& place, int right, int down) {
        driver.Drag(GetView(), place.x, place.y, place.x + right, place.y + down);
        Wait();
    }

    CValues GetValues() {
        CValues values;
        for (int i = 0; i < product.inputs.GetCount(); ++i)
            values[product.inputs.Get(i).GetInfo().GetName()] = product.inputs.Get(i).GetValue();
        return values;
    }
    std::vector<std::string> GetChangedSince(const CValues& before) {
        std::vector<std::string> names;
        for (const auto& [name, value] : GetValues())
            if (value != before.at(name))
                names.push_back(name);
        return names;
    }

    /// Of what has this tip.
    std::vector<unsigned> GetPixels(const std::string& tip) {
        const std::vector<C2DPoint>& places = FindAll(tip);
        std::vector<unsigned> pixels;
        for (int y = places.front().y; y <= places.back().y; ++y)
            for (int x = places.front().x - 7; x <= places.back().x + 7; x += 2)
                pixels.push_back(driver.GetPixel(GetView(), x, y));
        return pixels;
    }

    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({50, 50, 1000, 640});
    Audio::Plugin::CAudioPluginSkinGUI* const editor = new Audio::Plugin::CAudioPluginSkinGUI;
    CProduct product{GetParam(), editor};
};

TEST_P(FactorySkin, FitsALaptop) {
    EXPECT_LE(editor->GetSize().width, 1000);
    EXPECT_LE(editor->GetSize().height, 640);
}

// Warnings and misspelt elements are told only beside an error, so a copy is given one.
TEST_P(FactorySkin, HasNothingToReport) {
    std::filesystem::copy(product.folder + "Skins", product.home / "Copy", std::filesystem::copy_options::recursive);
    std::string skin = product.home.Read("Copy/default.xml");
    skin.insert(skin.find("</SKIN>"), "<TEXT string_id='missing'/>");
    skin.insert(skin.find("<SKIN ") + 6, "show_info='true' ");
    product.home.Write("Copy/default.xml", skin);

    editor->Close();
    editor->SetSkinFile((product.home / "Copy/default.xml").c_str());
    driver.AnswerAlert("OK");
    driver.AnswerAlert("OK");
    driver.ChooseFile(product.folder + "Skins/default.xml");
    SetUp();

    std::vector<std::string> complaints;
    std::istringstream report(driver.GetShown().at(0));
    for (std::string line; std::getline(report, line);)
        if (line.starts_with("- ") && (!line.starts_with("- info: ") || line.ends_with("unknown tag")))
            complaints.push_back(line);
    EXPECT_EQ(complaints,
              (std::vector<std::string>{"- info: Skipping 'THEME': unknown tag", "- info: Skipping 'PARAMETERS': unknown tag",
                                        "- info: Skipping 'CONTROLS': unknown tag",
                                        "- error: missing: Unknown identifier (object does not exist).",
                                        "- error: Fatal error: skin parsing failed"}));
}

TEST_P(FactorySkin, HasAControlForEveryParameterThatChangesOnlyThat) {
    const std::map<std::string, std::string> choices = {{"Oversample", "4x"}, {"Stereo Mode", "Mid-Side"}, {"Stereo Link", "Flip"}};
    for (const auto& [name, usual] : GetValues()) {
        const CValues before = GetValues();
        const auto& info = product[name].GetInfo();
        const C2DPoint place = Find(name + ":");
        if (choices.contains(name)) {
            driver.ChooseFromMenu(choices.at(name));
            Click(place);
        } else if (info.GetValueType() == DataModel::Objects::kReal) {
            Drag(place, 0, usual == info.GetMax() ? 20 : -20);
        } else {
            Click(place);
        }
        EXPECT_EQ(GetChangedSince(before), std::vector{name});
    }
}

TEST_P(FactorySkin, TakesTypedValuesAndResets) {
    const struct {
        std::string name;
        const char* text;
        double value;
    } cases[] = {{"Up Threshold", "-18.5", -18.5},
                 {"Up Ratio", "4:1", 0.25},
                 {"Down Depth", "12", 12},
                 {"SC High Cut", "2.5k", 2500},
                 {"Attack", "30 ms", 30}};
    for (const auto& [name, text, value] : cases) {
        const C2DPoint knob = Find(name + ":");
        const C2DPoint number = FindFrom(knob, {0, 5}, "Double-click to type");
        driver.DoubleClick(GetView(), number.x, number.y);
        driver.Type(text);
        driver.Type(AppKit::kReturn);
        Wait();
        EXPECT_EQ(product[name].GetValue(), value) << name;
        driver.DoubleClick(GetView(), knob.x, knob.y);
        Wait();
        EXPECT_EQ(product[name].GetValue(), product[name].GetInfo().GetDefaultValue()) << name;
    }
}

TEST_P(FactorySkin, MovesTheClickedKnobByKeys) {
    for (const std::string name : {"Hold", "Makeup Gain"}) {
        const CValues before = GetValues();
        const C2DPoint knob = Find(name + ":");
        Click(knob);
        driver.Type(AppKit::kUpArrow);
        Wait();
        EXPECT_EQ(GetChangedSince(before), std::vector{name});
        // The next knob has to take the keys from a field.
        const C2DPoint number = FindFrom(knob, {0, 5}, "Double-click to type");
        driver.DoubleClick(GetView(), number.x, number.y);
        driver.Type(AppKit::kReturn);
    }
}

TEST_P(FactorySkin, LearnsMIDIFromAName) {
    const C2DPoint name = FindFrom(Find("Release:"), {0, -5}, "Click for MIDI");
    driver.ChooseFromMenu("MIDI Learn");
    Click(name);
    auto& settings = product.instance.GetMIDIController().GetInputSettings();
    for (int i = 0; i < settings.GetCount(); ++i)
        EXPECT_EQ(settings.Get(i).IsMIDIEnabled(), &product.inputs.Get(i) == &product["Release"]) << i;
}

TEST_P(FactorySkin, MovesThresholdsByTheHandlesOnTheCurve) {
    // The handles stand at the foot of the plot, which is 253 pixels for 72 dB, a twelfth of it from either end.
    C2DPoint corner = FindAll("The curve").front();
    while (GetTip({corner.x - 1, corner.y}).starts_with("The curve"))
        --corner.x;
    const int foot = FindAll("The curve").back().y;
    Drag({corner.x + 231, foot}, -70, 0);
    Drag({corner.x + 21, foot}, 35, 0);
    EXPECT_NEAR(product["Up Threshold"].GetValue(), -20, 0.01);
    EXPECT_NEAR(product["Down Threshold"].GetValue(), -50, 0.01);
}

TEST_P(FactorySkin, ShowsTheSoundInCurveAndMeters) {
    const char* const displays[] = {"The curve",       "The input level",  "The output level",
                                    "What compressor", "What the limiter", "How often"};
    for (const auto& [name, value] :
         CValues{{"Up Threshold", -24}, {"Up Ratio", 0.25}, {"Makeup Gain", 12}, {"Limiter On", 1}, {"Enable History", 1}})
        product[name].SetValue(value);
    product.Process(CSound(product.channels, std::vector<float>(kSampleRate / 10)));
    Wait();
    std::map<std::string, std::vector<unsigned>> silent;
    for (const char* display : displays)
        silent[display] = GetPixels(display);

    product.Process(CSound(product.channels, std::vector<float>(kSampleRate / 2, 0.5f)));
    Wait();
    for (const char* display : displays)
        EXPECT_NE(GetPixels(display), silent[display]) << display;
}

TEST_P(FactorySkin, MetersReadKnownLevels) {
    auto* const skin = dynamic_cast<AppEngine::CGUISkinWindow*>(GUI::GetWidgetOfView(Tests::Find<AppKit::View>(GetView()).at(0)));
    const auto read = [&](const std::string& meter) {
        Runtime::IDynamicObject* number = skin->GetSkinUI().GetSkinModel().GetObjects().GetObject(("number." + meter).c_str());
        return Runtime::QueryObject<DataModel::IConstCaptureParam>(*number)->GetValue();
    };
    const auto isRed = [&](const char* tip) {
        C2DPoint top = FindAll(tip).front();
        while (GetTip({top.x, top.y - 1}).starts_with(tip))
            --top.y;
        // One of the two may be in the gap between the channels.
        return std::ranges::any_of(std::array{-3, 3}, [&](int right) {
            const unsigned pixel = driver.GetPixel(GetView(), top.x + right, top.y + 2);
            return (pixel >> 16 & 0xff) > 200 && (pixel & 0xff) < 128;
        });
    };

    const struct {
        double level;
        CValues settings;
        double in, gain, limit, total, out;
    } cases[] = {
        {-20, {}, -20, 0, 0, 0, -20},
        {-0.2, {}, -0.2, 0, 0, 0, -0.2},
        {0, {}, 0, 0, 0, 0, 0},
        {-12, {{"Post Gain", 18}}, -12, 0, 0, 18, 0},
        {-6, {{"Pre-Gain", 12}, {"Post Gain", -9}}, 0, 0, 0, -9, -3},
        {-12,
         {{"Pre-Gain", 4}, {"Up Threshold", -24}, {"Up Ratio", 0.25}, {"Auto-Gain", 0}, {"Makeup Gain", 2}},
         -8,
         -12,
         0,
         -10,
         -18},
        {-6, {{"Makeup Gain", 10}, {"Limiter On", 1}, {"Post Gain", -1}}, -6, 0, -4, 5, -1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        product.instance.ResetInputsToDefaults();
        for (const auto& [name, value] : each.settings)
            product[name].SetValue(value);
        product.Restart();
        // Until the held peak of the onset has fallen.
        product.Process(CSound(product.channels, std::vector(5 * kSampleRate, static_cast<float>(std::pow(10, each.level / 20)))));
        Wait();
        for (const auto& [meter, value] :
             CValues{{"In", each.in}, {"Gain", each.gain}, {"Limit", each.limit}, {"History", each.total}, {"Out", each.out}})
            EXPECT_NEAR(read(meter), value, 0.01) << meter;
        EXPECT_EQ(isRed("The input level"), each.in == 0);
        EXPECT_EQ(isRed("The output level"), each.out == 0);
    }
}

TEST_P(FactorySkin, StepsThroughPresetsAndUndoes) {
    const auto getName = [&] { return Take(product.instance.GetPresetsManager().GetCurrentPresetName()); };
    const C2DPoint presets = Find("Presets");
    driver.ChooseFromMenu("Factory Presets/Drums/Punch");
    Click(presets);
    ASSERT_EQ(getName(), "Punch");
    Click(Find("Next preset"));
    EXPECT_NE(getName(), "Punch");
    Click(Find("Previous preset"));
    EXPECT_EQ(getName(), "Punch");

    const CValues loaded = GetValues();
    Click(Find("Bypass:"));
    const std::vector<unsigned> marked = GetPixels("Presets");
    Click(Find("Undo"));
    EXPECT_EQ(GetValues(), loaded);
    EXPECT_NE(GetPixels("Presets"), marked);
    Click(Find("Redo"));
    EXPECT_EQ(GetChangedSince(loaded), std::vector<std::string>{"Bypass"});
}

TEST_P(FactorySkin, OpensTheAboutSkinFromTheMainMenu) {
    const C2DPoint menu = Find("Main menu");
    bool shown = false;
    driver.ChooseFromMenu("About");
    driver.Then([&] {
        AppKit::Window* about = AppKit::Application::Get().GetOrder().front();
        shown = Foundation::GetText(about->GetTitle()) == "About Product";
        // "Close" is the last thing in it.
        driver.Click(about, about->GetScreenFrame().width / 2, about->GetScreenFrame().height - 39);
    });
    Click(menu);
    EXPECT_TRUE(shown);
}

INSTANTIATE_TEST_SUITE_P(, FactorySkin, testing::Values(1, 2), NameProduct);

}
}
