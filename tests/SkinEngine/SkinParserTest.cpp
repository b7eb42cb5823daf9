#include "ParserFixture.h"

#include "core/MemDataObject.h"
#include "tests/core/CommaLocale.h"

namespace Nexel::AppEngine {
namespace {

class SkinParser : public CParserTest {};

struct SCase {
    const char* skin;
    const char* result;
};

/// Each skin stands in a root element of its own.
void Check(std::initializer_list<SCase> cases, const std::function<std::string(const std::string&)>& parse) {
    for (const SCase& entry : cases)
        EXPECT_EQ(parse(std::string("<A>") + entry.skin + "</A>"), entry.result) << entry.skin;
}

TEST_F(SkinParser, HandsElementsToTheirCommands) {
    EXPECT_EQ(Parse("<?xml version='1.0'?><!-- note --><A x='1'>text<B y='&lt;' x='2'/><D><C/></D></A>"),
              "<A x=1><B x=2 y=<></B><C></C></A>\nI Skipping 'D': unknown tag");
    EXPECT_EQ(Parse("<A><B fail='1'/><C/></A>"), "<A><B fail=1></B><C></C></A>FAILED");
    EXPECT_EQ(Parse("<A a:b='&#xe9;'/>"), "<A a:b=\xC3\xA9></A>");
    EXPECT_EQ(Parse("<A><B></A>"), "<A><B>FAILED\nE Fatal error line 1: expected end of tag 'B' ()");
    EXPECT_EQ(Parse("<A/>"), "<A></A>");
    EXPECT_FALSE(parser.ParseString(nullptr));

    bool deleted = false;
    struct CProbe : CSkinParser::CEndHandler {
        explicit CProbe(bool& deleted) : deleted(deleted) {}
        ~CProbe() override { deleted = true; }
        bool Execute() override { return true; }
        bool& deleted;
    };
    EXPECT_FALSE(parser.AddEndElementHandler(nullptr, new CProbe(deleted)));
    EXPECT_TRUE(std::exchange(deleted, false));
    EXPECT_TRUE(parser.AddEndElementHandler("A", new CProbe(deleted)));
    Trace("A");
    EXPECT_TRUE(deleted);
    parser.ResetElementHandlers();
    EXPECT_EQ(Parse("<A/>"), "\nI Skipping 'A': unknown tag");
}

TEST_F(SkinParser, ChecksTheRoot) {
    parser.SetRootElement("A");
    EXPECT_EQ(Parse("<A><B/></A>"), "<A><B></B></A>");
    EXPECT_EQ(Parse("<B><C/></B>"), "<C></C></B>FAILED\nE Invalid file: root element must be 'A'");
    EXPECT_EQ(Parse("<A><A/></A>"), "<A></A></A>FAILED\nE Invalid file: 'A' is reserved for root element");
    EXPECT_EQ(Parse("<A><DEFINE><X base_type='A'/></DEFINE><X/></A>"),
              "<A></A></A>FAILED\nE Invalid file: 'A' is reserved for root element");
}

TEST_F(SkinParser, ReplacesVariables) {
    parser.DefineVariable("a", "1");
    EXPECT_EQ(Parse("<A x='$a$ $_SYSTEM_TYPE_$'/>"), "<A x=1 Mac></A>");
    const CCommaLocale locale;
    Check({{"<B x='$a$'/>", "<A><B x=$a$></B></A>"},
           {"<VARIABLE id='a' value='1'/><VARIABLE id='b' value='$a$2'/><B x='w$a$h$b$ $5'/>", "<A><B x=w1h12 $5></B></A>"},
           {"<VARIABLE id='e'/><B x='[$e$]'/>", "<A><B x=[]></B></A>"},
           {"<VARIABLE id='v' formula='1+2'/><B x='$v$'/>", "<A><B x=3></B></A>"},
           {"<VARIABLE id='v' formula='5/2'/><B x='$v$'/>", "<A><B x=2.5></B></A>"},
           {"<VARIABLE id='v' formula='1/10' value='7'/><B x='$v$'/>", "<A><B x=0.10000000000000000555></B></A>"},
           {"<VARIABLE id='v' formula='10^15'/><B x='$v$'/>", "<A><B x=1000000000000000></B></A>"},
           {"<VARIABLE id='gain' value='1'/><VARIABLE id='gain' formula='2*' override='true'/><B x='$gain$'/>",
            "<A><B x=1></B></A>FAILED\nE gain:'2*' is an invalid formula."},
           {"<VARIABLE value='1'/>", "<A></A>FAILED\nE mandatory id for VARIABLE attribute empty or missing"},
           {"<VARIABLE id='v' value='1'/><VARIABLE id='v' value='2' override='True'/><B x='$v$'/>",
            "<A><B x=2></B></A>\nW v variable already in use. New definition will overwrite previous one."},
           {"<VARIABLE id='v' value='1'/><VARIABLE id='v' value='2' override='true'/>", "<A></A>"},
           {"<B><LOCAL_VARIABLE id='v' value='1'/><C x='$v$'/></B><C x='$v$'/>", "<A><B><C x=1></C></B><C x=$v$></C></A>"},
           {"<VARIABLE id='v' value='1'/><B><LOCAL_VARIABLE id='v' value='2' override='true'/></B><C x='$v$'/>",
            "<A><B></B><C x=2></C></A>"}},
          [this](const std::string& skin) { return Parse(skin); });
}

TEST_F(SkinParser, AppliesDefinitions) {
    Check({{"<VARIABLE id='v' value='1'/><DEFINE><X base_type='B' a='$v$' b='$w$' c='3'/></DEFINE>"
            "<VARIABLE id='w' value='2'/><X c='4'><C/></X>",
            "<A><B a=1 b=2 base_type=B c=4><C></C></B></A>"},
           {"<DEFINE><X base_type='B' a='1'/><Y base_type='X' a='2' b='3'/></DEFINE><Y/>", "<A><B a=2 b=3 base_type=X></B></A>"},
           {"<DEFINE><X base_type='B'/></DEFINE><UNDEFINE><X/><Y/></UNDEFINE><X/>", "<A></A>\nI Skipping 'X': unknown tag"},
           {"<DEFINE><B base_type='C'/></DEFINE><B/>",
            "<A><B></B></A>FAILED\n"
            "E B: you cannot redefine reserved elements. Please choose another name for your definition"},
           {"<DEFINE><X/></DEFINE>", "<A></A>\nE X: invalid definition, the mandatory 'base_type' attribute is not defined"},
           {"<DEFINE><X base_type='Y'/><Y base_type='X'/></DEFINE><X><C/></X><C/>",
            "<A><C></C><C></C></A>FAILED\nE X: invalid definition, it leads back to itself."},
           // The ends of what is defined are nobody's.
           {"<DEFINE><DEFINE base_type='B'/><X base_type='C'/></DEFINE><X/>",
            "<A><C base_type=C></C></A>FAILED\n"
            "E DEFINE: you cannot redefine reserved elements. Please choose another name for your definition"}},
          [this](const std::string& skin) { return Parse(skin); });
}

TEST_F(SkinParser, Repeats) {
    Check({{"<REPEAT count='3' start='1'><B x='x$index$'><C/></B></REPEAT>",
            "<A><B x=x1><C></C></B><B x=x2><C></C></B><B x=x3><C></C></B></A>"},
           {"<REPEAT count='1+1' index_name='i'><B x='$i$$index$'/></REPEAT>", "<A><B x=0$index$></B><B x=1$index$></B></A>"},
           {"<REPEAT index_list='a;;b' count='5'><B x='$index$'/></REPEAT>",
            "<A><B x=a></B><B x=></B><B x=b></B></A>\nW REPEAT: index_list attribute overrides count attribute"},
           {"<REPEAT><B/></REPEAT><REPEAT count='-1'><B/></REPEAT><REPEAT count='2'/>", "<A></A>"},
           {"\n<REPEAT count='3+'><B/></REPEAT>", "<A></A>FAILED\nE Line 2:'3+' is an invalid formula."},
           {"<REPEAT count='2' index_name='i'><REPEAT count='2'><B x='$i$$index$'/></REPEAT></REPEAT>",
            "<A><B x=00></B><B x=01></B><B x=10></B><B x=11></B></A>"},
           {"<REPEAT count='2'><REPEAT count='2'><B x='$index$'/></REPEAT></REPEAT>",
            "<A><B x=0></B><B x=0></B><B x=1></B><B x=1></B></A>"},
           {"<REPEAT count='2'><LOCAL_VARIABLE id='v' value='$index$'/><B x='$v$'/></REPEAT><B x='$v$'/>",
            "<A><B x=0></B><B x=1></B><B x=$v$></B></A>"},
           {"<REPEAT count='2' start='2147483647'><B x='$index$'/></REPEAT>", "<A><B x=2147483647></B><B x=2147483648></B></A>"}},
          [this](const std::string& skin) { return Parse(skin); });
}

TEST_F(SkinParser, InstantiatesTemplates) {
    const std::string knob = "<TEMPLATE id='T' p='1' q='$q$'><B x='$p$$v$'><TEMPLATE_INNER_CONTENT><C/></TEMPLATE_INNER_CONTENT>"
                             "<C y='$q$'/></B></TEMPLATE>";
    Check({{(knob + "<T/><VARIABLE id='v' value='2'/><T p='3' q='$v$'><C z='$p$'/></T>").c_str(),
            "<A><B x=1$v$><C y=$q$></C></B><B x=32><C z=$p$></C><C y=2></C></B></A>"},
           {"<TEMPLATE id='T'><B/></TEMPLATE><T><C/></T><t/>", "<A><B></B><C></C></A>\nI Skipping 't': unknown tag"},
           {"<TEMPLATE><B/></TEMPLATE>", "<A></A>FAILED\nE id attribute missing in template definition."},
           {"<TEMPLATE id='T'><B/></TEMPLATE><TEMPLATE id='T'><C/></TEMPLATE><T/>",
            "<A><B></B></A>FAILED\nE 'T': template already defined."},
           {"<TEMPLATE id='T'><TEMPLATE_INNER_CONTENT/><TEMPLATE_INNER_CONTENT/></TEMPLATE>",
            "<A></A>\nW TEMPLATE_INNER_CONTENT: cannot be used multiple times within a TEMPLATE"},
           // A template in a template is defined anew with each use.
           {"<TEMPLATE id='T'><TEMPLATE id='$n$'><B><TEMPLATE_INNER_CONTENT/></B></TEMPLATE></TEMPLATE>"
            "<T n='U'/><T n='V'/><U><C/></U><V/>",
            "<A><B><C></C></B><B></B></A>"},
           // Local variables of a template end where the inner content begins.
           {"<TEMPLATE id='T'><LOCAL_VARIABLE id='v' value='1'/><B x='$v$'/><TEMPLATE_INNER_CONTENT/></TEMPLATE>"
            "<T><C x='$v$'/></T>",
            "<A><B x=1></B><C x=$v$></C></A>"},
           {"<DEFINE><X base_type='T' p='5'/></DEFINE><TEMPLATE id='T'><B x='$p$'/></TEMPLATE><X/>", "<A><B x=5></B></A>"}},
          [this](const std::string& skin) { return Parse(skin); });

    const std::string result = Parse("<A><TEMPLATE id='T'><B><T/></B></TEMPLATE><T/><C/></A>");
    EXPECT_EQ(std::count(result.begin(), result.end(), 'B'), 2 * 128);
    EXPECT_TRUE(result.ends_with("</B><C></C></A>FAILED\n"
                                 "W Recursion detected: 'T has been recursively instantiated more than 128 times."));
}

TEST_F(SkinParser, StopsWhatWouldNotEnd) {
    parser.ResetElementHandlers();
    parser.SetLargestSkin(64 << 20);
    const char* tooMuch = "there is more content than a skin can have.";
    const char* tooLong = "a text is longer than a skin can have it.";
    const char* tooDeep = "elements are nested too deeply.";
    std::string deep, deepEnd, templates;
    for (int index = 0; index < 2000; ++index) {
        deep += "<X>";
        deepEnd += "</X>";
        templates += "<TEMPLATE id='T" + std::to_string(index) + "'><T" + std::to_string(index + 1) + "/></TEMPLATE>";
    }
    const std::string big = "<VARIABLE id='v' value='" + std::string(100000, 'x') + "'/>";
    const std::pair<std::string, const char*> cases[] = {
        {"<REPEAT count='2147483647'/>", tooMuch},
        {"<REPEAT count='2147483647'><REPEAT count='2147483647'><X/></REPEAT></REPEAT>", tooMuch},
        {"<TEMPLATE id='T'><T/><T/></TEMPLATE><T/>", tooMuch},
        {"<VARIABLE id='v' value='0123456789'/><REPEAT count='100'><VARIABLE id='v' value='$v$$v$' override='true'/></REPEAT>",
         tooLong},
        {"<TEMPLATE id='T' p='x'><T p='$p$$p$$p$$p$$p$$p$$p$$p$'/></TEMPLATE><T/>", tooLong},
        // What an element is given without a word of its own counts too.
        {big + "<DEFINE><D base_type='X' a='$v$'/></DEFINE><REPEAT count='1000'><D/></REPEAT>", tooMuch},
        {big + "<TEMPLATE id='T' a='$v$'/><REPEAT count='1000'><T/></REPEAT>", tooMuch},
        {"<REPEAT count='1000'><" + std::string(100000, 'X') + "/></REPEAT>", tooMuch},
        {deep + deepEnd, tooDeep},
        {templates + "<T0/>", tooDeep},
    };
    for (const auto& [skin, reason] : cases) {
        EXPECT_FALSE(parser.ParseString(("<S>" + skin + "</S>").c_str())) << skin.substr(0, 100);
        EXPECT_NE(std::string(log.GetEntry(log.GetEntryCount() - 1).text.GetString()).find(reason), std::string::npos)
            << skin.substr(0, 100);
        log.Clear();
    }
    // The next parse is a new one.
    EXPECT_TRUE(parser.ParseString("<S><VARIABLE id='v'/></S>"));
}

TEST_F(SkinParser, IncludesFiles) {
    Write("part.xml", "<B dir='$_DIR_$'/>");
    Write("sub/part.xml", "<D><VARIABLE id='v' value='1'/><INCLUDE file='part.xml'/><INCLUDE file='$_DIR_$../part.xml'/></D>");
    const std::string dir = folder + "/";
    EXPECT_EQ(ParseFile("<A x='$_FILE_$'><INCLUDE file='sub\\part.xml'/><C x='$_DIR_$$v$'/></A>"),
              "<A x=" + dir + "main.xml><B dir=" + dir + "></B><B dir=" + dir + "sub/../></B><C x=" + dir +
                  "1></C></A>\nI Skipping 'D': unknown tag");
    EXPECT_EQ(ParseFile("<A><INCLUDE_ONCE file='part.xml'/><INCLUDE_ONCE file='part.xml'/><INCLUDE file='part.xml'/></A>"),
              "<A><B dir=" + dir + "></B><B dir=" + dir + "></B></A>");
    Write("sub/once.xml", "<C><INCLUDE_ONCE file='$_DIR_$../part.xml'/><INCLUDE_ONCE file='./link.xml'/></C>");
    std::filesystem::create_symlink("part.xml", dir + "link.xml");
    EXPECT_EQ(ParseFile("<A><INCLUDE_ONCE file='part.xml'/><INCLUDE file='sub/once.xml'/></A>"),
              "<A><B dir=" + dir + "></B><C></C></A>");
    EXPECT_EQ(
        ParseFile("<A><INCLUDE file='none.xml'/><INCLUDE file='/dev/zero'/><INCLUDE/><B/></A>"),
        "<A><B></B></A>FAILED\nE " + dir + "none.xml: file does not exist\nE /dev/zero: file does not exist\nE : file does not exist");

    Write("none.xml", "<B/>");
    EXPECT_EQ(ParseFile("<A><INCLUDE file='none.xml'/></A>"), "<A></A>FAILED\nE " + dir + "none.xml: file does not exist");
    parser.ClearFileExistsCache();
    EXPECT_EQ(ParseFile("<A><INCLUDE file='none.xml'/></A>"), "<A><B></B></A>");
}

TEST_F(SkinParser, GoesOnAfterADamagedInclude) {
    // What it left open is closed, so that the elements around it find their own ends.
    Write("sub/damaged.xml", "<B>\n<TEMPLATE id='T'><C>");
    EXPECT_EQ(ParseFile("<A><INCLUDE file='sub/damaged.xml'/><C/></A>"),
              "<A><B></B><C></C></A>FAILED\nE Fatal error line 2: input ended before all started tags were ended; last tag "
              "started is 'C' (sub/damaged.xml)");
    Write("loop.xml", "<B><INCLUDE file='loop.xml'/></B>");
    const std::string result = ParseFile("<A><INCLUDE file='loop.xml'/><C/></A>");
    EXPECT_TRUE(
        result.ends_with("<B>FAILED\nE Parsing stopped in line 1: files include each other without end (" + folder + "/loop.xml)."));
}

TEST_F(SkinParser, ReadsNothingElseForEntities) {
    const std::string secret = Write("secret.txt", "secret");
    Write("secret.dtd", "<!ENTITY e 'secret'>");
    EXPECT_EQ(ParseFile("<!DOCTYPE A [<!ENTITY e 'own'>]><A x='&e;'/>"), "<A x=own></A>");
    for (const std::string& doctype : {"<!DOCTYPE A [<!ENTITY e SYSTEM 'file://" + secret + "'>]><A>&e;<B/></A>",
                                       std::string("<!DOCTYPE A [<!ENTITY % p SYSTEM 'secret.dtd'> %p;]><A x='&e;'/>"),
                                       std::string("<!DOCTYPE A SYSTEM 'secret.dtd'><A x='&e;'/>")})
        EXPECT_EQ(ParseFile(doctype).find("=secret"), std::string::npos) << doctype;

    std::string many = "<!DOCTYPE A [<!ENTITY e0 'xxxxxxxxxx'>";
    for (char digit = '1'; digit <= '9'; ++digit) {
        many += std::string("<!ENTITY e") + digit + " '";
        for (int count = 0; count < 10; ++count)
            many += std::string("&e") + static_cast<char>(digit - 1) + ";";
        many += "'>";
    }
    EXPECT_NE(ParseFile(many + "]><A x='&e9;'/>").find("FAILED\nE Fatal error"), std::string::npos);
    EXPECT_NE(ParseFile("<!DOCTYPE A [<!ENTITY e '" + std::string(20000, 'x') + "'>]><A x='&e;'/>")
                  .find("FAILED\nE Fatal error line 1: The entities are too long."),
              std::string::npos);
}

TEST_F(SkinParser, RecordsContent) {
    struct SRecorder {
        bool Begin(const Containers::IConstNamedAttributes& attributes) {
            parser.BeginContentRecording(attributes);
            return true;
        }
        bool End() {
            content = parser.EndContentRecording(&attributes);
            return true;
        }
        CSkinParser& parser;
        std::unique_ptr<IParsedTemplate> content;
        Containers::CNamedAttributes attributes;
    } recorder{parser, nullptr, {}};
    parser.AddElementHandler("ITEMS", &recorder, &SRecorder::Begin, &SRecorder::End);
    EXPECT_EQ(Parse("<A><VARIABLE id='v' value='1'/><TEMPLATE id='T'><B x='$v$$i$'><TEMPLATE_INNER_CONTENT/></B></TEMPLATE>"
                    "<ITEMS id='items'><T><VARIABLE id='w' value='$i$'/><C x='$w$'/></T></ITEMS><C/></A>"),
              "<A><C></C></A>");
    ASSERT_TRUE(recorder.content);
    EXPECT_STREQ(recorder.attributes.GetAttribute("id"), "items");

    Containers::CNamedAttributes item;
    item.SetAttribute("i", "items[0]");
    CSkinParser other(log);
    struct CForward : IParserElementHandler {
        bool StartElement(const char* name, Containers::INamedAttributes& attributes) override {
            text += ToText(name, attributes);
            return true;
        }
        bool EndElement(const char* name) override {
            text += std::string("</") + name + ">";
            return true;
        }
        std::string text;
    } forward;
    EXPECT_TRUE(recorder.content->Instantiate(item, forward)->Replay());
    EXPECT_EQ(forward.text, "<B x=1items[0]><VARIABLE id=w value=items[0]></VARIABLE><C x=$w$></C></B>");
    EXPECT_EQ(recorder.content->GetInstancesCount(), 0);

    // Another parser takes it with the same folders.
    trace.clear();
    EXPECT_TRUE(recorder.content->Instantiate(item, parser)->Replay());
    EXPECT_EQ(trace, "<B x=1items[0]><C x=items[0]></C></B>");
    EXPECT_FALSE(parser.EndContentRecording());
}

TEST_F(SkinParser, ExpandsTextsWithTheParametersAround) {
    struct SExpander {
        bool Begin(const Containers::IConstNamedAttributes&) {
            text += std::string(parser.ExpandText("$a$$b$$index$$v$").GetString()) + ";";
            return true;
        }
        CSkinParser& parser;
        std::string text;
    } expander{parser, ""};
    parser.AddElementHandler("EXPAND", &expander, &SExpander::Begin);
    Parse("<A><VARIABLE id='v' value='V'/><EXPAND/><TEMPLATE id='S'><REPEAT count='2'><EXPAND/></REPEAT></TEMPLATE>"
          "<TEMPLATE id='T'><EXPAND/><S b='B'/></TEMPLATE><T a='A'/><EXPAND/></A>");
    EXPECT_EQ(expander.text, "$a$$b$$index$V;A$b$$index$V;$a$B0V;$a$B1V;$a$$b$$index$V;");
}

TEST_F(SkinParser, FindsTheFilesOfAttributes) {
    for (const char* name : {"knob.png", "knob_hover.png", "knob_mask.png", "flat"})
        Write(name, "");
    std::string found;
    struct SFinder {
        bool Begin(const Containers::IConstNamedAttributes& attributes) {
            find(attributes);
            return true;
        }
        std::function<void(const Containers::IConstNamedAttributes&)> find;
    } finder;
    parser.AddElementHandler("FIND", &finder, &SFinder::Begin);

    using CParts = CSkinParser::CNameParts;
    const auto add = [&](const std::optional<Core::CCharString>& path) {
        std::string text = path ? path->GetString() : "-";
        if (text.starts_with(folder))
            text = text.substr(folder.size() + 1);
        found += text + " ";
    };
    finder.find = [&](const Containers::IConstNamedAttributes& attributes) {
        add(parser.GetFileAttribute(attributes, "image", "_pushed", nullptr));
        add(parser.GetFileAttribute(attributes, "image", "_gone", "_x"));
        add(parser.GetFileAttribute(attributes, "image", "_gone", nullptr));
        add(parser.GetFileAttribute(attributes, CParts{"im", "age"}));
        add(parser.FindFileAttributeWithFallback(attributes, {"image", "_hover"}));
        add(parser.FindFileAttributeWithFallback(attributes, {"image", "_focus", "_hover"}));
        add(parser.FindFileAttributeWithFallback(attributes, {"image", "_pushed"}));
        add(parser.FindFileAttributeWithFallback(attributes, {"none", "_hover"}));
        add(parser.FindDerivedFileAttribute(attributes, {"image", "_hover"}, {"_mask"}));
        add(parser.FindDerivedFileAttribute(attributes, {"image"}, {"_mouse", "_mask"}));
        add(parser.FindDerivedFileAttribute(attributes, {"image"}, {}));
        add(parser.FindDerivedFileAttribute(attributes, {"flat"}, {"_mask"}));
    };
    ParseFile("<A><FIND image='knob.png' image_pushed='/x/down.png' flat='flat'/></A>");
    EXPECT_EQ(found, "/x/down.png knob_x.png - knob.png knob_hover.png knob.png /x/down.png - knob_mask.png knob_mask.png "
                     "knob.png flat ");
}

TEST_F(SkinParser, CarriesItsFoldersToAnotherParser) {
    Serialization::CMemDataObject state;
    struct SSaver {
        bool Begin(const Containers::IConstNamedAttributes&) { return parser.GetPublicState().Serialize(state); }
        CSkinParser& parser;
        Serialization::CMemDataObject& state;
    } saver{parser, state};
    parser.AddElementHandler("SAVE", &saver, &SSaver::Begin);
    EXPECT_EQ(ParseFile("<A><SAVE/></A>"), "<A></A>");
    CSkinParser other(log);
    EXPECT_TRUE(other.GetPublicState().DeSerialize(state));
    EXPECT_EQ(other.GetRootFolder(), folder + "/");
    EXPECT_EQ(other.GetCurrentFile(), folder + "/main.xml");
    Serialization::CMemDataObject empty;
    EXPECT_FALSE(other.GetPublicState().DeSerialize(empty));
}

TEST_F(SkinParser, StoresTemplates) {
    CTemplateParser templates("TEMPLATE", "INNER", &log);
    Containers::CNamedAttributes attributes;
    attributes.SetAttribute("id", "T");
    attributes.SetAttribute("p", "1");
    ASSERT_TRUE(templates.BeginTemplate(attributes));
    templates.StartElement("B", attributes);
    templates.StartElement("INNER", Containers::CNamedAttributes());
    templates.EndElement("INNER");
    templates.EndElement("B");
    templates.EndTemplate();

    Serialization::CMemDataObject document;
    ASSERT_TRUE(templates.GetTemplatesMap().Serialize(document));
    CTemplateParser copy("TEMPLATE", "INNER", &log);
    ASSERT_TRUE(copy.GetTemplatesMap().DeSerialize(document));
    ASSERT_TRUE(copy.GetTemplatesMap().DeSerialize(document));
    Serialization::CMemDataObject again;
    ASSERT_TRUE(copy.GetTemplatesMap().Serialize(again));

    int count = 0;
    EXPECT_TRUE(again.ReadInt("itemsCount", count));
    EXPECT_EQ(count, 1);
    struct CForward : IParserElementHandler {
        bool StartElement(const char* name, Containers::INamedAttributes& attributes) override {
            text += ToText(name, attributes);
            return true;
        }
        bool EndElement(const char*) override { return true; }
        std::string text;
    } forward;
    IParsedTemplate* read = copy.GetTemplatesMap().FindTemplate("T");
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->Instantiate(Containers::CNamedAttributes(), forward)->Replay());
    EXPECT_EQ(forward.text, "<B id=T p=1><INNER>");

    Serialization::CMemDataObject damaged;
    damaged.WriteInt("itemsCount", 2000000000);
    EXPECT_FALSE(copy.GetTemplatesMap().DeSerialize(damaged));
}

}
}
