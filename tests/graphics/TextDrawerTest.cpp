#include "graphics/TextDrawer.h"

#include <gtest/gtest.h>

#include <random>

#include "datamodel/CaptureText.h"
#include "graphics/DrawSurface.h"
#include "graphics/FontManager.h"
#include "platform/quartz/TextLine.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

namespace {

using Core::C2DSize;

/// Tells which text is drawn.
class CTextCatcher : public CDrawSurface {
public:
    CTextCatcher() : CDrawSurface(Quartz::Context::CreateWindow(2, 2)) {}

    using CDrawSurface::DrawText;
    void DrawText(const char* text, const Core::C2DRectangle&, const CTextFormat&) override { m_text = text; }

    std::string m_text;
};

std::string GetShownText(CTextDrawer& drawer) {
    CTextCatcher surface;
    drawer.Draw(surface, nullptr);
    return surface.m_text;
}

bool IsWholeText(const std::string& text) {
    return Quartz::TextLine::Create(text.c_str(), *Quartz::Font::CreateSystemFont()) != nullptr;
}

struct SRedraws {
    explicit SRedraws(I2DGraphics& object) : object(object) { object.GetRedrawEvent().AddListener(command); }
    ~SRedraws() { object.GetRedrawEvent().RemoveListener(&command); }
    void Add(const Core::C2DRectangle& area) { areas.push_back(area); }

    I2DGraphics& object;
    std::vector<Core::C2DRectangle> areas;
    Core::TArgCommand<SRedraws, const Core::C2DRectangle&> command{this, &SRedraws::Add};
};

}

TEST(TextDrawer, SizeFollowsTheText) {
    DataModel::CCaptureText text("Gain");
    CTextDrawer drawer(text);
    const C2DSize one = drawer.GetSize();
    EXPECT_EQ(one, MeasureTextSize("Gain", &drawer.GetFont()));
    EXPECT_GT(one.width, 20);

    SRedraws redraws(drawer);
    text.SetValue("Gain Gain");
    EXPECT_EQ(redraws.areas, std::vector<Core::C2DRectangle>{Core::C2DRectangle({0, 0}, one)});
    EXPECT_GT(drawer.GetSize().width, 2 * one.width);
    EXPECT_EQ(drawer.GetSize().height, one.height);

    drawer.SetAutoSize(false, true);
    drawer.SetSize({5, 5});
    text.SetValue("Gain");
    EXPECT_EQ(drawer.GetSize(), C2DSize(5, one.height));
    drawer.SetAutoSize(true);
    EXPECT_EQ(drawer.GetSize(), one);
    drawer.SetTextFormat({0, 1, 1});
    text.SetValue("Gain\nGain");
    EXPECT_EQ(drawer.GetSize(), C2DSize(one.width, 2 * one.height));
}

TEST(TextDrawer, AsksForARedrawWhenSomethingChanges) {
    const DataModel::CCaptureText text("Gain");
    CTextDrawer drawer(text);
    SRedraws redraws(drawer);
    drawer.SetTextColor({1, 2, 3});
    drawer.SetTextColor({1, 2, 3});
    drawer.SetBackgroundColor({});
    drawer.SetTransparent(true);
    drawer.SetTextFitMode(2);
    EXPECT_EQ(redraws.areas.size(), 3u);
    EXPECT_TRUE(drawer.IsTransparent());
}

TEST(TextDrawer, LongTextIsCutToTheWidth) {
    const std::string whole = "Pr\u00E9sence \u30C3\u30C3 \u00FCberh\u00F6ht";
    const DataModel::CCaptureText text(whole.c_str());
    CTextDrawer drawer(text);
    const int full = drawer.GetSize().width;
    drawer.SetAutoSize(false);
    const auto getWidth = [&](const std::string& shown) { return MeasureTextSize(shown.c_str(), &drawer.GetFont()).width; };

    for (int mode = 0; mode <= 4; ++mode) {
        drawer.SetTextFitMode(mode);
        drawer.SetSize({full, 20});
        EXPECT_EQ(GetShownText(drawer), whole);
        for (int width = full - 1; width >= 0; width -= 3) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", width " << width);
            drawer.SetSize({width, 20});
            const std::string shown = GetShownText(drawer);
            if (mode == 0 || mode == 4) {
                EXPECT_EQ(shown, whole);
                continue;
            }
            ASSERT_TRUE(IsWholeText(shown));
            if (width > 30) {
                EXPECT_GT(shown.size(), 3u);
            }
            if (mode == 3) {
                EXPECT_LE(getWidth(shown), std::max(width, 0));
                continue;
            }
            // The longest beginning that fits: with one more character it doesn't.
            const std::string ending = mode == 2 ? "..." : "";
            std::string start = shown.substr(0, shown.size() - ending.size());
            EXPECT_EQ(whole.substr(0, start.size()), start);
            EXPECT_EQ(shown.substr(start.size()), ending);
            if (!start.empty()) {
                EXPECT_LE(getWidth(shown), width);
            }
            do
                start += whole[start.size()];
            while (start.size() < whole.size() && (whole[start.size()] & 0xC0) == 0x80);
            EXPECT_GT(getWidth(start + ending), width);
        }
    }
}

