#pragma once

#include <cstddef>
#include <initializer_list>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/ISerializable.h"
#include "core/NamedAttributes.h"
#include "core/TextMap.h"
#include "SkinEngine/IParsedTemplate.h"
#include "SkinEngine/IParserElementHandler.h"
#include "SkinEngine/TemplateParser.h"
#include "SkinEngine/model/DefineParser.h"
#include "SkinEngine/model/SkinBudget.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AppEngine {

/// Reads skin and model files: hands each element to the command that is registered for its name, after it has done what
/// DEFINE, UNDEFINE, VARIABLE, LOCAL_VARIABLE, INCLUDE, INCLUDE_ONCE, REPEAT and TEMPLATE ask for.
///
///     CSkinParser parser(log);
///     parser.AddElementHandler("KNOB", this, &CBuilder::BeginKnob, &CBuilder::EndKnob);
///     parser.SetRootElement("SKIN");
///     const bool ok = parser.ParseFile(path);
///
/// Problems go to the log and never stop a parse, except one that would not come to an end. Commands stay registered;
/// variables, definitions and templates last for one parse. One thread at a time.
///
/// Skins come from anywhere: nothing outside the file and what it includes is read, and what a few lines can grow to by
/// repetition has a limit (see CSkinBudget).
class CSkinParser : public IParserElementHandler {
public:
    /// Both answer whether all went well.
    using CStartHandler = Core::TIArgReturnCommand<bool, const Containers::IConstNamedAttributes&>;
    using CEndHandler = Core::TIReturnCommand<bool>;

    explicit CSkinParser(Core::IMessageLog& log);
    ~CSkinParser() override;
    CSkinParser(const CSkinParser&) = delete;
    CSkinParser& operator=(const CSkinParser&) = delete;

    /// Leaves only the elements named above.
    void ResetElementHandlers();

    /// The parser owns the command in any case. It replaces the one that the name had. False without a name.
    ///
    /// Elements without a command are passed over, but not the elements in them. A root element that is refused has no start
    /// either, but its end command runs.
    bool AddStartElementHandler(const char* elementName, CStartHandler* handler);
    bool AddEndElementHandler(const char* elementName, CEndHandler* handler);

    /// Both at once, as member functions of an object that outlives them.
    template <class T>
    void AddElementHandler(const char* elementName, T* owner, bool (T::*begin)(const Containers::IConstNamedAttributes&),
                           bool (T::*end)() = nullptr) {
        AddStartElementHandler(elementName, new Core::TArgReturnCommand(owner, begin));
        if (end)
            AddEndElementHandler(elementName, new Core::TReturnCommand(owner, end));
    }

    /// The name that the first element must have, and no other may. Empty: any.
    void SetRootElement(const char* name) { m_rootElement = name; }

    /// Sets a variable for the next parse.
    void DefineVariable(const char* name, const char* value) { m_variables.SetAttribute(name, value); }

    /// True when no error was reported.
    bool ParseFile(const char* path);
    /// The same for a text. It has no folder: relative paths in it stay relative.
    bool ParseString(const char* text);

    // For commands, while a parse runs.

    /// As the file has it: recorded elements don't count.
    const char* GetCurrentElementName() const { return m_currentElement.GetString(); }
    const char* GetCurrentFile() const { return m_currentFile.GetString(); }
    /// Of the file that the parse began with, with a slash at its end. Paths in skins are relative to it.
    const char* GetRootFolder() const { return m_rootFolder.GetString(); }
    int GetLineNumber() const;
    int GetColumnNumber() const;

    /// Each time that a template is used has a number. These are the ones that the present element comes from, the innermost last.
    const std::vector<int>& GetTemplateUses() const { return m_templateUses; }

    /// A text that is no attribute, with template parameters and variables put in.
    Core::CCharString ExpandText(const char* text) const;

