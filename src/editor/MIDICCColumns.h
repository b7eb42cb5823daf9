#pragma once

#include "audio/IMIDICCSetting.h"
#include "datamodel/CaptureValueWrapper.h"
#include "editor/ControlSheet.h"
#include "gui/layout/TableLayoutCell.h"

namespace Nexel::Audio::Plugin {

/// What a MIDI binding is for. Inputs also listen to all channels at once; only outputs have an automation switch of their own.
enum class EMIDIDirection { Input, Output };

/// The columns of a table of MIDI bindings, in their order.
enum class EMIDICCColumn { Automation, MIDI, Channel, Number, Learn, Gap1, Gap2, Curve, Min, Max };

/// Calls back with each column that tables of that direction have.
template <class Callback>
void ForEachMIDICCColumn(EMIDIDirection direction, Callback callback) {
    for (int column = direction == EMIDIDirection::Input; column <= static_cast<int>(EMIDICCColumn::Max); ++column)
        callback(static_cast<EMIDICCColumn>(column));
}

/// Describes a column's values, except those of Min and Max, which are the parameter's own.
DataModel::Objects::CParamInfo GetMIDICCColumnInfo(EMIDICCColumn column, EMIDIDirection direction);

/// The binding of one parameter as a parameter for each column. They follow the setting, whoever changes it.
class CMIDICCSettingParams {
public:
    /// The objects must outlive it. `changeEvent`: tells of changes of the setting, on the thread of the controls.
    CMIDICCSettingParams(IMIDICCSetting& setting, const DataModel::Objects::IConstParamInfo& paramInfo, EMIDIDirection direction,
                         Core::IEventProvider& changeEvent);

    /// None for columns that show nothing of the setting.
    DataModel::ICaptureParam* Get(EMIDICCColumn column) { return Find(column); }

private:
    using CWrapper = DataModel::TCaptureValueWrapper<double>;

    CWrapper* Find(EMIDICCColumn column);

    CWrapper m_automation;
    CWrapper m_midi;
    CWrapper m_channel;
    CWrapper m_number;
    CWrapper m_curve;
    CWrapper m_min;
    CWrapper m_max;
};

/// Puts such tables on a sheet.
class CMIDICCTableBuilder {
public:
    CMIDICCTableBuilder(CControlSheet& sheet, Layout::CTableLayoutCell& table, EMIDIDirection direction);

    void AddHeader(EMIDICCColumn column);
    /// The control that shows the parameter as it is usual in that column. None leaves the place empty.
    Core::IEnable* AddControl(EMIDICCColumn column, DataModel::ICaptureParam* param);
    /// Holds the place.
    void AddGap();

    const Graphics::IFont& GetFont() const { return *m_font; }
    const Graphics::IFont& GetBoldFont() const { return *m_boldFont; }

private:
    CControlSheet& m_sheet;
    Layout::CTableLayoutCell& m_table;
    EMIDIDirection m_direction;
    std::unique_ptr<Graphics::IFont> m_font = CreateDialogFont(false);
    std::unique_ptr<Graphics::IFont> m_boldFont = CreateDialogFont(true);
};

}
