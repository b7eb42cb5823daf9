#pragma once

#include <string>

#include "platform/appkit/View.h"
#include "platform/foundation/Selector.h"
#include "platform/quartz/Font.h"

namespace AppKit {

/// A view that a person sets or chooses something with; NSControl.
///
/// | message | |
/// |---|---|
/// | `setTarget: object`, `setAction:` (selector) | the target isn't retained; null looks for one, as `sendAction:to:from:` does |
/// | `setEnabled: bool`, `bool isEnabled` | |
/// | `setFont:`, `font` (`Quartz::Font*`, as void*) | it is retained |
/// | `cell` | the same object each time |
/// | `setObjectValue: NSNumber`, `int intValue` | |
class Control : public View {
public:
    static constexpr const char* kClassName = "NSControl";

    Control();
    ~Control();

    void SetTarget(Object* target) { m_target = target; }
    void SetAction(Selector action) { m_action = action; }
    bool SendAction();
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return m_enabled; }
    void SetFont(void* font);
    void* GetFontHandle() const { return m_font.Get(); }
    /// The system's font when none was set.
    const Quartz::Font& GetFont() const;
    Object* GetCell();

private:
    Object* m_target = nullptr;
    Selector m_action;
    bool m_enabled = true;
    Quartz::Ref<Quartz::Font> m_font;
    Ref<Cell> m_cell;
};

/// Stands for a control where a part of it is asked for; NSCell.
class Cell : public Object {
public:
    static constexpr const char* kClassName = "NSCell";

    Object* GetControlView() const { return m_control; }
    bool IsEnabled() const { return m_control && m_control->IsEnabled(); }
    void PerformClick(Object* sender);

private:
    friend class Control;
    Control* m_control = nullptr;
};

enum EButtonType { kMomentaryButton = 0, kPushOnPushOffButton = 1, kSwitchButton = 3 };

/// A button; NSButton. It acts when it is let go inside, or on Space.
///
/// | message | |
/// |---|---|
/// | `setButtonType: int`, `setBezelStyle: int`, `setAllowsMixedState: bool` | EButtonType; the others are accepted |
/// | `setTitle:`, `NSString title` | |
/// | `int state`, `setState: int` | 1 on, 0 off; sends no action |
/// | `performClick: sender` | as if a person had clicked it: the state changes first, then the action is sent |
class Button : public Control {
public:
    static constexpr const char* kClassName = "NSButton";

    void SetType(int type);
    void SetTitle(Object* title);
    Object* GetTitle() const;
    const std::string& GetTitleText() const { return m_title; }
    int GetState() const { return m_state; }
    void SetState(int state);
    void PerformClick(Object* sender);

    void Draw(Rect rect);
    void MouseDown(Object* event);
    void MouseDragged(Object* event);
    void MouseUp(Object* event);
    void MouseCancelled(Object*) { SetPressed(false); }
    void KeyDown(Object* event);

private:
    void SetPressed(bool pressed);

    int m_type = kMomentaryButton;
    std::string m_title;
    int m_state = 0;
    bool m_pressed = false;
};

}
