#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "EventCounter.h"
#include "datamodel/Action.h"
#include "datamodel/ActionControl.h"

namespace Nexel::Graphics {

class I2DGraphics {
public:
    explicit I2DGraphics(int& deleted) : m_deleted(deleted) {}
    virtual ~I2DGraphics() { ++m_deleted; }

private:
    int& m_deleted;
};

}

namespace Nexel::DataModel::Objects {
namespace {

class CTestCommand : public Core::ICommand {
public:
    CTestCommand(std::string& log, std::function<void()> action) : m_log(log), m_action(std::move(action)) {}
    ~CTestCommand() override { m_log += "~"; }

    void Execute() override {
        m_log += "<";
        m_action();
        m_log += ">";
    }

private:
    std::string& m_log;
    std::function<void()> m_action;
};

class CActionTest : public testing::Test {
protected:
    void SetCommand(std::function<void()> action) { m_action->SetCommand(new CTestCommand(m_log, std::move(action)), true); }
    std::string Run() {
        m_action->Execute();
        return std::exchange(m_log, "");
    }

    std::string m_log;
    std::unique_ptr<CAction> m_action = std::make_unique<CAction>();
};

TEST_F(CActionTest, ReportsTheOutermostRun) {
    int nested = 0;
    SetCommand([&] {
        EXPECT_TRUE(m_action->IsRunning());
        if (!nested++)
            m_action->Execute();
    });
    CEventCounter runs(m_action->GetRunEvent(), [&] { m_log += m_action->IsRunning() ? "[" : "]"; });
    EXPECT_EQ(Run(), "[<<>>]");
}

TEST_F(CActionTest, RunsOnlyWhenThereIsSomethingToRun) {
    CEventCounter runs(m_action->GetRunEvent());
    CEventCounter enabled(m_action->GetEnableChangeEvent());
    EXPECT_EQ(Run(), "");
    SetCommand([&] { m_action->SetEnabled(false); });
    EXPECT_EQ(Run(), "<>");
    EXPECT_EQ(Run(), "");
    m_action->SetEnabled(false);
    EXPECT_EQ(enabled.Take(), 1);
    EXPECT_EQ(runs.Take(), 2);
    m_action->Disconnect();
    EXPECT_EQ(Run(), "~");
}

TEST_F(CActionTest, StartListenerMayRemoveOrReplaceTheCommand) {
    SetCommand([] {});
    {
        CEventCounter runs(m_action->GetRunEvent(), [&] { m_action->Disconnect(); });
        EXPECT_EQ(Run(), "~");
        EXPECT_EQ(runs.Take(), 2);
    }
    SetCommand([&] { m_log += "old"; });
    CEventCounter runs(m_action->GetRunEvent(), [&] {
        if (m_action->IsRunning())
            SetCommand([&] { m_log += "new"; });
    });
    EXPECT_EQ(Run(), "<new>~");
}

TEST_F(CActionTest, CommandOutlivesItsRun) {
    SetCommand([&] { m_action->Disconnect(); });
    EXPECT_EQ(Run(), "<>~");
    EXPECT_FALSE(m_action->IsRunning());

    // As when an action reloads the skin that it belongs to.
    SetCommand([&] { m_action.reset(); });
    EXPECT_EQ(Run(), "<>~");
}

TEST_F(CActionTest, StartListenerMayDeleteTheAction) {
    SetCommand([] {});
    std::string listenerLog;
    CTestCommand listener(listenerLog, [&] { m_action.reset(); });
    m_action->GetRunEvent().AddListener(listener);
    EXPECT_EQ(Run(), "~");
    EXPECT_EQ(listenerLog, "<>");
}

TEST(ActionInfo, OwnsItsGraphicWhenTold) {
    int deleted = 0;
    {
        CActionInfo info("n", "");
        info.SetGraphic(new Graphics::I2DGraphics(deleted), true);
        info.SetGraphic(info.GetGraphic(), true);
        EXPECT_EQ(deleted, 0);
        const Graphics::I2DGraphics borrowed(deleted);
        info.SetGraphic(&borrowed, false);
        EXPECT_EQ(deleted, 1);
        info.SetGraphic(new Graphics::I2DGraphics(deleted), true);
    }
    EXPECT_EQ(deleted, 3);
}

TEST(ActionControl, RelaysTheEnabledState) {
    CAction first, second;
    Controls::CActionControl control(first);
    CEventCounter actionChanged(control.GetActionChangeEvent());
    CEventCounter enableChanged(control.GetEnableChangeEvent());
    second.SetEnabled(false);
    EXPECT_EQ(enableChanged.Take(), 0);
    control.Connect(&second);
    EXPECT_EQ(&control.GetAction(), &second);
    EXPECT_EQ(actionChanged.Take(), 1);
    EXPECT_EQ(enableChanged.Take(), 1);
    EXPECT_FALSE(control.IsEnabled());
    second.SetEnabled(true);
    EXPECT_EQ(enableChanged.Take(), 1);
    first.SetEnabled(false);
    EXPECT_EQ(enableChanged.Take(), 0);
}

}
}
