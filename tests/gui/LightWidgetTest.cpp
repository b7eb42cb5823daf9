#include <gtest/gtest.h>

#include <limits>

#include "graphics/2DRectangleGraphics.h"
#include "graphics/Simple2DRegion.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/lightwidgets/TextLightWidget.h"
#include "platform/appkit/Driver.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/graphics/Pictures.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Graphics::CRGBColor;
using Graphics::SPicture;

constexpr CRGBColor kRed(255, 0, 0);
constexpr CRGBColor kGreen(0, 255, 0);
constexpr CRGBColor kBlue(0, 0, 255);

/// What a widget asks to have painted again, as "x,y:wxh".
class CRedraws : private Core::TIArgCommand<const C2DRectangle&> {
public:
    explicit CRedraws(const CLightWidget& widget) : m_event(widget.GetRedrawRectEventProvider()) { m_event.AddListener(this); }
    ~CRedraws() override { m_event.RemoveListener(static_cast<const Core::TIArgCommand<const C2DRectangle&>*>(this)); }

    std::string Take() { return std::exchange(m_text, ""); }

private:
    void Execute(const C2DRectangle& area) override {
        m_text += (m_text.empty() ? "" : " ") + std::to_string(area.position.x) + "," + std::to_string(area.position.y) + ":" +
                  std::to_string(area.size.width) + "x" + std::to_string(area.size.height);
    }

    Core::TIArgEventProvider<const C2DRectangle&>& m_event;
    std::string m_text;
};

class LightWidget : public testing::Test {
protected:
    LightWidget() {
        root = new CPad(log, "root", {0, 0, 100, 100}, kRed);
        adapter = std::make_unique<CLightWidgetAdapter>(root, true);
        adapter->Create(*GetOrCreateWidgetOfView(Foundation::Send<NativeObject*>(window.Get(), "contentView"_sel)));
    }

    CPad* Add(CLightWidget& parent, const char* name, const C2DRectangle& place, const CRGBColor& color) {
        auto* pad = new CPad(log, name, place, color);
        parent.AddChild(pad, true);
        return pad;
    }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    SInputLog log;
    CPad* root;
    std::unique_ptr<CLightWidgetAdapter> adapter;
};

TEST_F(LightWidget, AsksToPaintOnlyWhatCanBeSeenOfIt) {
    CPad* lower = Add(*root, "lower", {10, 10, 50, 50}, kGreen);
    CRedraws redraws(*root);
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "10,10:50x50");
    lower->InvalidateRect({40, 40, 500, 5});
    EXPECT_EQ(redraws.Take(), "50,50:50x5") << "cut to the parent";

    CPad* upper = Add(*root, "upper", {0, 30, 100, 70}, kBlue);
    redraws.Take();
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "10,10:50x20") << "the rest is covered";
    lower->InvalidateRect({0, 30, 10, 10});
    EXPECT_EQ(redraws.Take(), "");

    upper->SetAlpha(0.5f);
    redraws.Take();
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "10,10:50x50") << "it shines through";
    Add(*upper, "inner", {0, 0, 100, 70}, kRed);
    redraws.Take();
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "10,10:50x50") << "what is in a translucent widget is translucent, too";
}

TEST_F(LightWidget, IsCoveredByWhatLiesInTransparentSiblings) {
    CPad* lower = Add(*root, "lower", {0, 0, 50, 50}, kGreen);
    Graphics::C2DRectangleGraphics outline;
    outline.SetSize({50, 20});
    auto* frame = new LightWidgets::CGraphicsLightWidget(&outline, false);
    root->AddChild(frame, true);
    CPad* inner = Add(*frame, "inner", {0, 0, 50, 90}, kBlue);
    CRedraws redraws(*root);
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "0,20:50x30") << "the inner one covers no more than its parent shows";
    inner->Show(false);
    redraws.Take();
    lower->Invalidate();
    EXPECT_EQ(redraws.Take(), "0,0:50x50");
    root->RemoveChild(frame);
    delete frame;
}

