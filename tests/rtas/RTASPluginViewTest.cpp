#include "rtas/RTASPluginView.h"

#include <gtest/gtest.h>

#include "core/EventProvider.h"
#include "gui/OS.h"
#include "platform/appkit/Driver.h"
#include "platform/foundation/NativeClass.h"
#include "platform/rtas/Bundle.h"
#include "plugin/ICustomPluginGUI.h"
#include "plugin/IPluginGUIConnections.h"
#include "rtas/RTASEffectProcess.h"
#include "tests/plugin/UserHome.h"
#include "tests/rtas/TestDefinition.h"

using namespace Nexel;
using Core::C2DPoint;
using Core::C2DSize;
using Foundation::Send;

namespace {

/// Has a size while it is open, and remembers where it is.
class CPlainEditor : public Audio::Plugin::ICustomPluginGUI {
public:
    void Resize(C2DSize newSize) {
        size = newSize;
        sizeEvent.Notify();
    }

    ~CPlainEditor() override {
        if (onDelete)
            onDelete();
    }

    bool Open(void* parentView) override {
        parent = opens ? static_cast<GUI::NativeObject*>(parentView) : nullptr;
        if (onOpen)
            onOpen();
        return parent;
    }
    void Close() override { parent = nullptr, isShown = false; }
    void Show(bool visible) override { isShown = visible; }
    C2DSize GetSize() const override { return parent ? size : C2DSize(); }
    double GetOpacity() const override { return opacity; }
    Core::IEventProvider& GetSizeChangeEvent() const override { return sizeEvent; }
    Core::IEventProvider& GetOpacityChangeEvent() const override { return opacityEvent; }
    Core::IEventProvider& GetStateChangeEvent() const override { return stateEvent; }

    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }
    void SetConnections(const Audio::Plugin::IPluginGUIConnections* given) override { connections = given; }
    void SetBounds(const Core::C2DRectangle&) override {}
    void Redraw() override {}
    const char* GetInfoText() const override { return ""; }
    void* GetNativeView() const override { return nullptr; }
    void BeginModelUpdate() override {}
    void EndModelUpdate() override {}
    bool AddActionFactory(const char*, AppEngine::ICustomActionFactory*, bool) override { return false; }
    bool AddCustomWidgetFactory(const char*, AppEngine::ICustomWidgetFactory*, bool) override { return false; }
    void SetSkinConstant(const char*, const char*) override {}

    GUI::NativeObject* parent = nullptr;
    const Audio::Plugin::IPluginGUIConnections* connections = nullptr;
    std::function<void()> onOpen, onDelete;
    bool opens = true, isShown = false;
    C2DSize size{300, 200};
    double opacity = 1;
    mutable Core::CEventProvider sizeEvent, opacityEvent, stateEvent;
};

class RTASPluginView : public testing::Test {
protected:
    RTASPluginView() {
        Tests::createTestEditor = [this] { return editor = new CPlainEditor; };
        SRTASHostServices services{};
        services.layout = kRTASInterfaceLayout;
        services.context = this;
        services.hostCommand = [](void* test, const SRTASHostCommand* command) -> std::int32_t {
            static_cast<RTASPluginView*>(test)->commands.push_back(*command);
            return kRTASSuccess;
        };
        services.touchControl = [](void* test, std::int32_t) { ++static_cast<RTASPluginView*>(test)->touches; };
        EXPECT_EQ(OpenBundle(&services, NexelExt::RTASPlugin::CreateProcessGroup), kRTASSuccess);
        SRTASNewProcess request{};
        request.connection.hostReference = 77;
        request.connection.host = this;
        EXPECT_EQ(CallBundle(kRTASCreateProcess, nullptr, &request), kRTASSuccess);
        m_process = request.process;
    }
    ~RTASPluginView() override {
        CloseBundle();
        Tests::createTestEditor = nullptr;
        EXPECT_TRUE(AppKit::Application::Get().GetOrder().empty()) << "a window is left on the screen";
    }

    std::int32_t Call(std::int32_t selector, void* record = nullptr) { return CallBundle(selector, m_process, record); }
    std::int32_t OpenIn(SRTASPort port) { return Call(kRTASSetEditorPort, &port); }
    GUI::NativeObject* GetWindow() const { return GUI::OS::GetViewWindow(editor->parent); }
    GUI::NativeObject* GetHostWindow() const { return GUI::OS::GetOwningWindow(GetWindow()); }

    Tests::CUserHome home;
    AppKit::Driver driver;
    CPlainEditor* editor = nullptr;
    std::vector<SRTASHostCommand> commands;
    int touches = 0;

private:
    void* m_process = nullptr;
};

}

