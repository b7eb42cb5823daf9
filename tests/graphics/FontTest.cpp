#include <gtest/gtest.h>

#include "core/Command.h"
#include "graphics/FontManager.h"
#include "tests/platform/quartz/FixedFonts.h"

namespace Nexel::Graphics {

namespace {

struct SCounter {
    explicit SCounter(Core::IEventProvider& event) : event(event) { event.AddListener(command); }
    ~SCounter() { event.RemoveListener(&command); }
    void Count() { ++count; }

    Core::IEventProvider& event;
    int count = 0;
    Core::TCommand<SCounter> command{this, &SCounter::Count};
};

}

TEST(Font, DescriptionTellsOfRealChangesOnly) {
    CFontDescription font;
    EXPECT_EQ(font.GetQuality(), 1);
    EXPECT_EQ(font.GetWeight(), 400);
    SCounter changes(font.GetChangeEvent());
    font.SetName("");
    font.SetHeight(0);
    font.SetItalic(false);
    EXPECT_EQ(changes.count, 0);
    font.SetHeight(16);
    font.SetName("DejaVu Sans");
    EXPECT_EQ(changes.count, 2);

    CFontDescription other(font);
    other.SetQuality(3);
    other.SetUnderline(true);
    font.Assign(other);
    EXPECT_EQ(font.GetQuality(), 1);
    EXPECT_EQ(changes.count, 2);
    other.SetEscapement(90);
    font.Assign(other);
    EXPECT_EQ(font.GetQuality(), 3);
    EXPECT_TRUE(font.IsUnderline());
    EXPECT_EQ(changes.count, 3);
}

TEST(Font, HeightAndSizeBelongTogether) {
    const Quartz::Ref<Quartz::Font> bold = Quartz::Font::Create("DejaVu Sans", 12)->CopyWithTraits(12, Quartz::kFontBold);
    CFont font(bold);
    EXPECT_EQ(font.GetHeight(), 16);
    EXPECT_EQ(font.GetWeight(), 700);
    EXPECT_STREQ(font.GetName(), "DejaVu Sans");
    EXPECT_EQ(font.GetNativeFont(), bold.Get());

    font.SetHeight(20);
    EXPECT_EQ(font.GetNativeFont()->GetSize(), 15);
    EXPECT_EQ(font.GetNativeFont()->GetTraits(), Quartz::kFontBold);
    const Quartz::Ref<Quartz::Font> detached = font.DetachNativeFont();
    EXPECT_EQ(font.GetNativeFont(), nullptr);
    font.SetItalic(true);
    EXPECT_EQ(font.GetNativeFont()->GetTraits(), Quartz::kFontBold | Quartz::kFontItalic);

    const CFont none((Quartz::Ref<Quartz::Font>()));
    EXPECT_STREQ(none.GetName(), "");
    EXPECT_EQ(none.GetHeight(), 0);
    EXPECT_EQ(none.GetNativeFont(), nullptr);
}

TEST(Font, SharedFontsBorrowOneNativeFont) {
    CFontManager manager;
    CFontDescription description;
    description.SetName("DejaVu Sans");
    description.SetHeight(16);
    auto first = std::make_unique<CSharedFont>(manager, description);
    description.SetUnderline(true);
    auto second = std::make_unique<CSharedFont>(manager, description);
    Quartz::Ref<Quartz::Font> native = first->GetNativeFont();
    EXPECT_EQ(second->GetNativeFont(), native.Get());
    EXPECT_EQ(native->GetReferenceCount(), 2); // the manager and this test

    // A font gives back what it borrowed, whatever it has become since.
    first->SetHeight(20);
    EXPECT_NE(first->GetNativeFont(), native.Get());
    second->SetHeight(30);
    second.reset();
    EXPECT_EQ(native->GetReferenceCount(), 1);
    native = first->GetNativeFont();
    first.reset();
    EXPECT_EQ(native->GetReferenceCount(), 1);
}

TEST(Font, DefaultFontIsTheSystemFont) {
    EXPECT_STREQ(GetDefaultFontDescription().GetName(), "DejaVu Sans");
    EXPECT_EQ(GetDefaultFontDescription().GetHeight(), 17);
    EXPECT_NE(GetDefaultSharedFont().GetNativeFont(), nullptr);
    EXPECT_FALSE(LoadFontFile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
}

}
