#include "SkinEngine/SkinParser.h"

#include <cstring>
#include <filesystem>
#include <string>
#include <utility>

#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/Locator.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/TransService.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "core/FileContent.h"
#include "core/FilePath.h"
#include "core/IDataStream.h"
#include "core/IMessageLog.h"
#include "core/SerializationTemplates.h"
#include "core/StringFunctions.h"
#include "core/SystemFolders.h"
#include "core/XMLNamedAttributes.h"
#include "platform/quartz/KeepLoaded.h"
#include "SkinEngine/model/Join.h"

namespace Nexel::AppEngine {

using Containers::CNamedAttributes;
using Containers::IConstNamedAttributes;
using Containers::INamedAttributes;
using Core::CCharString;
using Core::IMessageLog;

namespace {

// What no skin needs, so that a few lines can't keep the program busy for ever or fill its memory.

/// Elements that are open at the same time, and templates within templates.
constexpr int kDeepestNesting = 1000;
constexpr int kMostInstances = 128;
// The XML reader puts entities into texts before anybody sees them.
constexpr XMLSize_t kMostEntities = 5000;
constexpr XMLSize_t kLongestEntities = 16 << 10;

/// Once for the process: others may be reading XML on their threads at any time.
bool InitializeXml() {
    static const bool ok = [] {
        try {
            xercesc::XMLPlatformUtils::Initialize("en_US");
            // Or all that it has set up would be lost each time that the plug-in is unloaded.
            Quartz::KeepLoaded(&xercesc::XMLPlatformUtils::Terminate);
            return true;
        } catch (...) {
            return false;
        }
    }();
    return ok;
}

CCharString ToText(const XMLCh* text) {
    const xercesc::TranscodeToStr converted(text, "UTF-8");
    return CCharString(reinterpret_cast<const char*>(converted.str()));
}

std::size_t GetSize(const IConstNamedAttributes& attributes) {
    std::size_t size = 0;
    const auto add = [&size](Containers::IConstValueIterator<const char*>* iterator) {
        const std::unique_ptr<Containers::IConstValueIterator<const char*>> texts(iterator);
        for (texts->First(); !texts->IsEnd(); texts->Next())
            size += CSkinBudget::kText + static_cast<std::size_t>(Core::StrLength(texts->GetValue()));
    };
    add(attributes.CreateNamesIterator());
    add(attributes.CreateValuesIterator());
    return size;
}

}

/// Reads one file or text with the XML library.
class CSkinParser::CReader : public xercesc::DefaultHandler {
public:
    explicit CReader(CSkinParser& parser) : m_parser(parser), m_outer(std::exchange(parser.m_reader, this)) {}
    ~CReader() override { m_parser.m_reader = m_outer; }

    /// False when the library gave up.
    bool Read(const char* text, std::size_t size) {
        using xercesc::XMLUni;
        try {
            xercesc::SecurityManager security;
            security.setEntityExpansionLimit(kMostEntities);
            const std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
            reader->setFeature(XMLUni::fgSAX2CoreValidation, false);
            reader->setFeature(XMLUni::fgSAX2CoreNameSpaces, false);
            reader->setFeature(XMLUni::fgXercesLoadExternalDTD, false);
            reader->setFeature(XMLUni::fgXercesDisableDefaultEntityResolution, true);
            reader->setProperty(XMLUni::fgXercesSecurityManager, &security);
            reader->setContentHandler(this);
            reader->setErrorHandler(this);
            reader->setEntityResolver(this);
            reader->setDeclarationHandler(this);
            const xercesc::MemBufInputSource source(reinterpret_cast<const XMLByte*>(text), size, "");
            reader->parse(source);
            return true;
        } catch (const xercesc::SAXParseException& problem) {
            fatalError(problem);
        } catch (const xercesc::OutOfMemoryException&) {
            m_parser.Log(IMessageLog::Error, {"Out of memory"});
        } catch (...) {
            m_parser.Log(IMessageLog::Error, {"Internal error"});
        }
        return false;
    }

