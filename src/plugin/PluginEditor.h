#pragma once

#include "plugin/ICustomPluginGUI.h"
#include "plugin/IPluginEditor.h"

namespace Nexel::Audio::Plugin {

/// Shows one of our own editors as that of an IAudioPlugin.
class CPluginEditor : public virtual IPluginEditor {
public:
    /// The GUI is not owned.
    explicit CPluginEditor(ICustomPluginGUI& gui) : m_gui(gui) {}

    Core::C2DSize GetSize() const override { return m_gui.GetSize(); }
    Core::IEventProvider& GetSizeChangeEvent() const override { return m_gui.GetSizeChangeEvent(); }
    bool Open(void* parentView) override {
        const bool opened = m_gui.Open(parentView);
        m_gui.Show(true);
        return opened;
    }
    void Close() override { m_gui.Close(); }
    /// The skin decides.
    void SetSize(const Core::C2DSize&) override {}

private:
    ICustomPluginGUI& m_gui;
};

}
