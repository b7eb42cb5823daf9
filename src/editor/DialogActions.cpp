#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include <strings.h>

#include "core/FilePath.h"
#include "core/NamedAttributes.h"
#include "core/OpenWithApplication.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/IAction.h"
#include "datamodel/ICaptureObject.h"
#include "editor/FileDialogAttributes.h"
#include "editor/QuestionAction.h"
#include "gui/osx/FileDialog.h"
#include "gui/osx/MessageBox.h"
#include "SkinEngine/elements/BuiltInActions.h"

// The actions of skins that open a dialog or something outside of the plug-in. A dialog keeps the event loop going, so the item of a
// collection that an action belongs to may be removed meanwhile: objects of the model are looked at afresh when it has closed.

namespace Nexel::AppEngine {
namespace {

using Core::CCharString;
using DataModel::ICaptureParam;
using DataModel::ICaptureString;
using DataModel::IConstCaptureString;
using DataModel::Objects::IConstAction;
using CAttributes = Containers::IConstNamedAttributes;

/// As if the user had edited it.
void SetResult(ICaptureParam* param, double value) {
    if (!param)
        return;
    param->BeginCapture();
    param->SetValue(value);
    param->EndCapture();
}

/// A file or folder that a text of the model names. With a root path, the text leaves out that part of paths below it.
class CPathString {
public:
    explicit CPathString(const CAttributes& attributes)
        : id(GetTextAttribute(attributes, "file_path_string_id")), rootPath(GetNormalizedPathAttribute(attributes, "root_path")) {}

    /// Empty when the text is.
    CCharString GetPath() const {
        System::CFilePath path(string ? string->GetValue() : "");
        path.Normalize();
        if (*path.GetPath() && !rootPath.IsEmpty())
            path.MakeAbsolute(rootPath.GetString());
        return CCharString(path.GetPath());
    }

    void SetPath(const char* chosen) const {
        if (!string)
            return;
        System::CFilePath path(chosen);
        if (!rootPath.IsEmpty())
            path.MakeRelative(rootPath.GetString());
        string->SetValue(path.GetPath());
    }

    const CCharString id;
    const CCharString rootPath;
    ICaptureString* string = nullptr;
};

/// Asks for a file, whose path and name go into texts of the model.
template <class TDialog>
class TLaunchFileDialogAction : public CQuestionAction {
public:
    explicit TLaunchFileDialogAction(const CAttributes& attributes)
        : m_dialog(attributes),
          m_path(attributes),
          m_fileNameId(GetTextAttribute(attributes, "file_name_string_id")),
          m_resultId(GetTextAttribute(attributes, "result_param_id")) {}

    bool Connect(IAppModelConnect& model) override {
        const bool hasPath = ConnectObject(model, m_path.id.GetString(), "writable string", m_path.string);
        const bool hasFileName = ConnectObject(model, m_fileNameId.GetString(), "writable string", m_fileName);
        const bool hasResult = ConnectObject(model, m_resultId.GetString(), "writable parameter", m_result);
        return hasPath && hasFileName && hasResult;
    }

    void Disconnect() override {
        m_path.string = nullptr;
        m_fileName = nullptr;
        m_result = nullptr;
    }

    void Ask() override {
        TDialog dialog;
        m_dialog.Prepare(dialog);
        const CCharString oldPath = m_path.GetPath();
        if (!oldPath.IsEmpty())
            dialog.SetInitialFileName(oldPath.GetString());
        else
            dialog.SetInitialFolder((m_dialog.defaultPath.IsEmpty() ? m_path.rootPath : m_dialog.defaultPath).GetString());

        char* chosen = nullptr;
        const bool confirmed = dialog.Show(nullptr, chosen) && chosen;
        const DataModel::CChangeCause answered(DataModel::ECause::User);
        const std::unique_ptr<char[]> path(chosen);
        if (confirmed) {
            m_path.SetPath(path.get());
            const std::unique_ptr<char[]> name(System::CFilePath(path.get()).GetFileNameWithoutExtension());
            if (m_fileName)
                m_fileName->SetValue(name.get());
        }
        SetResult(m_result, confirmed);
    }

private:
    SFileDialogAttributes m_dialog;
    CPathString m_path;
    CCharString m_fileNameId;
    CCharString m_resultId;
    ICaptureString* m_fileName = nullptr;
    ICaptureParam* m_result = nullptr;
};

using CLaunchFileOpenDialogAction = TLaunchFileDialogAction<GUI::Dialogs::CFileOpenDialog>;
using CLaunchFileSaveDialogAction = TLaunchFileDialogAction<GUI::Dialogs::CFileSaveDialog>;

/// Asks for a folder, whose path goes into a text of the model.
class CLaunchFolderSelectDialogAction : public CQuestionAction {
public:
    explicit CLaunchFolderSelectDialogAction(const CAttributes& attributes) : m_path(attributes) {}