    /// Called by a start command: what the element holds is recorded instead of handled. Only one recording at a time.
    /// The attributes are kept for `EndContentRecording`.
    void BeginContentRecording(const Containers::IConstNamedAttributes& attributes);
    /// Called by the end command of the same element. Null when nothing was being recorded.
    std::unique_ptr<IParsedTemplate> EndContentRecording(Containers::CNamedAttributes* attributes = nullptr);

    // Files named by attributes. The names of an attribute come in parts, the base name first, then what makes it more
    // special: {"image", "_hover", "_pushed"}. Nothing is returned when there is no such file.

    using CNameParts = std::vector<const char*>;

    /// Whether a file is there is asked once for each path, until `ClearFileExistsCache`.
    bool FileExists(const char* path);
    void ClearFileExistsCache() { m_existingFiles.clear(); }

    /// The file of the attribute `name` + `suffix`, or else that of `name` with the derived suffix before its extension.
    /// Both suffixes may be null. The file may not exist.
    std::optional<Core::CCharString> GetFileAttribute(const Containers::IConstNamedAttributes& attributes, const char* name,
                                                      const char* suffix, const char* derivedSuffix) const;
    /// Of the attribute with exactly this name. The file may not exist.
    std::optional<Core::CCharString> GetFileAttribute(const Containers::IConstNamedAttributes& attributes,
                                                      const CNameParts& parts) const;

    /// An existing file: of the attribute with the longest name made of the first parts, with the others before its
    /// extension.
    std::optional<Core::CCharString> FindFileAttributeVariant(const Containers::IConstNamedAttributes& attributes,
                                                              const CNameParts& parts);
    /// The attribute's own file, or else the best variant for fewer and fewer parts.
    std::optional<Core::CCharString> FindFileAttributeWithFallback(const Containers::IConstNamedAttributes& attributes,
                                                                   const CNameParts& parts);
    /// A file that belongs to the attribute's, such as its mask: {"image", "_hover"} with {"_mask"}.
    std::optional<Core::CCharString> FindDerivedFileAttribute(const Containers::IConstNamedAttributes& attributes,
                                                              const CNameParts& parts, const CNameParts& suffixParts);

    /// What a parser needs that handles recorded content later: where the files are.
    Serialization::ISerializable& GetPublicState() { return m_publicState; }

    /// Counts what a command builds. False, and reported once, when it is too much: the parse has stopped then.
    bool Spend(std::size_t size);
    /// The same for a text in which variables were put, which ends at some length.
    bool SpendText(std::size_t size);
    /// Reports a limit and ends the parse. Always false.
    bool Stop(const char* reason);
    /// For the budgets of the parses that follow.
    void SetLargestSkin(std::size_t size) { m_largestSkin = size; }
    /// Each parse begins with a new one. Recorded content is handled with a share of the one that it was recorded with.
    const std::shared_ptr<CSkinBudget>& GetBudget() const { return m_budget; }
    void SetBudget(std::shared_ptr<CSkinBudget> budget) { m_budget = std::move(budget); }

    // Elements that come from recordings are handled like those of a file.
    bool StartElement(const char* name, Containers::INamedAttributes& attributes) override;
    bool EndElement(const char* name) override;
    bool HasStopped() const override { return m_stopped; }

private:
    class CReader;
    class CNesting;

    enum class EMode { Handling, Defining, Undefining, RecordingTemplate, RecordingRepeat };

    /// What the end of an open element has to do.
    struct SOpenElement {
        enum EKind { Handled, Definition, InTemplate, InRepeat, InContent, Instance };
        EKind kind;
        /// The registered name, which a definition may have led to.
        Core::CCharString name;
        /// Of a template that waits for its inner content.
        std::unique_ptr<IParsedTemplateInstance> instance;
    };

    struct SRepeat {
        int count = 0;
        int start = 0;
        Core::CCharString indexList;
        Core::CCharString indexName;
    };

    struct SLocalVariable {
        int depth;
        Core::CCharString name;
    };

    struct CPublicState : Serialization::ISerializable {
        explicit CPublicState(CSkinParser& parser) : parser(parser) {}
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(Serialization::IReadDataStream& stream) override;
        CSkinParser& parser;
    };

