#include "ModelFixture.h"

#include <vector>

#include "SkinEngine/model/CustomActionFactoryEntry.h"
#include "SkinEngine/model/CustomActionWrapper.h"
#include "SkinEngine/model/DefineParser.h"
#include "SkinEngine/model/ModelAttributes.h"
#include "core/NamedAttributes.h"
#include "tests/core/Streams.h"

namespace Nexel::AppEngine {
namespace {

using Containers::CNamedAttributes;

CNamedAttributes Attributes(std::initializer_list<std::pair<const char*, const char*>> pairs) {
    CNamedAttributes attributes;
    for (const auto& [name, value] : pairs)
        attributes.SetAttribute(name, value);
    return attributes;
}

TEST(DefineParser, CompletesElements) {
    CoreUtilities::CMemMessageLog log;
    CDefineParser definitions(&log);
    definitions.Define("KNOB", Attributes({{"base_type", "IMAGE"}, {"size", "10"}, {"file", "k.png"}}));
    definitions.Define("BIG_KNOB", Attributes({{"base_type", "KNOB"}, {"size", "20"}}));

    CDefineParser copy;
    Serialization::CMemDataObject document;
    EXPECT_TRUE(document.WriteObject("d", definitions));
    EXPECT_TRUE(document.ReadObject("d", copy));
    for (CDefineParser* parser : {&definitions, &copy}) {
        CNamedAttributes element = Attributes({{"id", "a"}, {"file", "own.png"}});
        EXPECT_STREQ(parser->ApplyDefinition("BIG_KNOB", element), "KNOB");
        EXPECT_STREQ(parser->ApplyDefinition("KNOB", element), "IMAGE");
        EXPECT_STREQ(element.GetAttribute("size"), "20");
        EXPECT_STREQ(element.GetAttribute("file"), "own.png");
        EXPECT_EQ(parser->ApplyDefinition("IMAGE", element), nullptr);
        EXPECT_STREQ(parser->GetBaseType("BIG_KNOB"), "KNOB");
    }
    EXPECT_EQ(TakeMessages(log), "");

    definitions.Define("KNOB", Attributes({{"base_type", "BITMAP"}}));
    EXPECT_STREQ(definitions.GetBaseType("KNOB"), "BITMAP");
    definitions.Define("KNOB", Attributes({{"size", "1"}}));
    definitions.Define("SELF", Attributes({{"base_type", "SELF"}}));
    EXPECT_EQ(definitions.GetBaseType("KNOB"), nullptr);
    EXPECT_EQ(definitions.GetBaseType("SELF"), nullptr);
    EXPECT_EQ(TakeMessages(log), "KNOB: this element has already been defined. The new definition overrides the previous one.\n"
                                 "KNOB: invalid definition, the mandatory 'base_type' attribute is not defined\n"
                                 "KNOB: this element has already been defined. The new definition overrides the previous one.\n"
                                 "SELF: base_type cannot be the same as the defined element name.\n");
    definitions.Undefine("BIG_KNOB");
    EXPECT_EQ(definitions.GetBaseType("BIG_KNOB"), nullptr);
    EXPECT_FALSE(Serialization::FromXml("<r itemsCount=\"2000000000\"/>", copy));
}

TEST(ModelAttributes, ReadsKeywords) {
    const struct {
        const char* text;
        int curve, type;
    } cases[] = {{"log3", 0, 2}, {"exp3", 12, 2}, {"Log3", 6, 2}, {"boolean", 6, 0}, {"enumeration", 6, 1}, {"real", 6, 2}};
    for (const auto& c : cases) {
        const CNamedAttributes attributes = Attributes({{"a", c.text}});
        EXPECT_EQ(GetResponseCurveAttribute(attributes, "a"), c.curve) << c.text;
        EXPECT_EQ(GetParamTypeAttribute(attributes, "a"), c.type) << c.text;
    }
    EXPECT_EQ(GetResponseCurveAttribute(Attributes({}), "a"), 6);
    EXPECT_EQ(GetParamTypeAttribute(Attributes({}), "a"), 2);
}

/// Copies the parameter "from" to the parameter "to".
class CCopyAction : public ICustomAction {
public:
    CCopyAction(std::string from, std::string to) : m_names{from, to} {}

    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(m_log, log); }
    bool Connect(IAppModelConnect& model) override {
        Disconnect();
        for (int index = 0; index < 2; ++index) {
            Runtime::IDynamicObject* object = model.GetObject(m_names[index].c_str());
            if (object)
                m_params[index] = Runtime::QueryObject<DataModel::ICaptureParam>(*object);
            if (!object && m_log)
                m_log->Log(0, (m_names[index] + " is missing").c_str(), 0);
        }
        return m_params[0] && m_params[1];
    }
    void Disconnect() override { m_params[0] = m_params[1] = nullptr; }
    void Execute() override {
        if (m_params[0] && m_params[1])
            m_params[1]->SetValue(m_params[0]->GetValue());
    }

private:
    std::string m_names[2];
    DataModel::ICaptureParam* m_params[2] = {};
    Core::IMessageLog* m_log = nullptr;
};

class CCopyActionFactory : public ICustomActionFactory {
public:
    Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
    ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        const char* from = attributes.GetAttribute("from");
        const char* to = attributes.GetAttribute("to");
        return from && to ? new CCopyAction(from, to) : nullptr;
    }
};