    bool Connect(IAppModelConnect& model) override {
        return ConnectObject(model, m_path.id.GetString(), "writable string", m_path.string);
    }
    void Disconnect() override { m_path.string = nullptr; }

    void Ask() override {
        GUI::Dialogs::CFolderSelectDialog dialog;
        const CCharString oldPath = m_path.GetPath();
        dialog.SetInitialFolder((oldPath.IsEmpty() ? m_path.rootPath : oldPath).GetString());
        char* chosen = nullptr;
        const bool confirmed = dialog.Show(nullptr, chosen) && chosen;
        const DataModel::CChangeCause answered(DataModel::ECause::User);
        const std::unique_ptr<char[]> path(chosen);
        if (confirmed)
            m_path.SetPath(path.get());
    }

private:
    CPathString m_path;
};

/// Shows a message box, whose answer goes into a parameter and may run another action.
class CShowMessageBoxAction : public CQuestionAction {
public:
    explicit CShowMessageBoxAction(const CAttributes& attributes)
        : m_title(GetTextAttribute(attributes, "title")),
          m_message(GetTextAttribute(attributes, "message")),
          m_resultId(GetTextAttribute(attributes, "result_param_id")),
          m_timeout(GetIntAttribute(attributes, "timeout", -1)) {
        using EKind = GUI::OSX::CMessageBoxInfo::EKind;
        for (const auto& [name, kind] : {std::pair("info", EKind::Information), {"error", EKind::Error}, {"warning", EKind::Warning}})
            if (AttributeEquals(attributes, "style", name))
                m_kind = kind;

        for (int i = 0; i < kMaxButtons; ++i) {
            CCharString name("button");
            name.Append(std::to_string(i).c_str());
            if (AttributeEquals(attributes, "close_button", name.GetString()))
                m_closeButton = i;
            // The first one that is missing is the end.
            const char* text = attributes.GetAttribute(name.GetString());
            if (!text || m_buttonCount < i)
                continue;
            m_buttons[m_buttonCount++].text = text;
            name.Append("_action_id");
            m_buttons[i].actionId = GetTextAttribute(attributes, name.GetString());
        }
    }

    bool Connect(IAppModelConnect& model) override {
        bool connected = ConnectObject(model, m_resultId.GetString(), "writable parameter", m_result);
        for (SButton& button : m_buttons)
            connected = ConnectObject(model, button.actionId.GetString(), "action", button.action) && connected;
        return connected;
    }

    void Disconnect() override {
        m_result = nullptr;
        for (SButton& button : m_buttons)
            button.action = nullptr;
    }

    void Ask() override {
        GUI::OSX::CMessageBoxInfo info;
        info.text = m_message.GetString();
        info.title = m_title.GetString();
        info.buttonCount = m_buttonCount;
        for (int i = 0; i < m_buttonCount; ++i)
            info.buttons[i] = m_buttons[i].text.GetString();
        info.timeout = m_timeout;
        info.kind = m_kind;

        int answer = GUI::OSX::ShowMessageBox(info);
        const DataModel::CChangeCause answered(DataModel::ECause::User);
        if (answer < 0)
            answer = m_closeButton;
        SetResult(m_result, answer);
        if (answer >= 0 && m_buttons[answer].action)
            m_buttons[answer].action->Execute();
    }

private:
    static constexpr int kMaxButtons = GUI::OSX::CMessageBoxInfo::kMaxButtons;

    struct SButton {
        CCharString text;
        CCharString actionId;
        IConstAction* action = nullptr;
    };

