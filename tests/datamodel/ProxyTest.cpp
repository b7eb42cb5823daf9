#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "EventCounter.h"
#include "SharedObject.h"
#include "core/MessageLoop.h"
#include "datamodel/AppNamedObjectsMTProxyFactory.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureObjectTimerProxy.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "math/Constant.h"
#include "tests/core/BlockedThread.h"
#include "tests/core/ManualTime.h"

namespace Nexel::DataModel {
namespace {

using namespace Objects;
using Math::CConstantFunction;

/// Writes down a capture object's events, in their order: B(egin), V(alue), E(nd).
class CEventLog {
public:
    template <class TCapture>
    explicit CEventLog(const TCapture& capture)
        : m_value(capture.GetValueChangedEvent(), [this] { m_log += "V"; }),
          m_begin(capture.GetBeginCaptureEvent(), [this] { m_log += "B"; }),
          m_end(capture.GetEndCaptureEvent(), [this] { m_log += "E"; }) {}

    std::string Take() { return std::exchange(m_log, ""); }

private:
    std::string m_log;
    CEventCounter m_value, m_begin, m_end;
};

using CSharedText = Tests::TSharedObject<const char*, IConstStringInfo, CStringInfo>;
using CSharedCurve = Tests::TSharedObject<const Math::IFunction&, IConstCurveInfo, CCurveInfo>;
using CTextTimerProxy = TCaptureObjectTimerProxy<const char*, IConstStringInfo>;
using CCurveTimerProxy = TCaptureObjectTimerProxy<const Math::IFunction&, IConstCurveInfo>;

class CaptureObjectTimerProxy : public testing::Test {
protected:
    std::string Tick() {
        m_timers.Advance(50);
        return m_log.Take();
    }

    Tests::CManualTimerProvider m_timers;
    CSharedCurve m_source{CConstantFunction(1)};
    CCurveTimerProxy m_proxy{m_source, m_timers};
    CEventLog m_log{m_proxy};
};

TEST_F(CaptureObjectTimerProxy, CopiesOnlyWhatIsRead) {
    EXPECT_EQ(m_source.TakeCopies(), 0);
    EXPECT_EQ(m_proxy.GetValue().GetValue(0), 1);
    for (int value = 2; value <= 4; ++value)
        m_source.SetValue(CConstantFunction(value));
    EXPECT_EQ(m_proxy.GetValue().GetValue(0), 1);
    EXPECT_EQ(m_source.TakeCopies(), 1);

    EXPECT_EQ(Tick(), "V");
    EXPECT_EQ(m_source.TakeCopies(), 0);
    const Math::IFunction& shown = m_proxy.GetValue();
    EXPECT_EQ(shown.GetValue(0), 4);
    EXPECT_EQ(&m_proxy.GetValue(), &shown);
    EXPECT_EQ(m_source.TakeCopies(), 1);
    EXPECT_EQ(Tick(), "");
}

TEST_F(CaptureObjectTimerProxy, WritesFireOnceAtOnce) {
    m_proxy.SetValue(CConstantFunction(2));
    EXPECT_EQ(m_log.Take(), "V");
    EXPECT_EQ(m_proxy.GetValue().GetValue(0), 2);
    m_proxy.SetValue(m_proxy.GetValue());
    EXPECT_EQ(m_log.Take(), "V");
    EXPECT_EQ(m_proxy.GetValue().GetValue(0), 2);
    EXPECT_EQ(Tick(), "");
}

// Whoever hears of a write answers it with one of his own.
TEST_F(CaptureObjectTimerProxy, ShowsWhatOthersMakeOfAWrite) {
    for (Core::IEventProvider* event : {&m_source.GetValueChangedEvent(), &m_proxy.GetValueChangedEvent()}) {
        bool answered = false;
        CEventCounter answer(*event, [&] {
            if (std::exchange(answered, true))
                return;
            m_proxy.GetValue();
            m_source.SetValue(CConstantFunction(3));
        });
        m_proxy.SetValue(CConstantFunction(2));
        Tick();
        EXPECT_EQ(m_proxy.GetValue().GetValue(0), 3);
    }
}

TEST_F(CaptureObjectTimerProxy, FollowsGestures) {
    m_source.BeginCapture();
    m_source.SetValue(CConstantFunction(2));
    EXPECT_EQ(Tick(), "BV");
    EXPECT_TRUE(m_proxy.IsCaptured());
    EXPECT_TRUE(CCurveTimerProxy(m_source, m_timers).IsCaptured());
    m_source.SetValue(CConstantFunction(3));
    m_source.EndCapture();
    EXPECT_EQ(Tick(), "VE");

    m_proxy.BeginCapture();
    m_proxy.BeginCapture();
    EXPECT_EQ(m_log.Take(), "B");
    EXPECT_TRUE(m_source.IsCaptured());
    EXPECT_EQ(Tick(), "");
    m_proxy.EndCapture();
    EXPECT_FALSE(m_source.IsCaptured());
    EXPECT_EQ(m_log.Take() + Tick(), "E");
}

TEST(CaptureTextTimerProxy, AsksAgainWhileThereIsNoText) {
    Tests::CManualTimerProvider timers;
    CSharedText source;
    CTextTimerProxy proxy(source, timers);
    EXPECT_EQ(proxy.GetValue(), nullptr);
    source.SetValue("text");
    EXPECT_STREQ(proxy.GetValue(), "text");
    // A part of what is shown.
    proxy.SetValue(proxy.GetValue() + 2);
    EXPECT_STREQ(proxy.GetValue(), "xt");
}

class CaptureValueMTProxy : public testing::Test {
protected:
    CaptureValueMTProxy() {
        m_param.GetWritableInfo().SetMax(10);
        m_proxy.emplace(m_param, &m_updates, m_model);
        m_log.emplace(*m_proxy);
    }

