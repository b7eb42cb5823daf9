#include "script/ASCollectionProxy.h"
#include "script/ASEventProviderProxy.h"
#include "script/ASProxyKinds.h"
#include "script/ASValueProxies.h"

#include "core/DynamicObject.h"
#include "core/Ownership.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureString.h"
#include "tests/core/LambdaCommand.h"
#include "tests/script/ScriptFixture.h"

#include "script/AngelScript.h"

namespace Nexel::AppEngineAngelScript {
namespace {

using namespace DataModel::Objects;
using AngelScriptEngine::TakeMessages;

template <class I>
void Offer(Runtime::CDynamicObject& object, I& part) {
    object.AddObject(new Core::TOwnership<I>(&part, false), Runtime::TypeIdOf<I>());
}

TEST(ASProxyKindsTest, TheWritableKindComesFirst) {
    CCaptureParam param;
    Runtime::CDynamicObject writable, readable, nothing;
    Offer<DataModel::IConstCaptureParam>(writable, param);
    Offer<DataModel::ICaptureParam>(writable, param);
    Offer<DataModel::IConstCaptureParam>(readable, param);
    EXPECT_EQ(GetProxyKind(&writable), 1);
    EXPECT_EQ(GetProxyKind(&readable), 2);
    EXPECT_EQ(GetProxyKind(&nothing), 0);
    EXPECT_EQ(GetProxyKind(nullptr), 0);
    EXPECT_STREQ(GetProxyTypeName(0), "Object");
    EXPECT_STREQ(GetProxyTypeName(11), "Event");
    EXPECT_STREQ(GetProxyTypeName(12), "Object");
    EXPECT_EQ(GetProxySize(-1), int(sizeof(CASProxyBase)));
}

/// Writes down when it is invalidated and destroyed.
class CLoggingProxy : public CASProxyBase {
public:
    CLoggingProxy(CASProxyBlock& block, std::string& events, char name) : CASProxyBase(block), m_events(events), m_name(name) {}
    void Invalidate() override { m_events += {'i', m_name}; }
    void Destroy() override { m_events += {'d', m_name}; }

private:
    std::string& m_events;
    char m_name;
};

TEST(ASProxyBlockTest, ProxiesEndWithTheLastReference) {
    std::string events;
    auto* block = new CASProxyBlock(2 * sizeof(CLoggingProxy));
    EXPECT_FALSE(block->HasProxies());
    auto* first = new (block->GetProxy(0)) CLoggingProxy(*block, events, '1');
    new (block->GetProxy(sizeof(CLoggingProxy))) CLoggingProxy(*block, events, '2');
    first->AddRef();
    block->InvalidateProxies();
    block->Release();
    EXPECT_EQ(events, "i1i2");
    first->Release();
    EXPECT_EQ(events, "i1i2i1i2d1d2");

    auto* empty = new CASProxyBlock(0);
    EXPECT_EQ(empty->GetProxy(0), nullptr);
    EXPECT_EQ(empty->GetProxy(8), nullptr);
    empty->Release();
}

class CASProxyTest : public AngelScriptEngine::CScriptTest {
protected:
    CASProxyTest() {
        asIScriptEngine* library = engine.GetEngine();
        EXPECT_TRUE(CASProxyBase::Register(library));
        EXPECT_TRUE(CASConstCaptureParamProxy::Register(library) && CASCaptureParamProxy::Register(library));
        EXPECT_TRUE(CASConstCaptureStringProxy::Register(library) && CASCaptureStringProxy::Register(library));
        EXPECT_TRUE(CASConstCaptureCurveProxy::Register(library) && CASCaptureCurveProxy::Register(library));
        EXPECT_TRUE(CASEventProviderProxy::Register(library));
        EXPECT_STREQ(library->GetDefaultNamespace(), "");
        param.GetWritableInfo().SetMax(10);
        Publish<CASCaptureParamProxy>("param", param);
        Publish<CASCaptureStringProxy>("text", string);
        Publish<CASCaptureCurveProxy>("curve", curve);
        Publish<CASEventProviderProxy>("event", event);
    }
    ~CASProxyTest() override {
        block->InvalidateProxies();
        engine.Clear();
        block->Release();
    }

    template <class T, class I>
    void Publish(const char* name, I& object) {
        auto* proxy = new (block->GetProxy(used)) T(*block, &object);
        used += sizeof(T);
        const std::string declaration = std::string("Nx::") + T::GetScriptTypeName() + " " + name;
        EXPECT_TRUE(engine.RegisterGlobalProperty(declaration.c_str(), proxy));
    }

    CCaptureParam param;
    CCaptureString string;
    CCaptureCurve curve;
    Core::CEventProvider event;
    CASProxyBlock* block = new CASProxyBlock(1000);
    int used = 0;
};

TEST_F(CASProxyTest, DeadObjectsStopTheScript) {
    ASSERT_EQ(Run("param = 3; text = \"a\"; print(text); print(\"\" + param);"), "a\n3\n");
    block->InvalidateProxies();
    const std::string dead = "Exception: Dead object access in _LocalScript_(1:1)\n";
    for (const char* script : {"param = 4;", "param += 1;", "double x = param;", "text = \"b\";", "text += \"b\";", "string s = text;",
                               "curve(1);", "curve = curve;", "event += null;", "event -= null;"})
        EXPECT_EQ(Run(script), dead) << script;
    EXPECT_EQ(Run("try { param = 4; } catch { print(\"caught\"); }"), "caught\n");
    EXPECT_EQ(param.GetValue(), 3);
    EXPECT_STREQ(string.GetValue(), "a");
}

TEST_F(CASProxyTest, EachAssignmentIsAChange) {
    int changes = 0;
    Tests::CLambdaCommand count([&] { ++changes; });
    param.GetValueChangedEvent().AddListener(count);
    Run("param = 3; param = 3; param += 1; param++;");
    EXPECT_EQ(changes, 3);
    EXPECT_FALSE(param.IsCaptured());
}

TEST_F(CASProxyTest, NothingIsRegisteredWithoutAnEngine) {
    EXPECT_FALSE(CASProxyBase::Register(nullptr));
    EXPECT_FALSE(CASCaptureParamProxy::Register(nullptr));
    EXPECT_FALSE(CASCollectionProxy::Register(nullptr, "a", "b"));
}

}
}
