#include "core/XMLNamedAttributes.h"

#include "core/CharString.h"
#include "tests/core/CommaLocale.h"
#include "tests/core/Streams.h"

#include <memory>

#include <gtest/gtest.h>
#include <xercesc/util/PlatformUtils.hpp>

namespace Nexel::Containers {
namespace {

CNamedAttributes MakeSet(std::initializer_list<std::pair<const char*, const char*>> pairs) {
    CNamedAttributes set;
    for (const auto& [name, value] : pairs)
        set.SetAttribute(name, value);
    return set;
}

TEST(NamedAttributesTest, HoldsOneValueForEachName) {
    CNamedAttributes set = MakeSet({{"a", "x"}, {"a", "y"}, {"A", nullptr}, {"", "z"}, {nullptr, "z"}});
    EXPECT_EQ(set.GetCount(), 2);
    EXPECT_STREQ(set.GetAttribute("a"), "y");
    EXPECT_STREQ(set.GetAttribute("A"), "");
    EXPECT_EQ(set.GetAttribute(""), nullptr);
    EXPECT_EQ(set.GetAttribute(nullptr), nullptr);

    const IConstNamedAttributes& source = set;
    CNamedAttributes copy = MakeSet({{"c", "3"}});
    copy = source;
    copy = static_cast<const IConstNamedAttributes&>(copy);
    set.RemoveAttribute("a");
    set.RemoveAttribute("a");
    EXPECT_EQ(set.GetAttribute("a"), nullptr);
    EXPECT_EQ(copy.GetCount(), 2);
    EXPECT_STREQ(copy.GetAttribute("a"), "y");
}

TEST(NamedAttributesTest, ReadsTypedValues) {
    const CCommaLocale locale;
    const CNamedAttributes set = MakeSet({{"n", "12px"}, {"p", "px"}, {"d", "0.5"}, {"c", "#FF8000"}, {"w", "00FF00"}});
    EXPECT_EQ(GetIntAttribute(set, "n", 7), 12);
    EXPECT_EQ(GetIntAttribute(set, "p", 7), 7);
    EXPECT_EQ(GetIntAttribute(set, "absent", 7), 7);
    EXPECT_EQ(GetDoubleAttribute(set, "d", 7), 0.5);
    EXPECT_EQ(GetFloatAttribute(set, "p", 0.1f), 0.1f);
    EXPECT_TRUE(AttributeEquals(set, "n", "12px"));
    EXPECT_FALSE(AttributeEquals(set, "absent", ""));

    struct SColor {
        unsigned char red, green, blue;
        bool operator==(const SColor&) const = default;
    };
    const SColor other{1, 2, 3};
    EXPECT_EQ(GetColorAttribute(set, "c", other), (SColor{255, 128, 0}));
    EXPECT_EQ(GetColorAttribute(set, "w", other), other);
    EXPECT_EQ(GetColorAttribute(set, "absent", other), other);
}

TEST(NamedAttributesTest, SeesRelativePathsFromTheFolder) {
    const CNamedAttributes set = MakeSet({{"r", "skins\\a.png"}, {"a", "/abs//b.png"}});
    const auto getPath = [&](const char* name) { return Core::CCharString(GetPathAttribute(set, name, "/x/y"), true); };
    EXPECT_STREQ(getPath("r").GetString(), "/x/y/skins/a.png");
    EXPECT_STREQ(getPath("a").GetString(), "/abs/b.png");
    EXPECT_EQ(GetPathAttribute(set, "absent", "/x/y"), nullptr);
}

TEST(NamedAttributesTest, ReplacesVariables) {
    const CNamedAttributes variables = MakeSet({{"a", "1"}, {"b", "2"}, {"x", "9"}});
    const std::pair<const char*, const char*> cases[] = {
        {"$a$ and $b$", "1 and 2"}, {"$a$$b$", "12"},   {"$a$x$b$", "192"},           {"cost 5$", "cost 5$"},
        {"$no$ $a$", "$no$ 1"},     {"plain", "plain"}, {"$no$a$ left", "$no1 left"}, {"", ""},
    };
    for (const auto& [text, expected] : cases) {
        Core::CCharString result(text);
        EXPECT_EQ(ReplaceVariables(variables, result, '$'), std::string(text) != expected) << text;
        EXPECT_STREQ(result.GetString(), expected) << text;
    }

    CNamedAttributes target = MakeSet({{"one", "$a$"}, {"two", "$b$!"}, {"none", "a"}});
    EXPECT_TRUE(ReplaceVariablesInAttributes(variables, target, '$'));
    EXPECT_FALSE(ReplaceVariablesInAttributes(variables, target, '$'));
    EXPECT_STREQ(target.GetAttribute("one"), "1");
    EXPECT_STREQ(target.GetAttribute("two"), "2!");
}

TEST(NamedAttributesTest, IsStoredSortedByName) {
    using namespace Serialization;
    CNamedAttributes set = MakeSet({{"b", "2"}, {"a", "1"}});
    const char* xml = R"(<r><namedValues itemCount="2"><item0 name="a" value="1"/><item1 name="b" value="2"/></namedValues></r>)";
    EXPECT_EQ(ToXml(CSerializableNamedAttributes(set)), xml);

    CNamedAttributes read = MakeSet({{"c", "3"}});
    CSerializableNamedAttributes reader(read);
    EXPECT_TRUE(FromXml(xml, reader));
    EXPECT_EQ(ToXml(reader), xml);

    CIncrementalDocument changes;
    EXPECT_TRUE(reader.DeSerialize(changes));
    EXPECT_EQ(read.GetCount(), 2);
    EXPECT_FALSE(FromXml("<r/>", reader));
    EXPECT_EQ(read.GetCount(), 0);
}

TEST(NamedAttributesTest, TakesTheParsersTexts) {
    xercesc::XMLPlatformUtils::Initialize();
    {
        AppEngine::CXMLNamedAttributes set;
        set.SetAttribute(u"name", u"Gr\u00f6\u00dfe \U0001F3B5");
        set.SetAttribute(u"empty", u"");
        EXPECT_STREQ(set.GetAttribute("name"), "Gr\xC3\xB6\xC3\x9F"
                                               "e \xF0\x9F\x8E\xB5");
        EXPECT_STREQ(set.GetAttribute("empty"), "");
    }
    xercesc::XMLPlatformUtils::Terminate();
}

}
}