    std::string RunPosted() {
        m_updates.RunPosted();
        return m_log->Take();
    }

    Tests::CManualInvoker m_updates, m_model;
    CCaptureParam m_param;
    std::optional<TCaptureValueMTProxy<ICaptureParam>> m_proxy;
    std::optional<CEventLog> m_log;
};

TEST_F(CaptureValueMTProxy, PublishesChangesTogetherAndInOrder) {
    m_param.SetValue(1);
    m_param.BeginCapture();
    m_param.SetValue(2);
    EXPECT_EQ(m_updates.GetPostedCount(), 1u);
    EXPECT_EQ(m_proxy->GetValue(), 0);
    EXPECT_EQ(RunPosted(), "BV");
    EXPECT_EQ(m_proxy->GetValue(), 2);
    m_param.SetValue(3);
    m_param.EndCapture();
    EXPECT_EQ(RunPosted(), "VE");

    // Done and undone.
    m_param.BeginCapture();
    m_param.SetValue(4);
    m_param.SetValue(3);
    m_param.EndCapture();
    EXPECT_EQ(RunPosted(), "");
}

TEST_F(CaptureValueMTProxy, WritesAndCatchesUpWithWhatTheSourceMadeOfThem) {
    m_proxy->SetValue(5);
    EXPECT_EQ(m_log->Take(), "V");
    EXPECT_EQ(m_param.GetValue(), 5);
    EXPECT_EQ(m_updates.GetPostedCount(), 0u);
    // The second time the source stands at its limit already and fires nothing.
    for (int i = 0; i < 2; ++i) {
        m_proxy->SetValue(50);
        EXPECT_EQ(m_log->Take(), "V");
        EXPECT_EQ(m_proxy->GetValue(), 50);
        EXPECT_EQ(RunPosted(), "V");
        EXPECT_EQ(m_proxy->GetValue(), 10);
    }
}

TEST_F(CaptureValueMTProxy, ForwardsGestures) {
    CEventLog source(m_param);
    m_proxy->BeginCapture();
    m_proxy->BeginCapture();
    EXPECT_EQ(m_log->Take(), "B");
    m_param.EndCapture();
    m_proxy->BeginCapture();
    m_proxy->EndCapture();
    EXPECT_EQ(m_log->Take() + RunPosted(), "E");
    EXPECT_EQ(source.Take(), "BEBE");
}

TEST_F(CaptureValueMTProxy, FreezesWhileUpdatesAreDisabled) {
    m_proxy->EnableUpdates(false);
    m_param.SetValue(1);
    m_param.BeginCapture();
    EXPECT_EQ(RunPosted(), "B");
    m_proxy->EnableUpdates(true);
    EXPECT_EQ(RunPosted(), "");
    EXPECT_EQ(m_proxy->GetValue(), 0);
    m_param.SetValue(2);
    EXPECT_EQ(RunPosted(), "V");
    EXPECT_EQ(m_proxy->GetValue(), 2);
}

TEST_F(CaptureValueMTProxy, HasADescriptionOfItsOwn) {
    const IConstParamInfo& info = m_proxy->GetInfo();
    CEventCounter changes(info.GetChangeEvent());
    m_param.GetWritableInfo().SetName("new");
    m_param.GetWritableInfo().SetMax(77);
    EXPECT_NE(info.GetMax(), 77);
    RunPosted();
    EXPECT_EQ(info.GetMax(), 77);
    EXPECT_STREQ(info.GetName(), "new");
    EXPECT_EQ(changes.Take(), 1);
}

TEST_F(CaptureValueMTProxy, CanGoWhileAnUpdateIsUnderWay) {
    m_param.SetValue(1);
    m_log.reset();
    m_proxy.reset();
    EXPECT_EQ(m_updates.GetPostedCount(), 1u);
    m_updates.RunPosted();
    m_param.SetValue(2);
    EXPECT_EQ(m_updates.GetPostedCount(), 0u);
}

TEST_F(CaptureValueMTProxy, ReadsThroughWithoutAnUpdateInvoker) {
    TConstCaptureValueMTProxy<IConstCaptureParam> proxy(m_param, nullptr, m_model);
    CEventLog log(proxy);
    m_param.SetValue(1);
    m_param.SetValue(2);
    m_param.BeginCapture();
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(proxy.GetValue(), 2);
    EXPECT_EQ(log.Take(), "V");
    EXPECT_TRUE(proxy.IsCaptured());
    EXPECT_EQ(log.Take(), "B");
}

TEST(CaptureTextMTProxy, KeepsATextOfItsOwn) {
    Tests::CManualInvoker updates, model;
    CCaptureString text;
    TCaptureValueMTProxy<ICaptureString> proxy(text, &updates, model);
    CEventLog log(proxy);
    proxy.SetValue(nullptr);
    EXPECT_EQ(log.Take(), "");
    EXPECT_STREQ(proxy.GetValue(), "");
    proxy.SetValue("a longer text than fits anywhere by chance");
    proxy.SetValue(proxy.GetValue() + 2);
    EXPECT_EQ(log.Take(), "VV");
    EXPECT_STREQ(text.GetValue(), "longer text than fits anywhere by chance");
    EXPECT_STREQ(proxy.GetValue(), text.GetValue());
    EXPECT_EQ(updates.GetPostedCount(), 0u);
}

TEST(ObjectMTProxy, PublishesClones) {
    Tests::CManualInvoker updates, model;
    CCaptureCurve curve;
    TObjectMTProxy<ICaptureCurve> proxy(curve, &updates, model);
    CEventLog log(proxy);
    for (int value = 1; value <= 3; ++value)
        curve.SetValue(CConstantFunction(value));
    EXPECT_EQ(updates.GetPostedCount(), 1u);
    updates.RunPosted();
    EXPECT_EQ(log.Take(), "V");
    EXPECT_EQ(proxy.GetValue().GetValue(0), 3);

    // The event waits for what comes back from the source.
    proxy.SetValue(CConstantFunction(4));
    proxy.SetValue(proxy.GetValue());
    EXPECT_EQ(proxy.GetValue().GetValue(0), 4);
    EXPECT_EQ(curve.GetValue().GetValue(0), 4);
    EXPECT_EQ(log.Take(), "");
    updates.RunPosted();
    EXPECT_EQ(log.Take(), "V");
    curve.SetValue(CConstantFunction(5));
}

// Neither waits for a loop that has come to its end.
TEST(CaptureValueMTProxyOfAnEndedLoop, IsNotConnected) {
    CCaptureParam param;
    auto model = std::make_unique<System::CMessageLoop>();
    bool connected = true;
    {
        Tests::CBlockedThread editor([&param, &connected, &loop = *model] {
            connected = TConstCaptureValueMTProxy<IConstCaptureParam>(param, nullptr, loop).IsConnected();
        });
        editor.WaitUntilBlocked();
        model.reset();
    }
    EXPECT_FALSE(connected);

    model = std::make_unique<System::CMessageLoop>();
    model->Start();
    auto proxy = std::make_unique<TConstCaptureValueMTProxy<IConstCaptureParam>>(param, nullptr, *model);
    EXPECT_TRUE(proxy->IsConnected());
    model->Stop();
    {
        Tests::CBlockedThread editor([&] { proxy.reset(); });
        editor.WaitUntilBlocked();
        model.reset();
    }
    param.BeginCapture();
}

/// A model with one object.
class CDictionary : public Runtime::IDynamicObjectsDictionary {
public:
    explicit CDictionary(Runtime::IDynamicObject& object) : m_object(object) {}