    bool BeginParse();
    bool EndParse();
    void ClearParseState();
    void SetBuiltInVariables();
    void SetFileVariables();
    bool ParseSingleFile(const char* path);

    // Dispatch.
    bool HandleStart(const char* name, Containers::INamedAttributes& attributes);
    bool HandleEnd(SOpenElement element);
    void Open(SOpenElement::EKind kind, const char* name) { m_openElements.push_back({kind, name, nullptr}); }
    bool Define(const char* name, Containers::INamedAttributes& attributes);
    /// Follows definitions to the name that they stand for. False when the element is refused.
    bool ResolveName(Core::CCharString& name, Containers::INamedAttributes& attributes);
    bool CheckRoot(const char* name);
    bool InstantiateTemplate(IParsedTemplate& parsed, const char* name, Containers::INamedAttributes& attributes);
    void LeaveInstance();
    /// One element less is open: local variables go with the one that they are in.
    void LeaveScope();

    /// Puts the variables in. False when the parse has stopped.
    bool ExpandAttributes(Containers::INamedAttributes& attributes);
    bool Spend(const Containers::IConstNamedAttributes& attributes);

    // The built-in elements.
    bool BeginVariable(const Containers::IConstNamedAttributes& attributes);
    bool BeginLocalVariable(const Containers::IConstNamedAttributes& attributes);
    bool BeginInclude(const Containers::IConstNamedAttributes& attributes);
    bool BeginIncludeOnce(const Containers::IConstNamedAttributes& attributes);
    bool BeginRepeat(const Containers::IConstNamedAttributes& attributes);
    bool EndRepeat();
    bool BeginTemplateDefinition(const Containers::IConstNamedAttributes& attributes);
    bool EndTemplateDefinition();
    template <EMode Mode>
    bool EnterMode(const Containers::IConstNamedAttributes& attributes);
    bool LeaveMode();

    Core::CCharString GetIncludePath(const Containers::IConstNamedAttributes& attributes) const;
    bool ReadIntAttribute(const Containers::IConstNamedAttributes& attributes, const char* name, int& value);
    /// One pass. False once the parse has stopped.
    bool ReplayRepeat(IParsedTemplate& body, const char* indexName, const char* index);

    void Log(int type, std::initializer_list<const char*> parts);

    Core::IMessageLog& m_log;
    Core::TTextMap<bool> m_existingFiles;
    Core::TTextMap<std::unique_ptr<CStartHandler>> m_startHandlers;
    Core::TTextMap<std::unique_ptr<CEndHandler>> m_endHandlers;

    Core::CCharString m_rootElement;
    Core::CCharString m_rootFolder;
    Core::CCharString m_currentFile;
    Core::CCharString m_currentElement;
    const CReader* m_reader = nullptr;
    int m_includeDepth = 0;
    CPublicState m_publicState{*this};

    bool m_success = true;
    bool m_rootSeen = false;
    bool m_stopped = false;
    std::shared_ptr<CSkinBudget> m_budget = std::make_shared<CSkinBudget>();
    std::size_t m_largestSkin = CSkinBudget::kLargestSkin;
    int m_nesting = 0;

    EMode m_mode = EMode::Handling;
    int m_depth = 0;
    std::vector<SOpenElement> m_openElements;

    Containers::CNamedAttributes m_variables;
    std::vector<SLocalVariable> m_localVariables;
    CDefineParser m_definitions;
    std::set<Core::CCharString> m_includedOnce;

    CTemplateParser m_templateRecorder;
    CTemplateParser m_repeatRecorder;
    SRepeat m_repeat;
    /// Those being replayed, the innermost last. Null stands before the instance of a template.
    std::vector<const IParsedTemplateInstance*> m_activeInstances;
    std::vector<int> m_templateUses;
    int m_templateUsesCount = 0;

    std::unique_ptr<CTemplateParser> m_contentRecorder;
    Containers::CNamedAttributes m_contentAttributes;
};

}
