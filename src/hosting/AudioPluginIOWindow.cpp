#include "hosting/AudioPluginIOWindow.h"

#include <string>

#include "audio/IProcessInfo.h"
#include "audio/ProcessorIOMap.h"
#include "core/FunctionCommand.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "math/ValueType.h"
#include "plugin/IAudioProcessor.h"

namespace Nexel::Audio::PluginHost {

using DSP::CProcessorIOMap;
using GUI::CWidgetLayoutCell;
using GUI::IWidget;
using GUI::Widgets::CDropDownList;
using Layout::CGroupLayoutCell;

namespace {

constexpr int kLabelWidth = 120;
constexpr int kListWidth = 140;
constexpr int kPinListWidth = 110;
constexpr int kTallestColumn = 420;

/// What is different on the two sides of a plug-in.
struct SSideTexts {
    const char* count;
    const char* items;
    const char* title;
    int (CProcessorIOMap::*getCount)() const;
    void (CProcessorIOMap::*setCount)(int);
    int (CProcessorIOMap::*getChannel)(int) const;
    void (CProcessorIOMap::*setChannel)(int, int);
};

constexpr SSideTexts kInputs = {"Audio Inputs:",
                                "Inputs",
                                "Input Channels",
                                &CProcessorIOMap::GetInputsCount,
                                &CProcessorIOMap::SetInputsCount,
                                &CProcessorIOMap::GetInputMap,
                                &CProcessorIOMap::SetInputMap};
constexpr SSideTexts kOutputs = {"Audio Outputs:",
                                 "Outputs",
                                 "Output Channels",
                                 &CProcessorIOMap::GetOutputsCount,
                                 &CProcessorIOMap::SetOutputsCount,
                                 &CProcessorIOMap::GetOutputMap,
                                 &CProcessorIOMap::SetOutputMap};

/// A text on the window's own background.
class CLabel {
public:
    explicit CLabel(const char* text) {
        m_widget.GetText().SetValue(text);
        Graphics::CTextFormat format;
        format.horizontalAlignment = 0;
        m_widget.GetGraphics().SetTextFormat(format);
    }
    CWidgetLayoutCell* Create(IWidget& content, int width = -1) {
        m_adapter.Create(content);
        auto* cell = new CWidgetLayoutCell(m_adapter, 0, 0, 0, CGroupLayoutCell::Vertical);
        if (width >= 0)
            cell->SetFixedWidth({width, 0});
        return cell;
    }

private:
    GUI::LightWidgets::CTextLightWidget m_widget{true};
    GUI::CLightWidgetAdapter m_adapter{&m_widget, false};
};

CGroupLayoutCell* MakeGroup(int type, int spacing) {
    return new CGroupLayoutCell(0, 0, 0, 0, spacing, type);
}

}

/// The inputs or the outputs.
class CAudioPluginIOWindow::CSide {
public:
    CSide(const SSideTexts& texts, CProcessorIOMap& map, int pins, int presentPins, int channels)
        : m_texts(texts), m_map(map), m_presentPins(presentPins), m_channels(channels), m_count(&map, texts.getCount, texts.setCount) {
        using DataModel::Objects::CParamInfo;
        m_count.GetWritableInfo() = CParamInfo(DataModel::Objects::kInteger, -1, pins, -1, "", "", "");
        for (int i = 0; i < pins; ++i)
            m_rows.push_back(std::make_unique<SRow>(*this, i));
    }

    Core::IEventProvider& GetCountEvent() const { return m_count.GetValueChangedEvent(); }