TEST_F(RTASPluginView, TellsTheSizeBeforeThereIsAWindow) {
    SRTASRect rectangle{};
    ASSERT_EQ(Call(kRTASGetEditorRect, &rectangle), kRTASSuccess);
    EXPECT_EQ(std::tuple(rectangle.top, rectangle.left, rectangle.bottom, rectangle.right), std::tuple(0, 0, 200, 300));
    EXPECT_EQ(GetWindow(), nullptr);
    SRTASPicture picture{};
    EXPECT_NE(Call(kRTASGetEditorPicture, &picture), kRTASSuccess);
}

TEST_F(RTASPluginView, LiesInTheHostsWindowUntilThatIsTakenAway) {
    const struct {
        SRTASRect bounds;
        C2DPoint offset;
        bool closesFirst;
    } ports[] = {{{-10, -20, 190, 280}, {20, 10}, false}, {{5, -20, 205, 280}, {0, 0}, false}, {{-30, 0, 170, 300}, {0, 30}, true}};
    for (const auto& port : ports) {
        if (port.closesFirst) {
            ASSERT_EQ(Call(kRTASSetEditorPort), kRTASSuccess);
            EXPECT_EQ(editor->parent, nullptr);
            EXPECT_TRUE(AppKit::Application::Get().GetOrder().empty());
        }
        ASSERT_EQ(OpenIn({1, port.bounds}), kRTASSuccess);
        EXPECT_TRUE(editor->isShown && GUI::OS::IsWindowVisible(GetWindow()));
        const C2DPoint host = GUI::OS::GetWindowScreenPosition(GetHostWindow()), own = GUI::OS::GetWindowScreenPosition(GetWindow());
        EXPECT_EQ(C2DPoint(own.x - host.x, own.y - host.y), port.offset);
        SRTASPicture picture{};
        ASSERT_EQ(Call(kRTASGetEditorPicture, &picture), kRTASSuccess);
        EXPECT_EQ(C2DSize(picture.width, picture.height), editor->size);
    }
}

TEST_F(RTASPluginView, TellsTheHostOnceOfEachNewSize) {
    ASSERT_EQ(Call(kRTASCreateEditorView), kRTASSuccess);
    editor->Resize({310, 210});
    ASSERT_EQ(OpenIn({1, {}}), kRTASSuccess);
    const C2DPoint corner = GUI::OS::GetWindowScreenPosition(GetWindow());
    for (const C2DSize size : {C2DSize(310, 210), C2DSize(500, 120), C2DSize(500, 120)})
        editor->Resize(size);

    EXPECT_EQ(GUI::OS::GetWindowSize(GetWindow()), C2DSize(500, 120));
    EXPECT_EQ(GUI::OS::GetWindowScreenPosition(GetWindow()), corner);
    ASSERT_EQ(commands.size(), 1u);
    EXPECT_EQ(
        std::tuple(commands[0].hostReference, commands[0].codes[0], commands[0].codes[3], commands[0].target, commands[0].command),
        std::tuple(77u, FourCharCode("SETV"), FourCharCode("Proc"), 77u, 38));
}

TEST_F(RTASPluginView, GivesTheHostsWindowTheEditorsOpacity) {
    editor->opacity = 0.75;
    editor->opacityEvent.Notify();
    ASSERT_EQ(OpenIn({1, {}}), kRTASSuccess);
    EXPECT_EQ(Send<float>(GetHostWindow(), "alphaValue"_sel), 0.75f);
    editor->opacity = 0.5;
    editor->opacityEvent.Notify();
    EXPECT_EQ(Send<float>(GetHostWindow(), "alphaValue"_sel), 0.5f);
}

TEST_F(RTASPluginView, SaysSoWhenTheEditorStaysClosed) {
    EXPECT_NE(OpenIn({0, {}}), kRTASSuccess);
    EXPECT_EQ(editor->parent, nullptr);
    editor->opens = false;
    EXPECT_NE(OpenIn({1, {}}), kRTASSuccess);
    EXPECT_TRUE(AppKit::Application::Get().GetOrder().empty());
    editor->opens = true;
    EXPECT_EQ(OpenIn({1, {}}), kRTASSuccess);
}

TEST_F(RTASPluginView, AnInstanceThatIsDeletedDuringAQuestionLeavesTheHostAtOnceAndGoesAfterTheAnswer) {
    bool isGone = false;
    editor->onDelete = [&] { isGone = true; };
    editor->onOpen = [&] {
        editor->connections->GetInputParams()->Get(0).BeginCapture();
        GUI::OS::ShowInformationMessage(nullptr, "Welcome", "");
        ASSERT_FALSE(isGone);
        editor->connections->GetInputParams()->Get(1).BeginCapture();
    };
    driver.Then([&] {
        EXPECT_EQ(Call(kRTASDeleteProcess), kRTASSuccess);
        EXPECT_EQ(editor->parent, nullptr);
    });
    driver.AnswerAlert("OK");
    EXPECT_NE(OpenIn({.window = 1, .bounds = {}}), kRTASSuccess);
    EXPECT_EQ(touches, 1);
    CloseBundle();
    EXPECT_TRUE(isGone);
}
