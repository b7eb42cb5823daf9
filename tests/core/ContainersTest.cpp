#include "core/DynamicCollection.h"
#include "core/RefCountItem.h"
#include "core/StdIterators.h"
#include "core/VectorAdapters.h"

#include "core/CharString.h"

#include <list>
#include <map>
#include <string>

#include <gtest/gtest.h>

namespace Nexel::Containers {
namespace {

class IItem {
public:
    virtual ~IItem() = default;
    virtual int GetValue() const = 0;
};

class CItem : public IItem {
public:
    explicit CItem(int value = 0) : value(value) {}
    explicit CItem(const IItem& other) : value(other.GetValue()) {}
    int GetValue() const override { return value; }
    int value;
};

using CItems = CoreUtilities::TDynamicCollection<CItem, IItem>;

CItems MakeItems(std::initializer_list<int> values) {
    CItems items(static_cast<int>(values.size()));
    int index = 0;
    for (const int value : values)
        items.GetItem(index++).value = value;
    return items;
}

std::string ToText(const IConstVector<IItem>& items, int count = -1) {
    std::string text;
    for (int index = 0; index < (count < 0 ? items.GetCount() : count); ++index)
        text += std::to_string(items.Get(index).GetValue()) + " ";
    return text;
}

TEST(ContainersTest, CollectionsPresentTheirItemsByInterface) {
    const CItems items = MakeItems({1, 2, 3});
    EXPECT_EQ(ToText(items), "1 2 3 ");
    EXPECT_EQ(ToText(CoreUtilities::TDynamicCollection<CItem, IItem, IConstVector<IItem>>(items)), "1 2 3 ");

    CoreUtilities::TCollection<CItem, IItem> fixed(2);
    fixed.SetItem(0, std::make_unique<CItem>(7));
    fixed.SetItem(1, std::make_unique<CItem>(8));
    EXPECT_EQ(ToText(fixed), "7 8 ");
}

TEST(ContainersTest, ViewsShowPartsOfVectors) {
    CItems first = MakeItems({1, 2, 3, 4, 5});
    CItems second = MakeItems({6, 7});

    const TConstVectorAdapter<IItem> open(first, 2);
    EXPECT_EQ(open.GetCount(), 5);
    EXPECT_EQ(ToText(open, 3), "3 4 5 ");
    EXPECT_EQ(ToText(TVectorAdapter<IItem>(first, 1, 2)), "2 3 ");
    EXPECT_EQ(ToText(TVectorAdapter<CItem, IItem, Core::TDynamicVector<CItem>>(first.GetStorage(), 3, 2)), "4 5 ");

    TConstVectorMux<IItem> both(second, first);
    EXPECT_EQ(ToText(both), "6 7 1 2 3 4 5 ");
    both.Swap();
    EXPECT_EQ(ToText(both), "1 2 3 4 5 6 7 ");

    TVectorMapper<IItem> picked;
    picked.GetMap().SetSize(2);
    picked.GetMap()[0] = {&second, 1};
    picked.GetMap()[1] = {&first, 0};
    EXPECT_EQ(ToText(picked), "7 1 ");
}

TEST(ContainersTest, ValueVectorsKeepTheirOwnCopies) {
    ValueVector<const char*, Core::CCharString> texts(1);
    std::string text = "one";
    EXPECT_STREQ(texts.Get(0), "");
    texts.Set(0, text.c_str());
    text = "two";
    EXPECT_STREQ(texts.Get(0), "one");
    texts.SetCount(3);
    texts.Set(2, "three");
    texts.SetCount(2);
    texts.SetCount(3);
    EXPECT_STREQ(texts.Get(0), "one");
    EXPECT_STREQ(texts.Get(2), "");

    using CItemBase = Core::IRefCountItem<const char*>;
    CItemBase* item = new Core::RefCountItem<const char*, Core::CCharString>("shared");
    {
        ValueVector<CItemBase*, Core::RefCountItemPtr<const char*>> items(2);
        EXPECT_EQ(items.Get(0), nullptr);
        items.Set(0, item);
        items.Set(1, item);
        EXPECT_EQ(item->GetRefCount(), 3);
        items.Set(0, items.Get(0));
        items.SetCount(1);
        EXPECT_EQ(item->GetRefCount(), 2);
        EXPECT_STREQ(items.Get(0)->Get(), "shared");
    }
    EXPECT_EQ(item->GetRefCount(), 1);
    item->Release();
}

TEST(ContainersTest, IteratorsStayAtTheEnd) {
    std::list<CItem> items{CItem(1), CItem(2), CItem(3)};
    TStd2WaysIterator<IItem, std::list<CItem>> iterator(items);
    I2WaysIterator<IItem>& walk = iterator;
    EXPECT_TRUE(walk.IsEnd());
    std::string text;
    for (walk.First(); !walk.IsEnd(); walk.Next())
        text += std::to_string(walk.Get()->GetValue());
    walk.Next();
    EXPECT_TRUE(walk.IsEnd());
    for (walk.Last(); !walk.IsEnd(); walk.Previous())
        text += std::to_string(walk.Get()->GetValue());
    EXPECT_EQ(text, "123321");
    items.clear();
    walk.Last();
    EXPECT_TRUE(walk.IsEnd());

    CItem one(1);
    std::map<std::string, IItem*> named{{"a", &one}};
    TStdIterator<IItem, decltype(named), CSecondAdapt> objects(named);
    objects.First();
    EXPECT_EQ(static_cast<IIterator<IItem>&>(objects).Get(), &one);
}

}
}
