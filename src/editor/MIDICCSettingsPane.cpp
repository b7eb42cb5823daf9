#include "editor/MIDICCSettingsPane.h"

#include <algorithm>
#include <array>

#include "audio/MIDILearner.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/MultipleCaptureParamLink.h"
#include "math/IFunction.h"

namespace Nexel::Audio::Plugin {

using DataModel::ICaptureParam;
using DataModel::Objects::CCaptureParam;
using Layout::CGroupLayoutCell;

/// One parameter's binding.
class CMIDICCSettingsPane::CRow {
public:
    CRow(CMIDICCSettingsPane& pane, int index)
        : m_pane(pane),
          m_setting(pane.m_settings.settings.Get(index)),
          m_lastMessage(pane.m_settings.lastMessage),
          m_params(m_setting, pane.m_settings.params.Get(index).GetInfo(), pane.m_direction, m_setting.GetChangeEvent()),
          m_learner(m_lastMessage, m_setting, false) {
        m_learn.GetWritableInfo() = GetMIDICCColumnInfo(EMIDICCColumn::Learn, pane.m_direction);
        m_learn.GetValueChangedEvent().AddListener(m_onLearnChanged);
    }

    ICaptureParam* Get(EMIDICCColumn column) { return column == EMIDICCColumn::Learn ? &m_learn : m_params.Get(column); }
    void StopLearning() { m_learn.SetValue(0.0); }

private:
    void OnLearnChanged() {
        const bool learns = m_learn.GetValue() > 0.5;
        if (learns) {
            m_pane.OnLearnChanged(*this);
            // The user has probably moved the controller already.
            m_setting.SetNumber(m_lastMessage.GetNumber());
            m_setting.SetChannel(m_lastMessage.GetChannel());
        }
        m_learner.SetEnabled(learns);
    }

    CMIDICCSettingsPane& m_pane;
    IMIDICCSetting& m_setting;
    const IConstMIDICCMessage& m_lastMessage;
    CMIDICCSettingParams m_params;
    CMIDILearner m_learner;
    CCaptureParam m_learn;
    Core::TCommand<CRow> m_onLearnChanged{this, &CRow::OnLearnChanged};
};

/// The row that sets a column in all others.
struct CMIDICCSettingsPane::SAllParameters {
    struct SColumn {
        EMIDICCColumn column;
        CCaptureParam param;
        DataModel::Objects::CMultipleCaptureParamLink link;
    };
    std::array<SColumn, 4> columns{{{EMIDICCColumn::Automation, {}, {}},
                                    {EMIDICCColumn::MIDI, {}, {}},
                                    {EMIDICCColumn::Channel, {}, {}},
                                    {EMIDICCColumn::Curve, {}, {}}}};

    explicit SAllParameters(EMIDIDirection direction) {
        for (SColumn& each : columns) {
            each.param.GetWritableInfo() = GetMIDICCColumnInfo(each.column, direction);
            each.param.SetValue(each.param.GetInfo().GetDefaultValue());
            // The rows keep what they have until the user sets it here.
            each.link.SetHold(true);
            each.link.SetEnabled(true);
            each.link.AddSource(&each.param);
        }
    }

    SColumn* Find(EMIDICCColumn column) {
        const auto found = std::find_if(columns.begin(), columns.end(),
                                        [column](const SColumn& each) { return each.column == column; });
        return found == columns.end() ? nullptr : &*found;
    }
};

CMIDICCSettingsPane::CMIDICCSettingsPane(const SMIDICCSettings& settings, EMIDIDirection direction)
    : CSettingsPane(settings.useDefaults), m_settings(settings), m_direction(direction) {
    SetHorizontalLineScroll(5);
    SetVerticalLineScroll(20);
}

CMIDICCSettingsPane::~CMIDICCSettingsPane() {
    Close();
}

void CMIDICCSettingsPane::CreateControls(CGroupLayoutCell& column) {
    column.SetSpacing(15);
    AddUseGlobalBox("Use global setting", column);

    auto* table = new Layout::CTableLayoutCell(0, 0, 0, 0, 10, 5);
    column.AddCell(table, {}, true);
    CMIDICCTableBuilder builder(m_sheet, *table, m_direction);
    const auto addRow = [&](const char* name, const Graphics::IFont& font, Layout::EVAlign align, auto addColumn) {
        table->AddRow({});
        m_sheet.AddLabel(name, font, *table, AlignedTo(Layout::EHAlign::Left, align));
        builder.AddGap();
        ForEachMIDICCColumn(m_direction, addColumn);
    };
    const auto addControl = [&](EMIDICCColumn place, ICaptureParam* param) {
        if (Core::IEnable* control = builder.AddControl(place, param))
            BindEnabledToGlobal(*control);
    };

    addRow("Parameter Name", builder.GetBoldFont(), Layout::EVAlign::Top, [&](EMIDICCColumn place) { builder.AddHeader(place); });
    table->AddRow({});

    m_allParameters = std::make_unique<SAllParameters>(m_direction);
    const std::unique_ptr<Graphics::IFont> allFont = CreateDialogFont(true);
    allFont->SetItalic(true);
    addRow("All Parameters ", *allFont, Layout::EVAlign::Center, [&](EMIDICCColumn place) {
        SAllParameters::SColumn* all = m_allParameters->Find(place);
        addControl(place, all ? &all->param : nullptr);
    });
    table->AddRow({.fixedHeight = 5});

    const int count = std::min(m_settings.settings.GetCount(), m_settings.params.GetCount());
    for (int i = 0; i < count; ++i) {
        CRow& row = *m_rows.emplace_back(std::make_unique<CRow>(*this, i));
        addRow(m_settings.params.Get(i).GetInfo().GetName(), builder.GetFont(), Layout::EVAlign::Center, [&](EMIDICCColumn place) {
            addControl(place, row.Get(place));
            if (SAllParameters::SColumn* all = m_allParameters->Find(place))
                all->link.AddTarget(row.Get(place));
        });
    }
}

void CMIDICCSettingsPane::ReleaseSources() {
    m_allParameters.reset();
    m_rows.clear();
}

void CMIDICCSettingsPane::OnLearnChanged(const CRow& changed) {
    for (const auto& row : m_rows)
        if (row.get() != &changed)
            row->StopLearning();
}

}
