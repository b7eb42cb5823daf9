#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "core/NamedAttributes.h"
#include "core/TextMap.h"
#include "SkinEngine/ConnectCommand.h"
#include "SkinEngine/Forward.h"
#include "SkinEngine/ScriptSections.h"
#include "SkinEngine/model/CustomActionFactoryEntry.h"
#include "SkinEngine/model/ISkinModel.h"
#include "SkinEngine/model/SkinModelExposure.h"

namespace Nexel::Core {
class ICapture;
class IRefreshTime;
}

namespace Nexel::DataModel {
class IReverse;
template <class T>
class TCaptureValueWrapper;
}

namespace Nexel::DataModel::Objects {
class CParamInfo;
class CParamValueToText;
}

namespace Nexel::AppEngine {

/// Makes the objects of a skin model from the elements of a MODEL section, be it a file of its own or a part of a skin.
///
/// The text is read twice. The first pass only notes down which names are used; the second makes the objects of these names.
/// Objects may be mentioned before they are defined: what connects them is put off until the section ends (`ConnectLater`).
///
/// Everything is added to the main model. When the content of a collection's item is read, names are looked up in the whole
/// skin's model, the current one. Nothing that the factory is given is owned, unless it says so.
class CSkinModelFactory : public ICustomActionOwner {
public:
    CSkinModelFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinModel& mainModel, ISkinModel* currentModel = nullptr);
    ~CSkinModelFactory() override;
    CSkinModelFactory(const CSkinModelFactory&) = delete;
    CSkinModelFactory& operator=(const CSkinModelFactory&) = delete;

    /// Reads a model file. `onlyUsed`: objects that nothing uses are left out, unless `PreParseFile` was called before, so
    /// that others could add their objects in between.
    bool ParseFile(const char* path, bool onlyUsed);
    bool PreParseFile(const char* path);
    // The same with a text.
    bool ParseText(const char* text, bool onlyUsed);
    bool PreParseText(const char* text);

    /// Of the skins that this engine reads.
    static const char* GetLanguageVersion() { return "2.0"; }

    // For those who read a whole skin. Each pass registers its commands with the parser, and has the variables defined.

    void RegisterPreParseHandlers();
    void RegisterModelHandlers();
    void DefineParserVariables();

    /// Variables for every pass.
    Containers::CNamedAttributes& GetPresetVariables() { return m_presetVariables; }

    /// What the attributes of the root element say about the model.
    bool ApplyRefreshAttributes(const Containers::IConstNamedAttributes& attributes);

    /// Connects all objects and switches the model on. The end of a MODEL element does it too. `preCompile`: for the item
    /// that a collection builds on trial.
    bool FinishModel(bool preCompile);
    /// False: the model stays off, for those who give its objects their saved values first.
    void SetEnablesModel(bool enables) { m_enablesModel = enables; }

    /// Forgets whatever is still to be connected.
    void Reset();

    /// Registers a type of ACTION. False when it exists already; an owned factory is then deleted.
    bool AddActionFactory(const char* typeName, ICustomActionFactory* factory, bool owned);
    bool RemoveActionFactory(const char* typeName);
    /// That of the element's "type"; null, and reported, when there is none.
    CCustomActionFactoryEntry* FindActionFactory(const Containers::IConstNamedAttributes& attributes) const;

    /// Null: names are looked up in the main model.
    void SetCurrentModel(ISkinModel* model);

    /// The gestures of the skin. One that is going on lasts until the actions that it triggers are over.
    void SetSkinUI(Core::ICapture* gestures) { m_skinUI = gestures; }
    Core::ICapture* GetSkinUI() const { return m_skinUI; }

    void SetScriptEngineFactory(IAppScriptEngineFactory* factory) { m_scriptEngineFactory = factory; }
    /// That of the MODEL section which is being read. Made when it is first asked for, and kept by the main model. Null when
    /// there is none, as for items of collections.
    IAppScriptEngine* GetScriptEngine();
    /// For a MODEL section that ends long before the model is finished: further scripts get another engine.
    void EndScriptSection();
    /// All engines so far.
    CScriptSections& GetScriptSections() { return m_scriptSections; }

    Core::IMessageLog* GetMessageLog() const override { return &m_log; }
    CSkinParser& GetParser() const { return m_parser; }
    ISkinModel& GetTargetModel() const override { return m_mainModel; }
    ISkinModel* GetCurrentModel() const { return m_currentModel; }
    ISkinModelExposure& GetUsedNames() const override;
    ISkinModelExposure& GetExposedNames() const;
    ISkinDynamicObjectsDictionary& GetObjects() const override;
    bool IsUsed(const char* name) const { return GetUsedNames().IsExposed(name); }

    // What waits for the end of the section, in this order.

    void AddLinkCommand(std::unique_ptr<Core::TIReturnCommand<bool>> command) override;
    /// Calls `connect(I&)` with the object of that name. A missing one is reported then, and makes the section fail.
    template <class I, class Connect>
    void ConnectLater(const char* name, Connect connect) {
        AddLinkCommand(MakeConnectCommand<I>(GetObjects(), name, std::move(connect)));
    }

    // Attributes that many elements have. `prefix` stands before the name of each attribute and of what is exposed.
    //
    // A state is exposed as the parameter "id.enabled" and so on, when something uses that name. The result is false only
    // when that name is taken.

