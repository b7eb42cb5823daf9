#include "audio/MIDICCMessage.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "audio/MIDICCSetting.h"
#include "audio/MIDILearner.h"
#include "core/MemDataObject.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"
#include "tests/core/Streams.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <thread>

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using Nexel::Tests::CLambdaCommand;

namespace {

std::string Describe(const IMIDICCSetting& setting) {
    return std::to_string(setting.GetChannel()) + " " + std::to_string(setting.GetNumber()) + " " +
           (setting.IsMIDIEnabled() ? "midi " : "- ") + (setting.IsAutomationEnabled() ? "automation " : "- ") +
           std::to_string(setting.GetCurve()) + " " + std::to_string(setting.GetType()) + " " +
           std::to_string(static_cast<int>(setting.GetMin())) + ".." + std::to_string(static_cast<int>(setting.GetMax()));
}

/// A record as the given version wrote it.
void WriteRecord(Serialization::IWriteDataStream& stream, int version) {
    stream.WriteInt("channel", 3);
    if (version > 0)
        stream.WriteInt("version", version);
    stream.WriteInt("number", 74);
    if (version > 2) {
        stream.WriteBool("midiEnabled", true);
        stream.WriteBool("automationEnabled", false);
    } else {
        stream.WriteBool("enabled", true);
    }
    stream.WriteString("curve", "Exp");
    stream.WriteDouble("min", 1.0);
    stream.WriteDouble("max", 9.0);
    if (version > 1)
        stream.WriteString("type", "Note");
}

}

TEST(MIDICCSetting, ReadsTheRecordsOfAllVersions) {
    struct {
        int version;
        bool input;
        bool ok;
        const char* expected;
    } const cases[] = {
        {3, true, true, "3 74 midi - 7 2 1..9"},           {2, true, true, "3 74 midi automation 7 2 1..9"},
        {2, false, true, "3 74 midi - 7 2 1..9"},          {1, true, true, "3 74 midi automation 7 1 1..9"},
        {0, true, false, "3 74 midi automation 7 1 1..9"},
    };
    for (const auto& c : cases) {
        Serialization::CMemDataObject document;
        WriteRecord(document, c.version);
        CMIDICCSetting setting(c.input);
        setting.SetType(NoteOnOffType);
        EXPECT_EQ(setting.DeSerialize(document), c.ok) << c.version;
        EXPECT_EQ(Describe(setting), c.expected) << c.version;
    }
}

TEST(MIDICCSetting, WritesWhatItReadsBackWithOneEvent) {
    CInputMIDICCSetting setting;
    EXPECT_EQ(Describe(setting), "0 0 - automation 6 0 0..0");
    setting.SetChannel(16);
    setting.SetMax(5.0);
    setting.SetCurve(4);
    setting.SetType(NoteType);
    Serialization::CMemDataObject document;
    EXPECT_TRUE(setting.Serialize(document));
    EXPECT_EQ(Serialization::ToXml(setting),
              R"(<r channel="16" version="3" number="0" midiEnabled="0" automationEnabled="1" curve="Square Root" )"
              R"(min="0" max="5" type="Note"/>)");

    CMIDICCSetting other;
    int events = 0;
    CLambdaCommand listener([&] { ++events; });
    other.GetChangeEvent().AddListener(listener);
    EXPECT_TRUE(other.DeSerialize(document));
    EXPECT_EQ(Describe(other), Describe(setting));
    EXPECT_EQ(events, 1);
    EXPECT_TRUE(other.DeSerialize(document));
    EXPECT_EQ(events, 1);
    other.SetMax(5.0);
    other.SetMax(std::nan(""));
    EXPECT_EQ(events, 1);
    other.Assign(CMIDICCSetting(static_cast<const IMIDICCSetting&>(CInputMIDICCSetting())));
    EXPECT_EQ(events, 1);
}

TEST(MIDICCSetting, UnknownCodesAndNamesAreReportedAndHarmless) {
    CMIDICCSetting setting;
    setting.SetCurve(13);
    setting.SetMin(2.0);
    Serialization::CMemDataObject document;
    EXPECT_FALSE(setting.Serialize(document));
    EXPECT_FALSE(document.HasValue("curve"));
    EXPECT_TRUE(document.HasValue("type"));
    EXPECT_FALSE(setting.DeSerialize(document));
    EXPECT_EQ(Describe(setting), "0 0 - - 6 0 2..0");

    document.WriteString("curve", "linear");
    document.WriteString("type", "Note");
    setting.SetCurve(2);
    EXPECT_FALSE(setting.DeSerialize(document));
    EXPECT_EQ(Describe(setting), "0 0 - - 6 2 2..0");
}

