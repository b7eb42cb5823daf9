#include <gtest/gtest.h>

#include <functional>
#include <list>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "EventCounter.h"
#include "core/NamedAttributes.h"
#include "core/SerializationTemplates.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "datamodel/IncrementalMemDataObject.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "tests/core/Streams.h"

namespace Nexel::Serialization {
namespace {

/// A snapshot of one call of `write`.
std::unique_ptr<CIncrementalMemDataObject> Snapshot(CIncrementalMemDataObject* previous,
                                                    const std::function<void(IWriteDataStream&)>& write) {
    auto snapshot = std::make_unique<CIncrementalMemDataObject>(previous, false, nullptr);
    write(*snapshot);
    return snapshot;
}

TEST(IncrementalMemDataObject, SharesWhatDidNotChange) {
    using Write = std::function<void(IWriteDataStream&)>;
    const double nan = std::numeric_limits<double>::quiet_NaN();
    const struct {
        const char* what;
        Write before, after;
        bool shared;
    } cases[] = {
        {"bool", [](auto& s) { s.WriteBool("v", true); }, [](auto& s) { s.WriteBool("v", true); }, true},
        {"int", [](auto& s) { s.WriteInt("v", 1); }, [](auto& s) { s.WriteInt("v", 2); }, false},
        {"int after int64", [](auto& s) { s.WriteInt64("v", 5); }, [](auto& s) { s.WriteInt("v", 5); }, false},
        {"float after double", [](auto& s) { s.WriteDouble("v", 1); }, [](auto& s) { s.WriteFloat("v", 1); }, false},
        {"NaN", [](auto& s) { s.WriteDouble("v", 1); }, [=](auto& s) { s.WriteDouble("v", nan); }, true},
        {"text", [](auto& s) { s.WriteString("v", "a"); }, [](auto& s) { s.WriteString("v", "a"); }, true},
        {"no text", [](auto& s) { s.WriteString("v", nullptr); }, [](auto& s) { s.WriteString("v", ""); }, false},
        {"block", [](auto& s) { s.WriteData("v", "ab", 2); }, [](auto& s) { s.WriteData("v", "ab", 2); }, true},
        {"longer block", [](auto& s) { s.WriteData("v", "ab", 2); }, [](auto& s) { s.WriteData("v", "abc", 3); }, false},
        {"nothing written", [](auto& s) { s.WriteInt("v", 1); }, [](auto&) {}, true},
        {"new name", [](auto& s) { s.WriteInt("w", 1); }, [](auto& s) { s.WriteInt("v", 1); }, false},
        {"written twice", [](auto& s) { s.WriteInt("v", 1); }, [](auto& s) { s.WriteInt("v", 2), s.WriteInt("v", 1); }, false},
        {"object", [](auto& s) { s.WriteObject("v", CWriter([](auto& o) { return o.WriteInt("a", 1); })); },
         [](auto& s) { s.WriteObject("v", CWriter([](auto& o) { return o.WriteInt("a", 1); })); }, true},
        {"changed object", [](auto& s) { s.WriteObject("v", CWriter([](auto& o) { return o.WriteInt("a", 1); })); },
         [](auto& s) { s.WriteObject("v", CWriter([](auto& o) { return o.WriteInt("a", 2); })); }, false},
        {"object after number", [](auto& s) { s.WriteInt("v", 1); },
         [](auto& s) { s.WriteObject("v", CWriter([](auto&) { return true; })); }, false},
    };
    for (const auto& c : cases) {
        const auto first = Snapshot(nullptr, c.before);
        const auto second = Snapshot(first.get(), c.after);
        EXPECT_FALSE(first->IsUnchanged()) << c.what;
        EXPECT_EQ(second->IsUnchanged(), c.shared) << c.what;
    }
}

TEST(IncrementalMemDataObject, ReadsItsOwnValuesUnderTheirKind) {
    const auto first = Snapshot(nullptr, [](auto& s) { s.WriteInt("old", 1), s.WriteInt64("n", 5); });
    const auto second = Snapshot(first.get(), [](auto& s) {
        s.WriteInt64("n", 5);
        s.WriteString("text", "a");
        s.WriteData("block", "xyz", 3);
        EXPECT_FALSE(s.WriteObject("failed", CWriter([](auto& o) { return o.WriteInt("a", 1) && false; })));
    });
    std::int32_t number = 7;
    EXPECT_FALSE(second->ReadInt("old", number));
    EXPECT_FALSE(second->ReadInt("n", number));
    EXPECT_EQ(number, 7);
    std::int64_t wide = 0;
    EXPECT_TRUE(second->ReadInt64("n", wide));
    EXPECT_EQ(wide, 5);
    EXPECT_EQ(ReadText(*second, "text"), "a");
    EXPECT_FALSE(second->HasValue("failed"));

    char block[4] = {};
    unsigned size = 2;
    EXPECT_FALSE(second->ReadDataInto("block", block, size));
    EXPECT_EQ(size, 3u);
    EXPECT_TRUE(second->ReadDataInto("block", block, size));
    EXPECT_STREQ(block, "xyz");
    EXPECT_TRUE(second->RemoveValue("block"));
    EXPECT_TRUE(second->RemoveValue("block"));
    EXPECT_FALSE(second->HasValue("block"));
}

TEST(IncrementalMemDataObject, DifferenceHoldsWhatIsNotShared) {
    const auto write = [](int a, int b) {
        return [=](IWriteDataStream& s) {
            s.WriteInt("same", 1);
            s.WriteInt("a", a);
            s.WriteObject("o", CWriter([=](auto& o) { return o.WriteInt("same", 1) && o.WriteInt("b", b); }));
        };
    };
    const auto first = Snapshot(nullptr, write(1, 1));
    const auto second = Snapshot(first.get(), write(2, 2));
    const auto third = Snapshot(second.get(), write(2, 2));

    for (const bool forth : {true, false}) {
        CIncrementalMemDataObject difference;
        const auto& left = forth ? first : second;
        const auto& entered = forth ? second : first;
        ASSERT_TRUE(CIncrementalMemDataObject::BuildDifference(*left, *entered, difference));
        EXPECT_TRUE(difference.IsIncremental());
        EXPECT_FALSE(difference.HasValue("same"));
        std::int32_t a = 0, b = 0;
        EXPECT_TRUE(difference.ReadInt("a", a));
        CReader reader([&](IReadDataStream& o) { return o.IsIncremental() && !o.HasValue("same") && o.ReadInt("b", b); });
        EXPECT_TRUE(difference.ReadObject("o", reader));
        EXPECT_EQ(a, forth ? 2 : 1);
        EXPECT_EQ(b, a);
    }

    CIncrementalMemDataObject difference;
    EXPECT_FALSE(CIncrementalMemDataObject::BuildDifference(*first, *third, difference));
    EXPECT_TRUE(CIncrementalMemDataObject::BuildDifference(*second, *third, difference));
    EXPECT_TRUE(difference.IsIncremental());
    EXPECT_FALSE(difference.HasValue("a") || difference.HasValue("o"));

    const auto other = Snapshot(third.get(), [](auto& s) { s.WriteInt("a", 9); });
    CIncrementalMemDataObject whole;
    EXPECT_TRUE(CIncrementalMemDataObject::BuildDifference(*third, *other, whole));
    EXPECT_FALSE(whole.IsIncremental());
}

/// Has everything that states are made of: numbers, texts, a block, a nested object, a list and an object known by an
/// interface only.
class CPatch : public ISerializable {
public:
    CPatch() : curve(std::make_unique<Math::CAffineFunction>(1.0, 0.0)) {}