class CustomAction : public CModelTest, public ICustomActionOwner {
protected:
    Core::IMessageLog* GetMessageLog() const override { return const_cast<CoreUtilities::CMemMessageLog*>(&log); }
    ISkinModel& GetTargetModel() const override { return const_cast<CSkinModel&>(model); }
    ISkinModelExposure& GetUsedNames() const override { return GetTargetModel().GetUsedNames(); }
    ISkinDynamicObjectsDictionary& GetObjects() const override { return GetTargetModel().GetObjects(); }
    void AddLinkCommand(std::unique_ptr<Core::TIReturnCommand<bool>> command) override { links.push_back(std::move(command)); }
    bool ExposeEnabledState(Core::IEnable&, const Containers::IConstNamedAttributes&) override { return true; }
    void ApplyNameAndComment(DataModel::IObjectInfo& info, const Containers::IConstNamedAttributes& attributes) override {
        info.SetName(attributes.GetAttribute("name"));
    }
    bool Link() {
        bool ok = true;
        for (const auto& command : links)
            ok = command->Execute() && ok;
        links.clear();
        return ok;
    }

    std::vector<std::unique_ptr<Core::TIReturnCommand<bool>>> links;
    CCustomActionFactoryEntry entry{*this, "Copy", new CCopyActionFactory, true};
};

TEST_F(CustomAction, FindsItsObjectsInTwoPasses) {
    const CNamedAttributes element = Attributes({{"id", "copy"}, {"name", "Copy it"}, {"from", "a"}, {"to", "b"}});
    EXPECT_TRUE(entry.PreParseAction(element));
    EXPECT_TRUE(model.GetUsedNames().IsExposed("a") && model.GetUsedNames().IsExposed("b"));
    // Nobody runs it yet.
    EXPECT_TRUE(entry.ParseAction(element));
    EXPECT_FALSE(model.GetObjects().GetObject("copy"));

    model.GetUsedNames().Expose("copy");
    EXPECT_TRUE(entry.ParseAction(element));
    AddGain("a")->SetValue(5);
    EXPECT_FALSE(Link());
    EXPECT_EQ(TakeMessages(log), "b is missing\n");
    AddGain("b");
    model.RemoveObject("copy");
    EXPECT_TRUE(entry.ParseAction(element));
    EXPECT_TRUE(Link());

    auto& action = Get<DataModel::Objects::IConstAction>("copy");
    EXPECT_STREQ(action.GetInfo().GetName(), "Copy it");
    action.Execute();
    EXPECT_EQ(GetNumber("b"), 5);
    // Afterwards the action must not touch what it found.
    model.DisconnectAll();
    Get<DataModel::ICaptureParam>("a").SetValue(6);
    action.Execute();
    EXPECT_EQ(GetNumber("b"), 5);
}

TEST_F(CustomAction, RefusesWhatItCannotMake) {
    model.GetUsedNames().Expose("*");
    EXPECT_FALSE(entry.PreParseAction(Attributes({{"id", "copy"}})));
    EXPECT_FALSE(entry.ParseAction(Attributes({{"id", "copy"}})));
    EXPECT_EQ(TakeMessages(log), "");
    EXPECT_FALSE(entry.ParseAction(Attributes({{"from", "a"}, {"to", "b"}})));
    EXPECT_EQ(TakeMessages(log), "Cannot create action of type Copy: id field is empty.\n");
    EXPECT_TRUE(links.empty());
}

TEST(CustomActionWrapper, MayDeleteItselfWhileItRuns) {
    struct CAction : ICustomAction {
        Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
        bool Connect(IAppModelConnect&) override { return true; }
        void Disconnect() override {}
        void Execute() override {
            wrapper.reset();
            done = true;
        }
        std::unique_ptr<CCustomActionWrapper>& wrapper;
        bool done = false;
        explicit CAction(std::unique_ptr<CCustomActionWrapper>& wrapper) : wrapper(wrapper) {}
    };
    std::unique_ptr<CCustomActionWrapper> wrapper;
    wrapper = std::make_unique<CCustomActionWrapper>(std::make_unique<CAction>(wrapper));
    wrapper->Execute();
    EXPECT_EQ(wrapper, nullptr);
}

}
}
