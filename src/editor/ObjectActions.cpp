#include <memory>
#include <utility>

#include "core/Command.h"
#include "core/FilePath.h"
#include "core/ITimerProvider.h"
#include "core/NamedAttributes.h"
#include "core/XmlDataObject.h"
#include "datamodel/ICaptureObject.h"
#include "editor/FileDialogAttributes.h"
#include "editor/QuestionAction.h"
#include "gui/ObjectClipboard.h"
#include "gui/osx/FileDialog.h"
#include "gui/osx/MessageBox.h"
#include "SkinEngine/elements/BuiltInActions.h"
#include "SkinEngine/model/ModelObjectContent.h"

// The actions of skins that keep the value of one model object, of whatever kind, in a file or on the clipboard, and bring it back.

namespace Nexel::AppEngine {
namespace {

using Core::CCharString;
using DataModel::ICaptureParam;
using DataModel::IConstCaptureString;
using CAttributes = Containers::IConstNamedAttributes;

constexpr const char* kContent = "content";

/// The model's "alive" is 0 while an object gets its value from outside, so that the skin can tell that from the user's own edits.
class CAliveGuard {
public:
    /// The reference, because the action may be disconnected meanwhile.
    explicit CAliveGuard(ICaptureParam*& alive) : m_alive(alive), m_wasAlive(alive && alive->GetValue() != 0.0) {
        if (m_wasAlive)
            m_alive->SetValue(0.0);
    }
    ~CAliveGuard() {
        if (m_wasAlive && m_alive)
            m_alive->SetValue(1.0);
    }
    CAliveGuard(const CAliveGuard&) = delete;
    CAliveGuard& operator=(const CAliveGuard&) = delete;

private:
    ICaptureParam*& m_alive;
    bool m_wasAlive;
};

/// What all of these actions begin with.
class CObjectAction : public CBaseCustomAction {
public:
    bool Connect(IAppModelConnect& model) override {
        m_object = FindObject(model, m_objectId.GetString());
        return m_object != nullptr;
    }
    void Disconnect() override { m_object = nullptr; }

protected:
    explicit CObjectAction(const CAttributes& attributes)
        : m_objectId(GetTextAttribute(attributes, "object_id")), m_applicativeType(GetTextAttribute(attributes, "applicative_type")) {}

    CCharString m_objectId;
    /// Whom files and clipboard entries are for; empty for everybody.
    CCharString m_applicativeType;
    Runtime::IDynamicObject* m_object = nullptr;
};

class CObjectFileAction : public CObjectAction {
public:
    bool Connect(IAppModelConnect& model) override {
        const bool hasObject = CObjectAction::Connect(model);
        return ConnectObject(model, m_pathStringId.GetString(), "object", m_pathString) && hasObject;
    }
    void Disconnect() override {
        CObjectAction::Disconnect();
        m_pathString = nullptr;
    }

protected:
    explicit CObjectFileAction(const CAttributes& attributes)
        : CObjectAction(attributes),
          m_filePath(GetNormalizedPathAttribute(attributes, "file_path")),
          m_rootPath(GetNormalizedPathAttribute(attributes, "root_path")),
          m_pathStringId(GetTextAttribute(attributes, "file_path_string_id")) {}

    CCharString GetPath() const {
        System::CFilePath path(m_pathString ? m_pathString->GetValue() : m_filePath.GetString());
        path.Normalize();
        if (!m_rootPath.IsEmpty())
            path.MakeAbsolute(m_rootPath.GetString());
        return CCharString(path.GetPath());
    }

private:
    CCharString m_filePath;
    CCharString m_rootPath;
    CCharString m_pathStringId;
    IConstCaptureString* m_pathString = nullptr;
};

class CLoadObjectAction : public CObjectFileAction {
public:
    explicit CLoadObjectAction(const CAttributes& attributes) : CObjectFileAction(attributes) {}

    bool Connect(IAppModelConnect& model) override {
        const bool connected = CObjectFileAction::Connect(model);
        m_alive = FindObjectAs<ICaptureParam>(model, "alive", "object");
        return connected;
    }
    void Disconnect() override {
        CObjectFileAction::Disconnect();
        m_alive = nullptr;
    }

    void Execute() override { Load(GetPath().GetString()); }