    Runtime::IDynamicObject* GetObject(const char* name) const override { return std::string(name) == "title" ? &m_object : nullptr; }
    void Clear() override {}
    bool AddObject(const char*, Runtime::IDynamicObject*, bool) override { return false; }
    Runtime::IDynamicObject* DetachObject(const char*, bool&) override { return nullptr; }
    void RemoveObject(const char*) override {}
    Containers::IIterator<Runtime::IDynamicObject>* CreateIterator() override { return nullptr; }
    Containers::IConstIterator<Runtime::IDynamicObject>* CreateConstIterator() const override { return nullptr; }
    Containers::IConstValueIterator<const char*>* CreateNamesIterator() const override { return nullptr; }

private:
    Runtime::IDynamicObject& m_object;
};

TEST(AppNamedObjectsMTProxyFactory, MakesProxiesOfTexts) {
    using Runtime::TypeIdOf;
    CCaptureString text;
    CCaptureParam param;
    Runtime::CDynamicObject object;
    object.AddObject(new Core::TOwnership<ICaptureString>(&text, false), TypeIdOf<ICaptureString>());
    object.AddObject(new Core::TOwnership<IConstCaptureString>(&text, false), TypeIdOf<IConstCaptureString>());
    object.AddObject(new Core::TOwnership<ICaptureParam>(&param, false), TypeIdOf<ICaptureParam>());
    const CDictionary objects(object);
    Tests::CManualInvoker model;
    AppEngine::CAppNamedObjectsMTProxyFactory factory(objects, model, nullptr);

    const std::unique_ptr<ICaptureString> writable(static_cast<ICaptureString*>(factory.Create("title", TypeIdOf<ICaptureString>())));
    const std::unique_ptr<IConstCaptureString> readable(
        static_cast<IConstCaptureString*>(factory.Create("title", TypeIdOf<IConstCaptureString>())));
    ASSERT_TRUE(writable && readable);
    writable->SetValue("new");
    EXPECT_STREQ(text.GetValue(), "new");
    EXPECT_STREQ(readable->GetValue(), "new");

    EXPECT_EQ(factory.Create("title", TypeIdOf<ICaptureParam>()), nullptr);
    EXPECT_EQ(factory.Create("other", TypeIdOf<ICaptureString>()), nullptr);
}

}
}
