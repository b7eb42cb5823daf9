#include "SkinEngine/model/ModelState.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "datamodel/StateValue.h"
#include "SkinEngine/model/IObjectsGroup.h"
#include "SkinEngine/model/ModelValues.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Core::CCharString;

constexpr int kVersion = 4;
constexpr const char* kCountSuffix = ".count";

using CNames = std::vector<CCharString>;

/// In the order of the dictionary.
CNames GetNames(const ISkinDynamicObjectsDictionary& objects) {
    CNames names;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(objects.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        names.emplace_back(name->GetValue());
    return names;
}

CCharString GetCollectionName(const CCharString& countName) {
    CCharString name;
    name.SetLeft(countName, countName.GetLength() - static_cast<int>(std::strlen(kCountSuffix)));
    return name;
}

// What is kept of a value, and the way back. An entry may hold no object.

template <class I>
void Keep(std::unique_ptr<I>& kept, const I& value) {
    kept.reset(value.Clone());
}
void Keep(double& kept, double value) {
    kept = value;
}
void Keep(CCharString& kept, const char* value) {
    kept = value;
}

template <class W, class I>
void GiveBack(const std::unique_ptr<I>& kept, W& object) {
    if (kept)
        object.SetValue(*kept);
}
void GiveBack(double kept, ICaptureParam& object) {
    object.SetValue(kept);
}
void GiveBack(const CCharString& kept, ICaptureString& object) {
    object.SetValue(kept.GetString());
}

template <class C, class List>
void CaptureAs(List& list, const char* name, const Runtime::IDynamicObject& object) {
    const C* source = Runtime::QueryObject<C>(object);
    if (!source)
        return;
    auto& entry = list.emplace_back();
    entry.name = name;
    Keep(entry.value, source->GetValue());
}

template <class W, class List>
void RestoreAs(const List& list, const ISkinDynamicObjectsDictionary& objects) {
    for (const auto& entry : list)
        if (W* object = GetDynamicObject<W>(objects, entry.name.GetString()))
            CStateValue::Restore(*object, [&] { GiveBack(entry.value, *object); });
}

template <class List>
void AddMissing(List& list, const List& others) {
    std::set<std::string_view> names;
    for (const auto& entry : list)
        names.insert(entry.name.GetString());
    for (const auto& entry : others)
        if (!names.contains(entry.name.GetString()))
            list.push_back(entry);
}

template <class List>
void TakeWantedCounts(List& list, const List& wanted, const List& reached) {
    for (auto& entry : list) {
        if (!std::string_view(entry.name.GetString()).ends_with(kCountSuffix))
            continue;
        const auto hasName = [&entry](const auto& other) { return other.name == entry.name; };
        const auto from = std::find_if(reached.begin(), reached.end(), hasName);
        const auto to = std::find_if(wanted.begin(), wanted.end(), hasName);
        if (from != reached.end() && to != wanted.end() && from->value == entry.value)
            entry.value = to->value;
    }
}

}

/// `function(member)` for each of the lists.
template <class Function>
void CModelState::ForEachList(Function function) {
    function(&CModelState::m_params);
    function(&CModelState::m_curves);
    function(&CModelState::m_surfaces);
    function(&CModelState::m_strings);
    function(&CModelState::m_properties);
    function(&CModelState::m_collectionCounts);
    function(&CModelState::m_groups);
}

CModelState::CModelState() = default;
CModelState::CModelState(const CModelState& other) = default;
CModelState::CModelState(CModelState&& other) noexcept = default;
CModelState::~CModelState() = default;

CModelState& CModelState::operator=(CModelState other) noexcept {
    ForEachList([&](auto list) { (this->*list).swap(other.*list); });
    return *this;
}

void CModelState::Capture(const ISkinDynamicObjectsDictionary& objects) {
    Clear();
    for (const CCharString& text : GetNames(objects)) {
        const char* name = text.GetString();
        const Runtime::IDynamicObject& object = *objects.GetObject(name);
        CaptureAs<ICaptureParam>(m_params, name, object);
        CaptureAs<ICaptureCurve>(m_curves, name, object);
        CaptureAs<ICaptureSurface>(m_surfaces, name, object);
        CaptureAs<ICaptureString>(m_strings, name, object);
        CaptureAs<IConstCaptureCustomProperty>(m_properties, name, object);
        if (const ICollection* collection = Runtime::QueryObject<ICollection>(object)) {
            auto& entry = m_collectionCounts.emplace_back();
            entry.name = name;
            entry.name.Append(kCountSuffix);
            entry.value = collection->GetCount();
        }
        if (const IConstObjectsGroup* group = Runtime::QueryObject<IConstObjectsGroup>(object)) {
            auto& entry = m_groups.emplace_back();
            entry.name = name;
            entry.value.Capture(group->GetObjects());
        }
    }
    Sort();
}

