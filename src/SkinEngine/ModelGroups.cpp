// The elements that gather objects, publish them or repeat them, and scripts.

#include <algorithm>
#include <limits>
#include <string>

#include "core/FileContent.h"
#include "core/FilePath.h"
#include "datamodel/CaptureCustomProperty.h"
#include "datamodel/CaptureValueWrapper.h"
#include "math/ValueType.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/SkinModelCollectionItemFactory.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/Join.h"
#include "SkinEngine/model/ObjectsGroup.h"
#include "SkinEngine/model/SkinCollection.h"

namespace Nexel::AppEngine {

using Containers::AttributeEquals;
using Containers::CNamedAttributes;
using Core::CCharString;
using DataModel::Objects::CParamInfo;
using CAttributes = Containers::IConstNamedAttributes;

namespace {

bool BuildProperty(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id"))
        return factory.ReportError({"Cannot create property, id field is empty."});
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;
    auto* property = new DataModel::Objects::CCaptureCustomProperty;
    factory.ReadNameAndComment(property->GetWritableInfo(), attributes, "");
    factory.GetTargetModel().AddCustomProperty(id, property, &factory.GetUsedNames(), true);
    factory.RegisterPersistentAndExposed(id, attributes);
    return true;
}

bool RequireListedObjects(CSkinModelFactory& factory, const CAttributes& attributes) {
    factory.AddNameList(attributes.GetAttribute("object_ids"), factory.GetUsedNames());
    factory.AddNameList(attributes.GetAttribute("param_ids"), factory.GetUsedNames());
    return true;
}

bool MakePersistent(CSkinModelFactory& factory, const CAttributes& attributes) {
    const char* names = attributes.GetAttribute("param_ids");
    ForEachName(names ? names : attributes.GetAttribute("object_ids"),
                [&factory](const char* name) { factory.AddPersistentName(name); });
    return true;
}

bool MakeExposed(CSkinModelFactory& factory, const CAttributes& attributes) {
    factory.AddNameList(attributes.GetAttribute("object_ids"), factory.GetExposedNames());
    return true;
}

bool BuildGroup(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (!HasText(attributes, "id"))
        return factory.ReportError({"Cannot create group, id field is empty."});
    const char* id = attributes.GetAttribute("id");
    if (!factory.IsUsed(id))
        return true;
    auto* group = new CObjectsGroup;
    factory.ReadNameAndComment(group->GetInfo(), attributes, "");

    bool ok = true;
    const CCharString aliases(attributes.GetAttribute("object_aliases"));
    Core::CCharStringTokenizer alias(aliases, ';');
    alias.First();
    ForEachName(attributes.GetAttribute("object_ids"), [&](const char* name) {
        CCharString member(name);
        if (!alias.IsDone()) {
            if (alias.GetToken().IsEmpty())
                ok = factory.ReportError({"Cannot create group with empty alias."});
            else
                member = alias.GetToken();
            alias.Next();
        }
        factory.ConnectLater<Runtime::IDynamicObject>(name, [&factory, group, member](Runtime::IDynamicObject& object) {
            // Of two members with one name, the first stays without a word.
            if (!group->AddObject(member.GetString(), object) && !group->GetObjects().GetObject(member.GetString()))
                factory.GetSkinModel().ReportLimit(Join({member.GetString(), ": a group cannot be a member of itself."}).GetString());
        });
    });
    factory.GetTargetModel().AddObjectsGroup(id, group, &factory.GetUsedNames(), true);
    factory.RegisterPersistentAndExposed(id, attributes);
    return ok;
}

bool RequireGroup(CSkinModelFactory& factory, const CAttributes& attributes) {
    factory.AddNameList(attributes.GetAttribute("object_ids"), factory.GetUsedNames());
    return RequireOwnName(factory, attributes);
}

bool LoadTextFile(const CSkinModelFactory& factory, const char* path, std::string& text) {
    if (System::ReadFileContent(path, text))
        return true;
    const char* problem = System::CFilePath::Exists(path) ? "Failed to load file '" : "Failed to open file '";
    return factory.ReportError({problem, path, "'"});
}

bool BuildScript(CSkinModelFactory& factory, const CAttributes& attributes) {
    if (factory.GetCurrentModel()) {
        factory.ReportWarning({"cannot use SCRIPT tag inside of a collection."});
        return false;
    }
    const char* source = attributes.GetAttribute("src");
    if (!source)
        return factory.ReportError({"SCRIPT: missing mandatory src attribute."});
    IAppScriptEngine* engine = factory.GetScriptEngine();
    if (!engine) {
        factory.ReportWarning({"SCRIPT: current engine does not supports scripts."});
        return true;
    }
    factory.AddNameList(attributes.GetAttribute("requires"), factory.GetExposedNames());

    CSkinParser& parser = factory.GetParser();
    System::CFilePath path(parser.GetRootFolder());
    path.Append(source);
    if (!AttributeEquals(attributes, "preprocess", "true"))
        return engine->AddScriptFile(path.GetPath(), factory.GetMessageLog());

    std::string text;
    if (!LoadTextFile(factory, path.GetPath(), text))
        return true;
    const CCharString expanded = parser.ExpandText(text.c_str());
    if (!parser.SpendText(static_cast<std::size_t>(expanded.GetLength())))
        return false;
    const std::string section = std::string(path.GetPath()) + "#" + std::to_string(factory.CountScriptFile(path.GetPath()));
    return engine->AddScriptSection(section.c_str(), expanded.GetString(), factory.GetMessageLog());
}

bool RequireScriptObjects(CSkinModelFactory& factory, const CAttributes& attributes) {
    factory.AddNameList(attributes.GetAttribute("requires"), factory.GetUsedNames());
    return true;
}

constexpr SModelElement kElements[] = {
    {"PROPERTY", &RequireOwnName, &BuildProperty},
    {"PERSISTENT_PARAMS", &RequireListedObjects, &MakePersistent},
    {"PERSISTENT_OBJECTS", &RequireListedObjects, &MakePersistent},
    {"EXPOSED_OBJECTS", &RequireListedObjects, &MakeExposed},
    {"GROUP", &RequireGroup, &BuildGroup},
    {"SCRIPT", &RequireScriptObjects, &BuildScript},
};

constexpr int kMaxCount = std::numeric_limits<int>::max();

const char* GetItemName(const CAttributes& attributes) {
    const char* name = attributes.GetAttribute("item_name");
    return name ? name : "item_id";
}

}

const std::span<const SModelElement> kGroupElements = kElements;

bool CSkinModelFactory::BeginCollection(const CAttributes& attributes) {
    m_parser.BeginContentRecording(attributes);
    m_openForEach = nullptr;
    m_openCollection = nullptr;
    if (!HasText(attributes, "id"))
        return ReportError({"Cannot create collection, id field is empty."});
    const char* id = attributes.GetAttribute("id");
    const CCharString countName = Join({id, ".count"});
    auto* collection = m_openCollection = new CSkinCollection(id, &m_mainModel.GetTimerProvider());
    collection->SetItemVariableName(GetItemName(attributes));
    collection->SetSkin(GetSkinModel(), m_parser.GetBudget());
    m_mainModel.AddCollection(id, collection, nullptr, true);
    if (AttributeEquals(attributes, "persistent", "true"))
        AddPersistentName(id);
    if (AttributeEquals(attributes, "exposed", "true"))
        GetExposedNames().Expose(countName.GetString());

    const int minCount = Containers::GetIntAttribute(attributes, "min_count", 0);
    const int maxCount = Containers::GetIntAttribute(attributes, "max_count", kMaxCount);
    const int count = std::min(std::max(Containers::GetIntAttribute(attributes, "count", 0), minCount), maxCount);
    m_collections.push_back(collection);
    m_collectionCounts.emplace_back(collection, count);
    return ExposeSetting(attributes, "count", CParamInfo(DataModel::Objects::kInteger, minCount, maxCount, count, "", "", ""),
                         std::make_unique<DataModel::TCaptureValueWrapper<double>>(
                             collection, &CSkinCollection::GetCount, &CSkinCollection::SetCount, &collection->GetCountChangedEvent()));
}

bool CSkinModelFactory::BeginForEach(const CAttributes& attributes) {
    m_parser.BeginContentRecording(attributes);
    m_openForEach = nullptr;
    m_openCollection = nullptr;
    const char* sources = attributes.GetAttribute("collection_id");
    if (!sources)
        return ReportError({"Cannot create \"foreach\" collection, collection_id field is empty."});
    auto* collection = m_openForEach = new CForEachSkinCollection(attributes.GetAttribute("id"));
    collection->SetItemVariableName(GetItemName(attributes));
    collection->SetSkin(GetSkinModel(), m_parser.GetBudget());
    if (HasText(attributes, "id"))
        m_mainModel.AddConstCollection(attributes.GetAttribute("id"), collection, nullptr, true);
    else
        m_mainModel.AddLink(collection, true);

    ForEachName(sources, [&](const char* name) {
        if (!m_parser.Spend(CSkinBudget::kConnection))
            return;
        m_preLinkCommands.push_back(MakeConnectCommand<DataModel::IConstCollection>(
            m_mainModel, GetObjects(), name, [collection, name = CCharString(name)](DataModel::IConstCollection& source) {
                collection->AddSource(name.GetString(), source);
            }));
    });
    m_collections.push_back(collection);

    const CCharString countName = GetSettingName(attributes, "", "count");
    if (countName.IsEmpty())
        return true;
    if (AttributeEquals(attributes, "exposed", "true"))
        GetExposedNames().Expose(countName.GetString());
    if (!IsUsed(countName.GetString()))
        return true;
    auto* count = new DataModel::TConstCaptureValueWrapper<double>(collection, &CForEachSkinCollection::GetCount,
                                                                   &collection->GetCountChangedEvent());
    count->GetWritableInfo() = CParamInfo(DataModel::Objects::kInteger, 0, kMaxCount, collection->GetCount(), countName.GetString(),
                                          "", "");
    return m_mainModel.AddConstParamLink(countName.GetString(), count, &GetUsedNames(), true);
}

std::unique_ptr<ISkinCollectionItemFactory> CSkinModelFactory::EndItemContent() {
    std::unique_ptr<IParsedTemplate> content = m_parser.EndContentRecording();
    if (!content)
        return nullptr;
    return std::make_unique<CSkinModelCollectionItemFactory>(GetSkinModel(), std::move(content), m_parser);
}

bool CSkinModelFactory::EndCollection() {
    return AttachCollectionItemFactory(EndItemContent());
}

bool CSkinModelFactory::EndForEach() {
    return AttachForEachItemFactory(EndItemContent());
}

bool CSkinModelFactory::AttachCollectionItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory) {
    CSkinCollection* collection = std::exchange(m_openCollection, nullptr);
    if (collection && factory)
        collection->SetItemFactory(std::move(factory));
    return true;
}

