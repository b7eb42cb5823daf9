#include <gtest/gtest.h>

#include <string>
#include <thread>

#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Fault.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

using namespace Foundation;

namespace {

/// A class in C++, as the layer's own are.
class Shape : public Object {
public:
    static constexpr const char* kClassName = "TestShape";
    static inline std::atomic<int> alive = 0;

    Shape() { ++alive; }
    ~Shape() { --alive; }

    Rect GetFrame() const { return m_frame; }
    void SetFrame(Rect frame) { m_frame = frame; }
    int Describe(Object*, bool loud) { return loud ? 2 : 1; }
    /// Asks itself by message, so that what overrides the answer counts.
    int CountCorners() { return Send<int>(this, "corners"_sel); }
    int GetCorners() { return 4; }

private:
    Rect m_frame;
};

const NativeClass<Shape> shapeClass("NSObject", {
                                                    Method<&Shape::GetFrame>("frame"),
                                                    Method<&Shape::SetFrame>("setFrame:"),
                                                    Method<&Shape::Describe>("describe:loudly:"),
                                                    Method<&Shape::CountCorners>("countCorners"),
                                                    Method<&Shape::GetCorners>("corners"),
                                                });

struct ClassTest : testing::Test {
    ClassTest() { SetStopOnFault(true); }
};

int OneMoreCorner(Object* self, Selector selector) {
    return SendFrom<int>(Class::Find("TestShape"), self, selector) + 1;
}

}

TEST_F(ClassTest, ClassMadeAtRunTimeOverridesAndReachesTheOriginal) {
    Class* const made = Class::Allocate("TestPentagon", Class::Find("TestShape"));
    ASSERT_TRUE(made);
    EXPECT_FALSE(Class::Find("TestPentagon")) << "not usable before it is registered";
    EXPECT_FALSE(made->CreateInstance());
    EXPECT_TRUE(made->AddMethod("corners"_sel, &OneMoreCorner));
    EXPECT_FALSE(made->AddMethod("corners"_sel, &OneMoreCorner)) << "the first one stays";
    EXPECT_TRUE(made->AddVariable("m_owner", sizeof(void*), 3, "^v"));
    EXPECT_TRUE(made->Register());
    EXPECT_FALSE(made->AddVariable("m_late", sizeof(void*), 3, "^v"));
    EXPECT_EQ(Class::Find("TestPentagon"), made);
    EXPECT_FALSE(Class::Allocate("TestPentagon", nullptr));

    Object* const object = Create("TestPentagon");
    EXPECT_EQ(Send<int>(object, "countCorners"_sel), 5);
    Send(object, "setFrame:"_sel, Rect(1, 2, 3, 4));
    EXPECT_EQ(Send<Rect>(object, "frame"_sel), Rect(1, 2, 3, 4));

    EXPECT_EQ(GetVariable(object, "m_owner"), nullptr);
    int owner;
    EXPECT_TRUE(SetVariable(object, "m_owner", &owner));
    EXPECT_EQ(GetVariable(object, "m_owner"), &owner);
    EXPECT_EQ(Send<Rect>(object, "frame"_sel), Rect(1, 2, 3, 4));

    EXPECT_FALSE(Class::Dispose(made)) << "it has an instance";
    EXPECT_EQ(Shape::alive, 1);
    Release(object);
    EXPECT_EQ(Shape::alive, 0);
    EXPECT_TRUE(Class::Dispose(made));
    EXPECT_FALSE(Class::Find("TestPentagon"));
}

TEST_F(ClassTest, LivingObjectChangesItsClassAndBack) {
    Class* const made = Class::Allocate("TestAdopted", Class::Find("TestShape"));
    made->AddMethod("corners"_sel, &OneMoreCorner);
    made->Register();
    Class* const larger = Class::Allocate("TestLarger", Class::Find("TestShape"));
    larger->AddVariable("m_owner", sizeof(void*), 3, "^v");
    larger->Register();

    const Ref<> shape = Ref<>::Adopt(Create("TestShape"));
    EXPECT_EQ(SetClass(shape, made), Class::Find("TestShape"));
    EXPECT_EQ(Send<int>(shape, "countCorners"_sel), 5);
    EXPECT_EQ(GetVariable(shape, "m_owner"), nullptr);
    EXPECT_FALSE(SetVariable(shape, "m_owner", made)) << "written nowhere";
    EXPECT_EQ(SetClass(shape, Class::Find("TestShape")), made);
    EXPECT_EQ(Send<int>(shape, "countCorners"_sel), 4);
    EXPECT_TRUE(Class::Dispose(made));
    EXPECT_DEATH(SetClass(shape, larger), "can't become");
    EXPECT_EQ(SetClass(nullptr, made), nullptr);
}

