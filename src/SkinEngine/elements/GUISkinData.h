#pragma once

#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/Life.h"
#include "SkinEngine/elements/ISkinUI.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::System {
class IThreadInvoker;
class ITimerProvider;
}

namespace Nexel::AppEngine {

/// What one loaded skin, or one item of a collection in it, consists of: its model and all that its elements have built.
class CGUISkinData : public virtual ISkinUI {
public:
    /// See CSkinModel.
    CGUISkinData(System::ITimerProvider& timerProvider, System::IThreadInvoker& threadInvoker, Core::IMessageLog* log);
    ~CGUISkinData() override;
    CGUISkinData(const CGUISkinData&) = delete;
    CGUISkinData& operator=(const CGUISkinData&) = delete;

    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_beginEvent; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_endEvent; }
    bool IsCaptured() const override { return m_captureCount > 0; }
    /// Calls are counted: the events tell of the first and the last one.
    void BeginCapture() override;
    void EndCapture() override;

    void AddFont(const char* path) override { m_fonts.emplace_back(path); }
    void AddNativeWidget(std::unique_ptr<GUI::IChildCreate> widget) override;
    void AddLightWidget(std::unique_ptr<GUI::ILightWidget> widget) override;
    void AddLayoutCell(std::unique_ptr<Layout::ILayoutCell> cell) override;
    void AddTableRow(Layout::ITableLayoutRow* row) override;
    void AddDisconnectCommand(std::unique_ptr<Core::ICommand> command) override;
    void TrackCapture(Core::ICapture& object) override;
    void UntrackCapture(Core::ICapture& object) override;
    int GetRefreshPriority() const override { return m_refreshPriority; }
    void SetRefreshPriority(int priority) override { m_refreshPriority = priority; }
    const ISkinModel& GetSkinModel() const override;
    ISkinModel& GetSkinModel() override;

    /// The model as the one who loads and unloads the skin needs it.
    CSkinModel& GetModel() { return *m_model; }

    /// Lays everything out anew.
    void UpdateLayout();

    /// Ends all gestures, and takes everything from the screen and from the model, which stays filled.
    void Disconnect() override;
    /// Unloads the skin. Another one may follow.
    void Clear();
    /// Leaves everything around it for good, but deletes no widget: one of them may be in the middle of a click.
    void Close();
    /// Closes it, and leaves only the model.
    void DeleteWidgets();

    const std::vector<std::unique_ptr<GUI::IChildCreate>>& GetNativeWidgets() const { return m_nativeWidgets; }

private:
    void EndGestures();

    std::unique_ptr<CSkinModel> m_model;
    int m_refreshPriority = 0;
    std::vector<std::unique_ptr<GUI::IChildCreate>> m_nativeWidgets;
    std::vector<std::unique_ptr<GUI::ILightWidget>> m_lightWidgets;
    std::vector<std::unique_ptr<Layout::ILayoutCell>> m_layoutCells;
    std::vector<Layout::ITableLayoutRow*> m_tableRows;
    std::vector<Core::CCharString> m_fonts;
    std::vector<Core::ICapture*> m_trackedCaptures;
    std::vector<std::unique_ptr<Core::ICommand>> m_disconnectCommands;

    int m_captureCount = 0;
    /// Those that are going on, until all objects are let go.
    Core::CLife m_gestures;
    mutable Core::CEventProvider m_beginEvent;
    mutable Core::CEventProvider m_endEvent;
    Core::TCommand<CGUISkinData> m_onBegin{this, &CGUISkinData::BeginCapture};
    Core::TCommand<CGUISkinData> m_onEnd{this, &CGUISkinData::EndCapture};
};

}
