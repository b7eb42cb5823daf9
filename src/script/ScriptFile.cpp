#include "script/ScriptFile.h"

#include <algorithm>
#include <filesystem>

#include "script/AngelScript.h"
#include "script/ScriptMemory.h"
#include "script/ScriptText.h"
#include <angelscript/scriptfile.h>

namespace Nexel::AngelScriptEngine {
namespace {

namespace fs = std::filesystem;

/// The add-on reads lines of any length.
constexpr std::uintmax_t kMaxFileSize = CScriptMemory::kLimit / 8;

CScriptFile* Create() {
    return new CScriptFile;
}

CScriptText ReadString(asUINT length, CScriptFile& file) {
    const int size = file.GetSize(), position = file.GetPos();
    const asUINT rest = size > position && position >= 0 ? asUINT(size - position) : 0;
    return CScriptText(file.ReadString(std::min(length, rest)));
}
CScriptText ReadLine(CScriptFile& file) {
    return CScriptText(file.ReadLine());
}
int WriteString(const CScriptText& text, CScriptFile& file) {
    return file.WriteString(text.text);
}

}

void CScriptFolders::AddFolderOf(const std::string& path) {
    std::error_code error;
    const fs::path folder = fs::canonical(fs::path(path).parent_path(), error);
    if (!error)
        m_folders.insert(folder.string());
}

bool CScriptFolders::MayRead(const std::string& path) const {
    std::error_code error;
    const fs::path file = fs::canonical(path, error);
    if (error || !fs::is_regular_file(file, error) || fs::file_size(file, error) > kMaxFileSize || error)
        return false;
    for (fs::path folder = file.parent_path();; folder = folder.parent_path()) {
        if (m_folders.contains(folder.string()))
            return true;
        if (folder == folder.parent_path())
            return false;
    }
}

void RegisterScriptFile(asIScriptEngine& engine, CScriptFolders& folders) {
    engine.RegisterObjectType("file", 0, asOBJ_REF);
    engine.RegisterObjectBehaviour("file", asBEHAVE_FACTORY, "file @f()", asFUNCTION(Create), asCALL_CDECL);
    engine.RegisterObjectBehaviour("file", asBEHAVE_ADDREF, "void f()", asMETHOD(CScriptFile, AddRef), asCALL_THISCALL);
    engine.RegisterObjectBehaviour("file", asBEHAVE_RELEASE, "void f()", asMETHOD(CScriptFile, Release), asCALL_THISCALL);
    engine.RegisterObjectProperty("file", "bool mostSignificantByteFirst", asOFFSET(CScriptFile, mostSignificantByteFirst));

    struct SOpen {
        static void Call(asIScriptGeneric* call) {
            const auto& path = static_cast<const CScriptText*>(call->GetArgObject(0))->text;
            const auto& mode = static_cast<const CScriptText*>(call->GetArgObject(1))->text;
            const auto& allowed = *static_cast<const CScriptFolders*>(call->GetAuxiliary());
            auto& file = *static_cast<CScriptFile*>(call->GetObject());
            call->SetReturnDWord(asDWORD(mode == "r" && allowed.MayRead(path) ? file.Open(path, mode) : -1));
        }
    };
    engine.RegisterObjectMethod("file", "int open(const string &in, const string &in)", asFUNCTION(SOpen::Call), asCALL_GENERIC,
                                &folders);

    const auto add = [&](const char* declaration, const asSFuncPtr& function, int convention = asCALL_THISCALL) {
        engine.RegisterObjectMethod("file", declaration, function, asDWORD(convention));
    };
    add("int close()", asMETHOD(CScriptFile, Close));
    add("int getSize() const", asMETHOD(CScriptFile, GetSize));
    add("bool isEndOfFile() const", asMETHOD(CScriptFile, IsEOF));
    add("string readString(uint)", asFUNCTION(ReadString), asCALL_CDECL_OBJLAST);
    add("string readLine()", asFUNCTION(ReadLine), asCALL_CDECL_OBJLAST);
    add("int64 readInt(uint)", asMETHOD(CScriptFile, ReadInt));
    add("uint64 readUInt(uint)", asMETHOD(CScriptFile, ReadUInt));
    add("float readFloat()", asMETHOD(CScriptFile, ReadFloat));
    add("double readDouble()", asMETHOD(CScriptFile, ReadDouble));
    add("int writeString(const string &in)", asFUNCTION(WriteString), asCALL_CDECL_OBJLAST);
    add("int writeInt(int64, uint)", asMETHOD(CScriptFile, WriteInt));
    add("int writeUInt(uint64, uint)", asMETHOD(CScriptFile, WriteUInt));
    add("int writeFloat(float)", asMETHOD(CScriptFile, WriteFloat));
    add("int writeDouble(double)", asMETHOD(CScriptFile, WriteDouble));
    add("int getPos() const", asMETHOD(CScriptFile, GetPos));
    add("int setPos(int)", asMETHOD(CScriptFile, SetPos));
    add("int movePos(int)", asMETHOD(CScriptFile, MovePos));
}

}