    void Load(const char* path) {
        Serialization::CXmlDataObject document("Export", Serialization::kXmlAttributes);
        const bool isDocument = document.LoadFile(path);
        if (isDocument && !m_object)
            return;
        if (!isDocument || !Read(document))
            GUI::OSX::ShowErrorMessage(nullptr, "Loading failed: incompatible file.", "Load File Error");
    }

private:
    /// A file that doesn't say what it is may be anything.
    static bool Fits(const char* found, const char* wanted) { return !found || !wanted || !*wanted || CCharString(found) == wanted; }

    bool Read(Serialization::CXmlDataObject& document) {
        if (!Fits(document.GetValueText("applicative_type"), m_applicativeType.GetString()) ||
            !Fits(document.GetValueText("data_type"), GetObjectTypeInfo(*m_object)))
            return false;
        const CAliveGuard guard(m_alive);
        return ImportObjectContent(document, kContent, *m_object);
    }

    ICaptureParam* m_alive = nullptr;
};

class CSaveObjectAction : public CObjectFileAction {
public:
    explicit CSaveObjectAction(const CAttributes& attributes) : CObjectFileAction(attributes) {}

    void Execute() override { Save(GetPath().GetString()); }

    /// True without an object that could be saved, too.
    bool Save(const char* path) const {
        const char* type = m_object ? GetObjectTypeInfo(*m_object) : nullptr;
        if (!type)
            return true;
        Serialization::CXmlDataObject document("Export", Serialization::kXmlAttributes);
        return document.WriteString("applicative_type", m_applicativeType.GetString()) && document.WriteString("data_type", type) &&
               WriteObjectContent(document, kContent, *m_object) && document.SaveFile(path);
    }
};

/// Asks for the file first.
template <class TDialog, class TFileAction>
class TLaunchObjectDialogAction : public CQuestionAction {
public:
    explicit TLaunchObjectDialogAction(const CAttributes& attributes) : m_dialog(attributes), m_file(SelectAttributes(attributes)) {}

    bool Connect(IAppModelConnect& model) override { return m_file.Connect(model); }
    void Disconnect() override { m_file.Disconnect(); }

    void Ask() override {
        TDialog dialog;
        m_dialog.Prepare(dialog);
        const CCharString& folder = m_dialog.defaultPath;
        if (!folder.IsEmpty()) {
            System::CFilePath::CreateFolderRecursive(folder.GetString());
            dialog.SetInitialFolder(folder.GetString());
        }
        char* chosen = nullptr;
        const bool confirmed = dialog.Show(nullptr, chosen) && chosen;
        const std::unique_ptr<char[]> path(chosen);
        if (confirmed)
            UseFile(m_file, path.get());
    }

private:
    static void UseFile(CLoadObjectAction& action, const char* path) { action.Load(path); }
    static void UseFile(const CSaveObjectAction& action, const char* path) {
        if (!action.Save(path))
            GUI::OSX::ShowErrorMessage(nullptr, "Could not save file.", "Save File Error");
    }

    /// The others say where the file is.
    static Containers::CNamedAttributes SelectAttributes(const CAttributes& attributes) {
        Containers::CNamedAttributes selected;
        for (const char* name : {"object_id", "applicative_type"})
            selected.SetAttribute(name, attributes.GetAttribute(name));
        return selected;
    }

    SFileDialogAttributes m_dialog;
    TFileAction m_file;
};

using CLaunchObjectLoadDialogAction = TLaunchObjectDialogAction<GUI::Dialogs::CFileOpenDialog, CLoadObjectAction>;
using CLaunchObjectSaveDialogAction = TLaunchObjectDialogAction<GUI::Dialogs::CFileSaveDialog, CSaveObjectAction>;

// On the clipboard.

/// Only objects of the same kind take each other's values.
CCharString GetClipboardType(const Runtime::IDynamicObject* object) {
    CCharString type("{A94BDC9F-2AAA-4E3B-B357-9653AF2678CC}");
    if (object)
        type.Append(GetObjectTypeInfo(*object));
    return type;
}

const char* GetTextOrNone(const CCharString& text) {
    return text.IsEmpty() ? nullptr : text.GetString();
}

class CObjectContentWriter : public Serialization::ISerialize {
public:
    explicit CObjectContentWriter(const Runtime::IDynamicObject& object) : m_object(object) {}
    bool Serialize(Serialization::IWriteDataStream& stream) const override { return WriteObjectContent(stream, kContent, m_object); }

private:
    const Runtime::IDynamicObject& m_object;
};

class CObjectContentReader : public Serialization::IDeSerialize {
public:
    explicit CObjectContentReader(Runtime::IDynamicObject& object) : m_object(object) {}
    bool DeSerialize(Serialization::IReadDataStream& stream) override { return ImportObjectContent(stream, kContent, m_object); }

private:
    Runtime::IDynamicObject& m_object;
};

class CObjectCopyAction : public CObjectAction {
public:
    explicit CObjectCopyAction(const CAttributes& attributes) : CObjectAction(attributes) {}