TEST_F(ClassTest, MethodAddedLaterCounts) {
    const Ref<> shape = Ref<>::Adopt(Create("TestShape"));
    EXPECT_FALSE(RespondsTo(shape, "area"_sel));
    EXPECT_TRUE(Class::Find("TestShape")
                    ->AddMethod(
                        "area"_sel, +[](Object*, Selector) { return 12.5; }));
    EXPECT_TRUE(Send<bool>(shape, "respondsToSelector:"_sel, "area"_sel));
    EXPECT_EQ(Send<double>(shape, "area"_sel), 12.5);
}

TEST_F(ClassTest, NullAnswersZero) {
    EXPECT_EQ(Send<Object*>(nullptr, "frame"_sel), nullptr);
    EXPECT_EQ(Send<float>(nullptr, "frame"_sel), 0.0f);
    EXPECT_EQ(Send<Rect>(nullptr, "frame"_sel), Rect());
    EXPECT_FALSE(IsKindOf(nullptr, Class::Find("NSObject")));
    EXPECT_FALSE(Class::Allocate(nullptr, nullptr));
    EXPECT_FALSE(Class::Find(nullptr));
    EXPECT_FALSE(Create("NoSuchClass"));
}

TEST_F(ClassTest, MistakesStopWithAClearText) {
    const Ref<> shape = Ref<>::Adopt(Create("TestShape"));
    EXPECT_DEATH(Send(shape, "fly"_sel), "A TestShape doesn't know 'fly'");
    EXPECT_DEATH(Send(shape, "describe:loudly:"_sel, shape, 1), "other types than its method has: i@:@c");
    EXPECT_DEATH(Send<float>(shape, "corners"_sel), "other types");
    EXPECT_DEATH(
        {
            Object* const gone = Create("TestShape");
            Release(gone);
            Send<int>(gone, "corners"_sel);
        },
        "'corners' was sent to a TestShape that is gone");
    EXPECT_DEATH(
        {
            Object* const gone = Create("TestShape");
            Release(gone);
            Release(gone);
        },
        "TestShape that is gone was released");

    SetStopOnFault(false);
    testing::internal::CaptureStderr();
    EXPECT_EQ(Send<int>(shape, "fly"_sel), 0);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("fly"), std::string::npos);
}

TEST_F(ClassTest, EncodingsFitByMeaning) {
    const std::pair<const char*, const char*> same[] = {
        {"v@:B", "v@:c"},
        {"@@:{_NSPoint=ff}", "@@:{CGPoint=ff}"},
        {"v@:^{ICommand=^^?}", "v@:^v"},
        {"@@:@i{_NSPoint=ff}^v", "@@:@i{P=ff}*"},
    };
    for (const auto& [a, b] : same)
        EXPECT_EQ(GetSignature(a), GetSignature(b)) << a;
    EXPECT_NE(GetSignature("v@:@"), GetSignature("v@:@@"));
    EXPECT_NE(GetSignature("v@:{_NSPoint=ff}"), GetSignature("v@:ff"));
    EXPECT_EQ(GetSignature("v@:{_NSRect={_NSPoint=ff}{_NSSize=ff}}"), (GetSignature<void, Rect>()));
    EXPECT_EQ(GetSignature("@@:@i{_NSPoint=ff}^v"), (GetSignature<Object*, Object*, int, Point, void*>()));
    EXPECT_EQ(GetSignature("c@:"), (GetSignature<bool>()));
}

