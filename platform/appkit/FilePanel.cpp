#include "platform/appkit/FilePanel.h"

#include <strings.h>

#include <algorithm>
#include <filesystem>

#include "platform/appkit/Alert.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

namespace fs = std::filesystem;

constexpr float kRowHeight = 18;
constexpr float kWidth = 480;
constexpr float kHeight = 340;
constexpr float kMargin = 12;

// clang-format off
const NativeClass<FileList> fileListClass("NSView", {
    Method<&FileList::Draw>("drawRect:"),
    Method<&FileList::MouseDown>("mouseDown:"),
    Method("isFlipped", +[](Object*, Selector) { return true; }),
});

const NativeClass<SavePanel> savePanelClass("NSPanel", {
    Method<&SavePanel::SetAllowedTypes>("setAllowedFileTypes:"),
    Method<&SavePanel::Run>("runModalForDirectory:file:"),
    Method<&SavePanel::GetFileName>("filename"),
    Method<&SavePanel::KeyDown>("keyDown:"),
    Method<&SavePanel::OnAccept>("onAccept:"),
    Method<&SavePanel::OnCancel>("onCancel:"),
    Method<&SavePanel::OnUp>("onUp:"),
    Method<&SavePanel::SetPackagesAreFolders>("setTreatsFilePackagesAsDirectories:"),
});

const NativeClass<OpenPanel> openPanelClass("NSSavePanel", {
    Method<&OpenPanel::SetChoosesFiles>("setCanChooseFiles:"),
    Method<&OpenPanel::SetChoosesFolders>("setCanChooseDirectories:"),
    Method<&OpenPanel::RunForTypes>("runModalForDirectory:file:types:"),
});
// clang-format on

/// The number of the button that was pressed.
int Ask(const std::string& message, const std::vector<const char*>& buttons) {
    const Ref<Alert> alert = Make<Alert>();
    alert->SetMessage(MakeString(message));
    for (const char* button : buttons)
        alert->AddButton(MakeString(button));
    return alert->RunModal() - Alert::kFirstButton;
}

std::string GetHome() {
    const char* const home = std::getenv("HOME");
    return home && *home == '/' ? home : "/";
}

}

bool AskToReplace(const std::string& path) {
    return Ask("\"" + fs::path(path).filename().string() + "\" already exists. Do you want to replace it?", {"Replace", "Cancel"}) ==
           0;
}

void FileList::SetEntries(std::vector<Entry> entries) {
    m_entries = std::move(entries);
    m_selected = -1;
    const View* const clip = Cast<View>(GetSuperview());
    SetFrameSize(
        {GetFrame().size.width, std::max(kRowHeight * static_cast<float>(m_entries.size()), clip ? clip->GetFrame().size.height : 0)});
    SetNeedsDisplay(true);
}

void FileList::MouseDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (!event)
        return;
    const int row = static_cast<int>((ConvertPointFrom(event->GetLocation(), nullptr).y - 1) / kRowHeight);
    if (row < 0 || row >= static_cast<int>(m_entries.size()))
        return;
    m_selected = row;
    SetNeedsDisplay(true);
    panel->OnEntry(Entry(m_entries[row]), event->GetClickCount() > 1);
}

void FileList::Draw(Rect dirty) {
    Quartz::Context& context = *GetDrawingContext();
    const Rect bounds = GetBounds();
    Drawing::Fill(context, dirty, Drawing::kFieldColor);
    context.Translate(0, bounds.size.height);
    context.Scale(1, -1);
    const int last = std::min(static_cast<int>(dirty.GetTop() / kRowHeight) + 1, static_cast<int>(m_entries.size()));
    for (int i = std::max(static_cast<int>(dirty.origin.y / kRowHeight), 0); i < last; ++i) {
        const Rect row(0, bounds.size.height - kRowHeight * static_cast<float>(i + 1), bounds.size.width, kRowHeight);
        if (i == m_selected)
            Drawing::Fill(context, row, Drawing::kSelectionColor);
        Drawing::DrawText(context, m_entries[i].name + (m_entries[i].isFolder ? "/" : ""), Drawing::GetSystemFont(),
                          Drawing::kTextColor, Rect(6, row.origin.y, row.size.width - 12, kRowHeight));
    }
}

