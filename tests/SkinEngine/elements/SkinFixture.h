#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <functional>
#include <string>

#include "core/MemMessageLog.h"
#include "datamodel/CaptureParam.h"
#include "graphics/GraphicResourcesManager.h"
#include "gui/CustomWidget.h"
#include "gui/lightwidgets/ILightWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "platform/appkit/Driver.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/elements/ISkinWindow.h"
#include "SkinEngine/elements/SkinUIFactory.h"
#include "SkinEngine/model/SkinModel.h"
#include "tests/core/ManualTime.h"
#include "tests/graphics/ImageFiles.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::AppEngine {

/// A window that remembers what the skin says about it.
class CTestSkinWindow : public GUI::CCustomWidget, public virtual ISkinWindow {
public:
    explicit CTestSkinWindow(CGUISkinData& data) : m_data(data) {}

    Graphics::I2DGraphics* GetGraphics() const override { return m_background.get(); }
    void SetSize(const Core::C2DSize& size) override {
        CCustomWidget::SetSize(size);
        if (m_background)
            m_background->SetSize(size);
    }

    void SetAuthor(const char* author) override { texts += std::string("author=") + author + " "; }
    void SetComment(const char* comment) override { texts += std::string("comment=") + comment + " "; }
    void SetName(const char* name) override { texts += std::string("name=") + name + " "; }
    void SetLanguageVersion(const char* version) override { texts += std::string("version=") + version + " "; }
    void SetEngineLanguageVersion(const char* version) override { texts += std::string("engine=") + version + " "; }
    void SetShowInfo(bool) override {}
    void SetShowWarnings(bool) override {}
    const ISkinUI& GetSkinUI() const override { return m_data; }
    ISkinUI& GetSkinUI() override { return m_data; }
    void SetRefreshPriority(int priority) override { m_data.SetRefreshPriority(priority); }
    bool IsLoaded() const override { return false; }
    Core::IEventProvider& GetLoadedChangeEvent() const override { return m_loaded; }
    void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) override { m_background = std::move(background); }
    void SetOpacity(double opacity) override { this->opacity = opacity; }
    double GetOpacity() const override { return opacity; }
    void SetRightClickAction(DataModel::Objects::IConstAction* action) override { rightClickAction = action; }

    std::string texts;
    double opacity = 1.0;
    DataModel::Objects::IConstAction* rightClickAction = nullptr;

private:
    CGUISkinData& m_data;
    std::unique_ptr<Graphics::I2DGraphics> m_background;
    mutable Core::CEventProvider m_loaded;
};

/// Loads skins into a window on a screen that nobody sees.
class Skin : public testing::Test {
protected:
    Skin() { window.Create(*GUI::GetOrCreateWidgetOfView(content)); }
    ~Skin() override { Unload(); }

    /// A picture whose pixels `color(x, y)` tells: 0xaarrggbb.
    void WriteImage(const std::string& name, int width, int height, const std::function<unsigned(int, int)>& color) {
        std::vector<unsigned char> pixels;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (const int shift : {16, 8, 0, 24})
                    pixels.push_back(static_cast<unsigned char>(color(x, y) >> shift));
        files.WritePNG(name, {width, height, PNG_COLOR_TYPE_RGBA, 8, pixels});
    }
    void WriteBlock(const std::string& name, int width, int height, unsigned color) {
        WriteImage(name, width, height, [color](int, int) { return color; });
    }

