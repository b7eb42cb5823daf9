#include "core/ObjectFactory.h"

#include "core/DynamicObject.h"
#include "core/IEventProvider.h"
#include "core/Ownership.h"

#include <cctype>
#include <set>
#include <string>

#include <gtest/gtest.h>

namespace Nexel::Runtime {
namespace {

class IFruit {
public:
    static constexpr const char* kTypeName = "IFruit";
    static constexpr const char* kTypeId = "{00000000-0000-4000-8000-00000000F001}";
    virtual ~IFruit() = default;
    virtual int GetWeight() const = 0;
};

class IRound {
public:
    virtual ~IRound() = default;
    double radius = 1.0;
};

// The interface lies neither first nor at a fixed place.
class CApple : public IRound, public virtual IFruit {
public:
    static constexpr const char* kTypeName = "CApple";
    static constexpr const char* kTypeId = "{00000000-0000-4000-8000-00000000F002}";
    int GetWeight() const override { return 150; }
};

TEST(TypeInfoTest, EachTypeHasOneRecord) {
    EXPECT_EQ(&TTypeInfo<double>::GetInstance(), &TTypeInfo<double>::GetInstance());
    EXPECT_STREQ(TTypeInfo<double>::GetInstance().GetTypeName(), "Float64");
    EXPECT_STREQ(TTypeInfo<Core::IEventProvider>::GetInstance().GetTypeId(), "{BC06277B-720E-490E-A863-C52138618F0B}");

    std::set<std::string> ids;
    for (const char* id : {TypeIdOf<float>(), TypeIdOf<double>(), TypeIdOf<int>(), TypeIdOf<unsigned>(), TypeIdOf<char>(),
                           TypeIdOf<unsigned char>(), TypeIdOf<long>(), TypeIdOf<unsigned long>(), TypeIdOf<bool>(),
                           TypeIdOf<float*>(), TypeIdOf<double*>(), TypeIdOf<int*>(), TypeIdOf<unsigned*>(), TypeIdOf<char*>(),
                           TypeIdOf<unsigned char*>(), TypeIdOf<long*>(), TypeIdOf<unsigned long*>(), TypeIdOf<bool*>()}) {
        EXPECT_EQ(std::string(id).size(), 38u);
        EXPECT_TRUE(ids.insert(id).second) << id;
    }
}

TEST(ObjectFactoryTest, CreatesBasicValuesByTheirExactIdentifiers) {
    std::string id = TypeIdOf<double>();
    const std::unique_ptr<double> value(static_cast<double*>(CreateObject(id.c_str())));
    ASSERT_TRUE(value);
    EXPECT_EQ(*value, 0.0);
    EXPECT_EQ(CreateObject(id.c_str(), TypeIdOf<float>()), nullptr);
    for (char& character : id)
        character = static_cast<char>(std::toupper(character));
    EXPECT_EQ(CreateObject(id.c_str()), nullptr);
}

TEST(ObjectFactoryTest, FirstRegistrationOfAPairStays) {
    struct CNoFactory : IObjectFactory {
        void* Create(const char*, const char*) const override { return nullptr; }
        void* Create(const char*) const override { return nullptr; }
    } second;

    EXPECT_TRUE((TStaticFactory<CApple, IFruit>::Register()));
    EXPECT_FALSE(RegisterObjectFactory(CApple::kTypeId, IFruit::kTypeId, second));
    EXPECT_TRUE(IsObjectRegistered(CApple::kTypeId, IFruit::kTypeId));
    EXPECT_FALSE(IsObjectRegistered(IFruit::kTypeId, CApple::kTypeId));

    const std::unique_ptr<IFruit> fruit = CreateObjectAs<IFruit>(CApple::kTypeId);
    ASSERT_TRUE(fruit);
    EXPECT_EQ(fruit->GetWeight(), 150);
    EXPECT_EQ(CreateObject(CApple::kTypeId), nullptr);

    UnregisterObjectFactory(CApple::kTypeId, IFruit::kTypeId);
    EXPECT_EQ(CreateObject(CApple::kTypeId, IFruit::kTypeId), nullptr);
}

/// Counts how many of it live.
struct CCounted : Core::IVoid {
    explicit CCounted(int& count) : count(count) { ++count; }
    ~CCounted() override { --count; }
    const void* Get() const override { return &count; }
    void* Get() override { return &count; }
    int& count;
};

TEST(DynamicObjectTest, HandsOutInterfacesByIdentifier) {
    CApple apple;
    CDynamicObject object;
    EXPECT_EQ(QueryObject<IFruit>(object), nullptr);
    EXPECT_TRUE(object.AddObject(new Core::TOwnership<IFruit>(&apple, false), IFruit::kTypeId));
    EXPECT_EQ(QueryObject<IFruit>(object), &apple);
    EXPECT_EQ(QueryObject<IFruit>(static_cast<const IDynamicObject&>(object)), &apple);
    EXPECT_EQ(object.GetObject(nullptr), nullptr);
}

TEST(DynamicObjectTest, KeepsTheFirstHolderAndDeletesTheRefused) {
    int first = 0;
    int refused = 0;
    {
        CDynamicObject object(10);
        EXPECT_TRUE(object.AddObject(new CCounted(first), "a"));
        EXPECT_FALSE(object.AddObject(new CCounted(refused), "a"));
        EXPECT_FALSE(object.AddObject(new CCounted(refused), ""));
        EXPECT_FALSE(object.AddObject(new CCounted(refused), nullptr));
        EXPECT_EQ(refused, 0);
        EXPECT_EQ(object.GetObject("a"), &first);
        object.RemoveObject("a");
        object.RemoveObject("a");
        EXPECT_EQ(first, 0);
        EXPECT_EQ(object.GetObject("a"), nullptr);
        object.AddObject(new CCounted(first), "a");
    }
    EXPECT_EQ(first, 0);
}

}
}
