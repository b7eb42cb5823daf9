#pragma once

namespace Nexel::Core {

/// Where text-driven input (skins, formulas, model files, identifiers) reports its problems.
/// A log belongs to the thread that parses and reads it.
class IMessageLog {
public:
    enum EType { Error = 0, Warning = 1, Info = 2, Message = 3 };

    /// Copies the text. The lower the level, the more important: 0 for errors, 1 for warnings, 2 for progress.
    virtual void Log(int type, const char* text, unsigned level) = 0;
    virtual ~IMessageLog() = default;

    virtual void Clear() = 0;
    virtual void Clear(int type) = 0;
    virtual int GetCount() const = 0;
    virtual int GetCount(int type) const = 0;
};

}
