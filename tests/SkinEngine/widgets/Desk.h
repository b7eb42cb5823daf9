#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <functional>
#include <string>

#include "datamodel/CaptureParam.h"
#include "graphics/ColorDrawer.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "math/ValueType.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/graphics/Pictures.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::DataModel::GUIWidgets {

using Objects::kInteger;
using Objects::kReal;
using Objects::kTwoState;

/// A parameter that writes down what a host would see: "[ 25 30 ]" for a gesture with two values.
class CWatchedParam : public Objects::CCaptureParam {
public:
    CWatchedParam(int type, double min, double max, double defaultValue = 0.0) {
        GetWritableInfo().Copy(Objects::CParamInfo(type, min, max, defaultValue, "Gain", "dB", ""));
        SetValue(defaultValue);
        Take();
    }

    std::string Take() { return std::exchange(m_log, ""); }

private:
    void Add(const std::string& entry) { m_log += (m_log.empty() ? "" : " ") + entry; }

    std::string m_log;
    CEventCounter m_begin{GetBeginCaptureEvent(), [this] { Add("["); }};
    CEventCounter m_value{GetValueChangedEvent(), [this] {
                              char text[32];
                              std::snprintf(text, sizeof text, "%.4g", GetValue());
                              Add(text);
                          }};
    CEventCounter m_end{GetEndCaptureEvent(), [this] { Add("]"); }};
};

/// A window with light widgets in it, and somebody who uses them.
class Desk : public testing::Test {
protected:
    Desk() {
        background.SetSize({600, 400});
        adapter = std::make_unique<GUI::CLightWidgetAdapter>(new GUI::LightWidgets::CGraphicsLightWidget(&background, false), true);
        adapter->Create(*GUI::GetOrCreateWidgetOfView(content));
        view = adapter->GetNativeHandle();
        driver.MoveTo(window, 1, 1);
    }

    /// The widget stays the caller's.
    void Put(GUI::ILightWidget& widget, int x, int y) {
        widget.SetPosition({x, y});
        adapter->GetRootLightWidget()->AddChild(&widget, false);
    }
    void Do(const std::function<void()>& action) {
        action();
        driver.RunUntilIdle();
    }
    unsigned GetPixel(int x, int y) { return driver.GetPixel(view, x, y) & 0xFFFFFF; }
    /// For the eyes of who sets PICTURES to a folder.
    void Show(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            driver.Capture(window, std::string(folder) + "/" + name + ".png");
    }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 600, 400});
    GUI::NativeObject* content = Foundation::Send<GUI::NativeObject*>(window.Get(), "contentView"_sel);
    Graphics::CColorDrawer background{{40, 44, 52}, true};
    std::unique_ptr<GUI::CLightWidgetAdapter> adapter;
    GUI::NativeObject* view = nullptr;
};

/// Premultiplied, as bitmaps hold it.
inline std::uint32_t ToPixel(double red, double green, double blue, double alpha) {
    const auto channel = [](double value) { return static_cast<std::uint32_t>(std::clamp(value, 0.0, 1.0) * 255 + 0.5); };
    return channel(alpha) << 24 | channel(red * alpha) << 16 | channel(green * alpha) << 8 | channel(blue * alpha);
}

/// Frames below each other: discs with a pointer that turns from the lower left to the lower right.
inline std::unique_ptr<Graphics::ISharedImage> MakeKnobStrip(int size, int frames, double red, double green, double blue) {
    return Graphics::MakeImage(size, size * frames, [=](int x, int y) {
        const double frame = y / size;
        const double right = x - size / 2.0 + 0.5;
        const double up = size / 2.0 - 0.5 - y % size;
        const double radius = std::hypot(right, up);
        const double turn = (frame / (frames - 1) - 0.5) * 4.7;
        const double along = right * std::sin(turn) + up * std::cos(turn);
        const double aside = std::fabs(right * std::cos(turn) - up * std::sin(turn));
        const double pointer = along > size * 0.15 && along < size * 0.42 ? std::clamp(2.0 - aside, 0.0, 1.0) : 0.0;
        const double light = 0.55 + 0.25 * up / size;
        return ToPixel(std::lerp(light * red, 1.0, pointer), std::lerp(light * green, 1.0, pointer),
                       std::lerp(light * blue, 1.0, pointer), std::clamp(size / 2.0 - radius, 0.0, 1.0));
    });
}

inline std::unique_ptr<Graphics::ISharedImage> MakeBlock(int width, int height, double red, double green, double blue) {
    return Graphics::MakeImage(width, height, [=](int, int) { return ToPixel(red, green, blue, 1.0); });
}

}