    int GetLineNumber() const { return m_locator ? static_cast<int>(m_locator->getLineNumber()) : 0; }
    int GetColumnNumber() const { return m_locator ? static_cast<int>(m_locator->getColumnNumber()) : 0; }

    void setDocumentLocator(const xercesc::Locator* locator) override { m_locator = locator; }

    void startElement(const XMLCh*, const XMLCh*, const XMLCh* name, const xercesc::Attributes& source) override {
        m_parser.m_currentElement = ToText(name);
        CXMLNamedAttributes attributes;
        for (XMLSize_t index = 0; index < source.getLength(); ++index)
            attributes.SetAttribute(source.getQName(index), source.getValue(index));
        m_parser.StartElement(CCharString(m_parser.m_currentElement).GetString(), attributes);
    }

    void endElement(const XMLCh*, const XMLCh*, const XMLCh* name) override { m_parser.EndElement(ToText(name).GetString()); }

    /// Nothing outside the file is read, wherever it says that a part of it lies.
    xercesc::InputSource* resolveEntity(const XMLCh*, const XMLCh*) override {
        return new xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(""), 0, "");
    }

    void internalEntityDecl(const XMLCh*, const XMLCh* value) override {
        m_entitiesLength += xercesc::XMLString::stringLen(value);
        if (m_entitiesLength > kLongestEntities)
            throw xercesc::SAXParseException(u"The entities are too long.", *m_locator);
    }

    void warning(const xercesc::SAXParseException& problem) override { Report(IMessageLog::Warning, "", problem); }
    void error(const xercesc::SAXParseException& problem) override { Report(IMessageLog::Error, "line ", problem); }
    void fatalError(const xercesc::SAXParseException& problem) override { Report(IMessageLog::Error, "Fatal error line ", problem); }

private:
    void Report(int type, const char* prefix, const xercesc::SAXParseException& problem) {
        if (type == IMessageLog::Error)
            m_parser.m_success = false;
        System::CFilePath file(m_parser.GetCurrentFile());
        file.MakeRelative(m_parser.GetRootFolder());
        m_parser.Log(type, {prefix, std::to_string(problem.getLineNumber()).c_str(), ": ", ToText(problem.getMessage()).GetString(),
                            " (", file.GetPath(), ")"});
    }

    CSkinParser& m_parser;
    /// That of the including file.
    const CReader* m_outer;
    const xercesc::Locator* m_locator = nullptr;
    XMLSize_t m_entitiesLength = 0;
};

/// Elements that are handled inside each other: recordings are replayed by calls, which take up the stack.
class CSkinParser::CNesting {
public:
    explicit CNesting(CSkinParser& parser) : m_parser(parser) { ++m_parser.m_nesting; }
    ~CNesting() { --m_parser.m_nesting; }
    CNesting(const CNesting&) = delete;

private:
    CSkinParser& m_parser;
};

bool CSkinParser::CPublicState::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool ok = stream.WriteString("rootFilePath", parser.GetRootFolder());
    return stream.WriteString("currentFile", parser.GetCurrentFile()) && ok;
}

bool CSkinParser::CPublicState::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool ok = Serialization::ReadValue(stream, "rootFilePath", parser.m_rootFolder);
    return (Serialization::ReadValue(stream, "currentFile", parser.m_currentFile) && ok) || stream.IsIncremental();
}

CSkinParser::CSkinParser(IMessageLog& log)
    : m_log(log),
      m_definitions(&log),
      m_templateRecorder("TEMPLATE", "TEMPLATE_INNER_CONTENT", &log),
      m_repeatRecorder("REPEAT", nullptr, &log) {
    ResetElementHandlers();
}

CSkinParser::~CSkinParser() {
    ClearParseState();
}

