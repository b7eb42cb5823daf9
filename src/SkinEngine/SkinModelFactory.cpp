#include "SkinEngine/SkinModelFactory.h"

#include <charconv>
#include <cstring>
#include <limits>

#include "core/IMessageLog.h"
#include "core/IRefreshTime.h"
#include "core/StringFunctions.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/EnumToText.h"
#include "datamodel/IReverse.h"
#include "datamodel/ParamTextEnumValueBuilderString.h"
#include "datamodel/ParamValueToText.h"
#include "math/ValueType.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/DynamicObjectsDictionary.h"
#include "SkinEngine/model/Join.h"
#include "SkinEngine/model/ModelAttributes.h"
#include "SkinEngine/model/SkinCollection.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Core::CCharString;
using Core::IMessageLog;

namespace {

constexpr std::span<const SModelElement> const* kAllElements[] = {&kLinkElements, &kObjectElements, &kActionElements, &kGroupElements};

/// Links, formulas and the like in one file or item. A change runs through a chain of them by calls, which the stack must hold.
constexpr int kMostConnectedElements = 25000;

class CElementCommand : public CSkinParser::CStartHandler {
public:
    CElementCommand(CSkinModelFactory& factory, SModelElement::CHandler handler) : m_factory(factory), m_handler(handler) {}
    bool Execute(const Containers::IConstNamedAttributes& attributes) override {
        return m_factory.BuildElement(m_handler, attributes);
    }

private:
    CSkinModelFactory& m_factory;
    SModelElement::CHandler m_handler;
};

void RegisterElements(CSkinModelFactory& factory, SModelElement::CHandler SModelElement::*pass) {
    for (const auto* elements : kAllElements)
        for (const SModelElement& element : *elements)
            if (element.*pass)
                factory.GetParser().AddStartElementHandler(element.name, new CElementCommand(factory, element.*pass));
}

/// Calls back with the name and the object of each entry. The dictionary may change meanwhile.
template <class Callback>
void ForEachObject(const ISkinDynamicObjectsDictionary& dictionary, Callback callback) {
    std::vector<std::pair<CCharString, Runtime::IDynamicObject*>> objects;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(dictionary.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        objects.emplace_back(name->GetValue(), dictionary.GetObject(name->GetValue()));
    for (const auto& [objectName, object] : objects)
        callback(objectName.GetString(), *object);
}

}

CSkinModelFactory::CSkinModelFactory(IMessageLog& log, CSkinParser& parser, ISkinModel& mainModel, ISkinModel* currentModel)
    : m_log(log),
      m_parser(parser),
      m_mainModel(mainModel),
      m_currentModel(currentModel),
      m_scriptEngineFactory(GetDefaultScriptEngineFactory()) {
    char largest[400];
    constexpr double kLargest = std::numeric_limits<double>::max();
    *std::to_chars(largest, largest + sizeof largest - 1, kLargest, std::chars_format::fixed, 6).ptr = 0;
    m_presetVariables.SetAttribute("_PARAM_MAX_", largest);
    RegisterModelHandlers();
}

CSkinModelFactory::~CSkinModelFactory() = default;

bool CSkinModelFactory::ParseFile(const char* path, bool onlyUsed) {
    return RunPasses(onlyUsed, [=, this] { return m_parser.ParseFile(path); });
}

bool CSkinModelFactory::PreParseFile(const char* path) {
    return RunPrePass([=, this] { return m_parser.ParseFile(path); });
}

bool CSkinModelFactory::ParseText(const char* text, bool onlyUsed) {
    return RunPasses(onlyUsed, [=, this] { return m_parser.ParseString(text); });
}

bool CSkinModelFactory::PreParseText(const char* text) {
    return RunPrePass([=, this] { return m_parser.ParseString(text); });
}

template <class Parse>
bool CSkinModelFactory::RunPrePass(Parse parse) {
    ReportProgress("Pre-Parsing the model...");
    m_parser.ResetElementHandlers();
    m_parser.SetRootElement("MODEL");
    RegisterPreParseHandlers();
    DefineParserVariables();
    return m_preParsed = parse();
}

template <class Parse>
bool CSkinModelFactory::RunPasses(bool onlyUsed, Parse parse) {
    if (m_preParsed || !onlyUsed)
        GetUsedNames().Expose("*");
    else if (!RunPrePass(parse))
        return ReportError({"Fatal error: model parsing failed"});

    ReportProgress("Parsing the model...");
    m_parser.ResetElementHandlers();
    m_parser.SetRootElement("MODEL");
    RegisterModelHandlers();
    DefineParserVariables();
    if (parse())
        return true;
    // A damaged text may have ended before its MODEL element did.
    Reset();
    return ReportError({"Fatal error: model parsing failed"});
}

void CSkinModelFactory::RegisterPreParseHandlers() {
    RegisterElements(*this, &SModelElement::preParse);
    for (const char* name : {"COLLECTION", "FOREACH"})
        m_parser.AddElementHandler(name, this, &CSkinModelFactory::PreParseItems, &CSkinModelFactory::EndPreParseItems);
}

void CSkinModelFactory::RegisterModelHandlers() {
    m_parser.AddElementHandler("MODEL", this, &CSkinModelFactory::ApplyRefreshAttributes, &CSkinModelFactory::EndModel);
    RegisterElements(*this, &SModelElement::build);
    m_parser.AddElementHandler("COLLECTION", this, &CSkinModelFactory::BeginCollection, &CSkinModelFactory::EndCollection);
    m_parser.AddElementHandler("FOREACH", this, &CSkinModelFactory::BeginForEach, &CSkinModelFactory::EndForEach);
}

void CSkinModelFactory::DefineParserVariables() {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(m_presetVariables.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        m_parser.DefineVariable(name->GetValue(), m_presetVariables.GetAttribute(name->GetValue()));
}

bool CSkinModelFactory::ApplyRefreshAttributes(const CAttributes& attributes) {
    const int common = Containers::GetIntAttribute(attributes, "refresh_time_ms", -1);
    ForEachObject(m_mainModel.GetObjects(), [&](const char* name, Runtime::IDynamicObject& object) {
        auto* refreshed = Runtime::QueryObject<Core::IRefreshTime>(object);
        if (!refreshed)
            return;
        const int time = Containers::GetIntAttribute(attributes, Join({name, "_refresh_time"}).GetString(), common);
        if (time != -1)
            refreshed->SetRefreshTime(time);
    });
    // The SKIN element and the MODEL element in it both come here.
    if (const char* id = attributes.GetAttribute("id"))
        m_mainModel.SetName(id);

    if (!m_currentModel && IsUsed("alive") && !m_mainModel.GetObjects().GetObject("alive")) {
        auto* alive = new TCaptureValueWrapper<double>(static_cast<Core::IEnable*>(&m_mainModel), &Core::IConstEnable::IsEnabled,
                                                       &Core::IEnable::SetEnabled, &m_mainModel.GetEnableChangeEvent());
        alive->GetWritableInfo() = DescribeSwitch("asleep;alive", true);
        alive->GetWritableInfo().SetName("alive");
        m_mainModel.AddParam("alive", alive, &GetUsedNames(), true);
    }
    return true;
}

bool CSkinModelFactory::BuildElement(SModelElement::CHandler build, const CAttributes& attributes) {
    const std::size_t commands = m_linkCommands.size();
    const bool ok = build(*this, attributes);
    if (m_linkCommands.size() > commands && ++m_connectedElements > kMostConnectedElements)
        return m_parser.Stop("there are more links and formulas than a skin can have outside of collections");
    return ok;
}

bool CSkinModelFactory::FinishModel(bool preCompile) {
    const unsigned limitsMet = GetSkinModel().GetLimitsMet();
    bool ok = ShareObjects();
    ReportProgress("Pre-Linking objects (managing dynamic collections)...");
    ok = RunCommands(m_preLinkCommands) && ok;

    const std::vector<CSkinCollectionBase*> collections = std::exchange(m_collections, {});
    if (!m_currentModel || preCompile) {
        ReportProgress("Pre-Compiling Collections...");
        for (CSkinCollectionBase* collection : collections)
            ok = collection->PreCompile() && ok;
        if (!m_currentModel && !m_scriptSections.IsEmpty()) {
            ReportProgress("Pre-Compiling Script Model...");
            ok = DeclareScriptObjects() && ok;
        }
    }
    if (!preCompile) {
        for (CSkinCollectionBase* collection : collections)
            collection->DisconnectPrototype();
        for (CSkinCollectionBase* collection : collections)
            collection->RemovePrototype();
    }

    ReportProgress("Setting up collections count...");
    for (const auto& [collection, count] : std::exchange(m_collectionCounts, {}))
        if (!preCompile)
            collection->SetCount(count);

    ReportProgress("Linking objects...");
    ok = !m_parser.HasStopped() && RunCommands(m_linkCommands) && ok;

    if (!preCompile) {
        ReportProgress("Storing objects information...");
        StoreObjects();
        if (!m_currentModel && !m_scriptSections.IsEmpty()) {
            ReportProgress("Building Script Model...");
            ok = m_scriptSections.PublishObjects(m_mainModel.GetPublicObjects()) && ok;
            ReportProgress("Compiling Scripts...");
            ok = m_scriptSections.Build(m_log) && ok;
        }
    }

    ReportProgress("Cleaning...");
    Reset();
    if (!preCompile && m_enablesModel)
        m_mainModel.SetEnabled(true);
    return ok && GetSkinModel().GetLimitsMet() == limitsMet;
}

bool CSkinModelFactory::RunCommands(CLinkCommands& commands) {
    bool ok = true;
    for (const auto& command : std::exchange(commands, {}))
        ok = command->Execute() && ok;
    return ok;
}

bool CSkinModelFactory::ShareObjects() {
    bool ok = true;
    if (!m_currentModel)
        return ok;
    ISkinDynamicObjectsDictionary& shared = m_currentModel->GetObjects();
    // The model may be finished more than once.
    ForEachObject(m_mainModel.GetObjects(), [&](const char* name, Runtime::IDynamicObject& object) {
        if (shared.GetObject(name) != &object)
            ok = shared.AddObject(name, &object, false) && ok;
    });
    return ok;
}

bool CSkinModelFactory::DeclareScriptObjects() {
    CDynamicObjectsDictionary objects;
    ForEachObject(m_mainModel.GetObjects(), [&](const char* name, Runtime::IDynamicObject& object) {
        if (GetExposedNames().IsExposed(name))
            objects.AddObject(name, &object, false);
    });
    ForEachObject(m_mainModel.GetPublicObjects(), [&](const char* name, Runtime::IDynamicObject& object) {
        if (!objects.GetObject(name))
            objects.AddObject(name, &object, false);
    });
    return m_scriptSections.DeclareObjects(objects);
}

void CSkinModelFactory::StoreObjects() {
    ISkinModel& target = GetSkinModel();
    ForEachObject(m_mainModel.GetObjects(), [&](const char* name, Runtime::IDynamicObject& object) {
        // Another one may have had the name first. This one would not be taken out again with its item.
        if (target.GetObjects().GetObject(name) != &object)
            return;
        if (m_persistentNames.IsExposed(name) && !target.GetStateObjects().GetObject(name))
            target.AddStateObject(name, &object, true);
        if (GetExposedNames().IsExposed(name) && !target.GetPublicObjects().GetObject(name))
            target.AddPublicObject(name, &object);
    });
}

void CSkinModelFactory::Reset() {
    m_persistentNames.Clear();
    m_preParsed = false;
    m_scriptFiles.clear();
    m_preLinkCommands.clear();
    m_collections.clear();
    m_collectionCounts.clear();
    m_linkCommands.clear();
    m_connectedElements = 0;
    // These belong to the model, which may be cleared before the next section.
    m_openCollection = nullptr;
    m_openForEach = nullptr;
    m_scriptEngine = nullptr;
    m_scriptSections = {};
}

bool CSkinModelFactory::AddActionFactory(const char* typeName, ICustomActionFactory* factory, bool owned) {
    auto entry = std::make_unique<CCustomActionFactoryEntry>(*this, typeName, factory, owned);
    if (!typeName || !*typeName || !factory)
        return false;
    if (!m_actionFactories.try_emplace(typeName, std::move(entry)).second)
        return false;
    factory->SetMessageLog(&m_log);
    return true;
}

bool CSkinModelFactory::RemoveActionFactory(const char* typeName) {
    return m_actionFactories.erase(typeName) > 0;
}

CCustomActionFactoryEntry* CSkinModelFactory::FindActionFactory(const CAttributes& attributes) const {
    const CCharString type(attributes.GetAttribute("type"));
    const auto found = m_actionFactories.find(type);
    if (found != m_actionFactories.end())
        return found->second.get();
    ReportError({type.GetString(), ": unkown action type"});
    return nullptr;
}

void CSkinModelFactory::SetCurrentModel(ISkinModel* model) {
    m_currentModel = model;
}

IAppScriptEngine* CSkinModelFactory::GetScriptEngine() {
    if (m_scriptEngine || !m_scriptEngineFactory || m_currentModel)
        return m_scriptEngine;
    m_scriptEngine = m_scriptEngineFactory->Create();
    if (m_scriptEngine) {
        m_mainModel.AddLink(m_scriptEngine, true);
        m_scriptSections.Add(*m_scriptEngine, m_parser.GetTemplateUses());
    }
    return m_scriptEngine;
}

void CSkinModelFactory::EndScriptSection() {
    m_scriptEngine = nullptr;
    m_scriptSections.EndSection();
    m_scriptFiles.clear();
}

ISkinModelExposure& CSkinModelFactory::GetUsedNames() const {
    return GetSkinModel().GetUsedNames();
}

ISkinModelExposure& CSkinModelFactory::GetExposedNames() const {
    return GetSkinModel().GetExposedNames();
}

ISkinDynamicObjectsDictionary& CSkinModelFactory::GetObjects() const {
    return GetSkinModel().GetObjects();
}

void CSkinModelFactory::AddLinkCommand(std::unique_ptr<Core::TIReturnCommand<bool>> command) {
    // The element that has stopped the parse may still refer to its command. Nothing is linked in such a section.
    m_parser.Spend(CSkinBudget::kConnection);
    m_linkCommands.push_back(std::move(command));
}

CCharString CSkinModelFactory::GetSettingName(const CAttributes& attributes, const char* prefix, const char* name) {
    if (!HasText(attributes, "id"))
        return CCharString();
    return Join({attributes.GetAttribute("id"), ".", prefix, name});
}

CParamInfo CSkinModelFactory::DescribeSwitch(const char* texts, bool value) {
    return CParamInfo(kTwoState, 0.0, 1.0, value, "", "", "", new CEnumToText(texts, 0));
}

bool CSkinModelFactory::ExposeSetting(const CAttributes& attributes, const char* name, const CParamInfo& info,
                                      std::unique_ptr<TCaptureValueWrapper<double>> setting) {
    const CCharString fullName = GetSettingName(attributes, "", name);
    if (fullName.IsEmpty() || !IsUsed(fullName.GetString()))
        return true;
    m_parser.Spend(CSkinBudget::kObject);
    setting->GetWritableInfo() = info;
    setting->GetWritableInfo().SetName(fullName.GetString());
    return m_mainModel.AddParam(fullName.GetString(), setting.release(), &GetUsedNames(), true);
}

bool CSkinModelFactory::ExposeEnabledState(Core::IEnable& object, const CAttributes& attributes, const char* prefix) {
    const CCharString name = Join({prefix, "enabled"});
    object.SetEnabled(!AttributeEquals(attributes, name.GetString(), "false"));
    return ExposeSetting(attributes, name.GetString(), DescribeSwitch("disabled;enabled", object.IsEnabled()),
                         std::make_unique<TCaptureValueWrapper<double>>(&object, &Core::IConstEnable::IsEnabled,
                                                                        &Core::IEnable::SetEnabled, &object.GetEnableChangeEvent()));
}

bool CSkinModelFactory::ExposeReverseState(IReverse& object, const CAttributes& attributes, const char* prefix) {
    const CCharString name = Join({prefix, "reverse"});
    object.SetReverse(AttributeEquals(attributes, name.GetString(), "true"));
    return ExposeSetting(attributes, name.GetString(), DescribeSwitch("normal;reverse", object.IsReverse()),
                         std::make_unique<TCaptureValueWrapper<double>>(&object, &IReverse::IsReverse, &IReverse::SetReverse,
                                                                        &object.GetReverseChangeEvent()));
}

bool CSkinModelFactory::ExposeRefreshTime(Core::IRefreshTime& object, const CAttributes& attributes, const char* attributeName) {
    const int usual = object.GetRefreshTime();
    object.SetRefreshTime(Containers::GetIntAttribute(attributes, attributeName, usual));
    return ExposeSetting(attributes, attributeName, CParamInfo(kInteger, 0, 1000000, usual, "", "ms", ""),
                         std::make_unique<TCaptureValueWrapper<double>>(&object, &Core::IRefreshTime::GetRefreshTime,
                                                                        &Core::IRefreshTime::SetRefreshTime));
}

void CSkinModelFactory::ReadNameAndComment(IObjectInfo& info, const CAttributes& attributes, const char* prefix) {
    const auto getText = [&](const char* name) {
        const char* text = attributes.GetAttribute(Join({prefix, name}).GetString());
        return text ? text : "";
    };
    info.SetName(getText("name"));
    info.SetComment(getText("comment"));
}

void CSkinModelFactory::ReadValueFormat(CParamValueToText& converter, const CAttributes& attributes) {
    if (const char* format = attributes.GetAttribute("value_format")) {
        if (!*format || std::strchr(".#+- 0123456789", *format))
            converter.SetValueFormat(Join({"%", format, "f"}).GetString());
        else
            ReportWarning({m_parser.GetCurrentElementName(), ", '", format, "' : Invalid value format. Using default."});
    }
    if (const char* content = attributes.GetAttribute("content"))
        converter.SetContent(content);
    converter.SetValueSuffix(AttributeEquals(attributes, "value_suffix", "true"));
    converter.SetDropTrailingZeros(AttributeEquals(attributes, "drop_trailing_zeros", "true"));
    converter.SetSignificantDigits(Containers::GetIntAttribute(attributes, "significant_digits", -1));
    converter.SetAddSpaceAfterValue(AttributeEquals(attributes, "add_space_after_value", "true"));
}

bool CSkinModelFactory::ReadParamInfoAttributes(CParamInfo& info, const CAttributes& attributes, const char* prefix) {
    m_parser.Spend(CSkinBudget::kObject);
    const auto getName = [prefix](const char* name) { return Join({prefix, name}); };
    const auto getNumber = [&](const char* name, double usual) {
        return Containers::GetDoubleAttribute(attributes, getName(name).GetString(), usual);
    };
    info.SetValueType(GetParamTypeAttribute(attributes, getName("type").GetString()));
    if (info.GetValueType() == kTwoState) {
        info.SetMin(0.0);
        info.SetMax(1.0);
    }
    info.SetMax(getNumber("max", info.GetMax()));
    info.SetMin(getNumber("min", info.GetMin()));
    info.SetDefaultValue(getNumber("default", info.GetDefaultValue()));
    const char* unit = attributes.GetAttribute(getName("unit").GetString());
    info.SetUnit(unit ? unit : "");
    ReadNameAndComment(info, attributes, prefix);

    auto* converter = new CParamValueToText("%.1f", false, "{value}");
    ReadValueFormat(*converter, attributes);
    auto* labels = new CParamTextEnumValueBuilderString(info, converter);
    labels->SetCaseSensitive(AttributeEquals(attributes, "case_sensitive", "true"));
    const char* texts = attributes.GetAttribute(getName("enum_values").GetString());
    if (texts && AttributeEquals(attributes, getName("type").GetString(), "enumeration")) {
        const int last = CCharString(texts).Count(";");
        if (attributes.GetAttribute(getName("max").GetString()) && info.GetMax() - info.GetMin() != last)
            ReportWarning({"the number of values in the enumeration list is different from specified min/max range"});
        info.SetMax(info.GetMin() + last);
        labels->GetWritableInfo().SetDefaultValue(texts);
        labels->SetValue(texts);
    }
    labels->GetWritableInfo().SetName("Enum Values");

    const CCharString name = GetSettingName(attributes, prefix, "enum_values");
    if (!name.IsEmpty() && IsUsed(name.GetString()))
        return m_mainModel.AddStringLink(name.GetString(), labels, &GetUsedNames(), true);
    m_mainModel.AddLink(labels, true);
    return true;
}

bool CSkinModelFactory::ReadEnds(const CAttributes& attributes, const char* firstName, const char* secondName, const char* kind,
                                 CCharString& first, CCharString& second) {
    first = attributes.GetAttribute(firstName);
    second = attributes.GetAttribute(secondName);
    if (!first.IsEmpty() && !second.IsEmpty())
        return true;
    return ReportError({m_parser.GetCurrentElementName(), ": invalid ", kind, ", missing ", second.IsEmpty() ? secondName : firstName,
                        " attribute."});
}

bool CSkinModelFactory::ReadLinkEnds(const CAttributes& attributes, CCharString& from, CCharString& to) {
    return ReadEnds(attributes, "from", "to", "link", from, to);
}

bool CSkinModelFactory::ReadConnectionEnds(const CAttributes& attributes, CCharString& first, CCharString& second) {
    return ReadEnds(attributes, "id1", "id2", "connection", first, second);
}

void CSkinModelFactory::AddNameList(const char* names, ISkinModelExposure& set) {
    ForEachName(names, [&set](const char* name) { set.Expose(name); });
}

void CSkinModelFactory::RequireAttributeObject(const CAttributes& attributes, const char* attributeName) {
    if (const char* name = attributes.GetAttribute(attributeName))
        GetUsedNames().Expose(name);
}

void CSkinModelFactory::RegisterPersistentAndExposed(const char* name, const CAttributes& attributes) {
    if (AttributeEquals(attributes, "persistent", "true"))
        AddPersistentName(name);
    if (AttributeEquals(attributes, "exposed", "true"))
        GetExposedNames().Expose(name);
}

bool CSkinModelFactory::ReportError(std::initializer_list<const char*> text) const {
    m_log.Log(IMessageLog::Error, Join(text).GetString(), 0);
    return false;
}

void CSkinModelFactory::ReportWarning(std::initializer_list<const char*> text) const {
    m_log.Log(IMessageLog::Warning, Join(text).GetString(), 0);
}

void CSkinModelFactory::ReportProgress(const char* text) const {
    m_log.Log(IMessageLog::Info, text, 0);
}

}