    bool Serialize(IWriteDataStream& stream) const override {
        EXPECT_TRUE(!stream.GetNamedAttributes() ||
                    Containers::AttributeEquals(*stream.GetNamedAttributes(), "ApplicativeContext", "Undo"));
        stream.WriteDouble("volume", volume);
        stream.WriteString("title", title.GetString());
        stream.WriteData("block", block.data(), static_cast<unsigned>(block.size()));
        stream.WriteObject("inner", CWriter([&](auto& inner) {
                               inner.WriteBool("on", on);
                               return inner.WriteObject("deep", CWriter([&](auto& deep) { return deep.WriteInt64("seed", seed); }));
                           }));
        stream.WriteObject("bands", TStdContainerSerializer(bands, "b"));
        return stream.WriteObject("curve", CTypeSerializer(curve.get()));
    }

    bool DeSerialize(IReadDataStream& stream) override {
        lastWasIncremental = stream.IsIncremental();
        lastHadBands = stream.HasValue("bands");
        stream.ReadDouble("volume", volume);
        ReadValue(stream, "title", title);
        void* bytes = nullptr;
        unsigned size = 0;
        if (stream.ReadData("block", bytes, size)) {
            const char* start = static_cast<const char*>(bytes);
            block.assign(start, start + size);
            delete[] start;
        }
        CReader inner([&](IReadDataStream& inner) {
            inner.ReadBool("on", on);
            CReader deep([&](IReadDataStream& deep) { return deep.ReadInt64("seed", seed); });
            return inner.ReadObject("deep", deep);
        });
        stream.ReadObject("inner", inner);
        if (whileReading)
            whileReading();
        TStdContainerDeSerializer<TSerializableNamedValue<double>, decltype(bands)> readBands(bands, "b");
        stream.ReadObject("bands", readBands);
        Math::IFunction* function = curve.get();
        TRuntimeDeSerializer<Math::IFunction> readCurve(&function);
        stream.ReadObject("curve", readCurve);
        if (function != curve.get())
            curve.reset(function);
        return true;
    }