    void Execute() override {
        if (!m_object)
            return;
        Serialization::CObjectClipboard clipboard(System::GetClipboard());
        clipboard.Clear();
        clipboard.Copy(CObjectContentWriter(*m_object), GetClipboardType(m_object).GetString(), GetTextOrNone(m_applicativeType));
    }
};

/// Is enabled while there is something to paste.
class CObjectPasteAction : public CObjectAction {
public:
    explicit CObjectPasteAction(const CAttributes& attributes) : CObjectAction(attributes) {
        const char* id = attributes.GetAttribute("id");
        if (!id)
            return;
        m_enabledId = id;
        m_enabledId.Append(".enabled");
    }
    ~CObjectPasteAction() override { CObjectPasteAction::Disconnect(); }

    bool Connect(IAppModelConnect& model) override {
        Disconnect();
        const bool hasObject = CObjectAction::Connect(model);
        m_alive = FindObjectAs<ICaptureParam>(model, "alive", "object");
        // Only there when the skin uses it.
        Runtime::IDynamicObject* enabled = m_enabledId.IsEmpty() ? nullptr : model.GetObject(m_enabledId.GetString());
        m_enabled = enabled ? Runtime::QueryObject<ICaptureParam>(*enabled) : nullptr;
        if (m_enabled) {
            m_timerProvider = &model.GetTimerProvider();
            m_timerProvider->StartTimer(kRefreshTime, &m_onRefresh);
            RefreshEnabled();
        }
        return hasObject && m_alive;
    }

    void Disconnect() override {
        if (m_timerProvider)
            m_timerProvider->StopTimer(&m_onRefresh, false);
        m_timerProvider = nullptr;
        m_enabled = nullptr;
        m_alive = nullptr;
        m_lastChangeCount = -1;
        CObjectAction::Disconnect();
    }

    void Execute() override {
        if (m_object && !Paste())
            GUI::OSX::ShowErrorMessage(nullptr, "Could not paste data from clipboard.", "Paste Error");
    }

private:
    static constexpr int kRefreshTime = 500;

    bool Paste() {
        const CAliveGuard guard(m_alive);
        CObjectContentReader reader(*m_object);
        return Serialization::CObjectClipboard(System::GetClipboard())
            .Paste(reader, GetClipboardType(m_object).GetString(), GetTextOrNone(m_applicativeType));
    }

    void RefreshEnabled() {
        System::IClipboard& clipboard = System::GetClipboard();
        const int changeCount = clipboard.GetChangeCount();
        if (std::exchange(m_lastChangeCount, changeCount) == changeCount)
            return;
        const bool canPaste = Serialization::CObjectClipboard(clipboard).CanPaste(GetClipboardType(m_object).GetString(),
                                                                                  m_applicativeType.GetString());
        const bool wasCaptured = m_enabled->IsCaptured();
        m_enabled->BeginCapture();
        m_enabled->SetValue(canPaste);
        if (m_enabled && !wasCaptured)
            m_enabled->EndCapture();
    }

    CCharString m_enabledId;
    ICaptureParam* m_alive = nullptr;
    ICaptureParam* m_enabled = nullptr;
    System::ITimerProvider* m_timerProvider = nullptr;
    int m_lastChangeCount = -1;
    Core::TCommand<CObjectPasteAction> m_onRefresh{this, &CObjectPasteAction::RefreshEnabled};
};

template <class Action>
ICustomActionFactory* CreateFactory() {
    return new TCustomActionFactory<Action>;
}

const CBuiltInAction builtInActions[] = {
    {"DisplayObjectLoadDialog", CreateFactory<CLaunchObjectLoadDialogAction>},
    {"DisplayObjectSaveDialog", CreateFactory<CLaunchObjectSaveDialogAction>},
    {"CopyObject", CreateFactory<CObjectCopyAction>},
    {"PasteObject", CreateFactory<CObjectPasteAction>},
    {"LoadObject", CreateFactory<CLoadObjectAction>},
    {"SaveObject", CreateFactory<CSaveObjectAction>},
};

}
}
