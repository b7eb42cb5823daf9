#include "editor/ControlSetupDialog.h"

#include "core/IThreadInvoker.h"
#include "datamodel/IParamInfo.h"

namespace Nexel::Audio::Plugin {

using DataModel::ICaptureParam;

CGUIControlSetupDialog::CGUIControlSetupDialog(IMIDICCSetting& setting, const IConstMIDICCMessage& lastMessage,
                                               const DataModel::Objects::IConstParamInfo& paramInfo, Core::ICapture& gesture,
                                               EMIDIDirection direction)
    : CWidgetEventsTarget(m_nativeEventsHandler),
      m_setting(setting),
      m_paramInfo(paramInfo),
      m_gesture(gesture),
      m_direction(direction),
      m_learner(lastMessage, setting, false, &gesture, &m_onLearn),
      m_learn(static_cast<Core::IEnable*>(&m_learner), &Core::IConstEnable::IsEnabled, &Core::IEnable::SetEnabled,
              &m_learner.GetEnableChangeEvent()),
      m_params(setting, paramInfo, direction, m_settingChangeEvent),
      m_onEditEnded(&gesture, &Core::ICapture::EndCapture) {
    m_learn.GetWritableInfo() = GetMIDICCColumnInfo(EMIDICCColumn::Learn, direction);
    ForEachMIDICCColumn(direction, [this](EMIDICCColumn column) {
        const ICaptureParam* param = GetParam(column);
        if (!param)
            return;
        m_editListeners.push_back(std::make_unique<CoreUtilities::CCallbackHelper>(param->GetBeginCaptureEvent(), &m_onEditBegun));
        m_editListeners.push_back(std::make_unique<CoreUtilities::CCallbackHelper>(param->GetEndCaptureEvent(), &m_onEditEnded));
    });
    SetCloseOnEscape(true);
}

CGUIControlSetupDialog::~CGUIControlSetupDialog() {
    DestroySystemObject();
}

ICaptureParam* CGUIControlSetupDialog::GetParam(EMIDICCColumn column) {
    return column == EMIDICCColumn::Learn ? &m_learn : m_params.Get(column);
}

void CGUIControlSetupDialog::OnEditBegun() {
    m_gesture.BeginCapture();
    m_editBegunEvent.Notify();
}

void CGUIControlSetupDialog::OnSettingChanged() {
    // Presets are loaded on other threads, too.
    System::IThreadInvoker& invoker = *GetThreadInvoker();
    if (invoker.IsInvokerThread())
        m_settingChangeEvent.Notify();
    else
        invoker.InvokeAsync(&m_onSettingChanged, false);
}

bool CGUIControlSetupDialog::OnCreate(const GUI::IEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event) || !m_sheet.Create(static_cast<GUI::IWindow&>(*this)))
        return false;
    Core::CCharString title("\"");
    title.Append(m_paramInfo.GetName());
    title.Append("\" - MIDI & Automation Setttings");
    SetTitle(title.GetString());

    m_setting.GetChangeEvent().AddListener(m_onSettingChanged);
    Layout::CTableLayoutCell table(0, 0, 10, 10, 10, 5);
    CMIDICCTableBuilder builder(m_sheet, table, m_direction);
    table.AddRow({});
    ForEachMIDICCColumn(m_direction, [&](EMIDICCColumn column) { builder.AddHeader(column); });
    table.AddRow({});
    ForEachMIDICCColumn(m_direction, [&](EMIDICCColumn column) { builder.AddControl(column, GetParam(column)); });
    m_sheet.LayOut(table);
    return true;
}

void CGUIControlSetupDialog::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    m_setting.GetChangeEvent().RemoveListener(&m_onSettingChanged);
    m_learner.SetEnabled(false);
    m_sheet.Clear();
    // What was dragged or typed when the window went is over, too.
    ForEachMIDICCColumn(m_direction, [this](EMIDICCColumn column) {
        if (ICaptureParam* param = GetParam(column))
            param->EndCapture();
    });
}

}