    /// The choice of the number.
    CGroupLayoutCell* CreateHead(IWidget& content) {
        CGroupLayoutCell* row = MakeGroup(CGroupLayoutCell::Horizontal, 4);
        row->AddCell(m_label.Create(content, kLabelWidth), {}, true);
        m_countList.SetSize({kListWidth, m_countList.GetSize().height});
        m_countList.Create(content);
        const std::string automatic = m_count.GetValue() < 0 ? "Automatic (" + std::to_string(m_presentPins) + ")" : "Automatic";
        m_countList.AddItem(automatic.c_str());
        const std::string items = m_texts.items;
        for (std::size_t i = 0; i <= m_rows.size(); ++i)
            m_countList.AddItem((std::to_string(i) + " " + (i == 1 ? items.substr(0, items.size() - 1) : items)).c_str());
        m_countList.Refresh();
        row->AddCell(new CWidgetLayoutCell(m_countList, 0, 0, 0, CGroupLayoutCell::Vertical), {}, true);
        return row;
    }

    /// One row for each pin.
    CGroupLayoutCell* CreateRows(IWidget& content) {
        CGroupLayoutCell* column = MakeGroup(CGroupLayoutCell::Vertical, 4);
        m_titleCell = m_title.Create(content);
        column->AddCell(m_titleCell, {}, true);
        CGroupLayoutCell* rows = MakeGroup(CGroupLayoutCell::Vertical, 0);
        rows->SetHMargin(4);
        rows->SetVMargin(4);
        rows->SetReflow(true);
        rows->SetMaximumSize({-1, kTallestColumn});
        column->AddCell(rows, {}, true);
        for (const auto& row : m_rows) {
            row->cell = MakeGroup(CGroupLayoutCell::Horizontal, 1);
            row->cell->AddCell(row->label.Create(content), {}, true);
            row->list.SetSize({kPinListWidth, row->list.GetSize().height});
            row->list.Create(content);
            row->cell->AddCell(new CWidgetLayoutCell(row->list, 0, 0, 0, CGroupLayoutCell::Vertical), {}, true);
            rows->AddCell(row->cell, {}, true);
        }
        return column;
    }

    void ForgetCells() {
        m_titleCell = nullptr;
        for (const auto& row : m_rows)
            row->cell = nullptr;
    }

    void Refresh() {
        const int used = (m_map.*m_texts.getCount)();
        if (m_titleCell)
            m_titleCell->SetVisible(used > 0);
        for (const auto& row : m_rows) {
            if (!row->cell)
                continue;
            row->cell->SetVisible(row->pin < used);
            row->list.RemoveAllItems();
            row->list.AddItem("None");
            for (int channel = 1; channel <= m_channels; ++channel)
                row->list.AddItem(("Channel " + std::to_string(channel)).c_str());
            const int item = (m_map.*m_texts.getChannel)(row->pin) + 1;
            row->list.SelectItem(item < row->list.GetItemCount() ? item : 0);
        }
    }

private:
    struct SRow {
        SRow(CSide& side, int pin)
            : pin(pin),
              label(((pin < 9 ? "0" : "") + std::to_string(pin + 1) + ".").c_str()),
              onSelect([this, &side] { (side.m_map.*side.m_texts.setChannel)(this->pin, list.GetSelectedItem() - 1); }) {
            list.GetSelectionEvent().AddListener(onSelect);
        }

        int pin;
        CLabel label;
        CDropDownList list;
        Core::CFunctionCommand onSelect;
        CGroupLayoutCell* cell = nullptr;
    };