    /// What is in the SKIN element. Answers the messages: "E", "W" and the text; nothing when all is well.
    std::string Load(const std::string& content, const std::string& attributes = "") {
        Unload();
        return LoadWhole("<SKIN " + attributes + ">" + content + "</SKIN>");
    }
    std::string LoadWhole(const std::string& text) {
        const bool ok = factory.ParseSkinFile(files.Write("skin.xml", text).c_str());
        std::string messages = TakeMessages();
        EXPECT_TRUE(ok || messages.find("E ") != std::string::npos) << "every failure is reported";
        driver.RunUntilIdle();
        return messages;
    }
    std::string TakeMessages() {
        std::string messages;
        for (int i = 0; i < log.GetEntryCount(); ++i)
            if (log.GetEntry(i).type < Core::IMessageLog::Info)
                messages += std::string(messages.empty() ? "" : "\n") + "EW"[log.GetEntry(i).type] + " " +
                            log.GetEntry(i).text.GetString();
        log.Clear();
        return messages;
    }
    void Unload() {
        factory.ResetStyle();
        data.Clear();
        parser.ClearFileExistsCache();
    }

    /// The light widgets in one as "x,y widthxheight", with those in it in brackets; hidden ones with a "-".
    static std::string Describe(const GUI::ILightWidget& widget) {
        std::string text;
        const std::unique_ptr<Containers::I2WaysIterator<GUI::ILightWidget>> child(widget.GetChildren());
        for (child->First(); !child->IsEnd(); child->Next()) {
            const GUI::ILightWidget& inner = *child->Get();
            const std::string content = Describe(inner);
            text += (text.empty() ? "" : " ") + std::string(inner.IsShown() ? "" : "-") + std::to_string(inner.GetPosition().x) + "," +
                    std::to_string(inner.GetPosition().y) + " " + std::to_string(inner.GetSize().width) + "x" +
                    std::to_string(inner.GetSize().height) + (content.empty() ? "" : "(" + content + ")");
        }
        return text;
    }
    const GUI::CLightWidgetAdapter& GetSurface() {
        return dynamic_cast<const GUI::CLightWidgetAdapter&>(*data.GetNativeWidgets().front());
    }
    /// The window's size, and its light widgets.
    std::string Describe() {
        return std::to_string(window.GetSize().width) + "x" + std::to_string(window.GetSize().height) + ": " +
               Describe(*GetSurface().GetRootLightWidget());
    }
    GUI::ILightWidget& GetWidget(int index) {
        const std::unique_ptr<Containers::I2WaysIterator<GUI::ILightWidget>> child(GetSurface().GetRootLightWidget()->GetChildren());
        child->First();
        while (index-- > 0)
            child->Next();
        return *child->Get();
    }

    template <class I>
    I* Find(const std::string& name) {
        return GetDynamicObject<I>(data.GetModel().GetObjects(), name.c_str(), false);
    }
    double GetNumber(const std::string& name) {
        auto* param = Find<DataModel::IConstCaptureParam>(name);
        EXPECT_TRUE(param) << name;
        return param ? param->GetValue() : NAN;
    }
    void SetNumber(const std::string& name, double value) {
        auto* param = Find<DataModel::ICaptureParam>(name);
        ASSERT_TRUE(param) << name;
        param->SetValue(value);
        driver.RunUntilIdle();
    }

    unsigned GetPixel(int x, int y) { return driver.GetPixel(window.GetNativeHandle(), x, y) & 0xFFFFFF; }
    /// For the eyes of who sets PICTURES to a folder.
    void Show(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            driver.Capture(nativeWindow.Get(), std::string(folder) + "/" + name + ".png");
    }

    AppKit::Driver driver;
    Foundation::Ref<> nativeWindow = AppKit::Testing::OpenWindow({100, 100, 640, 420});
    GUI::NativeObject* content = Foundation::Send<GUI::NativeObject*>(nativeWindow.Get(), "contentView"_sel);
    Graphics::CImageFiles files;
    Tests::CManualTimerProvider timers;
    Tests::CManualInvoker thread;
    CoreUtilities::CMemMessageLog log;
    CGUISkinData data{timers, thread, &log};
    CSkinParser parser{log};
    Graphics::CGraphicResourcesManager resources;
    CTestSkinWindow window{data};
    CSkinUIFactory factory{log, parser, window, resources};
};

}