void CSkinParser::ResetElementHandlers() {
    m_startHandlers.clear();
    m_endHandlers.clear();
    AddElementHandler("INCLUDE", this, &CSkinParser::BeginInclude);
    AddElementHandler("INCLUDE_ONCE", this, &CSkinParser::BeginIncludeOnce);
    AddElementHandler("DEFINE", this, &CSkinParser::EnterMode<EMode::Defining>, &CSkinParser::LeaveMode);
    AddElementHandler("UNDEFINE", this, &CSkinParser::EnterMode<EMode::Undefining>, &CSkinParser::LeaveMode);
    AddElementHandler("TEMPLATE", this, &CSkinParser::BeginTemplateDefinition, &CSkinParser::EndTemplateDefinition);
    AddElementHandler("VARIABLE", this, &CSkinParser::BeginVariable);
    AddElementHandler("LOCAL_VARIABLE", this, &CSkinParser::BeginLocalVariable);
    AddElementHandler("REPEAT", this, &CSkinParser::BeginRepeat, &CSkinParser::EndRepeat);
}

bool CSkinParser::AddStartElementHandler(const char* elementName, CStartHandler* handler) {
    std::unique_ptr<CStartHandler> owned(handler);
    if (!elementName)
        return false;
    m_startHandlers[elementName] = std::move(owned);
    return true;
}

bool CSkinParser::AddEndElementHandler(const char* elementName, CEndHandler* handler) {
    std::unique_ptr<CEndHandler> owned(handler);
    if (!elementName)
        return false;
    m_endHandlers[elementName] = std::move(owned);
    return true;
}

bool CSkinParser::ParseFile(const char* path) {
    if (!BeginParse())
        return false;
    System::CFilePath file(path);
    file.Normalize();
    m_rootFolder.Attach(file.GetFolder());
    ParseSingleFile(file.GetPath());
    return EndParse();
}

bool CSkinParser::ParseString(const char* text) {
    if (!text || !BeginParse())
        return false;
    if (!CReader(*this).Read(text, std::char_traits<char>::length(text)))
        m_success = false;
    return EndParse();
}

bool CSkinParser::BeginParse() {
    if (!InitializeXml()) {
        Log(IMessageLog::Error, {"Unknown internal error"});
        return false;
    }
    m_success = true;
    m_stopped = false;
    m_budget = std::make_shared<CSkinBudget>(m_largestSkin);
    SetBuiltInVariables();
    return true;
}

bool CSkinParser::EndParse() {
    ClearParseState();
    m_variables.Clear();
    m_rootFolder.Clear();
    return m_success;
}

void CSkinParser::ClearParseState() {
    // Their instances first, since they refer to the templates.
    m_openElements.clear();
    m_activeInstances.clear();
    m_templateUses.clear();
    m_templateRecorder.Clear();
    m_repeatRecorder.Clear();
    m_contentRecorder.reset();
    m_repeat = SRepeat();
    m_localVariables.clear();
    m_definitions.Clear();
    m_includedOnce.clear();
    m_mode = EMode::Handling;
    m_depth = 0;
    m_rootSeen = false;
    m_stopped = false;
}

void CSkinParser::SetBuiltInVariables() {
    const auto setFolder = [this](const char* name, char* path) { DefineVariable(name, CCharString(path, true).GetString()); };
    DefineVariable("_SYSTEM_TYPE_", "Mac");
    setFolder("_PROGRAM_FILES_PATH_", System::GetProgramFilesPath());
    setFolder("_PROGRAM_FILES_PATH_X86_", System::GetProgramFilesPath());
    setFolder("_PROGRAM_FILES_PATH_X64_", System::GetProgramFilesPath());
    setFolder("_USER_DOCUMENTS_PATH_", System::GetUserDocumentsPath());
    DefineVariable("_PROCESSOR_ARCHITECTURE_", "x86");
}

void CSkinParser::SetFileVariables() {
    const System::CFilePath file(GetCurrentFile());
    DefineVariable("_FILE_", file.GetPath());
    DefineVariable("_DIR_", CCharString(file.GetFolder(), true).GetString());
}

