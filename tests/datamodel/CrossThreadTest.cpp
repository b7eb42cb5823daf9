#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <memory>
#include <random>
#include <semaphore>
#include <string>
#include <type_traits>
#include <vector>

#include "EventCounter.h"
#include "SharedObject.h"
#include "core/MessageLoop.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureCustomProperty.h"
#include "datamodel/CaptureObjectTimerProxy.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "datamodel/MTCaptureParam.h"
#include "math/Constant.h"
#include "tests/core/LambdaCommand.h"

namespace Nexel::DataModel {
namespace {

using namespace Objects;

constexpr int kLimit = 1000;

// Values of every kind are made from numbers.

struct CNumberProperty : CEmptyDynamicPropertyValue {
    explicit CNumberProperty(int number) : number(number) {}
    IDynamicPropertyValue* Clone() const override { return new CNumberProperty(number); }

    int number;
};

template <class TTarget>
void Write(TTarget& target, int number) {
    if constexpr (requires { target.SetValue(1.0); })
        target.SetValue(number);
    else if constexpr (requires { target.SetValue("1"); })
        target.SetValue(std::to_string(number).c_str());
    else if constexpr (requires { target.SetValue(Math::CConstantFunction()); })
        target.SetValue(Math::CConstantFunction(number));
    else if constexpr (requires { target.SetValue(Math::CConstantBinaryFunction()); })
        target.SetValue(Math::CConstantBinaryFunction(number));
    else
        target.SetValue(CNumberProperty(number));
}

int ToNumber(double value) {
    return static_cast<int>(value);
}
int ToNumber(const char* text) {
    return std::atoi(text);
}
int ToNumber(const Math::IFunction& curve) {
    return static_cast<int>(curve.GetValue(0));
}
int ToNumber(const Math::IBinaryFunction& surface) {
    return static_cast<int>(surface.GetValue(0, 0));
}
int ToNumber(const IDynamicPropertyValue& value) {
    return dynamic_cast<const CNumberProperty&>(value).number;
}

/// One of several threads that change the same objects.
class CPlayer {
public:
    explicit CPlayer(int seed) : m_random(seed) {}

    int Draw(int limit) { return static_cast<int>(m_random() % limit); }

    template <class TCapture>
    void Play(TCapture& capture) {
        switch (Draw(8)) {
        case 0: return capture.BeginCapture();
        case 1: return capture.EndCapture();
        default: Write(capture, Draw(kLimit));
        }
    }

private:
    std::minstd_rand m_random;
};

/// A place of the editor's in which proxies of one object come and go. It remembers what their events told it.
class CPlace {
public:
    virtual ~CPlace() = default;
    virtual void Play(CPlayer& player) = 0;
    virtual void CheckIsUpToDate() = 0;
};

template <class TProxy>
class TPlace : public CPlace {
public:
    TPlace(const char* what, std::function<std::unique_ptr<TProxy>()> create) : m_what(what), m_create(create) {}

    void Play(CPlayer& player) override {
        if (!m_proxy) {
            Open();
        } else if (player.Draw(50) == 0) {
            m_listeners.clear();
            m_proxy.reset();
        } else {
            player.Play(*m_proxy);
        }
    }

    void CheckIsUpToDate() override {
        if (!m_proxy)
            return;
        // The last tick may still be to come, and those that read through tell of changes only when they are asked.
        if constexpr (requires { m_proxy->OnTimer(); })
            m_proxy->OnTimer();
        m_proxy->GetValue();
        m_proxy->IsCaptured();
        // What a newcomer sees is what the source has.
        const std::unique_ptr<TProxy> fresh = m_create();
        EXPECT_EQ(m_value, ToNumber(fresh->GetValue())) << m_what;
        EXPECT_EQ(ToNumber(m_proxy->GetValue()), ToNumber(fresh->GetValue())) << m_what;
        EXPECT_EQ(m_captured, fresh->IsCaptured()) << m_what;
        EXPECT_EQ(m_proxy->IsCaptured(), fresh->IsCaptured()) << m_what;
    }

private:
    void Open() {
        m_proxy = m_create();
        const auto listen = [this](Core::IEventProvider& event, std::function<void()> action) {
            m_listeners.push_back(std::make_unique<CEventCounter>(event, action));
        };
        listen(m_proxy->GetValueChangedEvent(), [this] { m_value = ToNumber(m_proxy->GetValue()); });
        listen(m_proxy->GetBeginCaptureEvent(), [this] { m_captured = true; });
        listen(m_proxy->GetEndCaptureEvent(), [this] { m_captured = false; });
        m_value = ToNumber(m_proxy->GetValue());
        m_captured = m_proxy->IsCaptured();
    }

    const char* m_what;
    std::function<std::unique_ptr<TProxy>()> m_create;
    std::unique_ptr<TProxy> m_proxy;
    std::vector<std::unique_ptr<CEventCounter>> m_listeners;
    int m_value = 0;
    bool m_captured = false;
};

/// A thread that changes things one step at a time, so that its loop also gets to everything else.
class CSide {
public:
    CSide(int seed, std::function<void(CPlayer&)> play) : m_player(seed), m_play(std::move(play)) { m_loop.Start(); }