    const SSideTexts& m_texts;
    CProcessorIOMap& m_map;
    int m_presentPins;
    int m_channels;
    DataModel::TCaptureValueWrapper<double> m_count;
    CLabel m_label{m_texts.count};
    CLabel m_title{m_texts.title};
    DataModel::GUIWidgets::CGUISysParamDropDownList m_countList{m_count};
    std::vector<std::unique_ptr<SRow>> m_rows;
    Layout::ILayoutCell* m_titleCell = nullptr;
};

CAudioPluginIOWindow::CAudioPluginIOWindow(CProcessorIOMap& map, const Plugin::IAudioProcessor& processor, int inputChannels,
                                           int outputChannels)
    : CWidgetEventsTarget(m_nativeEventsHandler) {
    const DSP::IProcessInfo& process = processor.GetProcessInfo();
    const DSP::IIOConfiguration& present = processor.GetCurrentIOConfiguration();
    m_sides[0] = std::make_unique<CSide>(kInputs, map, process.GetInputs().GetCount(), present.GetInputs().GetCount(), inputChannels);
    m_sides[1] = std::make_unique<CSide>(kOutputs, map, process.GetOutputs().GetCount(), present.GetOutputs().GetCount(),
                                         outputChannels);
    for (const auto& side : m_sides)
        side->GetCountEvent().AddListener(m_onCount);
    m_defaultButtonManager.AddButton(&m_okButton);
    m_defaultButtonManager.AddButton(&m_cancelButton);
    m_okButton.GetClickEventProvider().AddListener(m_onOk);
    m_cancelButton.GetClickEventProvider().AddListener(m_onCancel);
    SetCloseOnEscape(true);
}

CAudioPluginIOWindow::~CAudioPluginIOWindow() {
    DestroySystemObject();
    m_defaultButtonManager.Clear();
}

bool CAudioPluginIOWindow::ShowModal(IWidget* parent) {
    m_accepted = false;
    if (!CreateIn(parent ? parent->GetOwningWindow() : nullptr))
        return false;
    GUI::CenterWindow(*this);
    RunModal();
    return m_accepted;
}

void CAudioPluginIOWindow::Close(bool accepted) {
    m_accepted = accepted;
    DestroySystemObject();
}

bool CAudioPluginIOWindow::OnCreate(const GUI::IEvent& event) {
    IWidget* content = GetContentWidget();
    if (!CWidgetEventsTarget::OnCreate(event) || !content)
        return false;
    m_root = std::make_unique<CWidgetLayoutCell>(*content, 15, 10, 4, CGroupLayoutCell::Vertical);
    m_root->SetAutoSize(true);
    Layout::CLayoutOptions left;
    left.SetHAlign(Layout::EHAlign::Left);
    const auto addGap = [&](int height) {
        CGroupLayoutCell* gap = MakeGroup(CGroupLayoutCell::Vertical, 0);
        gap->SetAutoSize(false);
        gap->SetExplicitSize({0, height});
        m_root->AddCell(gap, {}, true);
    };

    for (const auto& side : m_sides)
        m_root->AddCell(side->CreateHead(*content), left, true);
    addGap(8);
    CGroupLayoutCell* columns = MakeGroup(CGroupLayoutCell::Horizontal, 4);
    Layout::CLayoutOptions top;
    top.SetVAlign(Layout::EVAlign::Top);
    for (const auto& side : m_sides)
        columns->AddCell(side->CreateRows(*content), top, true);
    m_root->AddCell(columns, left, true);
    addGap(4);
    CreateButtons(*content);
    Refresh();
    return true;
}

void CAudioPluginIOWindow::CreateButtons(IWidget& content) {
    CGroupLayoutCell* buttons = MakeGroup(CGroupLayoutCell::Horizontal, 10);
    for (GUI::Widgets::CButton* button : {&m_okButton, &m_cancelButton}) {
        button->Create(content);
        buttons->AddCell(new CWidgetLayoutCell(*button, 0, 0, 0, CGroupLayoutCell::Vertical), {}, true);
    }
    m_okButton.SetText("Ok");
    m_cancelButton.SetText("Cancel");
    m_defaultButtonManager.SetDefaultButton(&m_okButton);
    m_root->AddCell(buttons, {}, true);
}

void CAudioPluginIOWindow::Refresh() {
    if (!m_root)
        return;
    // One pass for all that comes and goes.
    m_root->SetLayoutActive(false);
    for (const auto& side : m_sides)
        side->Refresh();
    m_root->SetLayoutActive(true);
    m_root->Place({});
}

void CAudioPluginIOWindow::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    for (const auto& side : m_sides)
        side->ForgetCells();
    m_root.reset();
}

}