bool CSkinParser::ParseSingleFile(const char* path) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    if (!Spend(CSkinBudget::kFile + (error ? 0 : size)))
        return false;
    std::string content;
    if (!FileExists(path) || !System::ReadFileContent(path, content)) {
        Log(IMessageLog::Error, {path, ": file does not exist"});
        return m_success = false;
    }

    const CCharString includingFile = std::exchange(m_currentFile, CCharString(path));
    const std::size_t openBefore = m_openElements.size();
    SetFileVariables();
    if (!CReader(*this).Read(content.data(), content.size()))
        m_success = false;

    // A damaged file may have left elements open, which would be taken for those of the file around it.
    if (m_includeDepth > 0)
        while (!m_stopped && m_openElements.size() > openBefore)
            EndElement(CCharString(m_openElements.back().name).GetString());
    m_currentFile = includingFile;
    SetFileVariables();
    return m_success;
}

int CSkinParser::GetLineNumber() const {
    return m_reader ? m_reader->GetLineNumber() : 0;
}

int CSkinParser::GetColumnNumber() const {
    return m_reader ? m_reader->GetColumnNumber() : 0;
}

bool CSkinParser::StartElement(const char* name, INamedAttributes& attributes) {
    const CNesting nesting(*this);
    const bool ok = Spend(CSkinBudget::kElement + std::strlen(name)) && Spend(attributes) && HandleStart(name, attributes);
    m_success = m_success && ok;
    return ok;
}

bool CSkinParser::EndElement(const char*) {
    if (m_stopped || m_openElements.empty())
        return false;
    const CNesting nesting(*this);
    SOpenElement element = std::move(m_openElements.back());
    m_openElements.pop_back();
    const bool ok = HandleEnd(std::move(element));
    m_success = m_success && ok;
    return ok;
}

bool CSkinParser::HandleStart(const char* givenName, INamedAttributes& attributes) {
    switch (m_mode) {
    case EMode::RecordingRepeat:
        m_repeatRecorder.StartElement(givenName, attributes);
        Open(SOpenElement::InRepeat, givenName);
        return true;
    case EMode::RecordingTemplate:
        m_templateRecorder.StartElement(givenName, attributes);
        Open(SOpenElement::InTemplate, givenName);
        return true;
    case EMode::Defining:
        ++m_depth;
        Open(SOpenElement::Definition, givenName);
        return Define(givenName, attributes);
    case EMode::Undefining:
        ++m_depth;
        Open(SOpenElement::Definition, givenName);
        m_definitions.Undefine(givenName);
        return true;
    case EMode::Handling: break;
    }

    CCharString name(givenName);
    if (!ResolveName(name, attributes)) {
        ++m_depth;
        Open(SOpenElement::Handled, name.GetString());
        return false;
    }
    if (!ExpandAttributes(attributes))
        return false;
    if (IParsedTemplate* found = m_templateRecorder.GetTemplatesMap().FindTemplate(name.GetString()))
        return InstantiateTemplate(*found, name.GetString(), attributes);
    if (m_contentRecorder) {
        m_contentRecorder->StartElement(name.GetString(), attributes);
        Open(SOpenElement::InContent, name.GetString());
        return true;
    }

    ++m_depth;
    Open(SOpenElement::Handled, name.GetString());
    const auto handler = m_startHandlers.find(name);
    if (handler != m_startHandlers.end())
        return handler->second->Execute(attributes);
    Log(IMessageLog::Info, {"Skipping '", name.GetString(), "': unknown tag"});
    return true;
}

bool CSkinParser::HandleEnd(SOpenElement element) {
    const char* name = element.name.GetString();
    switch (element.kind) {
    case SOpenElement::InRepeat: m_repeatRecorder.EndElement(name); return true;
    case SOpenElement::InTemplate: m_templateRecorder.EndElement(name); return true;
    case SOpenElement::InContent:
        if (m_contentRecorder)
            m_contentRecorder->EndElement(name);
        return true;
    case SOpenElement::Instance:
        if (element.instance) {
            element.instance->Replay();
            if (!m_stopped)
                LeaveInstance();
        }
        return true;
    case SOpenElement::Definition: LeaveScope(); return true;
    case SOpenElement::Handled: break;
    }
    const auto handler = m_endHandlers.find(element.name);
    const bool ok = handler == m_endHandlers.end() || handler->second->Execute();
    LeaveScope();
    return ok;
}