void SavePanel::SetAllowedTypes(Object* object) {
    m_types.clear();
    const Array* const types = Cast<Array>(object);
    for (int i = 0; types && i < types->GetCount(); ++i)
        m_types.push_back(GetText(types->Get(i)));
}

bool SavePanel::IsAllowed(const std::string& name) const {
    const std::size_t dot = name.rfind('.');
    const std::string extension = dot == std::string::npos ? "" : name.substr(dot + 1);
    return m_types.empty() || std::any_of(m_types.begin(), m_types.end(),
                                          [&](const std::string& type) { return strcasecmp(type.c_str(), extension.c_str()) == 0; });
}

bool SavePanel::IsFolder(const std::string& path) const {
    std::error_code unreadable;
    return fs::is_directory(path, unreadable) && (m_packagesAreFolders || m_types.empty() || !IsAllowed(path));
}

void SavePanel::Build() {
    if (GetText(GetTitle()).empty())
        SetTitle(MakeString(m_isOpenPanel ? "Open" : "Save"));
    Init(Rect(0, 0, kWidth, kHeight), kTitled, 2, true);
    SetReleasedWhenClosed(false);
    View* const content = Cast<View>(GetContentView());
    const auto addButton = [&](const char* text, Selector action, float right, float bottom) {
        const Ref<Button> button = Make<Button>();
        button->SetTitle(MakeString(text));
        button->SetTarget(this);
        button->SetAction(action);
        button->SetFrame(Rect(right - 80, bottom, 80, 25));
        content->AddSubview(button);
        return button;
    };
    const auto addField = [&](float bottom, float width) {
        const Ref<TextField> field = Make<TextField>();
        field->SetFrame(Rect(kMargin, bottom, width, 23));
        content->AddSubview(field);
        return field;
    };
    const float top = kHeight - kMargin - 25;
    m_folderField = addField(top, kWidth - 3 * kMargin - 80);
    m_folderField->SetEditable(false);
    addButton("Up", "onUp:"_sel, kWidth - kMargin, top);
    m_nameField = addField(2 * kMargin + 25, kWidth - 2 * kMargin);
    SetDefaultButtonCell(addButton(m_isOpenPanel ? "Open" : "Save", "onAccept:"_sel, kWidth - kMargin, kMargin)->GetCell());
    addButton("Cancel", "onCancel:"_sel, kWidth - 2 * kMargin - 80, kMargin);

    m_list = Make<FileList>();
    m_list->panel = this;
    m_scroll = Make<ScrollView>();
    const float bottom = 3 * kMargin + 48;
    m_scroll->InitWithFrame(Rect(kMargin, bottom, kWidth - 2 * kMargin, top - kMargin - bottom));
    m_scroll->SetHasVertical(true);
    m_scroll->SetVerticalLine(3 * kRowHeight);
    m_list->SetFrame(Rect(0, 0, kWidth - 2 * kMargin - 14, 10));
    m_scroll->SetDocument(m_list);
    content->AddSubview(m_scroll);
}

