#include "datamodel/ActionWrapper.h"

#include <gtest/gtest.h>

#include <functional>

#include "tests/core/ManualTime.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::DataModel::Objects {
namespace {

struct SDocument {
    void Save() {
        ++saves;
        if (onSave)
            onSave();
    }
    bool CanSave() const { return canSave; }
    void SetCanSave(bool can) {
        canSave = can;
        changed.Notify();
    }
    Core::IEventProvider& GetCanSaveEvent() const { return changed; }

    std::function<void()> onSave;
    int saves = 0;
    bool canSave = false;
    mutable Core::CEventProvider changed;
};

TEST(ActionWrapper, RunsAtOnceAndReportsTheOutermostRun) {
    SDocument document;
    TActionWrapper<SDocument> save(&document, &SDocument::Save);
    CEventCounter runs(save.GetRunEvent());
    document.onSave = [&] {
        EXPECT_TRUE(save.IsRunning());
        if (document.saves == 1)
            save.Execute();
    };
    save.Execute();
    EXPECT_EQ(document.saves, 2);
    EXPECT_EQ(runs.Take(), 2);
    EXPECT_FALSE(save.IsRunning());
}

TEST(ActionWrapper, RemembersWhetherItIsEnabledUnlessTheOwnerKnows) {
    SDocument document;
    TActionWrapper<SDocument> plain(&document, &SDocument::Save);
    CEventCounter plainChanges(plain.GetEnableChangeEvent());
    plain.SetEnabled(true);
    EXPECT_EQ(plainChanges.Take(), 0);
    plain.SetEnabled(false);
    EXPECT_FALSE(plain.IsEnabled());
    EXPECT_EQ(plainChanges.Take(), 1);

    {
        TActionWrapper<SDocument> save(&document, &SDocument::Save, &SDocument::CanSave, &SDocument::GetCanSaveEvent,
                                       &SDocument::SetCanSave);
        CEventCounter changes(save.GetEnableChangeEvent());
        EXPECT_FALSE(save.IsEnabled());
        save.SetEnabled(true);
        EXPECT_TRUE(document.canSave);
        EXPECT_EQ(changes.Take(), 1) << "the owner's own event";
        document.SetCanSave(false);
        EXPECT_EQ(changes.Take(), 1);
    }
    document.SetCanSave(true);
}

TEST(ActionWrapper, PostsWhatMustNotRunInsideAClick) {
    SDocument document;
    Tests::CManualInvoker thread;
    auto save = std::make_unique<TConstAsyncActionWrapper<SDocument>>(&thread, &document, &SDocument::Save, &SDocument::CanSave);
    CEventCounter runs(save->GetRunEvent());
    save->Execute();
    EXPECT_EQ(document.saves, 0);
    EXPECT_EQ(runs.Take(), 2);
    EXPECT_FALSE(save->IsEnabled());
    document.canSave = true;
    EXPECT_TRUE(save->IsEnabled());
    thread.RunPosted();
    EXPECT_EQ(document.saves, 1);
    EXPECT_EQ(runs.Take(), 2);
}

TEST(ActionWrapper, MayGoBeforeOrWhileItRuns) {
    SDocument document;
    Tests::CManualInvoker thread;
    auto save = std::make_unique<TConstAsyncActionWrapper<SDocument>>(&thread, &document, &SDocument::Save);
    save->Execute();
    save.reset();
    thread.RunPosted();
    EXPECT_EQ(document.saves, 0);

    auto reload = std::make_unique<TActionWrapper<SDocument>>(&document, &SDocument::Save);
    document.onSave = [&] { reload.reset(); };
    reload->Execute();
    EXPECT_EQ(document.saves, 1);
}

}
}