bool CSkinParser::CheckRoot(const char* name) {
    if (m_rootElement.IsEmpty())
        return true;
    const bool isRoot = m_rootElement == name;
    if (!std::exchange(m_rootSeen, true)) {
        if (!isRoot)
            Log(IMessageLog::Error, {"Invalid file: root element must be '", m_rootElement.GetString(), "'"});
        return isRoot;
    }
    if (isRoot)
        Log(IMessageLog::Error, {"Invalid file: '", m_rootElement.GetString(), "' is reserved for root element"});
    return !isRoot;
}

bool CSkinParser::ResolveName(CCharString& name, INamedAttributes& attributes) {
    std::set<CCharString> followed;
    while (CheckRoot(name.GetString())) {
        const char* baseType = m_definitions.ApplyDefinition(name.GetString(), attributes);
        if (!baseType)
            return true;
        if (!followed.insert(name).second) {
            Log(IMessageLog::Error, {name.GetString(), ": invalid definition, it leads back to itself."});
            return false;
        }
        if (!Spend(attributes))
            return false;
        name = baseType;
    }
    return false;
}

bool CSkinParser::Define(const char* name, INamedAttributes& attributes) {
    if (Core::FindText(m_startHandlers, name) != m_startHandlers.end()) {
        Log(IMessageLog::Error, {name, ": you cannot redefine reserved elements. Please choose another name for your definition"});
        return false;
    }
    if (!ExpandAttributes(attributes))
        return false;
    m_definitions.Define(name, attributes);
    return true;
}

bool CSkinParser::InstantiateTemplate(IParsedTemplate& parsed, const char* name, INamedAttributes& attributes) {
    if (parsed.GetInstancesCount() >= kMostInstances) {
        Log(IMessageLog::Warning, {"Recursion detected: '", name, " has been recursively instantiated more than 128 times."});
        Open(SOpenElement::Instance, name);
        return false;
    }
    if (!Spend(parsed.GetParameters()))
        return false;
    ++m_depth;
    std::unique_ptr<IParsedTemplateInstance> instance = parsed.Instantiate(attributes, *this);
    m_activeInstances.push_back(nullptr);
    m_activeInstances.push_back(instance.get());
    m_templateUses.push_back(++m_templateUsesCount);
    if (instance->Replay()) {
        LeaveInstance();
        instance.reset();
    }
    LeaveScope();
    m_openElements.push_back({SOpenElement::Instance, name, std::move(instance)});
    return true;
}

void CSkinParser::LeaveInstance() {
    m_activeInstances.resize(m_activeInstances.size() - 2);
    m_templateUses.pop_back();
}

void CSkinParser::LeaveScope() {
    --m_depth;
    while (!m_localVariables.empty() && m_localVariables.back().depth > m_depth) {
        m_variables.RemoveAttribute(m_localVariables.back().name.GetString());
        m_localVariables.pop_back();
    }
}

bool CSkinParser::Spend(std::size_t size) {
    if (m_stopped)
        return false;
    if (!m_budget->Spend(size))
        return Stop("there is more content than a skin can have");
    if (m_nesting + static_cast<int>(m_openElements.size()) > kDeepestNesting)
        return Stop("elements are nested too deeply");
    return true;
}

bool CSkinParser::SpendText(std::size_t size) {
    return Spend(size) && (size < Containers::kLongestExpansion || Stop("a text is longer than a skin can have it"));
}

bool CSkinParser::Spend(const IConstNamedAttributes& attributes) {
    return SpendText(GetSize(attributes));
}

bool CSkinParser::ExpandAttributes(INamedAttributes& attributes) {
    return !Containers::ReplaceVariablesInAttributes(m_variables, attributes, '$') || Spend(attributes);
}

bool CSkinParser::Stop(const char* reason) {
    if (m_stopped)
        return false;
    Log(IMessageLog::Error, {"Parsing stopped in line ", std::to_string(GetLineNumber()).c_str(), ": ", reason, "."});
    m_stopped = true;
    return m_success = false;
}

void CSkinParser::Log(int type, std::initializer_list<const char*> parts) {
    m_log.Log(type, Join(parts).GetString(), 0);
}

}