    void Edit(std::mt19937& random) {
        const auto below = [&](int end) { return static_cast<int>(random() % end); };
        switch (below(8)) {
        case 0: volume += 0.1; break;
        case 1: title.Append("x"); break;
        case 2: block.push_back(static_cast<char>(below(256))); break;
        case 3: on = !on; break;
        case 4: seed += 1ll << 40; break;
        case 5:
            bands.emplace_back();
            bands.back().name = std::to_string(bands.size()).c_str();
            break;
        case 6:
            if (bands.empty())
                volume += 0.1;
            else if (below(2))
                bands.pop_front();
            else
                bands.back().value += 1.0;
            break;
        case 7:
            if (dynamic_cast<Math::CAffineFunction*>(curve.get()))
                curve = std::make_unique<Math::CConstantFunction>(volume);
            else
                curve = std::make_unique<Math::CAffineFunction>(volume, below(10));
            break;
        }
    }

    std::string GetContent() const { return ToXml(*this); }

    double volume = 0.0;
    Core::CCharString title;
    std::vector<char> block;
    bool on = false;
    std::int64_t seed = 0;
    std::list<TSerializableNamedValue<double>> bands;
    std::unique_ptr<Math::IFunction> curve;

    std::function<void()> whileReading;
    bool lastWasIncremental = false;
    bool lastHadBands = false;
};

class IncrementalHistoryManager : public testing::TestWithParam<bool> {
protected:
    IncrementalHistoryManager() { history.SetRestoreFlattenedStates(GetParam()); }

    void SetVolume(double volume) {
        patch.volume = volume;
        history.AddState();
    }