void SavePanel::ShowFolder(const std::string& path) {
    const std::string folder = AppendPathElement(fs::path(path).lexically_normal().string(), "");
    std::vector<FileList::Entry> entries;
    std::error_code error;
    for (fs::directory_iterator each(folder, fs::directory_options::skip_permission_denied, error), end; !error && each != end;
         each.increment(error)) {
        const std::string name = each->path().filename().string();
        const bool isFolder = IsFolder(each->path().string());
        if (!name.starts_with('.') && (isFolder || (m_choosesFiles && IsAllowed(name))))
            entries.push_back({name, isFolder});
    }
    std::sort(entries.begin(), entries.end(), [](const FileList::Entry& a, const FileList::Entry& b) {
        return a.isFolder != b.isFolder ? a.isFolder : strcasecmp(a.name.c_str(), b.name.c_str()) < 0;
    });
    m_folder = folder;
    // Of a long path it is the end that tells where one is.
    std::string shown = folder;
    const float room = m_folderField->GetFrame().size.width - kMargin;
    for (std::size_t slash = 0;
         Drawing::GetTextWidth(shown, m_folderField->GetFont()) > room && (slash = folder.find('/', slash + 1)) != std::string::npos;)
        shown = "\u2026" + folder.substr(slash);
    m_folderField->SetString(MakeString(shown));
    m_list->SetEntries(std::move(entries));
    m_scroll->GetClip()->ScrollTo({0, 0});
}

int SavePanel::Run(Object* folder, Object* file) {
    const Ref<SavePanel> keep(this);
    if (!m_list)
        Build();
    std::error_code error;
    std::string start = GetText(folder);
    if (start.empty())
        start = m_folder;
    ShowFolder(fs::is_directory(start, error) ? start : GetHome());
    m_nameField->SetString(MakeString(GetText(file)));
    Center();
    MakeFirstResponder(m_nameField);
    const int code = Application::Get().RunModal(this);
    OrderOut(nullptr);
    return code == 1;
}

int OpenPanel::RunForTypes(Object* folder, Object* file, Object* types) {
    SetAllowedTypes(types);
    return Run(folder, file);
}

Object* SavePanel::GetFileName() const {
    return MakeString(m_result);
}

void SavePanel::OnEntry(const FileList::Entry& entry, bool isFinal) {
    if (isFinal && entry.isFolder) {
        ShowFolder(AppendPathElement(m_folder, entry.name));
        m_nameField->SetString(MakeString(m_isOpenPanel ? "" : GetText(m_nameField->GetString())));
        return;
    }
    if (!entry.isFolder || m_choosesFolders)
        m_nameField->SetString(MakeString(entry.name));
    if (isFinal)
        OnAccept(nullptr);
}

void SavePanel::OnUp(Object*) {
    ShowFolder(fs::path(m_folder).parent_path().string());
}

void SavePanel::KeyDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (event && event->GetKey() == kEscape)
        OnCancel(nullptr);
    else
        Panel::KeyDown(object);
}

void SavePanel::OnCancel(Object*) {
    Application::Get().EndSheet(this, 0);
}

void SavePanel::OnAccept(Object*) {
    const Ref<SavePanel> keep(this);
    const std::string name = GetText(m_nameField->GetString());
    if (name.empty() && !m_choosesFolders)
        return;
    std::string path = name.starts_with('/') ? name : name.empty() ? m_folder : AppendPathElement(m_folder, name);
    if (IsFolder(path) && !m_choosesFolders) {
        ShowFolder(path);
        m_nameField->SetString(nullptr);
        return;
    }
    // Before the question whether to replace a file: it must be about the right one.
    if (!m_isOpenPanel && !IsAllowed(path))
        path += "." + m_types.front();
    std::error_code error;
    const bool exists = fs::exists(path, error);
    if (m_isOpenPanel) {
        const bool isFolder = IsFolder(path);
        if (!exists || (!isFolder && (!m_choosesFiles || !IsAllowed(path)))) {
            Ask("\"" + name + "\" can't be opened here.", {"OK"});
            return;
        }
    } else {
        if (!fs::is_directory(fs::path(path).parent_path(), error)) {
            Ask("The folder of \"" + name + "\" doesn't exist.", {"OK"});
            return;
        }
        if (exists && !AskToReplace(path))
            return;
    }
    m_result = path;
    Application::Get().EndSheet(this, 1);
}

}
