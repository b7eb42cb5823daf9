#include "editor/MIDICCColumns.h"

#include "datamodel/CaptureParam.h"
#include "gui/Cursor.h"
#include "gui/osx/NativeCursor.h"
#include "math/ResponseCurves.h"
#include "math/ValueType.h"
#include "SkinEngine/widgets/SystemControls.h"
#include "SkinEngine/widgets/TextWidgets.h"

namespace Nexel::Audio::Plugin {

using DataModel::ICaptureParam;
using DataModel::Objects::CParamInfo;
using DataModel::Objects::IConstParamInfo;
using Layout::CGroupLayoutCell;
using namespace DataModel::GUIWidgets;

namespace {

constexpr Graphics::CRGBColor kDisabledColor{144, 144, 144};

struct SColumn {
    const char* title;
    const char* subtitle;
    int valueType;
    double max;
    double defaultValue;
};

constexpr SColumn kColumns[] = {
    {"Enable", "Autom.", DataModel::Objects::kTwoState, 1, 0},
    {"Enable", "MIDI", DataModel::Objects::kTwoState, 1, 0},
    {"Channel", "(0-16)", DataModel::Objects::kInteger, 16, 0},
    {"CC", "(0-127)", DataModel::Objects::kInteger, 127, 65},
    {"", "", DataModel::Objects::kTwoState, 1, 0},
    {"", "", DataModel::Objects::kTwoState, 0, 0},
    {"", "", DataModel::Objects::kTwoState, 0, 0},
    {"Control", "Response", DataModel::Objects::kInteger, Math::kCurveTypeCount - 1, Math::kLinearCurve},
    {"Control", "Min", DataModel::Objects::kReal, 0, 0},
    {"Control", "Max", DataModel::Objects::kReal, 0, 0},
};

bool IsOutputChannel(EMIDICCColumn column, EMIDIDirection direction) {
    return column == EMIDICCColumn::Channel && direction == EMIDIDirection::Output;
}

}

CParamInfo GetMIDICCColumnInfo(EMIDICCColumn column, EMIDIDirection direction) {
    const SColumn& values = kColumns[static_cast<int>(column)];
    // Outputs can't send on all channels at once.
    const int min = IsOutputChannel(column, direction);
    return CParamInfo(values.valueType, min, values.max, std::max<double>(min, values.defaultValue), "", "", "");
}

CMIDICCSettingParams::CMIDICCSettingParams(IMIDICCSetting& setting, const IConstParamInfo& paramInfo, EMIDIDirection direction,
                                           Core::IEventProvider& changeEvent)
    : m_automation(&setting, &IMIDICCSetting::IsAutomationEnabled, &IMIDICCSetting::SetAutomationEnabled, &changeEvent),
      m_midi(&setting, &IMIDICCSetting::IsMIDIEnabled, &IMIDICCSetting::SetMIDIEnabled, &changeEvent),
      m_channel(&setting, &IMIDICCSetting::GetChannel, &IMIDICCSetting::SetChannel, &changeEvent),
      m_number(&setting, &IMIDICCSetting::GetNumber, &IMIDICCSetting::SetNumber, &changeEvent),
      m_curve(&setting, &IMIDICCSetting::GetCurve, &IMIDICCSetting::SetCurve, &changeEvent),
      m_min(&setting, &IMIDICCSetting::GetMin, &IMIDICCSetting::SetMin, &changeEvent),
      m_max(&setting, &IMIDICCSetting::GetMax, &IMIDICCSetting::SetMax, &changeEvent) {
    ForEachMIDICCColumn(EMIDIDirection::Output, [&](EMIDICCColumn column) {
        if (CWrapper* param = Find(column))
            param->GetWritableInfo() = GetMIDICCColumnInfo(column, direction);
    });
    m_min.GetWritableInfo() = paramInfo;
    m_min.GetWritableInfo().SetDefaultValue(paramInfo.GetMin());
    m_max.GetWritableInfo() = paramInfo;
    m_max.GetWritableInfo().SetDefaultValue(paramInfo.GetMax());
}

CMIDICCSettingParams::CWrapper* CMIDICCSettingParams::Find(EMIDICCColumn column) {
    switch (column) {
    case EMIDICCColumn::Automation: return &m_automation;
    case EMIDICCColumn::MIDI: return &m_midi;
    case EMIDICCColumn::Channel: return &m_channel;
    case EMIDICCColumn::Number: return &m_number;
    case EMIDICCColumn::Curve: return &m_curve;
    case EMIDICCColumn::Min: return &m_min;
    case EMIDICCColumn::Max: return &m_max;
    default: return nullptr;
    }
}

CMIDICCTableBuilder::CMIDICCTableBuilder(CControlSheet& sheet, Layout::CTableLayoutCell& table, EMIDIDirection direction)
    : m_sheet(sheet), m_table(table), m_direction(direction) {}

void CMIDICCTableBuilder::AddGap() {
    AddGroup(m_table, CGroupLayoutCell::Vertical, 0);
}

void CMIDICCTableBuilder::AddHeader(EMIDICCColumn column) {
    const SColumn& texts = kColumns[static_cast<int>(column)];
    // The numbers in the last two columns stand at the right.
    const Layout::EHAlign align = column >= EMIDICCColumn::Min ? Layout::EHAlign::Right : Layout::EHAlign::Center;
    CGroupLayoutCell& cell = AddGroup(m_table, CGroupLayoutCell::Vertical, 0, AlignedTo(align, Layout::EVAlign::Top));
    if (!*texts.title)
        return;
    m_sheet.AddLabel(texts.title, *m_boldFont, cell, AlignedTo(align));
    const bool isRange = *texts.subtitle == '(';
    m_sheet.AddLabel(IsOutputChannel(column, m_direction) ? "(1-16)" : texts.subtitle, isRange ? *m_font : *m_boldFont, cell,
                     AlignedTo(align));
}

Core::IEnable* CMIDICCTableBuilder::AddControl(EMIDICCColumn column, ICaptureParam* param) {
    if (!param) {
        AddGap();
        return nullptr;
    }
    const auto place = [&](auto& control) {
        AddToCell(m_table, control);
        return static_cast<Core::IEnable*>(&control);
    };

    switch (column) {
    case EMIDICCColumn::Automation:
    case EMIDICCColumn::MIDI: {
        auto& box = m_sheet.AddControl<CGUISysParamCheckBox>(*param);
        box.Invalidate();
        return place(box);
    }
    case EMIDICCColumn::Learn: {
        auto& button = m_sheet.AddControl<CGUISysParamCheckBox>(*param);
        button.SetPushButtonLook(true);
        button.SetText("Learn");
        button.SetSize({60, 25});
        button.Invalidate();
        return place(button);
    }
    case EMIDICCColumn::Channel:
    case EMIDICCColumn::Number: {
        auto& box = m_sheet.AddControl<CGUISysParamTextEditBox>(*param);
        box.GetViewer().GetConverter().SetContent("{value}");
        box.SetSize({38, 20});
        return place(box);
    }
    case EMIDICCColumn::Curve: {
        auto& list = m_sheet.AddControl<CGUISysParamDropDownList>(*param);
        // What is fast for who turns the controller is slow for who is turned by it.
        for (int i = 0; i < Math::kCurveTypeCount; ++i)
            list.AddItem(Math::CurveTypeLabels[m_direction == EMIDIDirection::Output ? Math::kCurveTypeCount - 1 - i : i]);
        list.SetFont(*m_font);
        list.SetSize({72, 22});
        list.Refresh();
        return place(list);
    }
    case EMIDICCColumn::Min:
    case EMIDICCColumn::Max: {
        auto& text = m_sheet.AddLightWidget<CGUIParamTextControl>(*param, false);
        DataModel::Objects::CParamDataToText& converter = text.GetTextViewer().GetConverter();
        converter.SetContent(*param->GetInfo().GetUnit() ? "{text_value} {unit}" : "{text_value}");
        converter.SetValueSuffix(true);
        const Graphics::CRGBColor color = GUI::OSX::GetSystemColor(GUI::OSX::ESystemColor::Text);
        for (const auto state : {PushableWidget::Normal, PushableWidget::Focus, PushableWidget::Hover, PushableWidget::Pushed})
            text.GetGraphics().SetTextColor(state, color);
        text.GetGraphics().SetTextColor(PushableWidget::Disabled, kDisabledColor);
        text.GetGraphics().SetFont(*m_font);
        text.GetGraphics().SetTextFormat({Graphics::CTextFormat::kSingleLine, 1, 2});
        text.GetGraphics().SetSize({70, 14});
        text.GetGraphics().SetAutoSize(false, true);
        text.SetPixelRange(100);
        text.SetCursor(std::unique_ptr<GUI::ICursor>(GUI::CCursor::CreateSystemCursor(GUI::ESystemCursor::SizeVertical)).get());
        return place(text);
    }
    default: AddGap(); return nullptr;
    }
}

}