TEST_F(ClassTest, DeallocMayRetainAndReleaseItself) {
    static int deallocated;
    deallocated = 0;
    Class* const made = Class::Allocate("TestDealloc", nullptr);
    made->AddMethod(
        "dealloc"_sel, +[](Object* self, Selector selector) {
            ++deallocated;
            Retain(self);
            Release(self);
            SendFrom(Class::Find("NSObject"), self, selector);
        });
    made->Register();
    Release(Create("TestDealloc"));
    EXPECT_EQ(deallocated, 1);
    EXPECT_TRUE(Class::Dispose(made));
}

TEST_F(ClassTest, PoolsReleaseInLayers) {
    AutoreleasePool outer;
    Autorelease(Create("TestShape"));
    const char* text;
    {
        AutoreleasePool inner;
        Autorelease(Create("TestShape"));
        Autorelease(Create("TestShape"));
        EXPECT_EQ(Shape::alive, 3);
    }
    EXPECT_EQ(Shape::alive, 1);
    {
        const Ref<String> string = String::Create("stays");
        text = Send<const char*>(string.Get(), "UTF8String"_sel);
    }
    EXPECT_STREQ(text, "stays") << "until the pool ends";
    AutoreleasePool last;
}

/// Tables are made while others read them: for the thread sanitizer.
TEST_F(ClassTest, ManyThreadsSendAndMakeClasses) {
    std::atomic<int> made{0};
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([i, &made] {
            for (int j = 0; j < 50; ++j) {
                const std::string name = "TestThread" + std::to_string(j);
                if (Class* const each = Class::Allocate(name.c_str(), Class::Find("TestShape"))) {
                    each->AddMethod("corners"_sel, &OneMoreCorner);
                    made += each->Register();
                }
                const Ref<> shape = Ref<>::Adopt(Create(name.c_str()));
                EXPECT_EQ(Send<int>(shape, "countCorners"_sel), shape ? 5 : 0);
                Class::Find("TestShape")->AddMethod(Selector(("extra" + std::to_string(i * 50 + j)).c_str()), &OneMoreCorner);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(made, 50);
}

TEST(ValuesTest, StringsCountInUTF16) {
    const Ref<String> string = String::Create("a\xc3\xa9\xf0\x9f\x8e\xb5"); // a, e with an acute accent, a note
    EXPECT_EQ(string->GetLength(), 4);
    EXPECT_EQ(string->GetUnit(1), 0xe9);
    EXPECT_EQ(string->GetUnit(2), 0xd83c);
    EXPECT_EQ(string->GetUnit(3), 0xdfb5);
    EXPECT_EQ(string->GetUnit(4), 0);
    EXPECT_EQ(String::Create(nullptr)->GetText(), "");
    EXPECT_EQ(String::Create("x\xffy\xc0\xafz\xe2\x82")->GetText(), "x\xef\xbf\xbdy\xef\xbf\xbd\xef\xbf\xbdz\xef\xbf\xbd\xef\xbf\xbd");
}

TEST(ValuesTest, ArraysCompareByContent) {
    const Ref<> array =
        Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSMutableArray"), "alloc"_sel), "initWithCapacity:"_sel, 3));
    Send(array, "addObject:"_sel, String::Create("one"));
    Send(array, "addObject:"_sel, String::Create("two"));
    Send(array, "addObject:"_sel, nullptr);
    EXPECT_EQ(Send<int>(array, "count"_sel), 2);
    EXPECT_EQ(Send<int>(array, "indexOfObject:"_sel, String::Create("two")), 1);
    EXPECT_EQ(Send<int>(array, "indexOfObject:"_sel, String::Create("three")), kNotFound);
    EXPECT_EQ(Send<Object*>(array, "objectAtIndex:"_sel, 2), nullptr);
}

TEST(ValuesTest, PathElementsHaveOneSlashBetween) {
    const char* const cases[][3] = {{"a", "b", "a/b"}, {"a/", "/b", "a/b"}, {"/", "b", "/b"}, {"", "b", "b"}, {"a//", "", "a"}};
    for (const auto& [path, element, expected] : cases)
        EXPECT_EQ(AppendPathElement(path, element), expected);
}
