#include "SkinEngine/elements/GUISkinData.h"

#include <algorithm>
#include <utility>

#include "core/FunctionCommand.h"
#include "core/IThreadInvoker.h"
#include "graphics/FontManager.h"
#include "gui/IWidget.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/lightwidgets/ILightWidget.h"
#include "gui/osx/TextEditBoxBase.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

namespace {

/// What was built last goes first.
template <class T>
void DeleteNewestFirst(std::vector<T>& objects) {
    while (!objects.empty()) {
        const T last = std::move(objects.back());
        objects.pop_back();
    }
}

}

CGUISkinData::CGUISkinData(System::ITimerProvider& timerProvider, System::IThreadInvoker& threadInvoker, Core::IMessageLog* log)
    : m_model(std::make_unique<CSkinModel>(timerProvider, threadInvoker, log)) {}

CGUISkinData::~CGUISkinData() {
    Clear();
}

void CGUISkinData::BeginCapture() {
    if (m_captureCount++ == 0)
        m_beginEvent.Notify();
}

void CGUISkinData::EndCapture() {
    if (m_captureCount > 0 && --m_captureCount == 0)
        m_endEvent.Notify();
}

void CGUISkinData::AddNativeWidget(std::unique_ptr<GUI::IChildCreate> widget) {
    m_nativeWidgets.push_back(std::move(widget));
}

void CGUISkinData::AddLightWidget(std::unique_ptr<GUI::ILightWidget> widget) {
    m_lightWidgets.push_back(std::move(widget));
}

void CGUISkinData::AddLayoutCell(std::unique_ptr<Layout::ILayoutCell> cell) {
    m_layoutCells.push_back(std::move(cell));
}

void CGUISkinData::UpdateLayout() {
    for (const auto& cell : m_layoutCells)
        if (!cell->HasParent())
            cell->UpdateLayout();
}

void CGUISkinData::AddTableRow(Layout::ITableLayoutRow* row) {
    m_tableRows.push_back(row);
}

void CGUISkinData::AddDisconnectCommand(std::unique_ptr<Core::ICommand> command) {
    m_disconnectCommands.push_back(std::move(command));
}

void CGUISkinData::TrackCapture(Core::ICapture& object) {
    if (std::find(m_trackedCaptures.begin(), m_trackedCaptures.end(), &object) != m_trackedCaptures.end())
        return;
    m_trackedCaptures.push_back(&object);
    object.GetBeginCaptureEvent().AddListener(m_onBegin);
    object.GetEndCaptureEvent().AddListener(m_onEnd);
    if (object.IsCaptured())
        BeginCapture();
}

void CGUISkinData::UntrackCapture(Core::ICapture& object) {
    if (std::erase(m_trackedCaptures, &object) == 0)
        return;
    object.GetBeginCaptureEvent().RemoveListener(&m_onBegin);
    object.GetEndCaptureEvent().RemoveListener(&m_onEnd);
    if (!object.IsCaptured())
        return;
    // Nobody will tell when this gesture ends. It may be what takes the object away, and then that is not over yet.
    const auto end = [this, life = Core::CLifeWatch(m_gestures)] {
        if (!life.IsOver())
            EndCapture();
    };
    m_model->GetThreadInvoker().InvokeAsync(new Core::CFunctionCommand(end), true);
}

void CGUISkinData::EndGestures() {
    // Whoever hears of it may do anything, also remove items, which are deleted later. The model is off while a state is restored:
    // what is half typed then is no part of that.
    for (std::size_t index = 0; m_model->IsEnabled() && index < m_nativeWidgets.size(); ++index)
        if (auto* box = dynamic_cast<GUI::Widgets::CTextEditBoxBase*>(m_nativeWidgets[index].get()))
            box->EndEdit();
    for (Core::ICapture* object : std::vector(m_trackedCaptures)) {
        if (auto* item = dynamic_cast<CGUISkinData*>(object))
            item->EndGestures();
        else
            object->EndCapture();
    }
    for (const Core::ICapture* object : std::exchange(m_trackedCaptures, {})) {
        object->GetBeginCaptureEvent().RemoveListener(&m_onBegin);
        object->GetEndCaptureEvent().RemoveListener(&m_onEnd);
    }
    m_gestures.Renew();
    // Nobody will tell when the others end.
    if (std::exchange(m_captureCount, 0) > 0)
        m_endEvent.Notify();
}

const ISkinModel& CGUISkinData::GetSkinModel() const {
    return *m_model;
}

ISkinModel& CGUISkinData::GetSkinModel() {
    return *m_model;
}

void CGUISkinData::Disconnect() {
    // First of all, so that the end of a gesture gets as far as its beginning did.
    EndGestures();
    // Otherwise everything would be laid out again for each item of a collection that goes.
    for (const auto& cell : m_layoutCells)
        cell->SetLayoutActive(false);
    m_model->DisconnectAll();
    for (const auto& cell : m_layoutCells)
        cell->Detach();
    // The topmost first: what lies above a widget is looked at when it goes.
    for (auto widget = m_lightWidgets.rbegin(); widget != m_lightWidgets.rend(); ++widget)
        (*widget)->SetParent(nullptr, false);
    for (const auto& command : std::exchange(m_disconnectCommands, {}))
        command->Execute();
}

void CGUISkinData::Clear() {
    Disconnect();
    m_model->Clear();
    DeleteWidgets();
}

void CGUISkinData::Close() {
    Disconnect();
    while (!m_tableRows.empty()) {
        Layout::ITableLayoutRow* row = m_tableRows.back();
        m_tableRows.pop_back();
        row->Remove();
    }
    for (auto object = m_nativeWidgets.rbegin(); object != m_nativeWidgets.rend(); ++object) {
        if (auto* widget = dynamic_cast<GUI::IWidget*>(object->get()))
            widget->DestroySystemObject();
        else
            object->reset(); // nothing else makes a tooltip let go of the widget below it
    }
    std::erase(m_nativeWidgets, nullptr);
}

void CGUISkinData::DeleteWidgets() {
    Close();
    DeleteNewestFirst(m_layoutCells);
    DeleteNewestFirst(m_nativeWidgets);
    DeleteNewestFirst(m_lightWidgets);
    for (const Core::CCharString& font : std::exchange(m_fonts, {}))
        Graphics::UnloadFontFile(font.GetString());
}

}