TEST_F(LightWidget, RaisesAnEventForEachRealChange) {
    CPad* pad = Add(*root, "pad", {10, 10, 20, 20}, kGreen);
    CPad* inner = Add(*pad, "inner", {1, 1, 5, 5}, kBlue);
    CRedraws redraws(*root);
    CEventCounter shown(pad->GetShowEventProvider()), enabled(pad->GetEnableChangeEvent()), moved(inner->GetMoveEventProvider()),
        alpha(pad->GetAlphaEventProvider()), size(pad->GetSizeEvent());

    for (int i = 0; i < 2; ++i)
        pad->Show(false);
    EXPECT_EQ(redraws.Take(), "10,10:20x20");
    for (int i = 0; i < 2; ++i)
        pad->Show(true);
    EXPECT_EQ(redraws.Take(), "10,10:20x20");
    EXPECT_EQ(shown.Take(), 2);

    for (int i = 0; i < 2; ++i)
        pad->SetEnabled(false);
    EXPECT_EQ(enabled.Take(), 1);
    EXPECT_EQ(pad->GetState().GetValue(), IWidgetBase::EWidgetState::Disabled);

    pad->Move({5, 0});
    pad->SetPosition({15, 10});
    EXPECT_EQ(redraws.Take(), "10,10:20x20 15,10:20x20");
    EXPECT_EQ(moved.Take(), 1);
    EXPECT_EQ(inner->GetHostPosition(), C2DPoint(16, 11));

    for (const float value : {1.5f, 1.0f, std::numeric_limits<float>::quiet_NaN(), -1.0f, 0.0f})
        pad->SetAlpha(value);
    EXPECT_EQ(alpha.Take(), 1);
    EXPECT_EQ(pad->GetAlpha(), 0.0f);

    redraws.Take();
    pad->SetSize({30, 5});
    EXPECT_EQ(redraws.Take(), "15,10:20x20 15,10:30x5");
    EXPECT_EQ(size.Take(), 1);
}

TEST_F(LightWidget, KnowsItsParentAndChildren) {
    const auto getChildren = [](const ILightWidget& parent) {
        std::vector<const ILightWidget*> children;
        const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(parent.GetChildren());
        for (child->First(); !child->IsEnd(); child->Next())
            children.push_back(child->Get());
        return children;
    };
    CPad* first = Add(*root, "first", {0, 0, 10, 10}, kGreen);
    CPad second(log, "second", {0, 0, 10, 10}, kBlue);
    root->AddChild(&second, false);
    first->BringToFront();
    EXPECT_EQ(getChildren(*root), (std::vector<const ILightWidget*>{&second, first}));
    root->AddChild(&second, false);
    EXPECT_EQ(getChildren(*root), (std::vector<const ILightWidget*>{&second, first})) << "it keeps its place";

    first->SetParent(&second, true);
    EXPECT_EQ(first->GetParent(), &second);
    EXPECT_EQ(first->GetHostWidget(), adapter.get());
    EXPECT_EQ(getChildren(*root).size(), 1u);
    EXPECT_TRUE(second.RemoveChild(first)) << "it was owned";
    EXPECT_FALSE(second.RemoveChild(first));
    EXPECT_FALSE(first->IsVisible());

    {
        CPad passing(log, "passing", {0, 0, 10, 10}, kBlue);
        root->AddChild(&passing, false);
        passing.AddChild(first, true);
    }
    EXPECT_EQ(getChildren(*root).size(), 1u) << "whoever goes leaves the tree";
    adapter.reset();
    EXPECT_EQ(second.GetParent(), nullptr) << "the root went without it";
    EXPECT_FALSE(second.IsVisible());
}

// Drawing, without any window.

/// A red root of 20 x 20 with a green widget in the middle, in which lies a blue one that sticks out.
struct SDrawing {
    SDrawing() {
        root.AddChild(&middle, false);
        middle.AddChild(&inner, false);
    }
    std::string At(std::initializer_list<C2DPoint> points, const C2DRectangle* part = nullptr) {
        SPicture picture(20, 20);
        const Graphics::CSimple2DRegion region(part ? *part : C2DRectangle());
        root.GetRecursiveGraphics().Draw(*picture.surface, part ? &region : nullptr);
        std::string text;
        for (const C2DPoint& point : points) {
            char pixel[16];
            std::snprintf(pixel, sizeof pixel, "%s%08x", text.empty() ? "" : " ", picture(point.x, point.y));
            text += pixel;
        }
        return text;
    }

