#include <string>

#include <gtest/gtest.h>

#include "core/Command.h"

using namespace Nexel::Core;

namespace {

struct SCounted {
    explicit SCounted(int& deleted) : deleted(deleted) {}
    virtual ~SCounted() { ++deleted; }
    int& deleted;
};

class CTarget {
public:
    virtual ~CTarget() = default;
    virtual void Run() { record += "base "; }
    void Add(int number) { record += std::to_string(number) + " "; }
    void Read(const std::string& text) const { record += text + " "; }
    void Take(SCounted*) {}
    void TakeText(const char* text) { record += text; }
    bool Ask(const std::string& text) { return text == record; }
    mutable std::string record;
};

class CDerivedTarget : public CTarget {
public:
    void Run() override { record += "derived "; }
};

}

TEST(Command, CallsTheMemberOfItsTarget) {
    CDerivedTarget target;
    TCommand<CTarget>(&target, &CTarget::Run).Execute();
    TArgCommand<CTarget, int>(&target, &CTarget::Add).Execute(5);
    EXPECT_EQ(target.record, "derived 5 ");

    TArgReturnCommand<CTarget, bool, const std::string&> ask(&target, &CTarget::Ask);
    EXPECT_TRUE(ask.Execute("derived 5 "));
    EXPECT_FALSE(ask.Execute(""));
}

TEST(Command, AWrapperKeepsValuesAndRefersToReferences) {
    CTarget target;
    int number = 1;
    TArgCommandWrapper byValue(TArgCommand<CTarget, int>(&target, &CTarget::Add), number);
    std::string text = "old";
    TArgCommandWrapper byReference(TConstArgCommand<CTarget, const std::string&>(&target, &CTarget::Read), text);
    number = 2;
    text = "new";
    byValue.Execute();
    byReference.Execute();
    byReference.Execute();
    EXPECT_EQ(target.record, "1 new new ");
}

TEST(Command, AWrapperDeletesOnlyAnOwnedPointer) {
    CTarget target;
    int deleted = 0;
    SCounted kept(deleted);
    const TArgCommand<CTarget, SCounted*> take(&target, &CTarget::Take);
    { TArgCommandWrapper wrapper(take, &kept); }
    EXPECT_EQ(deleted, 0);
    { TArgCommandWrapper wrapper(take, new SCounted(deleted), true); }
    EXPECT_EQ(deleted, 1);

    const TArgCommand<CTarget, const char*> takeText(&target, &CTarget::TakeText);
    TArgCommandWrapper(takeText, new char[2]{'x', 0}, true).Execute();
    EXPECT_EQ(target.record, "x");
}