    CCharString m_title;
    CCharString m_message;
    CCharString m_resultId;
    int m_timeout;
    GUI::OSX::CMessageBoxInfo::EKind m_kind = GUI::OSX::CMessageBoxInfo::EKind::None;
    std::array<SButton, kMaxButtons> m_buttons;
    int m_buttonCount = 0;
    /// The answer when the time is up; -1 for none.
    int m_closeButton = -1;
    ICaptureParam* m_result = nullptr;
};

/// A text that is an attribute of the element, or follows a text of the model.
class CTextSource {
public:
    CTextSource(const CAttributes& attributes, const char* name, const char* idName)
        : id(GetTextAttribute(attributes, idName)), m_text(GetTextAttribute(attributes, name)) {}

    CCharString GetText() const { return string ? CCharString(string->GetValue()) : m_text; }

    const CCharString id;
    IConstCaptureString* string = nullptr;

private:
    CCharString m_text;
};

/// Opens an address, or a file, with any application.
class COpenURLAction : public CBaseCustomAction {
public:
    explicit COpenURLAction(const CAttributes& attributes)
        : m_url(attributes, "url", "url_string_id"),
          m_application(attributes, "application", "application_string_id"),
          m_rootPath(GetNormalizedPathAttribute(attributes, "root_path")) {}

    /// Works without the objects, too.
    bool Connect(IAppModelConnect& model) override {
        ConnectObject(model, m_url.id.GetString(), "string", m_url.string);
        ConnectObject(model, m_application.id.GetString(), "string", m_application.string);
        return true;
    }
    void Disconnect() override { m_url.string = m_application.string = nullptr; }

    void Execute() override {
        const CCharString url(System::Unquote(m_url.GetText().GetString()).c_str());
        System::CFilePath application(System::Unquote(m_application.GetText().GetString()).c_str());
        application.Normalize();
        System::CFilePath target(url.GetString());
        if (!url.IsEmpty() && !m_rootPath.IsEmpty() && !System::IsAddress(url.GetString())) {
            target.Normalize();
            target.MakeAbsolute(m_rootPath.GetString());
        }
        if (*target.GetPath() || *application.GetPath())
            System::OpenWithApplication(target.GetPath(), application.GetPath());
    }

private:
    CTextSource m_url;
    CTextSource m_application;
    CCharString m_rootPath;
};

/// Shows a folder, or that of a file, as the user's own programs do.
class COpenDirectoryAction : public CBaseCustomAction {
public:
    explicit COpenDirectoryAction(const CAttributes& attributes)
        : m_url(attributes, "url", "url_string_id"), m_rootPath(GetNormalizedPathAttribute(attributes, "root_path")) {}

    /// Works without the object, too.
    bool Connect(IAppModelConnect& model) override {
        ConnectObject(model, m_url.id.GetString(), "string", m_url.string);
        return true;
    }
    void Disconnect() override { m_url.string = nullptr; }

    void Execute() override {
        System::CFilePath path(System::Unquote(m_url.GetText().GetString()).c_str());
        if (!*path.GetPath())
            return;
        path.Normalize();
        if (!m_rootPath.IsEmpty())
            path.MakeAbsolute(m_rootPath.GetString());
        if (!System::CFilePath::IsFolder(path.GetPath()))
            path.SetToParent();
        // Anything else would be opened, and not shown.
        if (System::CFilePath::IsFolder(path.GetPath()))
            System::OpenWithApplication(path.GetPath(), IsBundle(path) ? "Finder" : nullptr);
    }

private:
    /// To open one of these is to run it.
    static bool IsBundle(System::CFilePath folder) {
        std::error_code error;
        const std::string extension = std::filesystem::canonical(folder.GetPath(), error).extension();
        folder.Append("Contents");
        return strcasecmp(extension.c_str(), ".app") == 0 || System::CFilePath::IsFolder(folder.GetPath());
    }

    CTextSource m_url;
    CCharString m_rootPath;
};

template <class Action>
ICustomActionFactory* CreateFactory() {
    return new TCustomActionFactory<Action>;
}

const CBuiltInAction builtInActions[] = {
    {"DisplayFileOpenDialog", CreateFactory<CLaunchFileOpenDialogAction>},
    {"DisplayFileSaveDialog", CreateFactory<CLaunchFileSaveDialogAction>},
    {"DisplayFolderSelectDialog", CreateFactory<CLaunchFolderSelectDialogAction>},
    {"DisplayMessageBox", CreateFactory<CShowMessageBoxAction>},
    {"OpenUrl", CreateFactory<COpenURLAction>},
    {"OpenDirectory", CreateFactory<COpenDirectoryAction>},
};

}
}
