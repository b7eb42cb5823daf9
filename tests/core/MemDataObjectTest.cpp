#include "core/DataBuffer.h"
#include "core/ObjectFactory.h"
#include "tests/core/Streams.h"

#include <cmath>
#include <memory>

#include <gtest/gtest.h>

namespace Nexel::Serialization {
namespace {

/// Which getters answer, one letter for each kind.
std::string GetReadableKinds(const CDataBuffer& cell) {
    bool b;
    std::int32_t i;
    std::int64_t l;
    float f;
    double d;
    char* s = nullptr;
    unsigned size = 0;
    std::string kinds;
    kinds += cell.GetBool(b) ? "b" : "";
    kinds += cell.GetInt(i) ? "i" : "";
    kinds += cell.GetInt64(l) ? "l" : "";
    kinds += cell.GetFloat(f) ? "f" : "";
    kinds += cell.GetDouble(d) ? "d" : "";
    kinds += cell.GetString(s) ? "s" : "";
    kinds += cell.GetDataInto(nullptr, size) ? "k" : "";
    delete[] s;
    return kinds;
}

TEST(DataBufferTest, IsReadOnlyUnderItsOwnKindAndComesBackFromADocument) {
    struct {
        const char* kind;
        std::function<void(CDataBuffer&)> set;
        const char* xml;
    } cases[] = {
        {"b", [](CDataBuffer& cell) { cell.SetBool(true); }, R"(<r type="1" value="AQ=="/>)"},
        {"i", [](CDataBuffer& cell) { cell.SetInt(5); }, R"(<r type="2" value="BQAAAA=="/>)"},
        {"f", [](CDataBuffer& cell) { cell.SetFloat(1); }, R"(<r type="3" value="AACAPw=="/>)"},
        {"d", [](CDataBuffer& cell) { cell.SetDouble(1); }, R"(<r type="4" value="AAAAAAAA8D8="/>)"},
        {"s", [](CDataBuffer& cell) { cell.SetString("ab"); }, R"(<r type="5" value="YWIA"/>)"},
        {"s", [](CDataBuffer& cell) { cell.SetString(nullptr); }, R"(<r type="5" value=""/>)"},
        {"k", [](CDataBuffer& cell) { cell.SetData("abc", 3); }, R"(<r type="6" value="YWJj"/>)"},
        {"k", [](CDataBuffer& cell) { cell.SetData("", 0); }, R"(<r type="6" value=""/>)"},
        {"l", [](CDataBuffer& cell) { cell.SetInt64(-1); }, R"(<r type="7" value="//////////8="/>)"},
        {"", [](CDataBuffer&) {}, R"(<r type="-1" value=""/>)"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.xml);
        CDataBuffer cell;
        cell.SetString("before");
        one.set(cell);
        if (*one.kind == 0)
            continue;
        EXPECT_EQ(GetReadableKinds(cell), one.kind);
        EXPECT_EQ(ToXml(cell), one.xml);

        CDataBuffer copy;
        EXPECT_TRUE(FromXml(one.xml, copy));
        EXPECT_EQ(GetReadableKinds(copy), one.kind);
        EXPECT_EQ(ToXml(copy), one.xml);
    }
    EXPECT_EQ(ToXml(CDataBuffer()), R"(<r type="-1" value=""/>)");
}

TEST(DataBufferTest, RefusesWhatADamagedDocumentHolds) {
    struct {
        const char* xml;
        bool read;
        const char* kinds;
    } cases[] = {
        {R"(<r type="2" value="AQ=="/>)", true, ""},
        {R"(<r type="99" value="AQ=="/>)", true, ""},
        {R"(<r type="2"/>)", false, ""},
        {R"(<r type="0"/>)", false, ""},
        {R"(<r value="AQ=="/>)", false, "s"},
        {R"(<r type="5" value="YWI="/>)", true, "s"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.xml);
        CDataBuffer cell;
        cell.SetString("before");
        EXPECT_EQ(FromXml(one.xml, cell), one.read);
        EXPECT_EQ(GetReadableKinds(cell), one.kinds);
        CMemDataObject other;
        EXPECT_EQ(cell.WriteTo(other, "v"), *one.kinds != 0);
        EXPECT_EQ(other.HasValue("v"), *one.kinds != 0);
    }
    // A text without its zero gets one.
    CDataBuffer cell;
    FromXml(R"(<r type="5" value="YWI="/>)", cell);
    EXPECT_TRUE(cell.IsEqual("ab"));
}

TEST(DataBufferTest, Compares) {
    CDataBuffer cell;
    cell.SetFloat(1);
    EXPECT_TRUE(cell.IsEqual(1.0f));
    EXPECT_TRUE(cell.IsEqual(std::nanf("")));
    EXPECT_FALSE(cell.IsEqual(2.0f));
    EXPECT_FALSE(cell.IsEqual(1.0));
    cell.SetString(nullptr);
    EXPECT_TRUE(cell.IsEqual(static_cast<const char*>(nullptr)));
    EXPECT_FALSE(cell.IsEqual(""));
    cell.SetString("");
    EXPECT_TRUE(cell.IsEqual(""));
    EXPECT_FALSE(cell.IsEqual(static_cast<const char*>(nullptr)));
    cell.SetData("abc", 3);
    EXPECT_TRUE(cell.IsEqual("abc", 3));
    EXPECT_FALSE(cell.IsEqual("abcd", 4));
}

TEST(DataBufferTest, ComesFromTheFactory) {
    const auto cell = Runtime::CreateObjectAs<CDataBuffer>(CDataBuffer::kTypeId);
    ASSERT_TRUE(cell);
    EXPECT_EQ(cell->GetKind(), EValueKind::kEmpty);
}

TEST(MemDataObjectTest, HoldsTheLastValueOfANameUnderItsKind) {
    CMemDataObject document(3);
    document.WriteInt("a", 1);
    document.WriteString("a", "x");
    document.WriteInt("", 2);
    int value = 7;
    EXPECT_TRUE(document.HasValue("a"));
    EXPECT_FALSE(document.ReadInt("a", value));
    EXPECT_EQ(value, 7);
    EXPECT_EQ(ReadText(document, "a"), "x");
    EXPECT_TRUE(document.ReadInt("", value) && value == 2);

    // An object is stored also when it reports a failure, and sees the document's version.
    EXPECT_TRUE(document.WriteObject("o", CWriter([](IWriteDataStream& stream) {
                                         stream.WriteInt("version", stream.GetVersion());
                                         return false;
                                     })));
    CReader reader([&](IReadDataStream& stream) { return stream.ReadInt("version", value); });
    EXPECT_TRUE(document.ReadObject("o", reader));
    EXPECT_EQ(value, 3);

    document.RemoveValue("o");
    EXPECT_FALSE(document.ReadObject("o", reader));
}

TEST(MemDataObjectTest, CopiesInDepthAndComesBackFromADocument) {
    CMemDataObject document(3);
    document.WriteDouble("d", 0.1);
    document.WriteObject("o", CWriter([](IWriteDataStream& stream) {
                             return stream.WriteObject(
                                 "p", CWriter([](IWriteDataStream& inner) { return inner.WriteString("s", "deep"); }));
                         }));
    const auto expectAll = [](const CMemDataObject& copy) {
        double d = 0;
        EXPECT_TRUE(copy.ReadDouble("d", d) && d == 0.1);
        std::string s;
        CReader p([&](IReadDataStream& stream) { return (s = ReadText(stream, "s")) == "deep"; });
        CReader o([&](IReadDataStream& stream) { return stream.ReadObject("p", p); });
        EXPECT_TRUE(copy.ReadObject("o", o));
    };
    CMemDataObject copy(document);
    document = document;
    expectAll(document);
    CMemDataObject assigned;
    assigned.WriteInt("before", 1);
    assigned = document;
    EXPECT_FALSE(assigned.HasValue("before"));
    EXPECT_EQ(assigned.GetVersion(), 3);
    document.Clear();
    expectAll(copy);
    expectAll(assigned);

    CMemDataObject read;
    EXPECT_TRUE(FromXml(ToXml(copy).c_str(), read));
    expectAll(read);
    EXPECT_EQ(ToXml(CMemDataObject()), R"(<r ItemsCount="0"/>)");

    // Written as an object of another stream, it gives its values there.
    EXPECT_EQ(ToXml(CMemDataObjectWriter(&document)), "<r/>");
    document.WriteInt("a", 1);
    EXPECT_EQ(ToXml(CMemDataObjectWriter(&document)), R"(<r a="1"/>)");
}

TEST(MemDataObjectTest, RestoresWhatADamagedDocumentHolds) {
    constexpr const char* kOne = R"(<Item0 type="2" value="AQAAAA=="/>)";
    constexpr const char* kTwo = R"(<Item1 type="2" value="AgAAAA=="/>)";
    struct {
        std::string xml;
        bool read;
        int a; ///< 0: not there
    } cases[] = {
        {std::string(R"(<r ItemsCount="2" ItemName0="a">)") + kOne + "</r>", false, 1},
        {std::string(R"(<r ItemsCount="2" ItemName0="a" ItemName1="a">)") + kOne + kTwo + "</r>", true, 1},
        {std::string(R"(<r ItemsCount="2" ItemName1="a">)") + kOne + kTwo + "</r>", false, 2},
        {std::string(R"(<r ItemsCount="9000000000000000000" ItemName1="a">)") + kTwo + "</r>", false, 2},
        {R"(<r ItemsCount="9999" ItemName900="b" ItemName1800="a"><Item1800 type="2" value="AQAAAA=="/></r>)", false, 0},
        {std::string(R"(<r ItemsCount="-1" ItemName0="a">)") + kOne + "</r>", true, 0},
        {std::string(R"(<r ItemName0="a">)") + kOne + "</r>", false, 0},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.xml);
        CMemDataObject document;
        document.WriteInt("before", 1);
        EXPECT_EQ(FromXml(one.xml.c_str(), document), one.read);
        int a = 0;
        document.ReadInt("a", a);
        EXPECT_EQ(a, one.a);
        EXPECT_FALSE(document.HasValue("before"));
    }
}

}
}
