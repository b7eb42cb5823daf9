#pragma once

#include <memory>

#include "core/Command.h"
#include "datamodel/CaptureText.h"
#include "graphics/TextDrawer.h"
#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Lets the user type a new text where a light widget shows one. Return, Tab or a click elsewhere takes it, Escape leaves things as
/// they were; so does a text that wasn't changed.
class CTextEntry {
public:
    /// All must outlive it. `place` has the drawing.
    CTextEntry(GUI::ILightWidget& place, const Graphics::CTextDrawer& drawing, TICaptureValue<const char*>& text);
    ~CTextEntry();
    CTextEntry(const CTextEntry&) = delete;
    CTextEntry& operator=(const CTextEntry&) = delete;

    void Open();
    bool IsOpen() const { return m_open; }

private:
    class CBox;

    void OnTyped();
    void Close();
    /// Back to the widget that has been typed over.
    void CloseByKey();

    GUI::ILightWidget& m_place;
    const Graphics::CTextDrawer& m_drawing;
    TICaptureValue<const char*>& m_text;
    CCaptureText m_typed;
    Core::TCommand<CTextEntry> m_onTyped{this, &CTextEntry::OnTyped};
    Core::TCommand<CTextEntry> m_onReturn{this, &CTextEntry::CloseByKey};
    std::unique_ptr<CBox> m_box;
    bool m_open = false;
};

}