    CPatch patch;
    CIncrementalHistoryManager history{&patch};
};

INSTANTIATE_TEST_SUITE_P(Restoring, IncrementalHistoryManager, testing::Values(false, true),
                         [](const auto& test) { return test.param ? "Differences" : "WholeStates"; });

TEST_P(IncrementalHistoryManager, AnyWayThroughAHundredEditsGivesBackWhatWasThere) {
    std::mt19937 random(7);
    std::vector<std::string> states;
    std::size_t current = 0;
    history.AddState();
    states.push_back(patch.GetContent());

    const auto checkWalk = [&](int steps) {
        for (int step = 0; step < steps; ++step) {
            // Without a step of its own.
            if (random() % 4 == 0) {
                patch.Edit(random);
                states[current] = patch.GetContent();
            }
            if (random() % 2) {
                history.Undo();
                current -= current > 0;
            } else {
                history.Redo();
                current += current + 1 < states.size();
            }
            ASSERT_EQ(patch.GetContent(), states[current]);
            ASSERT_EQ(history.CanUndo(), current > 0);
            ASSERT_EQ(history.CanRedo(), current + 1 < states.size());
        }
    };
    for (int edit = 0; edit < 100; ++edit) {
        history.UpdateState();
        patch.Edit(random);
        history.AddState();
        states.resize(++current);
        states.push_back(patch.GetContent());
        if (edit % 10 != 9)
            continue;
        checkWalk(7);
        // The state that was reached takes another edit in; the later ones stay as they are.
        patch.Edit(random);
        history.UpdateState();
        states[current] = patch.GetContent();
        checkWalk(20);
    }
    checkWalk(500);
    while (history.CanUndo())
        history.Undo();
    EXPECT_EQ(patch.GetContent(), states.front());
}

TEST_P(IncrementalHistoryManager, FiresWhenWhatCanBeDoneChanges) {
    std::string log;
    const auto name = [&](const char* text) {
        return [&log, this, text] { log += std::string(text) + (history.IsRestoring() ? "r " : " "); };
    };
    CEventCounter added(history.GetStateAddedEvent(), name("added"));
    CEventCounter undo(history.GetCanUndoChangeEvent(), name("undo"));
    CEventCounter redo(history.GetCanRedoChangeEvent(), name("redo"));
    // clang-format off
    const struct {
        const char* what;
        std::function<void()> act;
        const char* events;
    } steps[] = {
        {"nothing to undo", [&] { history.Undo(), history.Redo(); }, ""},
        {"the base", [&] { history.UpdateState(); }, "added "},
        {"unchanged", [&] { history.AddState(); }, ""},
        {"first change", [&] { SetVolume(1); }, "added undo "},
        {"second change", [&] { SetVolume(2); }, "added "},
        {"undo", [&] { history.Undo(); }, "redor "},
        {"undo to the base", [&] { history.Undo(); }, "undor "},
        {"redo", [&] { history.Redo(); }, "undor "},
        {"redo the last", [&] { history.Redo(); }, "redor "},
        {"undo again", [&] { history.Undo(); }, "redor "},
        {"update", [&] { patch.volume = 5; history.UpdateState(); }, ""},
        {"new change drops the redo", [&] { SetVolume(3); }, "added redo "},
        {"undo once more", [&] { history.Undo(); }, "redor "},
        {"clear", [&] { history.Clear(); }, "redo undo "},
    };
    // clang-format on
    for (const auto& step : steps) {
        step.act();
        EXPECT_EQ(log, step.events) << step.what;
        log.clear();
    }
}

TEST_P(IncrementalHistoryManager, KeepsNoMoreStatesThanAllowed) {
    const auto countUndos = [&] {
        int count = 0;
        for (; history.CanUndo(); ++count)
            history.Undo();
        while (history.CanRedo())
            history.Redo();
        return count;
    };
    history.SetMaxStatesCount(0);
    SetVolume(1);
    SetVolume(2);
    EXPECT_FALSE(history.CanUndo());

    history.SetMaxStatesCount(3);
    for (const int volume : {3, 4, 5, 6})
        SetVolume(volume);
    EXPECT_EQ(countUndos(), 2);
    EXPECT_EQ(patch.volume, 6);

    history.SetMaxStatesCount(1);
    SetVolume(7);
    EXPECT_EQ(countUndos(), 2);
    history.SetRecordedObject(&patch);
    SetVolume(8);
    SetVolume(9);
    EXPECT_FALSE(history.CanUndo() || history.CanRedo());
}

TEST_P(IncrementalHistoryManager, HandsOutWhatDiffers) {
    patch.bands.emplace_back();
    SetVolume(1);
    SetVolume(2);
    history.Undo();
    EXPECT_EQ(patch.volume, 1);
    EXPECT_EQ(patch.lastWasIncremental, GetParam());
    EXPECT_EQ(patch.lastHadBands, !GetParam());
}

TEST_P(IncrementalHistoryManager, SurvivesChangesWhileItRestores) {
    patch.bands.emplace_back();
    for (const std::function<void()>& act : std::initializer_list<std::function<void()>>{
             [&] { history.UpdateState(); }, [&] { history.AddState(); }, [&] { history.Clear(); }}) {
        history.Clear();
        patch.bands.back().value = 0;
        SetVolume(1);
        patch.bands.back().value = 5;
        SetVolume(2);
        patch.whileReading = [&] {
            EXPECT_TRUE(history.IsRestoring());
            act();
        };
        history.Undo();
        EXPECT_EQ(patch.volume, 1);
        EXPECT_EQ(patch.bands.back().value, 0);
        patch.whileReading = nullptr;
    }
}

}
}
