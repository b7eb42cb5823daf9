#include <gtest/gtest.h>

#include "core/Geometry.h"

using namespace Nexel::Core;

namespace Nexel::Core {

void PrintTo(const C2DRectangle& rectangle, std::ostream* out) {
    *out << '(' << rectangle.position.x << ", " << rectangle.position.y << ", " << rectangle.size.width << ", "
         << rectangle.size.height << ')';
}

}

TEST(Geometry, CornersLieInsideTheirRectangle) {
    EXPECT_EQ(C2DRectangle(C2DPoint(3, 4), C2DPoint(3, 4)), C2DRectangle(3, 4, 1, 1));
    C2DRectangle dragged(C2DPoint(5, 5), C2DPoint(2, 2));
    dragged.Normalize();
    EXPECT_EQ(dragged, C2DRectangle(3, 3, 2, 2));
}

TEST(Geometry, RightAndBottomAreOutside) {
    const C2DRectangle rectangle(0, 0, 10, 10);
    EXPECT_TRUE(rectangle.Contains({0, 0}));
    EXPECT_TRUE(rectangle.Contains({9, 9}));
    EXPECT_FALSE(rectangle.Contains({10, 5}));
    EXPECT_FALSE(rectangle.Contains({5, 10}));
    EXPECT_FALSE(rectangle.Contains({-1, 5}));
}

TEST(Geometry, IntersectsAndUnites) {
    const C2DRectangle rectangle(0, 0, 10, 10);
    EXPECT_EQ(rectangle.Intersection({5, 6, 10, 10}), C2DRectangle(5, 6, 5, 4));
    EXPECT_EQ(rectangle.Intersection({20, 30, 5, 5}), C2DRectangle(20, 30, 0, 0));
    EXPECT_EQ(rectangle.Intersection({5, 20, 10, 10}), C2DRectangle(5, 20, 5, 0));
    C2DRectangle united(10, 10, 5, 5);
    EXPECT_EQ(united |= C2DRectangle(), C2DRectangle(0, 0, 15, 15));
    EXPECT_EQ(united |= C2DRectangle(-5, 3, 30, 2), C2DRectangle(-5, 0, 30, 15));
}

TEST(Geometry, ExcludesOnlyWholeStrips) {
    struct SCase {
        C2DRectangle excluded;
        C2DRectangle left;
    };
    // clang-format off
    const SCase cases[] = {
        {{0, 0, 100, 3}, {0, 3, 100, 7}},       {{-5, 8, 200, 9}, {0, 0, 100, 8}},  {{0, 2, 100, 3}, {0, 0, 100, 10}},
        {{0, 0, 30, 10}, {30, 0, 70, 10}},      {{90, -1, 30, 20}, {0, 0, 90, 10}}, {{40, 0, 20, 10}, {0, 0, 100, 10}},
        {{0, 0, 30, 5}, {0, 0, 100, 10}},       {{0, 20, 100, 5}, {0, 0, 100, 10}}, {{200, 0, 10, 10}, {0, 0, 100, 10}},
    };
    // clang-format on
    for (const SCase& each : cases) {
        C2DRectangle rectangle(0, 0, 100, 10);
        rectangle.Exclude(each.excluded);
        EXPECT_EQ(rectangle, each.left) << testing::PrintToString(each.excluded);
    }
    C2DRectangle covered(0, 0, 100, 10);
    covered.Exclude({-1, -1, 200, 200});
    EXPECT_TRUE(covered.IsEmpty());
}

TEST(Geometry, MovesByVectors) {
    const C2DVector offset(C2DPoint(1, 2), C2DPoint(4, 0));
    EXPECT_EQ(offset, C2DVector(3, -2));
    C2DRectangle child(0, 0, 5, 5);
    C2DVector position(C2DPoint(7, 8));
    child += position;
    EXPECT_EQ(child, C2DRectangle(7, 8, 5, 5));
    child += position.Negate();
    EXPECT_EQ(child, C2DRectangle(0, 0, 5, 5));
    C2DCircle circle({10, 10}, 4);
    circle += offset;
    EXPECT_EQ(circle.GetBoundingRectangle(), C2DRectangle(9, 4, 8, 8));
}
