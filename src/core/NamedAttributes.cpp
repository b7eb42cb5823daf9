#include "core/NamedAttributes.h"

#include "core/FilePath.h"
#include "core/SerializationTemplates.h"
#include "core/StdIterators.h"
#include "core/StringFunctions.h"
#include "core/TextMap.h"

#include <cstdlib>
#include <list>

namespace Nexel::Containers {

struct CNamedAttributes::SPairs {
    Core::TTextMap<Core::CCharString> values;
};

CNamedAttributes::CNamedAttributes() : m_pairs(std::make_unique<SPairs>()) {}

CNamedAttributes::CNamedAttributes(const CNamedAttributes& other) : m_pairs(std::make_unique<SPairs>(*other.m_pairs)) {}

CNamedAttributes::CNamedAttributes(const IConstNamedAttributes& other) : CNamedAttributes() {
    CopyFrom(other);
}

CNamedAttributes::~CNamedAttributes() = default;

CNamedAttributes& CNamedAttributes::operator=(const CNamedAttributes& other) {
    m_pairs->values = other.m_pairs->values;
    return *this;
}

CNamedAttributes& CNamedAttributes::operator=(const IConstNamedAttributes& other) {
    if (this != &other) {
        Clear();
        CopyFrom(other);
    }
    return *this;
}

const char* CNamedAttributes::GetAttribute(const char* name) const {
    if (!name || m_pairs->values.empty())
        return nullptr;
    const auto found = Core::FindText(m_pairs->values, name);
    return found == m_pairs->values.end() ? nullptr : found->second.GetString();
}

IConstValueIterator<const char*>* CNamedAttributes::CreateNamesIterator() const {
    return new TStdConstValueIterator<const char*, decltype(m_pairs->values), CFirstAdapt>(m_pairs->values);
}

IConstValueIterator<const char*>* CNamedAttributes::CreateValuesIterator() const {
    return new TStdConstValueIterator<const char*, decltype(m_pairs->values), CSecondAdapt>(m_pairs->values);
}

void CNamedAttributes::SetAttribute(const char* name, const char* value) {
    if (!name || !*name)
        return;
    const auto found = Core::FindText(m_pairs->values, name);
    if (found == m_pairs->values.end())
        m_pairs->values.emplace(name, value);
    else
        found->second.Set(value);
}

void CNamedAttributes::RemoveAttribute(const char* name) {
    if (!name)
        return;
    const auto found = Core::FindText(m_pairs->values, name);
    if (found != m_pairs->values.end())
        m_pairs->values.erase(found);
}

void CNamedAttributes::Clear() {
    m_pairs->values.clear();
}

int CNamedAttributes::GetCount() const {
    return static_cast<int>(m_pairs->values.size());
}

namespace {

/// Calls back for every pair of a set; the callback may replace values.
template <class Callback>
void ForEachPair(const IConstNamedAttributes& set, Callback callback) {
    const std::unique_ptr<IConstValueIterator<const char*>> names(set.CreateNamesIterator());
    const std::unique_ptr<IConstValueIterator<const char*>> values(set.CreateValuesIterator());
    if (!names || !values)
        return;
    for (names->First(), values->First(); !names->IsEnd() && !values->IsEnd(); names->Next(), values->Next())
        callback(names->GetValue(), values->GetValue());
}

}

void CNamedAttributes::CopyFrom(const IConstNamedAttributes& source) {
    ForEachPair(source, [this](const char* name, const char* value) { SetAttribute(name, value); });
}

bool AttributeEquals(const IConstNamedAttributes& set, const char* name, const char* text) {
    const char* value = set.GetAttribute(name);
    return value && Core::StrEquals(value, text);
}

int GetIntAttribute(const IConstNamedAttributes& set, const char* name, int defaultValue) {
    int value = 0;
    return Core::StrToInt(set.GetAttribute(name), &value) > 0 ? value : defaultValue;
}

double GetDoubleAttribute(const IConstNamedAttributes& set, const char* name, double defaultValue) {
    double value = 0.0;
    return Core::StrToDoubleClassic(set.GetAttribute(name), &value) > 0 ? value : defaultValue;
}

float GetFloatAttribute(const IConstNamedAttributes& set, const char* name, float defaultValue) {
    return static_cast<float>(GetDoubleAttribute(set, name, defaultValue));
}

bool GetColorAttribute(const IConstNamedAttributes& set, const char* name, unsigned long& rgb) {
    const char* value = set.GetAttribute(name);
    if (!value || !std::strchr(value, '#'))
        return false;
    rgb = std::strtoul(value + 1, nullptr, 16);
    return true;
}

char* GetPathAttribute(const IConstNamedAttributes& set, const char* name, const char* baseFolder) {
    const char* value = set.GetAttribute(name);
    if (!value)
        return nullptr;
    System::CFilePath path(value);
    path.Normalize();
    if (!path.IsAbsolute()) {
        System::CFilePath absolute(baseFolder);
        absolute.Append(path.GetPath());
        absolute.Normalize();
        return absolute.Detach();
    }
    return path.Detach();
}

bool ReplaceVariables(const IConstNamedAttributes& variables, Core::CCharString& text, char delimiter) {
    Core::CCharString result;
    Core::CCharString name;
    int position = 0;
    bool replaced = false;
    int open = text.Find(delimiter);
    for (int close = 0; open >= 0 && (close = text.Find(delimiter, open + 1)) >= 0; open = close) {
        if (result.GetLength() >= kLongestExpansion)
            break;
        text.GetSubString(open + 1, close - 1, name);
        const char* value = variables.GetAttribute(name.GetString());
        if (!value)
            continue;
        if (position < open)
            result.Append(text.GetString() + position, open - position);
        result.Append(value);
        position = close + 1;
        replaced = true;
    }
    if (replaced) {
        result.Append(text.GetString() + position);
        text = result;
    }
    return replaced;
}

bool ReplaceVariablesInAttributes(const IConstNamedAttributes& variables, INamedAttributes& target, char delimiter) {
    bool replaced = false;
    int length = 0;
    ForEachPair(target, [&](const char* name, const char* value) {
        Core::CCharString text(value);
        if (length < kLongestExpansion && ReplaceVariables(variables, text, delimiter)) {
            length += text.GetLength();
            target.SetAttribute(name, text.GetString());
            replaced = true;
        }
    });
    return replaced;
}

}