TEST(MIDICCSetting, IncrementalDocumentsChangeOnlyWhatTheyHold) {
    CMIDICCSetting setting;
    setting.SetCurve(7);
    setting.SetNumber(5);
    Serialization::CIncrementalDocument document;
    document.WriteBool("midiEnabled", true);
    document.WriteString("type", "NoteOnOff");
    setting.DeSerialize(document);
    EXPECT_EQ(Describe(setting), "0 5 midi - 7 1 0..0");
}

TEST(MIDICCMessage, EventsTellNewsFromRepetitions) {
    CMIDICCMessage message, source;
    std::string events;
    CLambdaCommand onChange([&] { events += 'c'; }), onUpdate([&] { events += 'u'; });
    message.GetChangeEvent().AddListener(onChange);
    message.GetUpdateEvent().AddListener(onUpdate);
    message.SetValue(0);
    message.SetValue(5);
    EXPECT_EQ(events, "ucu");
    source.SetValue(5);
    message.CopyFrom(source, false);
    message.CopyFrom(source, true);
    EXPECT_EQ(events, "ucuucu");
}

TEST(MIDICCMessageTimerProxy, FiresOnItsTimerOncePerTick) {
    Tests::CManualTimerProvider timers;
    CMIDICCMessage message;
    std::string events;
    CLambdaCommand onChange([&] { events += 'c'; }), onUpdate([&] { events += 'u'; });
    {
        CConstMIDICCMessageTimerProxy proxy(message, timers);
        proxy.GetChangeEvent().AddListener(onChange);
        proxy.GetUpdateEvent().AddListener(onUpdate);
        message.SetNumber(7);
        message.SetNumber(8);
        EXPECT_EQ(events, "");
        EXPECT_EQ(proxy.GetNumber(), 8);
        timers.Advance(120);
        EXPECT_EQ(events, "uc");
        message.SetNumber(8);
        proxy.SetRefreshTime(10);
        timers.Advance(10);
        EXPECT_EQ(events, "ucu");
    }
    EXPECT_TRUE(timers.GetPeriods().empty());
    message.SetNumber(9);
}

TEST(MIDILearner, BindsToTheLastMessageWhileItIsOn) {
    CMIDICCMessage message;
    CMIDICCSetting setting;
    int events = 0;
    CLambdaCommand listener([&] { ++events; });
    setting.GetChangeEvent().AddListener(listener);
    const auto receive = [&](int channel, int number) {
        CMIDICCMessage received;
        received.SetChannel(channel);
        received.SetNumber(number);
        message.CopyFrom(received, false);
    };
    {
        CMIDILearner learner(message, setting, false);
        receive(1, 1);
        EXPECT_EQ(events, 0);
        learner.SetEnabled(true);
        EXPECT_EQ(events, 0);
        receive(3, 74);
        EXPECT_EQ(events, 2);
        receive(3, 11);
        EXPECT_EQ(events, 3);
    }
    receive(5, 5);
    EXPECT_EQ(Describe(setting), "3 11 - - 6 0 0..0");
}

TEST(MIDICCMessageTimerProxy, EditorFollowsTheAudioThread) {
    CMIDICCMessage message;
    CMIDICCSetting setting;
    Tests::CManualTimerProvider timers;
    std::thread audio([&] {
        CMIDICCMessage received;
        for (int i = 1; i <= 2000; ++i) {
            received.SetNumber(i);
            message.CopyFrom(received, true);
            if (setting.IsMIDIEnabled())
                received.SetChannel(setting.GetChannel());
        }
    });
    for (int i = 0; i < 50; ++i) {
        CConstMIDICCMessageTimerProxy proxy(message, timers);
        CMIDILearner learner(proxy, setting, true);
        timers.Advance(100);
        setting.SetMIDIEnabled(i % 2 == 0);
    }
    CConstMIDICCMessageTimerProxy proxy(message, timers);
    CMIDILearner learner(proxy, setting, true);
    audio.join();
    message.CopyFrom(CMIDICCMessage(), true);
    timers.Advance(50);
    EXPECT_EQ(setting.GetNumber(), 0);
}