void CModelState::Restore(ISkinDynamicObjectsDictionary& objects, bool keepUnlisted) const {
    // First of all, because it makes objects come and go.
    RestoreCounts(objects);
    for (const auto& entry : m_groups)
        if (IObjectsGroup* group = GetDynamicObject<IObjectsGroup>(objects, entry.name.GetString()))
            entry.value.Restore(group->GetObjects(), keepUnlisted);
    if (!keepUnlisted)
        ResetUnlisted(objects);

    RestoreAs<ICaptureParam>(m_params, objects);
    RestoreAs<ICaptureCurve>(m_curves, objects);
    RestoreAs<ICaptureSurface>(m_surfaces, objects);
    RestoreAs<ICaptureString>(m_strings, objects);
    RestoreAs<ICaptureCustomProperty>(m_properties, objects);
}

void CModelState::RestoreCounts(const ISkinDynamicObjectsDictionary& objects) const {
    using CCount = std::pair<CCharString, int>;
    std::vector<CCount> counts;
    for (const auto& entry : m_collectionCounts)
        counts.emplace_back(GetCollectionName(entry.name), entry.value);
    const auto restore = [&objects](const CCount& count, bool mayGrow) {
        ICollection* collection = GetDynamicObject<ICollection>(objects, count.first.GetString(), false);
        if (collection && (mayGrow || count.second < collection->GetCount()))
            CStateValue::Restore(*collection, [&] { collection->SetCount(count.second); });
        return collection != nullptr;
    };

    // Those that shrink make room for the others.
    for (const CCount& count : counts)
        restore(count, false);
    // One may lie in an item that a later one brings.
    while (std::erase_if(counts, [&](const CCount& count) { return restore(count, true); }) > 0) {}
    for (const CCount& count : counts)
        GetDynamicObject<ICollection>(objects, count.first.GetString());
}

void CModelState::RestoreObject(const char* name, ISkinDynamicObjectsDictionary& objects) const {
    const std::string countName = std::string(name) + kCountSuffix;
    CModelState state;
    ForEachList([&](auto list) {
        for (const auto& entry : this->*list)
            if (entry.name == name || entry.name == countName.c_str())
                (state.*list).push_back(entry);
    });
    state.Restore(objects, true);
}

void CModelState::AddRefused(const CModelState& wanted, const CModelState& reached) {
    ForEachList([&](auto list) { AddMissing(this->*list, wanted.*list); });
    TakeWantedCounts(m_collectionCounts, wanted.m_collectionCounts, reached.m_collectionCounts);
    TakeWantedCounts(m_params, wanted.m_params, reached.m_params);
    Sort();
}

void CModelState::ResetUnlisted(ISkinDynamicObjectsDictionary& objects) const {
    CNames listed;
    const auto addNames = [&listed](const auto& list) {
        for (const auto& entry : list)
            listed.push_back(entry.name);
    };
    addNames(m_params);
    addNames(m_curves);
    addNames(m_surfaces);
    addNames(m_strings);
    addNames(m_properties);
    // So that the parameter of that name does not undo what was set above.
    addNames(m_collectionCounts);
    for (const auto& entry : m_collectionCounts)
        listed.push_back(GetCollectionName(entry.name));
    std::sort(listed.begin(), listed.end());

    for (const CCharString& name : GetNames(objects)) {
        if (std::binary_search(listed.begin(), listed.end(), name))
            continue;
        // An object may have gone with the reset of another one.
        Runtime::IDynamicObject* object = objects.GetObject(name.GetString());
        if (!object)
            continue;
        if (ICollection* collection = Runtime::QueryObject<ICollection>(*object))
            CStateValue::Release(*collection);
        ForValueInterfaces(*object, [](auto& value) {
            CStateValue::Release(value);
            SetToDefault(value);
            return false;
        });
    }
}

void CModelState::Clear() {
    *this = CModelState();
}

bool CModelState::IsEmpty() const {
    bool isEmpty = true;
    ForEachList([&](auto list) { isEmpty = isEmpty && (this->*list).empty(); });
    return isEmpty;
}

void CModelState::Sort() {
    ForEachList(
        [this](auto list) { (this->*list).sort([](const auto& first, const auto& second) { return first.name < second.name; }); });
}

bool CModelState::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("version", kVersion);
    const auto write = [&](const char* name, const auto& list, const char* itemName) {
        ok = stream.WriteObject(name, Serialization::TStdContainerSerializer(list, itemName)) && ok;
    };
    write("params", m_params, "p");
    write("curves", m_curves, "c");
    write("surfaces", m_surfaces, "s");
    write("strings", m_strings, "s");
    write("collectionCounts", m_collectionCounts, "c");
    write("properties", m_properties, "p");
    write("groups", m_groups, "g");
    return ok;
}

bool CModelState::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0;
    stream.ReadInt("version", version);
    bool ok = true;
    const auto read = [&](int sinceVersion, const char* name, auto& list, const char* itemName) {
        if (version < sinceVersion && !stream.IsIncremental())
            return;
        Serialization::TStdContainerDeSerializer reader(list, itemName);
        ok = stream.ReadObject(name, reader) && ok;
    };
    read(0, "params", m_params, "p");
    read(0, "curves", m_curves, "c");
    read(0, "surfaces", m_surfaces, "s");
    read(0, "strings", m_strings, "s");
    read(2, "collectionCounts", m_collectionCounts, "c");
    read(3, "properties", m_properties, "p");
    read(4, "groups", m_groups, "g");
    Sort();
    return ok || stream.IsIncremental();
}

}
