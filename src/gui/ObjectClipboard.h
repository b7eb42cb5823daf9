#pragma once

#include "core/CharString.h"
#include "core/ISerializable.h"
#include "gui/IClipboard.h"

namespace Nexel::Serialization {

/// Objects on the clipboard, as XML texts. An entry says what it holds, its type, and for whom: the applicative type, such as the
/// product that can do something with it. Readers only see entries that fit both; null stands for any.
///
/// A type is the identifier of a class or of an interface, or any other text. Whoever asks for an interface also gets the entries of
/// all classes that offer it. Nothing is remembered between two calls: other programs use the clipboard, too.
class IObjectClipboard {
public:
    virtual bool Clear() = 0;

    /// Adds an entry; call `Clear` before the first one. Without a type, that is the object's class. This one can be created again.
    virtual bool Copy(const ITypeSerializable& object, const char* type, const char* applicativeType) = 0;
    virtual bool Copy(const ISerialize& object, const char* type, const char* applicativeType) = 0;

    virtual bool CanPaste(const char* type, const char* applicativeType) const = 0;
    virtual bool CanCreateObject(const char* interfaceId, const char* applicativeType) const = 0;

    /// Reads the first entry that fits into the object. An entry that is no document doesn't touch it.
    virtual bool Paste(IDeSerialize& object, const char* type, const char* applicativeType) const = 0;
    /// A new object of the first entry's class, to be cast to exactly that interface and deleted by the caller; null when there is
    /// none. Its values come with `Paste`.
    virtual void* CreateObject(const char* interfaceId, const char* applicativeType) const = 0;

    virtual ~IObjectClipboard() = default;
};

/// Made for one use: `CObjectClipboard(System::GetClipboard()).Copy(...)`.
class CObjectClipboard : public virtual IObjectClipboard {
public:
    explicit CObjectClipboard(System::IClipboard& clipboard) : m_clipboard(clipboard) {}

    bool Clear() override { return m_clipboard.Clear(); }
    bool Copy(const ITypeSerializable& object, const char* type, const char* applicativeType) override;
    bool Copy(const ISerialize& object, const char* type, const char* applicativeType) override;
    bool CanPaste(const char* type, const char* applicativeType) const override;
    bool CanCreateObject(const char* interfaceId, const char* applicativeType) const override;
    bool Paste(IDeSerialize& object, const char* type, const char* applicativeType) const override;
    void* CreateObject(const char* interfaceId, const char* applicativeType) const override;

    /// The clipboard format of an entry, also for texts that are put there without an object.
    static Core::CCharString MakeFormatName(const char* type, const char* applicativeType);
    /// The type in a format's name; null when the entry isn't one of ours or for somebody else.
    static const char* GetFormatType(const char* format, const char* applicativeType);
    static bool MatchFormat(const char* format, const char* type, const char* applicativeType);

private:
    bool CopyDocument(const ISerialize& object, const char* classId, const char* type, const char* applicativeType);

    System::IClipboard& m_clipboard;
};

}