TEST(TextDrawer, AnyTextKeepsToAnyWidth) {
    const char* const characters[] = {" ", " ", "-", "/", "(", "a", "l", "W", "7", "\n", "\u00E9", "e\u0301", "\u05D0", "\u30C3"};
    std::mt19937 random(1);
    DataModel::CCaptureText text("");
    CTextDrawer drawer(text);
    drawer.SetAutoSize(false);
    for (int round = 0; round < 300; ++round) {
        std::string whole;
        for (int count = random() % 24; count > 0; --count)
            whole += characters[random() % std::size(characters)];
        text.SetValue(whole.c_str());
        const int width = random() % 90;
        SCOPED_TRACE('"' + whole + "\" in " + std::to_string(width));
        drawer.SetSize({width, 20});
        drawer.SetTextFitMode(1 + round % 3);
        drawer.SetTextFormat({round % 2 ? CTextFormat::kSingleLine : std::uint8_t{0}});
        const std::string shown = GetShownText(drawer);
        ASSERT_TRUE(IsWholeText(shown));
        const int dots = round % 3 == 1 ? MeasureTextSize("...", &drawer.GetFont()).width : 0;
        ASSERT_LE(MeasureTextWithFormat(shown.c_str(), drawer.GetTextFormat(), 0, &drawer.GetFont()).width, std::max(width, dots));

        drawer.SetTextFormat({CTextFormat::kWordBreak});
        ASSERT_LE(drawer.MeasureText(width + 30).width, width + 30);
    }
}

TEST(TextDrawer, WhatLiesFarBeyondTheWidthCostsLittle) {
    std::string whole;
    while (whole.size() < 1500)
        whole += "Pr\u00E9sence " + std::to_string(whole.size()) + " ";
    const DataModel::CCaptureText text(whole.c_str());
    CTextDrawer drawer(text);
    drawer.SetAutoSize(false);
    drawer.SetSize({100, 20});
    for (int mode = 1; mode <= 3; ++mode) {
        drawer.SetTextFitMode(mode);
        const long before = Quartz::TextLine::GetLayoutCount();
        const int width = MeasureTextSize(GetShownText(drawer).c_str(), &drawer.GetFont()).width;
        EXPECT_TRUE(width > 85 && width <= 100) << mode << ": " << width;
        EXPECT_LT(Quartz::TextLine::GetLayoutCount() - before, 100) << mode;
    }
}

TEST(TextDrawer, DrawsItsBackgroundUnlessTransparent) {
    const DataModel::CCaptureText text("");
    CTextDrawer drawer(text);
    drawer.SetAutoSize(false);
    drawer.SetSize({4, 3});
    drawer.SetBackgroundColor({0, 0, 255});
    SPicture picture(8, 8);
    drawer.Draw(*picture.surface, nullptr);
    EXPECT_EQ(picture.Count([](std::uint32_t pixel) { return pixel == 0xFF0000FF; }), 12);
    drawer.SetTransparent(true);
    SPicture transparent(8, 8);
    drawer.Draw(*transparent.surface, nullptr);
    EXPECT_EQ(transparent.CountInk(), 0);
    EXPECT_TRUE(drawer.HitTest({100, 100}));
}

TEST(TextDrawer, UnchangedLabelIsNotLaidOutAgain) {
    const DataModel::CCaptureText text("Never changes");
    CTextDrawer drawer(text);
    SPicture picture(100, 20);
    drawer.Draw(*picture.surface, nullptr);
    const long before = Quartz::TextLine::GetLayoutCount();
    for (int i = 0; i < 5; ++i)
        drawer.Draw(*picture.surface, nullptr);
    EXPECT_EQ(Quartz::TextLine::GetLayoutCount(), before);
}

}