    SInputLog log;
    CPad root{log, "", {0, 0, 20, 20}, kRed};
    CPad middle{log, "", {5, 5, 10, 10}, kGreen};
    CPad inner{log, "", {5, 5, 10, 10}, kBlue};
};

TEST(LightWidgetDrawing, CutsChildrenToTheirParents) {
    SDrawing drawing;
    EXPECT_EQ(drawing.At({{4, 4}, {5, 5}, {10, 10}, {14, 14}, {15, 15}}), "ffff0000 ff00ff00 ff0000ff ff0000ff ffff0000");
    const C2DRectangle part(0, 0, 12, 12);
    EXPECT_EQ(drawing.At({{11, 11}, {12, 12}}, &part), "ff0000ff 00000000");
    drawing.middle.Show(false);
    EXPECT_EQ(drawing.At({{10, 10}}), "ffff0000");
}

TEST(LightWidgetDrawing, FadesAWidgetWithAllThatIsInIt) {
    SDrawing drawing;
    drawing.middle.SetAlpha(0.5f);
    EXPECT_EQ(drawing.At({{5, 5}, {10, 10}}), "ff7f8000 ff7f0080") << "nothing green shines through the blue";
    drawing.middle.SetAlpha(0.0f);
    EXPECT_EQ(drawing.At({{5, 5}, {10, 10}}), "ffff0000 ffff0000");
}

TEST(LightWidgetDrawing, BuffersAllOfAWidgetThatWasFadedInPart) {
    SDrawing drawing;
    drawing.middle.SetAlpha(0.5f);
    const C2DRectangle part(0, 0, 7, 7);
    drawing.At({}, &part);
    drawing.middle.SetOffscreenBuffering(true);
    EXPECT_EQ(drawing.At({{5, 5}, {10, 10}}), "ff7f8000 ff7f0080");
}

TEST(LightWidgetDrawing, KeepsBufferedWidgetsUntilTheyChange) {
    /// Counts how often it is drawn.
    struct CCounted : Graphics::CColorDrawer {
        CCounted() : CColorDrawer(kGreen, true) { SetSize({10, 10}); }
        void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override {
            ++count;
            CColorDrawer::Draw(surface, region);
        }
        int count = 0;
    } graphics;
    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({0, 0, 50, 50});
    LightWidgets::CGraphicsLightWidget widget(&graphics, false);
    CLightWidgetAdapter adapter(&widget, false);
    adapter.Create(*GetOrCreateWidgetOfView(Foundation::Send<NativeObject*>(window.Get(), "contentView"_sel)));
    widget.SetOffscreenBuffering(true);
    const auto draw = [&] {
        SPicture picture(10, 10);
        widget.GetRecursiveGraphics().Draw(*picture.surface, nullptr);
        return picture(9, 9);
    };
    driver.RunUntilIdle();
    graphics.count = 0;
    widget.Invalidate();
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(draw(), 0xff00ff00u);
    EXPECT_EQ(graphics.count, 1);
    graphics.SetColor(kBlue);
    EXPECT_EQ(draw(), 0xff0000ffu);
    EXPECT_EQ(graphics.count, 2);

    SInputLog log;
    CPad child(log, "", {5, 5, 5, 5}, kGreen);
    widget.AddChild(&child, false);
    EXPECT_EQ(draw(), 0xff00ff00u);
    adapter.Show(false);
    child.GetGraphics().SetColor(kRed);
    adapter.Show(true);
    EXPECT_EQ(draw(), 0xffff0000u) << "it changed while nobody could see it";
}

TEST(TextLightWidgetTest, StartsEmptyInTheSystemsColours) {
    LightWidgets::CTextLightWidget widget(true);
    EXPECT_STREQ(widget.GetText().GetValue(), "");
    EXPECT_TRUE(widget.IsTransparent());
    EXPECT_EQ(widget.GetGraphics().GetTextColor(), CRGBColor(0, 0, 0));
    widget.GetText().SetValue("Text");
    EXPECT_GT(widget.GetSize().width, 0);
}

}
}