bool CSkinModelFactory::AttachForEachItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory) {
    CForEachSkinCollection* collection = std::exchange(m_openForEach, nullptr);
    if (collection && factory)
        collection->SetItemFactory(std::move(factory));
    return true;
}

bool CSkinModelFactory::PreParseItems(const CAttributes& attributes) {
    m_parser.BeginContentRecording(attributes);
    const CCharString countName = GetSettingName(attributes, "", "count");
    const bool isWanted = AttributeEquals(attributes, "persistent", "true") || AttributeEquals(attributes, "exposed", "true");
    if (!countName.IsEmpty() && isWanted)
        GetUsedNames().Expose(countName.GetString());
    return true;
}

bool CSkinModelFactory::EndPreParseItems() {
    CNamedAttributes attributes;
    const std::unique_ptr<IParsedTemplate> content = m_parser.EndContentRecording(&attributes);
    if (!content)
        return true;

    // Every item at once: whatever they need is used under a pattern such as "knobs[*].gain".
    const char* itemName = GetItemName(attributes);
    CNamedAttributes items;
    items.SetAttribute(itemName, Join({attributes.GetAttribute("id"), "[*]"}).GetString());
    ForEachName(attributes.GetAttribute("collection_id"), [&](const char* name) {
        items.SetAttribute(Join({name, "_", itemName}).GetString(), Join({name, "[*]"}).GetString());
    });
    content->Instantiate(items, m_parser)->Replay();
    return true;
}

}