    using CAttributes = Containers::IConstNamedAttributes;

    bool ExposeEnabledState(Core::IEnable& object, const CAttributes& attributes) override {
        return ExposeEnabledState(object, attributes, "");
    }
    bool ExposeEnabledState(Core::IEnable& object, const CAttributes& attributes, const char* prefix);
    bool ExposeReverseState(DataModel::IReverse& object, const CAttributes& attributes, const char* prefix = "");
    bool ExposeRefreshTime(Core::IRefreshTime& object, const CAttributes& attributes, const char* attributeName = "refresh_time_ms");

    /// Adds a setting of the element (see datamodel/CaptureValueWrapper.h) as the parameter "id.`name`", with that
    /// description, when something uses that name.
    bool ExposeSetting(const CAttributes& attributes, const char* name, const DataModel::Objects::CParamInfo& info,
                       std::unique_ptr<DataModel::TCaptureValueWrapper<double>> setting);
    /// The description of one that is on or off: `texts` has both words, such as "normal;reverse".
    static DataModel::Objects::CParamInfo DescribeSwitch(const char* texts, bool value);

    void ApplyNameAndComment(DataModel::IObjectInfo& info, const CAttributes& attributes) override {
        ReadNameAndComment(info, attributes, "");
    }
    void ReadNameAndComment(DataModel::IObjectInfo& info, const CAttributes& attributes, const char* prefix);

    /// How numbers are shown.
    void ReadValueFormat(DataModel::Objects::CParamValueToText& converter, const CAttributes& attributes);
    /// The whole description of a parameter or an axis, which must live as long as the main model.
    bool ReadParamInfoAttributes(DataModel::Objects::CParamInfo& info, const CAttributes& attributes, const char* prefix = "");

    // False, and reported, when one of the two attributes is missing: "from" and "to", "id1" and "id2".
    bool ReadLinkEnds(const CAttributes& attributes, Core::CCharString& from, Core::CCharString& to);
    bool ReadConnectionEnds(const CAttributes& attributes, Core::CCharString& first, Core::CCharString& second);

    /// Names separated by ";" to a set of names.
    static void AddNameList(const char* names, ISkinModelExposure& set);
    /// Makes the object used that the attribute names, if it is there.
    void RequireAttributeObject(const CAttributes& attributes, const char* attributeName);
    void AddPersistentName(const char* name) { m_persistentNames.Expose(name); }
    /// "persistent" and "exposed".
    void RegisterPersistentAndExposed(const char* name, const CAttributes& attributes);

    // The beginnings of COLLECTION and FOREACH are the same in both sections of a skin. Each end gives the collection the
    // factory of its items.

    bool BeginCollection(const CAttributes& attributes);
    bool BeginForEach(const CAttributes& attributes);
    bool AttachCollectionItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory);
    bool AttachForEachItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory);

    /// How often this has been called for the file, in this section.
    int CountScriptFile(const char* path) { return ++m_scriptFiles[path]; }

    /// Always false, for commands that fail. The parts are written one after the other.
    bool ReportError(std::initializer_list<const char*> text) const;
    void ReportWarning(std::initializer_list<const char*> text) const;

private:
    using CLinkCommands = std::vector<std::unique_ptr<Core::TIReturnCommand<bool>>>;

    template <class Parse>
    bool RunPrePass(Parse parse);
    template <class Parse>
    bool RunPasses(bool onlyUsed, Parse parse);

    bool EndModel() { return FinishModel(false); }
    bool EndCollection();
    bool EndForEach();
    std::unique_ptr<ISkinCollectionItemFactory> EndItemContent();
    bool PreParseItems(const CAttributes& attributes);
    bool EndPreParseItems();
    static bool RunCommands(CLinkCommands& commands);
    /// Lets the current model know the new objects.
    bool ShareObjects();
    bool DeclareScriptObjects();
    void StoreObjects();
    void ReportProgress(const char* text) const;
    bool ReadEnds(const CAttributes& attributes, const char* firstName, const char* secondName, const char* kind,
                  Core::CCharString& first, Core::CCharString& second);
    /// "id.name", or the empty text when the element has no id.
    static Core::CCharString GetSettingName(const CAttributes& attributes, const char* prefix, const char* name);

    Core::IMessageLog& m_log;
    CSkinParser& m_parser;
    ISkinModel& m_mainModel;
    ISkinModel* m_currentModel;
    Core::ICapture* m_skinUI = nullptr;

    Containers::CNamedAttributes m_presetVariables;
    bool m_preParsed = false;
    bool m_enablesModel = true;
    CSkinModelExposure m_persistentNames;
    Core::TTextMap<std::unique_ptr<CCustomActionFactoryEntry>> m_actionFactories;

    IAppScriptEngineFactory* m_scriptEngineFactory;
    IAppScriptEngine* m_scriptEngine = nullptr;
    CScriptSections m_scriptSections;
    std::map<Core::CCharString, int> m_scriptFiles;

    // What waits for the end of the section. The collections belong to the main model.
    CLinkCommands m_preLinkCommands;
    std::vector<CSkinCollectionBase*> m_collections;
    std::vector<std::pair<CSkinCollection*, int>> m_collectionCounts;
    CLinkCommands m_linkCommands;

    // Those whose elements are open.
    CSkinCollection* m_openCollection = nullptr;
    CForEachSkinCollection* m_openForEach = nullptr;
};

}
