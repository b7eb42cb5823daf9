#include "core/SerializationTemplates.h"

#include "core/Array.h"
#include "tests/core/Streams.h"

#include <list>

#include <gtest/gtest.h>

namespace Nexel::Serialization {
namespace {

class IShape : public virtual ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IShape";
    static constexpr const char* kTypeId = "{00000000-0000-4000-8000-000000000001}";
    virtual IShape* Clone() const = 0;
    int size = 0;
    static inline int alive = 0;
};

template <char Last>
class TShape : public IShape {
public:
    static constexpr const char* kTypeName = "Shape";
    static constexpr char kTypeId[] = {'{', '0', '0', '0', '0', '0', '0', '0', '0', '-', '0',  '0', '0',
                                       '0', '-', '4', '0', '0', '0', '-', '8', '0', '0', '0',  '-', '0',
                                       '0', '0', '0', '0', '0', '0', '0', '0', '0', '0', Last, '}', 0};
    TShape() { ++alive; }
    TShape(const TShape& other) : IShape(other) { ++alive; }
    ~TShape() override { --alive; }
    TShape* Clone() const override { return new TShape(*this); }
    const char* GetTypeId() const override { return kTypeId; }
    bool Serialize(IWriteDataStream& stream) const override { return stream.WriteInt("size", size); }
    bool DeSerialize(IReadDataStream& stream) override { return stream.ReadInt("size", size); }
};

using CCircle = TShape<'A'>;
using CSquare = TShape<'B'>;

[[maybe_unused]] const bool registered[] = {
    Runtime::TStaticFactory<CCircle, IShape>::Register(),
    Runtime::TStaticFactory<CSquare, IShape>::Register(),
};

constexpr const char* kCircleKey = "Y29udGVudHswMDAwMDAwMC0wMDAwLTQwMDAtODAwMC0wMDAwMDAwMDAwMEF9";

std::string CircleXml(const char* size) {
    return std::string(R"(<r isNull="0" type=")") + CCircle::kTypeId + "\"><" + kCircleKey + " size=\"" + size + "\"/></r>";
}

template <class C>
C* MakeShape(int size) {
    C* shape = new C();
    shape->size = size;
    return shape;
}

class TypeSerializerTest : public testing::Test {
protected:
    void TearDown() override { EXPECT_EQ(IShape::alive, 0) << "objects were lost"; }
};

TEST_F(TypeSerializerTest, WritesTheClassAndAKeyOfItsOwn) {
    CCircle circle;
    circle.size = 5;
    EXPECT_EQ(ToXml(CTypeSerializer(&circle)), CircleXml("5"));
    EXPECT_EQ(ToXml(CTypeSerializer(nullptr)), R"(<r isNull="1"/>)");
}

TEST_F(TypeSerializerTest, UpdatesOrReplacesTheObjectOfAPointer) {
    const std::unique_ptr<IShape> circle(MakeShape<CCircle>(1));
    const std::unique_ptr<IShape> square(MakeShape<CSquare>(1));

    IShape* shape = circle.get();
    EXPECT_TRUE(FromXml(CircleXml("5").c_str(), *std::make_unique<TRuntimeDeSerializer<IShape>>(&shape)));
    EXPECT_EQ(shape, circle.get());
    EXPECT_EQ(shape->size, 5);

    shape = square.get();
    TRuntimeDeSerializer<IShape> reader(&shape);
    EXPECT_TRUE(FromXml(CircleXml("6").c_str(), reader));
    ASSERT_NE(shape, square.get());
    EXPECT_EQ(shape->size, 6);
    EXPECT_STREQ(shape->GetTypeId(), CCircle::kTypeId);
    delete shape;

    shape = square.get();
    EXPECT_TRUE(FromXml(R"(<r isNull="1"/>)", reader));
    EXPECT_EQ(shape, nullptr);

    // The key of older documents.
    EXPECT_TRUE(FromXml((std::string(R"(<r isNull="0" type=")") + CCircle::kTypeId + R"("><content size="7"/></r>)").c_str(), reader));
    EXPECT_EQ(shape->size, 7);
    delete shape;

    for (const char* xml : {R"(<r/>)", R"(<r isNull="0"/>)", R"(<r isNull="0" type="{unknown}"><content size="1"/></r>)",
                            R"(<r isNull="0" type="{00000000-0000-4000-8000-00000000000A}"/>)"}) {
        shape = nullptr;
        EXPECT_FALSE(FromXml(xml, reader)) << xml;
        EXPECT_EQ(shape, nullptr);
    }
    EXPECT_FALSE(FromXml(R"(<r isNull="1"/>)", *std::make_unique<TRuntimeDeSerializer<IShape>>(nullptr)));
}

TEST_F(TypeSerializerTest, ShowsANewObjectBeforeItIsRead) {
    struct CNote : Core::TIArgCommand<IShape*> {
        void Execute(IShape* shape) override { size = shape->size; }
        int size = -1;
    } note;
    IShape* shape = nullptr;
    TRuntimeDeSerializer<IShape> reader(&shape, &note);
    EXPECT_TRUE(FromXml(CircleXml("5").c_str(), reader));
    EXPECT_EQ(note.size, 0);
    delete shape;
}

TEST_F(TypeSerializerTest, NeverChangesAnObjectThatTheHolderDoesNotOwn) {
    using CHolder = Core::TOwnershipWithClone<const IShape>;
    CCircle shared;
    shared.size = 1;
    CHolder holder(&shared, false);
    TOwnershipWithCloneTypeDeSerializer<IShape> reader(holder);

    EXPECT_FALSE(FromXml(R"(<r isNull="0" type="{unknown}"/>)", reader));
    EXPECT_EQ(holder.GetObject(), &shared);

    EXPECT_TRUE(FromXml(CircleXml("5").c_str(), reader));
    EXPECT_NE(holder.GetObject(), &shared);
    EXPECT_EQ(holder.GetObject()->size, 5);
    const IShape* owned = holder.GetObject();
    EXPECT_TRUE(FromXml(CircleXml("6").c_str(), reader));
    EXPECT_EQ(holder.GetObject(), owned);
    EXPECT_EQ(owned->size, 6);
    EXPECT_FALSE(FromXml(R"(<r isNull="0" type="{unknown}"/>)", reader));
    EXPECT_EQ(holder.GetObject(), owned);

    // Changes to a shared object go to a copy.
    holder.Set(&shared, false);
    CIncrementalDocument changes;
    changes.WriteObject(kCircleKey, CWriter([](IWriteDataStream& stream) { return stream.WriteInt("size", 7); }));
    EXPECT_TRUE(reader.DeSerialize(changes));
    EXPECT_TRUE(holder.IsOwned());
    EXPECT_EQ(holder.GetObject()->size, 7);
    EXPECT_EQ(shared.size, 1);
    EXPECT_TRUE(reader.DeSerialize(changes));

    // A copy that is not needed after all goes again.
    holder.Set(&shared, false);
    changes.WriteBool("isNull", true);
    EXPECT_TRUE(reader.DeSerialize(changes));
    EXPECT_EQ(holder.GetObject(), nullptr);

    holder.Set(&shared, false);
    EXPECT_TRUE(reader.DeSerialize(*std::make_unique<CIncrementalDocument>()));
    EXPECT_EQ(holder.GetObject(), &shared);
}

TEST_F(TypeSerializerTest, ProbesIncrementalDocuments) {
    CTypeDeSerializerTester tester;
    CIncrementalDocument document;
    document.WriteBool("isNull", true);
    EXPECT_TRUE(tester.DeSerialize(document));
    EXPECT_TRUE(tester.incremental && tester.visited && tester.hasIsNull && !tester.hasType && !tester.null);
}

// Sequences and pairs

using CIntPair = TSerializableNamedValue<int>;
using CIntPairs = std::list<CIntPair>;

CIntPairs MakePairs(std::initializer_list<std::pair<const char*, int>> values) {
    CIntPairs pairs;
    for (const auto& [name, value] : values) {
        pairs.emplace_back();
        pairs.back().name = name;
        pairs.back().value = value;
    }
    return pairs;
}

std::string ToText(const CIntPairs& pairs) {
    std::string text;
    for (const CIntPair& pair : pairs)
        text += std::string(pair.name.GetString()) + "=" + std::to_string(pair.value) + " ";
    return text;
}

TEST(SerializationTemplatesTest, WritesAListUnderNumberedKeys) {
    EXPECT_EQ(ToXml(TStdContainerSerializer(MakePairs({{"a", 1}, {"b", 2}}), "c")),
              R"(<r cCount="2"><c0 name="a" value="1"/><c1 name="b" value="2"/></r>)");
    EXPECT_EQ(ToXml(TStdContainerSerializer(std::list<int>(11, 7), "p")),
              R"(<r pCount="11" p0="7" p1="7" p2="7" p3="7" p4="7" p5="7" p6="7" p7="7" p8="7" p9="7" p10="7"/>)");
}

TEST(SerializationTemplatesTest, ReadsAListByPosition) {
    struct {
        const char* xml;
        bool read;
        const char* pairs;
    } cases[] = {
        {R"(<r cCount="0"/>)", true, ""},
        {R"(<r cCount="-5"/>)", true, ""},
        {R"(<r/>)", false, "a=1 b=2 "},
        {R"(<r cCount="1"><c0 name="x" value="9"/></r>)", true, "x=9 "},
        {R"(<r cCount="4"><c0 name="x" value="9"/><c1 name="y" value="8"/><c2 name="z" value="7"/><c3 name="w" value="6"/></r>)", true,
         "x=9 y=8 z=7 w=6 "},
        {R"(<r cCount="5"><c0 name="x" value="9"/><c1 name="y" value="8"/><c2 name="z" value="7"/><c3 name="w"/>)"
         R"(<c4 name="v" value="5"/></r>)",
         false, "x=9 y=8 z=7 "},
        {R"(<r cCount="2147483647"><c0 name="x"/></r>)", false, "x=1 b=2 "},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.xml);
        CIntPairs pairs = MakePairs({{"a", 1}, {"b", 2}});
        TStdContainerDeSerializer reader(pairs, "c");
        EXPECT_EQ(FromXml(one.xml, reader), one.read);
        EXPECT_EQ(ToText(pairs), one.pairs);
    }

    CIntPairs pairs = MakePairs({{"a", 1}, {"b", 2}});
    CIncrementalDocument changes;
    changes.WriteObject("c1", MakePairs({{"b", 3}}).front());
    EXPECT_TRUE(TStdContainerDeSerializer(pairs, "c").DeSerialize(changes));
    EXPECT_EQ(ToText(pairs), "a=1 b=3 ");
}

template <class V>
class VectorSerializerTest : public testing::Test {};
using VectorTypes = testing::Types<Core::Array<int>, Core::TDynamicVector<int>>;
TYPED_TEST_SUITE(VectorSerializerTest, VectorTypes);

TYPED_TEST(VectorSerializerTest, WritesAndReadsAnyCountThatTheDocumentHolds) {
    for (const int count : {0, 3, 10000}) {
        TypeParam written(count);
        for (int index = 0; index < count; ++index)
            written[index] = index * 7;
        CMemDataObject document;
        EXPECT_TRUE(TVectorSerializer(written, "v").Serialize(document));
        TypeParam read(5);
        TDynamicVectorDeSerializer reader(read, "v");
        EXPECT_TRUE(reader.DeSerialize(document));
        EXPECT_TRUE(std::equal(written.begin(), written.end(), read.begin(), read.end()));
    }

    TypeParam vector(2);
    TDynamicVectorDeSerializer reader(vector, "v");
    const auto getCount = [&] { return vector.end() - vector.begin(); };
    EXPECT_FALSE(FromXml(R"(<r v0="5"/>)", reader));
    EXPECT_FALSE(FromXml(R"(<r vCount="-1" v0="5"/>)", reader));
    EXPECT_EQ(getCount(), 2);
    EXPECT_EQ(vector[0], 0);
    EXPECT_FALSE(FromXml(R"(<r vCount="4" v0="5" v3="6"/>)", reader));
    EXPECT_EQ(getCount(), 4);
    EXPECT_EQ(vector[3], 6);
    EXPECT_FALSE(FromXml(R"(<r vCount="2147483647" v0="5"/>)", reader));
    EXPECT_LT(getCount(), 10000);

    CIncrementalDocument changes;
    changes.WriteInt("v1", 9);
    EXPECT_FALSE(reader.DeSerialize(changes));
    EXPECT_EQ(vector[1], 9);
    EXPECT_TRUE(TVectorDeSerializer(vector, "v").DeSerialize(changes));
}

TYPED_TEST(VectorSerializerTest, ALongVectorKeepsWhatTheChangesDoNotMention) {
    TypeParam vector(10000);
    std::fill(vector.begin(), vector.end(), 7);
    CIncrementalDocument changes;
    changes.WriteInt("vCount", 10001);
    changes.WriteInt("v10000", 7);
    EXPECT_TRUE(TDynamicVectorDeSerializer(vector, "v").DeSerialize(changes));
    EXPECT_EQ(std::count(vector.begin(), vector.end(), 7), 10001);
}

TEST_F(TypeSerializerTest, PairsOwnAndCopyTypedObjects) {
    using CPair = TSerializableNamedTypedPointer<IShape>;
    CPair pair;
    EXPECT_EQ(ToXml(pair), R"(<r name=""><value isNull="1"/></r>)");
    pair.name = "n";
    pair.value.reset(MakeShape<CSquare>(1));

    std::string xml = CircleXml("5");
    xml.replace(1, 1, "value").replace(xml.rfind("</r>"), 4, "</value>");
    EXPECT_TRUE(FromXml(("<r name=\"m\">" + xml + "</r>").c_str(), pair));
    EXPECT_EQ(pair.value->size, 5);

    CPair copy(pair);
    EXPECT_NE(copy.value, pair.value);
    copy.value->size = 6;
    pair = copy;
    EXPECT_EQ(pair.value->size, 6);
    EXPECT_STREQ(pair.name.GetString(), "m");

    CIncrementalDocument nothing;
    EXPECT_TRUE(pair.DeSerialize(nothing));
    EXPECT_TRUE(pair.value);
    EXPECT_FALSE(FromXml(R"(<r name="k"/>)", pair));
    EXPECT_FALSE(pair.value);
}

TEST(SerializationTemplatesTest, PairsOfTextsAndObjects) {
    TSerializableNamedValue<char*> text;
    EXPECT_EQ(ToXml(text), R"(<r name="" value=""/>)");
    EXPECT_TRUE(FromXml(R"(<r name="n" value="v"/>)", text));
    EXPECT_STREQ(text.value.GetString(), "v");
    EXPECT_FALSE(FromXml(R"(<r name="m"/>)", text));
    EXPECT_STREQ(text.value.GetString(), "v");

    CIncrementalDocument nothing;
    EXPECT_TRUE(text.DeSerialize(nothing));
    EXPECT_FALSE(CIntPair().DeSerialize(nothing));

    TSerializableNamedPointer pointer("p", &text);
    EXPECT_EQ(ToXml(pointer), R"(<r name="p"><value name="m" value="v"/></r>)");
    EXPECT_TRUE(FromXml(R"(<r name="q"><value name="1" value="2"/></r>)", pointer));
    EXPECT_STREQ(text.value.GetString(), "2");
}

}
}