    void Start(int steps) {
        m_steps = steps;
        m_loop.InvokeAsync(&m_step, false);
    }
    /// Until the steps are done, and what was posted before the last one. Ends the program when that never happens.
    void Wait() {
        if (m_done.try_acquire_for(std::chrono::minutes(2)))
            return;
        std::fputs("Two threads wait for each other.\n", stderr);
        std::abort();
    }

    System::CMessageLoop& GetLoop() { return m_loop; }

private:
    void Step() {
        if (m_steps-- == 0)
            return m_done.release();
        m_play(m_player);
        m_loop.InvokeAsync(&m_step, false);
    }

    CPlayer m_player;
    std::function<void(CPlayer&)> m_play;
    int m_steps = 0;
    std::binary_semaphore m_done{0};
    Tests::CLambdaCommand m_step{[this] { Step(); }};
    System::CMessageLoop m_loop;
};

// A model's thread, an editor's and an audio thread change and edit the same objects, while the editor's proxies come
// and go. Whenever they pause, every proxy shows what its source has, and has told of it.
TEST(CrossThread, NothingIsLostAndNobodyWaitsForEver) {
    constexpr int kRounds = 500;
    // The editor waits for the others at every step, and they never do.
    constexpr int kEditorSteps = 20;
    constexpr int kOtherSteps = 400;

    CCaptureParam param;
    // Makes something else of the higher values.
    param.GetWritableInfo().SetMax(kLimit / 2);
    CCaptureString text;
    CCaptureCurve curve;
    CCaptureSurface surface;
    CCaptureCustomProperty property;
    Write(property, 0);
    CMTCaptureParam sharedParam;
    sharedParam.GetWritableInfo().SetMax(kLimit);
    Tests::TSharedObject<const char*, IConstStringInfo, CStringInfo> sharedText("0");
    Tests::TSharedObject<const Math::IFunction&, IConstCurveInfo, CCurveInfo> sharedCurve(Math::CConstantFunction(0));
    Tests::TSharedObject<const IDynamicPropertyValue&, IConstCustomPropertyInfo, CCustomPropertyInfo> sharedProperty(
        CNumberProperty(0));
    // As the fields of a MIDI setting are shown: by a getter, a setter and an event.
    CMTCaptureParam setting;
    setting.GetWritableInfo().SetMax(kLimit);
    TCaptureValueWrapper wrapper(&setting, &CMTCaptureParam::GetValue, &CMTCaptureParam::SetValue, &setting.GetValueChangedEvent());

    std::vector<std::unique_ptr<CPlace>> places;
    CSide model(1, [&](CPlayer& player) {
        player.Play(param);
        player.Play(text);
        player.Play(curve);
        player.Play(surface);
        player.Play(property);
    });
    CSide audio(2, [&](CPlayer& player) {
        player.Play(sharedParam);
        player.Play(sharedText);
        player.Play(sharedCurve);
        player.Play(sharedProperty);
        player.Play(setting);
    });
    CSide editor(3, [&](CPlayer& player) {
        for (const auto& place : places)
            place->Play(player);
    });

    const auto follow = [&]<class W>(const char* what, W& source) {
        using TProxy = TCaptureValueMTProxy<W>;
        for (System::IThreadInvoker* updates : {&editor.GetLoop(), static_cast<System::CMessageLoop*>(nullptr)})
            places.push_back(std::make_unique<TPlace<TProxy>>(
                what, [&, updates] { return std::make_unique<TProxy>(source, updates, model.GetLoop()); }));
    };
    follow.operator()<ICaptureParam>("parameter", param);
    follow.operator()<ICaptureString>("text", text);
    follow.operator()<ICaptureCurve>("curve", curve);
    follow.operator()<ICaptureSurface>("surface", surface);
    follow.operator()<ICaptureCustomProperty>("property", property);

    const auto watch = [&]<class TProxy>(const char* what, auto& source, std::type_identity<TProxy>) {
        places.push_back(std::make_unique<TPlace<TProxy>>(what, [&] {
            auto proxy = std::make_unique<TProxy>(source, editor.GetLoop());
            proxy->SetRefreshTime(1);
            return proxy;
        }));
    };
    watch("shared parameter", sharedParam, std::type_identity<CCaptureParamTimerProxy>());
    watch("shared text", sharedText, std::type_identity<TCaptureObjectTimerProxy<const char*, IConstStringInfo>>());
    watch("shared curve", sharedCurve, std::type_identity<TCaptureObjectTimerProxy<const Math::IFunction&, IConstCurveInfo>>());
    watch("shared property", sharedProperty,
          std::type_identity<TCaptureObjectTimerProxy<const IDynamicPropertyValue&, IConstCustomPropertyInfo>>());
    watch("wrapped setting", wrapper, std::type_identity<CCaptureParamTimerProxy>());

    Tests::CLambdaCommand check([&] {
        for (const auto& place : places)
            place->CheckIsUpToDate();
    });
    CPlayer length(4);
    for (int round = 0; round < kRounds && !HasFailure(); ++round) {
        for (CSide* side : {&model, &audio})
            side->Start(length.Draw(kOtherSteps));
        editor.Start(length.Draw(kEditorSteps));
        for (CSide* side : {&model, &audio, &editor})
            side->Wait();
        // What the others posted in their last steps.
        editor.Start(0);
        editor.Wait();
        editor.GetLoop().Invoke(&check, false);
    }
    Tests::CLambdaCommand close([&] { places.clear(); });
    editor.GetLoop().Invoke(&close, false);
}

}
}
