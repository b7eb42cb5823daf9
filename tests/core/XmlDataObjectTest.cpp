#include "core/XmlDataObject.h"

#include "core/FileContent.h"
#include "tests/core/CommaLocale.h"
#include "tests/core/Streams.h"

#include <cmath>
#include <filesystem>
#include <limits>
#include <string>

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace Nexel::Serialization {
namespace {

void WriteAllKinds(IWriteDataStream& stream) {
    EXPECT_TRUE(stream.WriteBool("b", true));
    EXPECT_TRUE(stream.WriteInt("i", -3));
    EXPECT_TRUE(stream.WriteInt64("l", 100));
    EXPECT_TRUE(stream.WriteFloat("f", 0.1f));
    EXPECT_TRUE(stream.WriteDouble("d", 0.1));
    EXPECT_TRUE(stream.WriteString("s", "a<b"));
    EXPECT_TRUE(stream.WriteData("k", "\x01\x02\x03", 3));
    EXPECT_TRUE(stream.WriteObject("o", CWriter([](IWriteDataStream& o) { return o.WriteInt("x", 1); })));
}

void ExpectAllKinds(const IReadDataStream& stream) {
    bool b = false;
    std::int32_t i = 0;
    std::int64_t l = 0;
    float f = 0;
    double d = 0;
    char k[3] = {};
    unsigned size = sizeof k;
    EXPECT_TRUE(stream.ReadBool("b", b) && b);
    EXPECT_TRUE(stream.ReadInt("i", i) && i == -3);
    EXPECT_TRUE(stream.ReadInt64("l", l) && l == 100);
    EXPECT_TRUE(stream.ReadFloat("f", f) && f == 0.1f);
    EXPECT_TRUE(stream.ReadDouble("d", d) && d == 0.1);
    EXPECT_EQ(ReadText(stream, "s"), "a<b");
    EXPECT_TRUE(stream.ReadDataInto("k", k, size));
    EXPECT_EQ(std::string(k, size), "\x01\x02\x03");
    std::int32_t x = 0;
    CReader o([&](IReadDataStream& stream) { return stream.ReadInt("x", x); });
    EXPECT_TRUE(stream.ReadObject("o", o));
    EXPECT_EQ(x, 1);
}

class XmlFileTest : public testing::Test {
protected:
    void SetUp() override {
        char pattern[] = "/tmp/documents-XXXXXX";
        folder = mkdtemp(pattern);
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    std::string GetPath(const char* name) const { return folder / name; }
    static std::string GetContent(const std::string& path) {
        std::string content;
        System::ReadFileContent(path.c_str(), content);
        return content;
    }

    std::filesystem::path folder;
};

struct SModeCase {
    EXmlStorageMode mode;
    const char* text;
};

class XmlModeTest : public testing::TestWithParam<SModeCase> {};

TEST_P(XmlModeTest, WritesEveryKindAndReadsItBack) {
    CXmlDataObject document("Preset", GetParam().mode);
    WriteAllKinds(document);
    char* text = nullptr;
    ASSERT_TRUE(document.SaveToMemory(text));
    EXPECT_EQ(text, std::string("<?xml version=\"1.0\" encoding=\"UTF-8\"?>") + GetParam().text);

    CXmlDataObject copy("Other", GetParam().mode);
    ASSERT_TRUE(copy.LoadFromMemory(text, -1));
    delete[] text;
    ExpectAllKinds(copy);
    EXPECT_STREQ(copy.GetElementName(), "Preset");

    copy.Clear();
    EXPECT_EQ(GetBody(copy), "<Preset/>");
}

INSTANTIATE_TEST_SUITE_P(
    Modes, XmlModeTest,
    testing::Values(SModeCase{kXmlAttributes, R"(<Preset b="1" i="-3" l="100" f="0.10000000149" d="0.10000000000000000555" )"
                                              R"(s="a&lt;b" k="AQID"><o x="1"/></Preset>)"},
                    SModeCase{kXmlNamedElements, "<Preset><b>1</b><i>-3</i><l>100</l><f>0.10000000149</f>"
                                                 "<d>0.10000000000000000555</d><s>a&lt;b</s><k>AQID</k><o><x>1</x></o></Preset>"},
                    SModeCase{kXmlTypedElements,
                              R"(<Preset><BOOL name="b">1</BOOL><INTEGER name="i">-3</INTEGER><INTEGER64 name="l">100</INTEGER64>)"
                              R"(<FLOAT name="f">0.10000000149</FLOAT><DOUBLE name="d">0.10000000000000000555</DOUBLE>)"
                              R"(<STRING name="s">a&lt;b</STRING><DATA name="k">AQID</DATA>)"
                              R"(<OBJECT name="o"><INTEGER name="x">1</INTEGER></OBJECT></Preset>)"}));

TEST(XmlDataObjectTest, ReplacesValuesAtTheEndWhateverTheirKind) {
    CXmlDataObject document("r", kXmlAttributes);
    document.WriteInt("a", 1);
    document.WriteInt("b", 2);
    document.WriteString("a", "x");
    EXPECT_EQ(GetBody(document), R"(<r b="2" a="x"/>)");
    document.WriteObject("a", CWriter([](IWriteDataStream&) { return false; }));
    EXPECT_EQ(GetBody(document), R"(<r b="2"><a/></r>)");
    EXPECT_EQ(ReadText(document, "a"), "");
    document.WriteInt("a", 1);
    EXPECT_EQ(GetBody(document), R"(<r b="2" a="1"/>)");

    ASSERT_TRUE(document.LoadFromMemory("<r><c x='1'/><c x='2'/></r>", -1));
    int x = 0;
    CReader reader([&](IReadDataStream& stream) { return stream.ReadInt("x", x); });
    EXPECT_TRUE(document.ReadObject("c", reader) && x == 1);
    document.RemoveValue("c");
    EXPECT_TRUE(document.ReadObject("c", reader) && x == 2);
}

struct SNumberCase {
    const char* text;
    int asInt;
    double asDouble;
    int asBool; ///< -1: not read
};

TEST(XmlDataObjectTest, ReadsNumbersAndKeepsTheValueWhenThereIsNone) {
    // clang-format off
    const SNumberCase cases[] = {
        {"12abc", 12, 12, -1},
        {" \n+7", 7, 7, -1},
        {"-0", 0, 0, 0},
        {"1", 1, 1, 1},
        {"2.5", 2, 2.5, -1},
        {"2,5", 2, 2, -1},
        {".5", -99, 0.5, -1},
        {"1e3", 1, 1000, 1},
        {"3000000000", -99, 3e9, -1},
        {"1e999", 1, -99, 1},
        {"1e-999", 1, 0, 1},
        {"0x10", 0, 0, 0},
        {"+-5", -99, -99, -1},
        {"nan", -99, -99, -1},
        {"-inf", -99, -99, -1},
        {"true", -99, -99, -1},
        {"", -99, -99, -1},
    };
    // clang-format on
    for (const SNumberCase& number : cases) {
        SCOPED_TRACE(number.text);
        CXmlDataObject document("r", kXmlAttributes);
        document.WriteString("v", number.text);
        int asInt = -99;
        double asDouble = -99;
        EXPECT_TRUE(document.ReadInt("v", asInt));
        EXPECT_TRUE(document.ReadDouble("v", asDouble));
        EXPECT_EQ(asInt, number.asInt);
        EXPECT_EQ(asDouble, number.asDouble);
        for (const bool initial : {false, true}) {
            bool asBool = initial;
            EXPECT_TRUE(document.ReadBool("v", asBool));
            EXPECT_EQ(asBool, number.asBool == -1 ? initial : number.asBool == 1);
        }
        EXPECT_FALSE(document.ReadInt("w", asInt));
    }
}

TEST(XmlDataObjectTest, BringsNumbersBackExactlyInAnyLocale) {
    const CCommaLocale locale;
    CXmlDataObject document("r", kXmlAttributes);
    for (const double number : {0.1, 1e21, 1.0 / 3, std::numeric_limits<double>::max(), 5e-324, -0.0, 1e-7}) {
        document.WriteDouble("d", number);
        document.WriteFloat("f", static_cast<float>(number));
        double d = -1;
        float f = -1;
        document.ReadDouble("d", d);
        document.ReadFloat("f", f);
        EXPECT_EQ(d, number);
        EXPECT_EQ(f, std::isfinite(static_cast<float>(number)) ? static_cast<float>(number) : -1);
    }
    document.WriteFloat("f", 1e-7f);
    EXPECT_EQ(ReadText(document, "f"), "1.0000000117e-07");
    document.WriteFloat("f", 100000);
    EXPECT_EQ(ReadText(document, "f"), "100000");
    document.WriteDouble("d", 1e21);
    EXPECT_EQ(ReadText(document, "d"), "1e+21");
}

TEST(XmlDataObjectTest, ReadsBlocksIntoBuffersThatAreLargeEnough) {
    CXmlDataObject document("r", kXmlAttributes);
    document.WriteData("k", "\x01\x02\x03\x04", 4);
    EXPECT_EQ(ReadText(document, "k"), "AQIDBA==");
    char buffer[4] = {9, 9, 9, 9};
    unsigned size = 3;
    EXPECT_FALSE(document.ReadDataInto("k", buffer, size));
    EXPECT_EQ(size, 4u);
    EXPECT_EQ(buffer[0], 9);
    size = 0;
    EXPECT_TRUE(document.ReadDataInto("k", nullptr, size));
    EXPECT_EQ(size, 4u);
    EXPECT_TRUE(document.ReadDataInto("k", buffer, size));
    EXPECT_EQ(std::string(buffer, 4), "\x01\x02\x03\x04");

    void* block = buffer;
    std::size_t length = 7;
    document.WriteString("k", "AQI");
    EXPECT_TRUE(document.ReadData("k", block, length));
    EXPECT_EQ(block, nullptr);
    EXPECT_EQ(length, 0u);
    EXPECT_FALSE(document.ReadData("none", block, length));
}

TEST_F(XmlFileTest, SavesIndentedAndLoadsWhateverTheRootIsCalled) {
    CXmlDataObject document("Foo", kXmlAttributes);
    WriteAllKinds(document);
    ASSERT_TRUE(document.SaveFile(GetPath("a.preset").c_str()));
    EXPECT_EQ(GetContent(GetPath("a.preset")),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
              "<Foo b=\"1\" i=\"-3\" l=\"100\" f=\"0.10000000149\" d=\"0.10000000000000000555\" s=\"a&lt;b\" "
              "k=\"AQID\">\n"
              "    <o x=\"1\"/>\n"
              "</Foo>\n");

    CXmlDataObject loaded("Preset", kXmlAttributes);
    ASSERT_TRUE(loaded.LoadFile(GetPath("a.preset").c_str()));
    ExpectAllKinds(loaded);
}

TEST_F(XmlFileTest, HasNoElementAfterAFailedLoad) {
    CXmlDataObject document("r", kXmlAttributes);
    const auto expectNothing = [&] {
        int value = 0;
        EXPECT_FALSE(document.WriteInt("a", 1));
        EXPECT_FALSE(document.ReadInt("a", value));
        EXPECT_FALSE(document.RemoveValue("a"));
        EXPECT_FALSE(document.SaveFile(GetPath("empty").c_str()));
        EXPECT_EQ(document.GetElementName(), nullptr);
        document.CreateDocument("again");
        EXPECT_TRUE(document.WriteInt("a", 1));
    };
    EXPECT_FALSE(document.LoadFile(GetPath("missing").c_str()));
    expectNothing();
    EXPECT_FALSE(document.LoadFile(folder.c_str()));
    expectNothing();
    for (const char* text : {"", "text", "<a", "<a><b></a>", "<a b='1' b='2'/>", "<!-- only this -->", "<a>"}) {
        SCOPED_TRACE(text);
        EXPECT_FALSE(document.LoadFromMemory(text, -1));
        expectNothing();
    }
    EXPECT_FALSE(document.LoadFromMemory("<a/>", 0));
    EXPECT_FALSE(document.LoadFromMemory(nullptr, -1));
    EXPECT_TRUE(document.LoadFromMemory("<a/>garbage", 4));
}

TEST(XmlDataObjectTest, RefusesNamesThatWouldMakeTheDocumentUnreadable) {
    for (const EXmlStorageMode mode : {kXmlAttributes, kXmlNamedElements, kXmlTypedElements}) {
        CXmlDataObject document("r", mode);
        for (const char* name : {"", "2nd", "$gain", "my knob", "a/><b"}) {
            SCOPED_TRACE(name);
            EXPECT_EQ(document.WriteInt(name, 1), mode == kXmlTypedElements);
            EXPECT_EQ(document.WriteObject(name, CMemDataObject()), mode == kXmlTypedElements);
        }
        EXPECT_TRUE(document.WriteString("_dsp.gr\u00F6\u00DFe-2:a", "kept"));
        ASSERT_TRUE(document.LoadFromMemory(GetBody(document).c_str(), -1));
        EXPECT_EQ(ReadText(document, "_dsp.gr\u00F6\u00DFe-2:a"), "kept");
    }
}

TEST_F(XmlFileTest, TakesNoMemoryForAFileThatIsFarTooLarge) {
    const std::string path = GetPath("recording");
    ASSERT_TRUE(System::WriteFileContent(path.c_str(), "<r/>", 4));
    std::filesystem::resize_file(path, std::uintmax_t{1} << 40);
    EXPECT_FALSE(CXmlDataObject("r", kXmlAttributes).LoadFile(path.c_str()));
}

TEST(XmlDataObjectTest, DropsTextBehindTheRoot) {
    CXmlDataObject document("r", kXmlAttributes);
    ASSERT_TRUE(document.LoadFromMemory("<a b='1'/> tail <!-- end -->", -1));
    EXPECT_EQ(GetBody(document), "<a b=\"1\"/><!-- end -->");
}

TEST_F(XmlFileTest, ReplacesAFileOnlyByAWholeOne) {
    CXmlDataObject document("r", kXmlAttributes);
    const std::string path = GetPath("a.preset");
    ASSERT_TRUE(document.SaveFile(path.c_str()));
    ASSERT_EQ(chmod(path.c_str(), 0640), 0);
    std::filesystem::create_symlink(path, GetPath("link"));

    document.WriteInt("a", 1);
    ASSERT_TRUE(document.SaveFile(GetPath("link").c_str()));
    EXPECT_TRUE(std::filesystem::is_symlink(GetPath("link")));
    EXPECT_NE(GetContent(path).find("a=\"1\""), std::string::npos);
    struct stat status {};
    stat(path.c_str(), &status);
    EXPECT_EQ(status.st_mode & 07777, 0640u);
    std::filesystem::create_symlink("new.preset", GetPath("early"));
    ASSERT_TRUE(document.SaveFile(GetPath("early").c_str()));
    EXPECT_EQ(GetContent(GetPath("new.preset")), GetContent(path));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 4);

    EXPECT_FALSE(document.SaveFile(GetPath("missing/a.preset").c_str()));
    EXPECT_FALSE(document.SaveFile(folder.c_str()));
    EXPECT_FALSE(document.SaveFile("/dev/full"));
}

/// An element in an element and so on, each with a value and a text that looks like markup.
std::string MakeNested(int depth) {
    std::string text;
    for (int level = 0; level < depth; ++level)
        text += "<o level='" + std::to_string(level) + "' s=\"&lt;/o>\n>\"><!-- </o> --><e/>";
    for (int level = 0; level < depth; ++level)
        text += "</o>";
    return text;
}

TEST(XmlDataObjectTest, ReadsObjectsNestedDeeperThanTheLibrary) {
    for (const int depth : {99, 161, 2000}) {
        SCOPED_TRACE(depth);
        const std::string text = MakeNested(depth);
        CXmlDataObject document("r", kXmlAttributes);
        ASSERT_TRUE(document.LoadFromMemory(text.c_str(), -1));

        int deepest = -1;
        CReader reader([&](IReadDataStream& stream) {
            stream.ReadInt("level", deepest);
            EXPECT_EQ(ReadText(stream, "s"), "</o>\n>");
            EXPECT_TRUE(stream.HasValue("e"));
            return !stream.HasValue("o") || stream.ReadObject("o", reader);
        });
        EXPECT_TRUE(reader.DeSerialize(document));
        EXPECT_EQ(deepest, depth - 1);

        EXPECT_FALSE(document.LoadFromMemory(text.substr(0, text.size() - 4).c_str(), -1));
        EXPECT_FALSE(document.LoadFromMemory((text + "</o>").c_str(), -1));
    }
    CXmlDataObject document("r", kXmlAttributes);
    EXPECT_FALSE(document.LoadFromMemory(MakeNested(2100).c_str(), -1));
    EXPECT_FALSE(document.LoadFromMemory(std::string(1 << 20, '<').c_str(), -1));
}

}
}
