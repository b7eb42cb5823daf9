#include "core/Ownership.h"

#include <gtest/gtest.h>

#include <memory>

#include "core/CharString.h"
#include "core/CriticalSection.h"
#include "core/Holder.h"
#include "core/RefCountItem.h"
#include "core/SingletonInstance.h"

using namespace Nexel::Core;

namespace {

class CCounted {
public:
    explicit CCounted(int number = 0) : number(number) { ++s_alive; }
    CCounted(const CCounted& other) : number(other.number) { ++s_alive; }
    virtual ~CCounted() { --s_alive; }
    virtual CCounted* Clone() const { return new CCounted(*this); }

    int number;
    static inline int s_alive = 0;
};

TEST(Ownership, DeletesWhatItOwnsAndOnlyThat) {
    CCounted borrowed(1);
    {
        TOwnership<CCounted> holder(&borrowed, false);
        holder.Set(new CCounted(2), true);
        EXPECT_EQ(CCounted::s_alive, 2);
        holder.Set(holder.GetObject(), true);
        EXPECT_EQ(holder.GetObject()->number, 2);
        holder.Set(&borrowed, false);
        EXPECT_EQ(CCounted::s_alive, 1);

        TOwnership<CCounted> source(new CCounted(3), true);
        holder = std::move(source);
        EXPECT_EQ(source.GetObject(), nullptr);
        EXPECT_TRUE(holder.IsOwned());
        EXPECT_EQ(CCounted::s_alive, 2);
    }
    EXPECT_EQ(CCounted::s_alive, 1);
    EXPECT_EQ(borrowed.number, 1);
}

TEST(Ownership, UntypedPointerIsThatOfTheInterface) {
    struct SFirst {
        virtual ~SFirst() = default;
        int first = 0;
    };
    struct CBoth : SFirst, CCounted {};
    CBoth both;
    TOwnership<CCounted> holder(&both, false);
    IVoid& untyped = holder;
    EXPECT_EQ(untyped.Get(), static_cast<CCounted*>(&both));
}

TEST(Ownership, CopiesAreOwnedClones) {
    {
        CCounted borrowed(5);
        TOwnershipWithClone<CCounted> source(&borrowed, false);
        TOwnershipWithClone<CCounted> copy(source);
        EXPECT_NE(copy.GetObject(), &borrowed);
        EXPECT_EQ(copy.GetObject()->number, 5);
        EXPECT_TRUE(copy.IsOwned());

        copy = *&copy;
        EXPECT_EQ(copy.GetObject()->number, 5);
        copy = TOwnershipWithClone<CCounted>();
        EXPECT_EQ(copy.GetObject(), nullptr);
        EXPECT_TRUE(copy.IsOwned());
    }
    EXPECT_EQ(CCounted::s_alive, 0);
}

TEST(Ownership, DestroyAdapterTakesItsObjectAlong) {
    std::unique_ptr<IDestroy> adapter(new Nexel::CoreUtilities::TDestroyAdapter<CCounted>(new CCounted));
    EXPECT_EQ(CCounted::s_alive, 1);
    adapter.reset();
    EXPECT_EQ(CCounted::s_alive, 0);
}

TEST(RefCountItem, LivesUntilTheLastReferenceGoes) {
    auto* item = new MTRefCountItem<const CCounted&, OwnedPtr<const CCounted>>(new CCounted(7));
    RefCountItemPtr<const CCounted&> first(item);
    item->Release();
    {
        RefCountItemPtr<const CCounted&> second(first);
        EXPECT_EQ(item->GetRefCount(), 2);
        second = second;
        second.Set(item);
        EXPECT_EQ(item->GetRefCount(), 2);
    }
    EXPECT_EQ(first.GetItem()->Get().number, 7);
    first.Set(nullptr);
    EXPECT_EQ(CCounted::s_alive, 0);
}

TEST(RefCountItem, HandsOutTextsAndPointers) {
    auto* text = new RefCountItem<const char*, CCharString>("gain");
    EXPECT_STREQ(text->Get(), "gain");
    text->Release();

    auto* pointer = new RefCountItem<CCounted*, OwnedPtr<CCounted>>(new CCounted(8));
    EXPECT_EQ(pointer->Get()->number, 8);
    pointer->Release();
    EXPECT_EQ(CCounted::s_alive, 0);
}

TEST(Holder, MemberOutlivesTheOtherBases) {
    struct SUser {
        explicit SUser(const CCounted& used) : used(used) { EXPECT_EQ(CCounted::s_alive, 1); }
        ~SUser() { EXPECT_EQ(used.number, 9); }
        const CCounted& used;
    };
    struct CWidget : private THolder<CCounted>, SUser {
        CWidget() : THolder<CCounted>(9), SUser(GetHeld()) {}
    };
    { CWidget widget; }
    EXPECT_EQ(CCounted::s_alive, 0);
}

TEST(SingletonInstance, ExistsWhileSomebodyUsesIt) {
    using CHandle = TSingletonInstance<CCounted, Nexel::System::CCriticalSection>;
    CHandle unused;
    auto first = std::make_unique<CHandle>();
    auto second = std::make_unique<CHandle>();
    CCounted* instance = first->Get();
    EXPECT_EQ(second->Get(), instance);
    EXPECT_EQ(first->Get(), instance);
    first.reset();
    EXPECT_EQ(CCounted::s_alive, 1);
    second.reset();
    EXPECT_EQ(CCounted::s_alive, 0);

    EXPECT_NE(unused.Get(), nullptr);
    EXPECT_EQ(CCounted::s_alive, 1);
}

}
