// The elements that the parser itself handles.

#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <limits>
#include <string>
#include <utility>

#include "core/CharStringTokenizer.h"
#include "core/IMessageLog.h"
#include "core/StringFunctions.h"
#include "math/Formula.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/Join.h"

namespace Nexel::AppEngine {

using Containers::CNamedAttributes;
using Containers::IConstNamedAttributes;
using Core::CCharString;
using Core::IMessageLog;

namespace {

constexpr int kDeepestInclude = 128;

/// False when it does not compile.
bool Evaluate(const char* formula, double& value) {
    const std::unique_ptr<Math::IConstant> constant(Math::CreateConstantFromFormula(formula));
    if (constant)
        value = constant->GetValue();
    return constant != nullptr;
}

/// Towards zero; what lies outside becomes the nearest limit, and what is no number 0.
int Truncate(double value) {
    constexpr std::numeric_limits<int> limits;
    if (std::isnan(value))
        return 0;
    if (value <= limits.min())
        return limits.min();
    return value >= limits.max() ? limits.max() : static_cast<int>(value);
}

/// An integer as such, everything else with 20 digits.
CCharString ToText(double value) {
    char text[64];
    const int integer = Truncate(value);
    const std::to_chars_result end = integer == value
                                         ? std::to_chars(text, text + sizeof text - 1, integer)
                                         : std::to_chars(text, text + sizeof text - 1, value, std::chars_format::general, 20);
    *end.ptr = 0;
    return text;
}

}

CCharString CSkinParser::ExpandText(const char* text) const {
    CCharString expanded(text);
    std::size_t first = m_activeInstances.size();
    while (first > 0 && m_activeInstances[first - 1])
        --first;
    for (; first < m_activeInstances.size(); ++first)
        expanded = m_activeInstances[first]->ExpandParameters(expanded.GetString());
    Containers::ReplaceVariables(m_variables, expanded, '$');
    return expanded;
}

bool CSkinParser::BeginVariable(const IConstNamedAttributes& attributes) {
    const char* id = attributes.GetAttribute("id");
    if (!id || !*id) {
        Log(IMessageLog::Error, {"mandatory id for VARIABLE attribute empty or missing"});
        return false;
    }
    if (m_variables.GetAttribute(id) && !Containers::AttributeEquals(attributes, "override", "true"))
        Log(IMessageLog::Warning, {id, " variable already in use. New definition will overwrite previous one."});

    const char* formula = attributes.GetAttribute("formula");
    double value = 0.0;
    if (!formula) {
        m_variables.SetAttribute(id, attributes.GetAttribute("value"));
    } else if (Evaluate(formula, value)) {
        m_variables.SetAttribute(id, ToText(value).GetString());
    } else {
        Log(IMessageLog::Error, {id, ":'", formula, "' is an invalid formula."});
        return false;
    }
    return true;
}

bool CSkinParser::BeginLocalVariable(const IConstNamedAttributes& attributes) {
    const char* id = attributes.GetAttribute("id");
    const bool isNew = id && *id && !m_variables.GetAttribute(id);
    const bool ok = BeginVariable(attributes);
    // The element around this one.
    if (isNew)
        m_localVariables.push_back({m_depth - 1, id});
    return ok;
}

template <CSkinParser::EMode Mode>
bool CSkinParser::EnterMode(const IConstNamedAttributes&) {
    m_mode = Mode;
    return true;
}

template bool CSkinParser::EnterMode<CSkinParser::EMode::Defining>(const IConstNamedAttributes&);
template bool CSkinParser::EnterMode<CSkinParser::EMode::Undefining>(const IConstNamedAttributes&);

bool CSkinParser::LeaveMode() {
    m_mode = EMode::Handling;
    return true;
}

bool CSkinParser::BeginTemplateDefinition(const IConstNamedAttributes& attributes) {
    m_mode = EMode::RecordingTemplate;
    return m_templateRecorder.BeginTemplate(attributes);
}

bool CSkinParser::EndTemplateDefinition() {
    m_templateRecorder.EndTemplate();
    return LeaveMode();
}

CCharString CSkinParser::GetIncludePath(const IConstNamedAttributes& attributes) const {
    return CCharString(Containers::GetPathAttribute(attributes, "file", GetRootFolder()), true);
}

bool CSkinParser::BeginInclude(const IConstNamedAttributes& attributes) {
    const CCharString path = GetIncludePath(attributes);
    if (m_includeDepth == kDeepestInclude)
        return Stop(Join({"files include each other without end (", path.GetString(), ")"}).GetString());
    ++m_includeDepth;
    const bool ok = ParseSingleFile(path.GetString());
    --m_includeDepth;
    return ok;
}

bool CSkinParser::BeginIncludeOnce(const IConstNamedAttributes& attributes) {
    // A file has many paths.
    const CCharString path = GetIncludePath(attributes);
    std::error_code error;
    const std::filesystem::path file = std::filesystem::weakly_canonical(path.GetString(), error);
    return !m_includedOnce.insert(error ? path : CCharString(file.c_str())).second || BeginInclude(attributes);
}

bool CSkinParser::ReadIntAttribute(const IConstNamedAttributes& attributes, const char* name, int& value) {
    const CCharString text(attributes.GetAttribute(name));
    value = 0;
    if (Core::StrToInt(text.GetString(), &value) == text.GetLength())
        return true;
    double result = 0.0;
    if (Evaluate(text.GetString(), result)) {
        value = Truncate(result);
        return true;
    }
    value = 0;
    Log(IMessageLog::Error, {"Line ", std::to_string(GetLineNumber()).c_str(), ":'", text.GetString(), "' is an invalid formula."});
    return false;
}

bool CSkinParser::BeginRepeat(const IConstNamedAttributes& attributes) {
    bool ok = ReadIntAttribute(attributes, "count", m_repeat.count);
    ok = ReadIntAttribute(attributes, "start", m_repeat.start) && ok;
    const char* indexList = attributes.GetAttribute("index_list");
    if (indexList && attributes.GetAttribute("count"))
        Log(IMessageLog::Warning, {"REPEAT: index_list attribute overrides count attribute"});
    const char* indexName = attributes.GetAttribute("index_name");
    m_repeat.indexList = indexList;
    m_repeat.indexName = indexName ? indexName : "index";

    CNamedAttributes body;
    body.SetAttribute("id", "RepeatTemplate");
    m_repeatRecorder.BeginTemplate(body);
    m_mode = EMode::RecordingRepeat;
    return ok;
}

bool CSkinParser::EndRepeat() {
    // Everything is free again before the body is replayed, which may have a REPEAT in it.
    m_repeatRecorder.EndTemplate();
    const std::unique_ptr<IParsedTemplate> body = m_repeatRecorder.GetTemplatesMap().RemoveTemplate("RepeatTemplate");
    const SRepeat repeat = std::exchange(m_repeat, SRepeat());
    LeaveMode();
    if (!body)
        return true;

    const char* indexName = repeat.indexName.GetString();
    if (!repeat.indexList.IsEmpty()) {
        Core::CCharStringTokenizer indices(repeat.indexList, ';');
        for (indices.First(); !indices.IsDone(); indices.Next())
            if (!ReplayRepeat(*body, indexName, indices.GetToken().GetString()))
                break;
    } else {
        for (std::int64_t pass = 0; pass < repeat.count; ++pass)
            if (!ReplayRepeat(*body, indexName, std::to_string(repeat.start + pass).c_str()))
                break;
    }
    return true;
}

bool CSkinParser::ReplayRepeat(IParsedTemplate& body, const char* indexName, const char* index) {
    if (!Spend(CSkinBudget::kElement + std::strlen(indexName)))
        return false;
    CNamedAttributes arguments;
    arguments.SetAttribute(indexName, index);
    ++m_depth;
    const std::unique_ptr<IParsedTemplateInstance> instance = body.Instantiate(arguments, *this);
    m_activeInstances.push_back(instance.get());
    instance->Replay();
    m_activeInstances.pop_back();
    LeaveScope();
    return !m_stopped;
}

void CSkinParser::BeginContentRecording(const IConstNamedAttributes& attributes) {
    if (m_contentRecorder)
        return;
    m_contentRecorder = std::make_unique<CTemplateParser>(nullptr, nullptr, nullptr);
    CNamedAttributes content;
    content.SetAttribute("id", "RecordedContent");
    m_contentRecorder->BeginTemplate(content);
    m_contentAttributes = attributes;
}

std::unique_ptr<IParsedTemplate> CSkinParser::EndContentRecording(CNamedAttributes* attributes) {
    if (!m_contentRecorder)
        return nullptr;
    const std::unique_ptr<CTemplateParser> recorder = std::move(m_contentRecorder);
    recorder->EndTemplate();
    if (attributes)
        *attributes = m_contentAttributes;
    m_contentAttributes.Clear();
    return recorder->GetTemplatesMap().RemoveTemplate("RecordedContent");
}

}