namespace Nexel::Serialization {

namespace {

using CTextPair = TSerializableNamedValue<char*>;
using CTextPairs = std::list<CTextPair>;

CTextPairs GetSortedPairs(const Containers::CNamedAttributes& set) {
    CTextPairs pairs;
    Containers::ForEachPair(set, [&](const char* name, const char* value) {
        CTextPair& pair = pairs.emplace_back();
        pair.name = name;
        pair.value = value;
    });
    pairs.sort([](const CTextPair& first, const CTextPair& second) { return first.name < second.name; });
    return pairs;
}

}

bool CNamedAttributesSerializer::Serialize(IWriteDataStream& stream) const {
    return stream.WriteObject("namedValues", TStdContainerSerializer(GetSortedPairs(*m_set), "item"));
}

bool CNamedAttributesDeSerializer::DeSerialize(IReadDataStream& stream) {
    CTextPairs pairs;
    if (stream.IsIncremental())
        pairs = GetSortedPairs(*m_set);
    TStdContainerDeSerializer reader(pairs, "item");
    const bool ok = stream.ReadObject("namedValues", reader) || stream.IsIncremental();
    m_set->Clear();
    if (ok) {
        for (const CTextPair& pair : pairs)
            m_set->SetAttribute(pair.name.GetString(), pair.value.GetString());
    }
    return ok;
}

}
