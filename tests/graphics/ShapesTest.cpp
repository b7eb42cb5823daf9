#include <gtest/gtest.h>

#include "core/Command.h"
#include "graphics/2DEmptyGraphics.h"
#include "graphics/2DRectangleGraphics.h"
#include "graphics/ColorDrawer.h"
#include "graphics/HSVGradient.h"
#include "graphics/Simple2DRegion.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

using Core::C2DRectangle;

TEST(Region, KeepsEveryRectangle) {
    CSimple2DRegion region(C2DRectangle(0, 0, 10, 10));
    const std::unique_ptr<ISimple2DRegion> clone(region.Clone());
    region.Union({20, 0, 10, 10});
    EXPECT_EQ(region.GetBounds(), C2DRectangle(0, 0, 30, 10));
    EXPECT_EQ(region.GetBoundsWithin({5, 0, 10, 10}), C2DRectangle(5, 0, 5, 10));
    EXPECT_EQ(clone->GetBounds(), C2DRectangle(0, 0, 10, 10));
    region.Offset({5, -5});
    EXPECT_EQ(region.GetBounds(), C2DRectangle(5, -5, 30, 10));
    region.Intersect({100, 100, 5, 5});
    EXPECT_TRUE(region.IsEmpty());

    // As the toolkit collects what must be painted.
    CSimple2DRegion collected(C2DRectangle(0, 0, 0, 0));
    EXPECT_TRUE(collected.IsEmpty());
    collected.Union({7, 8, 2, 2});
    EXPECT_EQ(collected.GetBounds(), C2DRectangle(7, 8, 2, 2));

    CSimple2DRegion none((Quartz::Ref<Quartz::Region>()));
    none.Union({1, 1, 1, 1});
    EXPECT_TRUE(none.IsEmpty());
    EXPECT_TRUE(std::unique_ptr<ISimple2DRegion>(none.Clone())->IsEmpty());
}

TEST(Shapes, RaiseEventsForChangesOnly) {
    struct SEvents {
        void OnSize() { ++sizes; }
        void OnRedraw(const C2DRectangle& area) { redraws.push_back(area); }
        int sizes = 0;
        std::vector<C2DRectangle> redraws;
    } events;
    Core::TCommand<SEvents> onSize(&events, &SEvents::OnSize);
    Core::TArgCommand<SEvents, const C2DRectangle&> onRedraw(&events, &SEvents::OnRedraw);
    CColorDrawer drawer({1, 2, 3}, true);
    drawer.GetSizeEvent().AddListener(onSize);
    drawer.GetRedrawEvent().AddListener(onRedraw);
    drawer.SetSize({0, 0});
    drawer.SetSize({4, 5});
    drawer.SetSize({4, 5});
    EXPECT_EQ(events.sizes, 1);
    drawer.SetColor({1, 2, 3});
    EXPECT_TRUE(events.redraws.empty());
    drawer.SetColor({3, 2, 1});
    EXPECT_EQ(events.redraws, std::vector<C2DRectangle>{C2DRectangle(0, 0, 4, 5)});
}

TEST(Shapes, DrawWhatTheyCover) {
    SPicture picture(12, 12);
    CColorDrawer drawer({1, 2, 3}, false);
    drawer.SetSize({4, 5});
    drawer.Draw(*picture.surface, nullptr);
    EXPECT_EQ(picture.CountInk(), 20);
    const CSimple2DRegion region(C2DRectangle(6, 6, 5, 5));
    drawer.Draw(*picture.surface, &region);
    EXPECT_EQ(picture.CountInk(), 45);

    for (const auto& [side, pixels] : {std::pair(0, 0), std::pair(1, 1), std::pair(5, 16)}) {
        SPicture outline(12, 12);
        C2DRectangleGraphics rectangle;
        rectangle.SetSize({side, side});
        rectangle.Draw(*outline.surface, nullptr);
        EXPECT_EQ(outline.Count([](std::uint32_t pixel) { return pixel == 0xFFFFFFFF; }), pixels);
    }

    C2DEmptyGraphics empty(true);
    empty.SetSize({2, 2});
    EXPECT_TRUE(empty.HitTest({1, 1}));
    EXPECT_FALSE(empty.HitTest({2, 1}));
    EXPECT_FALSE(C2DEmptyGraphics(false).HitTest({0, 0}));
}

TEST(Gradient, PassesThroughTheHues) {
    // clang-format off
    const struct {
        CRGBColor start, end;
        double x;
        CRGBColor color;
    } cases[] = {
        {{0, 0, 0}, {255, 255, 255}, 0.5, {127, 127, 127}},   {{255, 0, 0}, {0, 0, 255}, 0.5, {0, 255, 0}},
        {{255, 0, 0}, {0, 0, 255}, 0.25, {255, 255, 0}},      {{255, 255, 255}, {0, 0, 255}, 0.5, {127, 255, 127}},
        {{255, 0, 1}, {255, 0, 1}, 1.0, {255, 0, 1}},         {{12, 200, 90}, {0, 0, 0}, 0.0, {12, 200, 90}},
        {{255, 0, 0}, {0, 0, 255}, 1.6, {9, 9, 9}},  // beyond the circle: left as it was
    };
    // clang-format on
    for (const auto& known : cases) {
        CHSVGradient gradient;
        gradient.SetStartColor(known.start);
        gradient.SetEndColor(known.end);
        CRGBColor color(9, 9, 9);
        gradient.GetColor(known.x, color);
        EXPECT_NEAR(color.red, known.color.red, 1);
        EXPECT_NEAR(color.green, known.color.green, 1);
        EXPECT_NEAR(color.blue, known.color.blue, 1);
    }
    CHSVGradient::SUnitColor unit;
    CHSVGradient().GetColor(0.5, unit);
    EXPECT_DOUBLE_EQ(unit.green, 127.5 * 0.00392156862745098);
    EXPECT_EQ(CHSVGradient::RGBToHSV({255, 255, 0}).hue, 1.0);
}

}
