#include "platform/appkit/Driver.h"

#include <algorithm>

#include "platform/appkit/Alert.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/FilePanel.h"
#include "platform/appkit/Menu.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/Fault.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"
#include "platform/quartz/Image.h"
#include "platform/quartz/ImageFile.h"

namespace AppKit {

Driver::Driver(int screenWidth, int screenHeight) {
    SetStopOnFault(true);
    SetTimeManual(true);
    auto backend = std::make_unique<OffscreenBackend>(screenWidth, screenHeight);
    m_backend = backend.get();
    Application::Get().SetBackend(std::move(backend));
    Application::Get().SetIdleHandler([this] {
        if (!m_actions.empty()) {
            const std::function<void()> action = std::move(m_actions.front());
            m_actions.pop_front();
            action();
            return true;
        }
        return false;
    });
}

Driver::~Driver() {
    Application::Get().SetIdleHandler(nullptr);
    Application::Get().SetBackend(std::make_unique<OffscreenBackend>());
    SetTimeManual(false);
}

ScreenPoint Driver::Locate(Object* where, int x, int y) {
    const Window* window = Cast<Window>(where);
    if (View* const view = Cast<View>(where)) {
        window = view->GetOwner();
        const Rect rect = view->ConvertRectTo(view->GetBounds(), nullptr);
        x += static_cast<int>(rect.origin.x);
        y += window ? static_cast<int>(window->GetFrame().size.height - rect.GetTop()) : 0;
    }
    if (where && !window)
        ReportFault("There is no such thing on the screen");
    const Quartz::IntRectangle frame = window ? window->GetScreenFrame() : Quartz::IntRectangle();
    return {frame.x + x, frame.y + y};
}

void Driver::Post(EInput type, int button, float wheel) {
    RawInput input;
    input.type = type;
    input.position = m_pointer;
    input.button = button;
    input.wheel = wheel;
    input.modifiers = m_modifiers;
    m_backend->Post(std::move(input));
    RunUntilIdle();
}

void Driver::MoveTo(Object* where, int x, int y) {
    m_pointer = Locate(where, x, y);
    Post(EInput::PointerMoved);
}

void Driver::Press(int button) {
    Post(EInput::ButtonPressed, button);
}

void Driver::Release(int button) {
    Post(EInput::ButtonReleased, button);
}

void Driver::Click(Object* where, int x, int y, int button) {
    MoveTo(where, x, y);
    // The next click is no second one, unless somebody wants it to be.
    AdvanceTime(1);
    Press(button);
    Release(button);
}

void Driver::Click(Object* object) {
    const View* const view = Cast<View>(object);
    const Size size = view ? view->GetFrame().size : Size();
    Click(object, static_cast<int>(size.width / 2), static_cast<int>(size.height / 2));
}

void Driver::DoubleClick(Object* where, int x, int y) {
    Click(where, x, y);
    Press();
    Release();
}

void Driver::Drag(Object* where, int fromX, int fromY, int toX, int toY, int button) {
    MoveTo(where, fromX, fromY);
    AdvanceTime(1);
    // The thing itself may move meanwhile.
    const ScreenPoint start = m_pointer;
    Press(button);
    m_pointer = {start.x + (toX - fromX) / 2, start.y + (toY - fromY) / 2};
    Post(EInput::PointerMoved);
    m_pointer = {start.x + toX - fromX, start.y + toY - fromY};
    Post(EInput::PointerMoved);
    Release(button);
}

void Driver::Wheel(float lines) {
    Post(EInput::Wheel, 0, lines);
}

void Driver::Hold(unsigned modifiers) {
    m_modifiers = modifiers;
    Post(EInput::ModifiersChanged);
}

void Driver::PostKey(EInput type, char32_t key) {
    RawInput input;
    input.type = type;
    input.position = m_pointer;
    input.modifiers = m_modifiers | (key >= kUpArrow && key <= 0xf8ff ? kFunctionKey : 0u);
    input.characters = input.charactersIgnoringModifiers = EncodeCharacter(key);
    m_backend->Post(std::move(input));
    RunUntilIdle();
}

void Driver::Type(char32_t key) {
    PostKey(EInput::KeyPressed, key);
    PostKey(EInput::KeyReleased, key);
}

void Driver::Type(const char* text) {
    const Ref<String> string = String::Create(text);
    for (int i = 0; i < string->GetLength(); ++i) {
        char32_t character = string->GetUnit(i);
        if (character >= 0xd800 && character < 0xdc00)
            character = 0x10000 + ((character - 0xd800) << 10) + (string->GetUnit(++i) - 0xdc00);
        Type(character);
    }
}

void Driver::Then(std::function<void()> action) {
    m_actions.push_back(std::move(action));
}

void Driver::ChooseFromMenu(const std::string& path) {
    Then([this, path] {
        const std::vector<Menu*> menus = GetOpenMenus();
        if (menus.empty()) {
            ReportFault("No menu has opened");
            return;
        }
        std::string shown;
        for (const Ref<MenuItem>& item : menus.front()->GetItems())
            shown += (shown.empty() ? "" : "|") + (item->IsSeparator() ? "-" : item->GetTitleText());
        m_shown.push_back(shown);
        if (path.empty()) {
            Type(kEscape);
            return;
        }
        for (std::size_t begin = 0; begin <= path.size();) {
            const std::size_t end = std::min(path.find('/', begin), path.size());
            const std::string title = path.substr(begin, end - begin);
            Window* window = nullptr;
            int x = 0, y = 0;
            for (const Ref<MenuItem>& item : GetOpenMenus().back()->GetItems())
                if (item->GetTitleText() == title && item->IsEnabled())
                    FindMenuItem(*item, &window, &x, &y);
            if (!window) {
                ReportFault("'%s' can't be chosen from the menu", title.c_str());
                return;
            }
            MoveTo(window, x, y);
            if (end == path.size()) {
                Press();
                Release();
            }
            begin = end + 1;
        }
    });
}

void Driver::AnswerAlert(const std::string& title) {
    Then([this, title] {
        Alert* const alert = Alert::GetOpen();
        if (!alert) {
            ReportFault("No alert has opened");
            return;
        }
        m_shown.push_back(alert->GetMessage() + (alert->GetInformation().empty() ? "" : ": " + alert->GetInformation()));
        for (const Ref<Button>& button : std::vector<Ref<Button>>(alert->GetButtons()))
            if (button->GetTitleText() == title) {
                Click(button);
                return;
            }
        ReportFault("The alert has no button '%s'", title.c_str());
    });
}

void Driver::ChooseFile(const std::string& path) {
    Then([this, path] {
        Window* const panel = Application::Get().GetModalWindow();
        if (!Cast<SavePanel>(panel)) {
            ReportFault("No file panel has opened");
            return;
        }
        m_shown.push_back(GetText(panel->GetTitle()));
        if (path.empty()) {
            Type(kEscape);
            return;
        }
        // The name field has the keyboard and all of its text is selected.
        Type(path.c_str());
        Type(kReturn);
    });
}

void Driver::RunUntilIdle() {
    // Something that keeps itself busy would hold up the test for ever.
    constexpr int manyPasses = 100000;
    int passes = 0;
    while (Application::Get().RunPass(Application::Get().GetMode()))
        if (++passes == manyPasses) {
            ReportFault("The event loop never comes to rest");
            return;
        }
}

void Driver::Wait(double seconds) {
    // In small steps, so that timers fire when they are due and not all at the end.
    constexpr double step = 0.01;
    for (double passed = 0; passed < seconds; passed += step) {
        AdvanceTime(std::min(step, seconds - passed));
        RunUntilIdle();
    }
}

unsigned Driver::GetPixel(Object* where, int x, int y) {
    RunUntilIdle();
    const View* const view = Cast<View>(where);
    const Window* const window = view ? view->GetOwner() : Cast<Window>(where);
    const Quartz::Context* const picture = window ? window->GetPicture() : nullptr;
    const ScreenPoint place = Locate(where, x, y);
    const int column = place.x - (window ? window->GetScreenFrame().x : 0);
    const int row = place.y - (window ? window->GetScreenFrame().y : 0);
    if (!picture || column < 0 || row < 0 || column >= picture->GetWidth() || row >= picture->GetHeight())
        return 0;
    const auto* const bytes = static_cast<const unsigned char*>(picture->GetPixels()) + row * picture->GetBytesPerRow();
    return reinterpret_cast<const unsigned*>(bytes)[column];
}

bool Driver::Capture(Object* object, const std::string& pngPath) {
    RunUntilIdle();
    const Window* const window = Cast<Window>(object);
    if (!window || !window->GetPicture())
        return false;
    const Quartz::Ref<Quartz::Image> image = window->GetPicture()->CopyImage();
    return image && Quartz::WritePNGFile(*image, pngPath.c_str());
}

}
