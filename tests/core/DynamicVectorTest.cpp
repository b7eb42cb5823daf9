#include <string>

#include <gtest/gtest.h>

#include "core/Array.h"
#include "core/CircularBuffer.h"
#include "core/DynamicVector.h"

using namespace Nexel::Core;

TEST(DynamicVector, CapacityFollowsTheStrategy) {
    struct SCase {
        int capacity;
        int size;
        bool allowShrink;
        int expected;
    };
    // Grows by half, in steps of 4; shrinks only below two thirds.
    const SCase texts[] = {{0, 1, false, 4},   {4, 5, false, 8},   {8, 13, false, 16}, {12, 8, true, 12}, {12, 7, true, 8},
                           {12, 7, false, 12}, {12, 0, false, 12}, {12, 0, true, 0},   {0, 0, true, 0}};
    for (const SCase& each : texts) {
        TDynamicVector<char, CExpGrowthStrategy, TMemoryCopier<char>> vector(each.capacity);
        vector.SetSize(each.size, each.allowShrink);
        EXPECT_EQ(vector.GetCapacity(), each.expected) << each.capacity << " to " << each.size;
        EXPECT_EQ(vector.GetSize(), each.size);
        EXPECT_EQ(vector.GetData() == nullptr, each.expected == 0);
    }
    const SCase others[] = {{10, 9, true, 10}, {10, 8, true, 8}, {10, 8, false, 10}, {10, 11, false, 11}, {10, -1, true, 0}};
    for (const SCase& each : others) {
        TDynamicVector<std::string> vector(each.capacity);
        vector.SetSize(each.size, each.allowShrink);
        EXPECT_EQ(vector.GetCapacity(), each.expected) << each.capacity << " to " << each.size;
    }
    TNCDynamicVector<int> stepped(10, CStepGrowthStrategy{5});
    stepped.SetSize(11);
    EXPECT_EQ(stepped.GetCapacity(), 15);
}

TEST(DynamicVector, OnlyTheCopyingOneKeepsItsElements) {
    const std::string source[] = {"a", "b", "c"};
    TDynamicVector<std::string> copying(3, source);
    const TDynamicVector<std::string> copy(copying);
    copying.SetSize(4);
    EXPECT_EQ(std::vector<std::string>(copying.begin(), copying.end()), (std::vector<std::string>{"a", "b", "c", ""}));
    copying.SetSize(1, true);
    copying.SetSize(2);
    EXPECT_EQ(std::vector<std::string>(copying.begin(), copying.end()), (std::vector<std::string>{"a", ""}));
    EXPECT_EQ(copy[2], "c");
    copying = copy;
    EXPECT_EQ(copying[2], "c");

    TNCDynamicVector<std::string> plain(3);
    plain[0] = "a";
    plain.SetSize(4);
    EXPECT_EQ(plain[0], "");
}

TEST(DynamicVector, ReservedRoomOutlivesEmptying) {
    TDynamicVector<int> events;
    events.SetSize(2048, true);
    events.SetSize(0);
    const int* storage = events.GetData();
    for (int i = 1; i <= 2048; ++i)
        events.SetSize(i);
    EXPECT_EQ(events.GetData(), storage);
}

TEST(Array, ClearsElementsAsTheyComeIntoUseOrKeepsThem) {
    Array<int> onDemand;
    onDemand.Resize(5);
    std::fill(onDemand.begin(), onDemand.end(), 7);
    onDemand.Resize(2);
    onDemand.Resize(5);
    EXPECT_EQ(std::vector<int>(onDemand.begin(), onDemand.end()), (std::vector<int>{7, 7, 0, 0, 0}));

    Array<int> constructed(5);
    std::fill(constructed.begin(), constructed.end(), 7);
    constructed.Resize(2);
    constructed.Resize(6);
    EXPECT_EQ(std::vector<int>(constructed.begin(), constructed.end()), (std::vector<int>{7, 7, 7, 7, 7, 0}));
    constructed.Resize(3);
    constructed.Resize(5, 1);
    EXPECT_EQ(std::vector<int>(constructed.begin(), constructed.end()), (std::vector<int>{7, 7, 7, 1, 1}));
}

TEST(Array, ConstructsAndDestroysClassElements) {
    static int alive = 0;
    struct SElement {
        SElement() { ++alive; }
        SElement(const SElement& other) : text(other.text) { ++alive; }
        ~SElement() { --alive; }
        std::string text = "a text that needs memory of its own";
    };
    {
        Array<SElement> onDemand;
        onDemand.Reserve(8);
        EXPECT_EQ(alive, 0);
        onDemand.Resize(5);
        onDemand.Resize(9);
        onDemand.Resize(2);
        EXPECT_EQ(alive, 2);
        Array<SElement> copy(onDemand);
        EXPECT_EQ(copy[1].text, onDemand[1].text);
        Array<SElement> constructed(3);
        constructed.Resize(1);
        constructed.Reserve(6);
        EXPECT_EQ(alive, 4 + 6);
        constructed = copy;
    }
    EXPECT_EQ(alive, 0);
}

TEST(CircularBuffer, RoundsItsSizeUpToAPowerOfTwo) {
    TCircularBuffer<float> ring;
    EXPECT_EQ(ring.GetSize(), 1);
    for (const auto& [wanted, size] : {std::pair{0, 1}, {1, 2}, {2, 2}, {3, 4}, {5, 8}, {1000, 1024}, {1024, 1024}}) {
        ring.SetSize(wanted);
        EXPECT_EQ(ring.GetCount(), size) << wanted;
    }
    ring.SetSize(4);
    ring.Clear();
    ring[-1] = 5.0f;
    EXPECT_EQ(ring[3], 5.0f);
    ring.SetPosition(6);
    EXPECT_EQ(ring.GetPosition(), 2);
}
