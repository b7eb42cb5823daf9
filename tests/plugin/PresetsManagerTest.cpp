#include <atomic>
#include <functional>
#include <thread>

#include <gtest/gtest.h>

#include "ToyInstance.h"
#include "core/MemDataObject.h"
#include "core/NamedAttributes.h"
#include "tests/datamodel/EventCounter.h"

using namespace Nexel;
using namespace Nexel::Tests;

namespace {

class PresetsTest : public testing::Test {
protected:
    /// Files that are there before the instance is.
    void Open(std::initializer_list<const char*> files = {}) {
        int value = 2;
        for (const std::string file : files)
            home.Write(file, MakePreset(std::filesystem::path(file).stem(), value++));
        presets = std::make_unique<CPresetsManager>(instance);
        instance.presets = presets.get();
    }

    std::string Name() const { return Take(presets->GetCurrentPresetName()); }
    std::string Path() const { return Take(presets->GetCurrentPresetPath()); }

    /// The tree with the names of its presets: "User Presets(Folder(x) a)".
    static std::string Describe(IPresetsManager::IPresets& list, const IPresetsManager::IPresetsFolder& folder) {
        std::string text = folder.GetName() + std::string("(");
        for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i)
            text += Describe(list, folder.GetSubFolders().Get(i)) + " ";
        for (int i = 0; i < folder.GetItems().GetCount(); ++i)
            text += std::string(list.Get(folder.GetItems().Get(i)).GetName()) + " ";
        if (text.back() == ' ')
            text.pop_back();
        return text + ")";
    }

    CUserHome home;
    CToyInstance instance{home};
    std::unique_ptr<CPresetsManager> presets;
};

/// A document of the undo history.
class CUndoDocument : public Serialization::CMemDataObject {
public:
    explicit CUndoDocument(bool incremental) : m_incremental(incremental) { m_attributes.SetAttribute("ApplicativeContext", "Undo"); }
    bool IsIncremental() const override { return m_incremental; }
    Containers::INamedAttributes* GetNamedAttributes() const override { return &m_attributes; }

private:
    bool m_incremental;
    mutable Containers::CNamedAttributes m_attributes;
};

}

TEST_F(PresetsTest, AreListedAsTheirFoldersAre) {
    home.Write("user/other.PRESET", "");
    home.Write("user/preset", "");
    Open({"factory/Warm.preset", "user/Inner/Deep/deep.preset", "user/Inner/x.preset", "user/a.b.preset"});
    EXPECT_EQ(Describe(presets->GetFactoryPresets(), presets->GetFactoryPresetsFolder()), "Factory Presets(Warm)");
    EXPECT_EQ(Describe(presets->GetUserPresets(), presets->GetUserPresetsFolder()), "User Presets(Inner(Deep(deep) x) a.b)");
    // Programs are counted in the same order.
    for (const char* name : {"Warm", "deep", "x", "a.b", "Warm"}) {
        presets->SelectNextPreset();
        EXPECT_EQ(Name(), name);
        EXPECT_EQ(std::filesystem::path(Path()).stem(), name);
    }
    presets->SelectPreviousPreset();
    EXPECT_EQ(presets->GetCurrentProgram(), 3);
    EXPECT_EQ(instance.GetValues(), "0.0 5.0 1.0");
}

TEST_F(PresetsTest, AreListedOnceWhereverLinksLead) {
    home.Write("user/Inner/x.preset", "");
    home.Write("elsewhere/far.preset", "");
    for (const auto& [target, link] :
         {std::pair(".", "user/a"), {".", "user/b.preset"}, {"..", "user/Inner/up"}, {"../elsewhere", "user/Linked"}})
        std::filesystem::create_directory_symlink(target, home / link);
    Open({"user/mine.preset"});
    EXPECT_EQ(Describe(presets->GetUserPresets(), presets->GetUserPresetsFolder()), "User Presets(Inner(x) Linked(far) mine)");
}

TEST_F(PresetsTest, AreSelectedByMIDIInBanks) {
    Open({"factory/Warm.preset", "user/Bank/x.preset", "user/Bank/y.preset", "user/Bank/Inner/z.preset", "user/a.preset"});
    struct SCase {
        int bank;
        int program;
        int selected;
    };
    const SCase cases[] = {{0, 0, 0}, {0, 1, -1}, {1, 0, 1},  {1, 2, 3},   {1, 3, -1},
                           {2, 0, 4}, {2, 1, -1}, {3, 0, -1}, {-1, 0, -1}, {0, -1, -1}};
    for (const SCase& c : cases) {
        presets->SetCurrentProgram(-1);
        presets->SelectMIDIProgram(c.bank, c.program);
        EXPECT_EQ(presets->GetCurrentProgram(), c.selected) << c.bank << " " << c.program;
        if (c.selected >= 0) {
            EXPECT_EQ(presets->GetCurrentBank(), c.bank);
        }
    }
}

TEST_F(PresetsTest, NothingIsAppliedFromEmptyLists) {
    Open();
    EXPECT_EQ(Name(), "Default Settings");
    EXPECT_EQ(presets->GetCurrentProgram(), -1);
    presets->SelectNextPreset();
    EXPECT_EQ(presets->GetCurrentProgram(), 0);
    presets->SelectPreviousPreset();
    EXPECT_EQ(presets->GetCurrentProgram(), 0);
    EXPECT_EQ(Name(), "Default Settings");
}

TEST_F(PresetsTest, ComeBackFromTheirFiles) {
    Open();
    CEventCounter changes(presets->GetPresetChangeEvent());
    instance.GetInputParams()->Get(2).SetValue(7);
    EXPECT_TRUE(presets->SavePreset((home / "user/Mine.preset").c_str()));
    EXPECT_GT(changes.Take(), 0);
    EXPECT_EQ(Name(), "Mine");
    EXPECT_EQ(presets->GetUserPresets().GetCount(), 1);

    instance.ResetInputsToDefaults();
    EXPECT_TRUE(presets->GetUserPresets().Get(0).Apply());
    EXPECT_EQ(instance.GetValues(), "0.0 1.0 7.0");
    EXPECT_EQ(Path(), home / "user/Mine.preset");
}

TEST_F(PresetsTest, FailuresAreReportedAndLeaveTheStateAsItWas) {
    Open({"user/gone.preset"});
    instance.GetInputParams()->Get(1).SetValue(9);
    home.Write("damaged.preset", "<Preset p1='3'");
    EXPECT_FALSE(presets->LoadPreset((home / "damaged.preset").c_str()));
    EXPECT_FALSE(presets->LoadPreset((home / "missing.preset").c_str()));
    std::filesystem::remove(home / "user/gone.preset");
    EXPECT_FALSE(presets->GetUserPresets().Get(0).Apply());
    EXPECT_EQ(presets->GetCurrentProgram(), -1);
    EXPECT_EQ(instance.GetValues(), "0.0 9.0 1.0");
    EXPECT_EQ(Path(), "");

    EXPECT_FALSE(presets->SavePreset((home / "no/such/folder.preset").c_str()));
    home.Write("old.preset", "old");
    instance.canSave = false;
    EXPECT_FALSE(presets->SavePreset((home / "old.preset").c_str()));
    EXPECT_EQ(home.Read("old.preset"), "old");
}

TEST_F(PresetsTest, ALoadThatFailsChangesNothing) {
    Open({"factory/Warm.preset", "user/Inner/good.preset", "user/Default.preset"});
    home.Write("factory/Warm.preset", "<Preset");
    home.Write("user/Default.preset", "<Preset");
    ASSERT_TRUE(presets->GetUserPresets().Get(0).Apply());

    const std::function<bool()> roads[] = {
        [&] { return presets->GetUserPresets().Get(1).Apply(); },
        [&] { return presets->LoadPreset((home / "user/Default.preset").c_str()); },
        [&] { return presets->SelectNextPreset(); },
        [&] { return presets->SelectPreviousPreset(); },
        [&] { return presets->LoadDefaultPreset(); },
        [&] { return presets->SelectMIDIProgram(2, 0), false; },
    };
    for (const auto& load : roads) {
        SCOPED_TRACE(&load - roads);
        EXPECT_FALSE(load());
        EXPECT_EQ(Name(), "good");
        EXPECT_EQ(Path(), home / "user/Inner/good.preset");
        EXPECT_EQ(presets->GetCurrentProgram(), 1);
        EXPECT_EQ(presets->GetCurrentBank(), 1);
        EXPECT_EQ(instance.GetValues(), "0.0 3.0 1.0");
    }
}

TEST_F(PresetsTest, StepsLeadPastThoseThatAreDamaged) {
    Open({"factory/F/a.preset", "factory/b.preset", "user/U/V/x.preset", "user/U/y.preset", "user/c.preset"});
    home.Write("user/U/V/x.preset", "");
    home.Write("user/U/y.preset", "");
    std::string names;
    for (const char step : std::string(">>>>><<<><")) {
        const bool loaded = step == '>' ? presets->SelectNextPreset() : presets->SelectPreviousPreset();
        names += loaded ? Name() : "!";
    }
    EXPECT_EQ(names, "ab!!c!!b!a");
}

TEST_F(PresetsTest, AreNotJustAnyDocument) {
    Open();
    for (const auto& [text, isPreset] : {std::pair("<Preset/>", true),
                                         {"<Older progName='Warm'/>", true},
                                         {"<Older><inputParams/></Older>", true},
                                         {"<SKIN name='Dark'><MODEL/></SKIN>", false},
                                         {"<GlobalSettings version='4'/>", false}}) {
        instance.GetInputParams()->Get(1).SetValue(9);
        home.Write("some.preset", text);
        EXPECT_EQ(presets->LoadPreset((home / "some.preset").c_str()), isPreset) << text;
        EXPECT_TRUE(isPreset || instance.GetValues() == "0.0 9.0 1.0") << text;
    }
}

TEST_F(PresetsTest, OneOfThemIsTheDefault) {
    Open({"factory/Default.preset", "user/Inner/Default.preset"});
    presets->LoadDefaultPreset();
    EXPECT_EQ(instance.GetValues(), "0.0 2.0 1.0");

    instance.GetInputParams()->Get(1).SetValue(8);
    EXPECT_TRUE(presets->SaveDefaultPreset());
    EXPECT_EQ(Name(), "Default");
    instance.ResetInputsToDefaults();
    EXPECT_TRUE(presets->LoadDefaultPreset());
    EXPECT_EQ(instance.GetValues(), "0.0 8.0 1.0");

    presets->DeleteDefaultPreset();
    presets->LoadDefaultPreset();
    EXPECT_EQ(instance.GetValues(), "0.0 2.0 1.0");
}

TEST_F(PresetsTest, WithoutADefaultAllInputsAreReset) {
    Open();
    for (int i = 0; i < 3; ++i)
        instance.GetInputParams()->Get(i).SetValue(1);
    instance.GetInputParams()->Get(1).SetValue(5);
    EXPECT_TRUE(presets->LoadDefaultPreset());
    EXPECT_EQ(instance.GetValues(), "0.0 1.0 1.0");
}

TEST_F(PresetsTest, OfAProductThatKeepsNoStateAreEmpty) {
    instance.settings.saveState = false;
    Open();
    EXPECT_TRUE(presets->SavePreset((home / "user/Empty.preset").c_str()));
    EXPECT_EQ(home.Read("user/Empty.preset").find("progName"), std::string::npos);
}

TEST_F(PresetsTest, TheUndoHistoryKeepsThePathToo) {
    Open({"user/a.preset"});
    presets->SelectNextPreset();
    const std::string path = Path();
    CUndoDocument undo(false);
    Serialization::CMemDataObject file;
    EXPECT_TRUE(presets->WriteCurrentPreset(undo));
    EXPECT_TRUE(presets->WriteCurrentPreset(file));
    EXPECT_FALSE(file.HasValue("currentPresetFilePath"));

    presets->ReadCurrentPreset(file);
    EXPECT_EQ(Name() + Path(), "a");
    presets->ReadCurrentPreset(undo);
    EXPECT_EQ(Name() + Path(), "a" + path);
    presets->ReadCurrentPreset(CUndoDocument(true));
    EXPECT_EQ(Name() + Path(), "a" + path);
    presets->ReadCurrentPreset(CUndoDocument(false));
    EXPECT_EQ(Name() + Path(), "Default");
}

TEST_F(PresetsTest, OldListsStayReadableWhileFilesComeAndGo) {
    Open({"user/a.preset", "user/b.preset"});
    IPresetsManager::IPresets& before = presets->GetUserPresets();
    presets->RescanPresets();
    EXPECT_EQ(&presets->GetUserPresets(), &before);

    std::atomic<bool> ended{false};
    std::thread menu([&] {
        while (!ended) {
            IPresetsManager::IPresets& list = presets->GetUserPresets();
            const int count = list.GetCount();
            for (int i = 0; i < count; ++i)
                EXPECT_NE(*list.Get(i).GetName(), 0);
            EXPECT_NE(Name(), "");
        }
    });
    for (int i = 0; i < 50; ++i) {
        presets->SavePreset((home / ("user/new" + std::to_string(i) + ".preset")).c_str());
        presets->SelectMIDIProgram(1, i);
    }
    ended = true;
    menu.join();
    EXPECT_EQ(presets->GetUserPresets().GetCount(), 52);
    EXPECT_EQ(before.GetCount(), 2);
}

TEST_F(PresetsTest, OfAProcessorsOwnTableComeFirst) {
    using namespace Audio::DSP;
    const double stored[] = {3, 4}, chosen[] = {0, 1};
    const CLegacyPreset table[] = {{StoredValuesPreset, CParamsValues(2, stored), "Stored", nullptr},
                                   {StoredValuesPreset, CParamsValues(1, stored), "Short", nullptr},
                                   {RandomValuesPreset, CParamsValues(2, chosen), nullptr, nullptr},
                                   {7, CParamsValues(2, stored), "Unknown", nullptr}};
    instance.filter.legacyPresets = CLegacyPresets(4, table);
    Open({"factory/Ignored.preset", "user/a.preset"});
    EXPECT_EQ(Describe(presets->GetFactoryPresets(), presets->GetFactoryPresetsFolder()), "Factory Presets(Stored Short  Unknown)");

    auto& params = *instance.GetInputParams();
    const auto apply = [&](int index) {
        params.Get(0).SetValue(1);
        params.Get(1).SetValue(6);
        params.Get(2).SetValue(20);
        EXPECT_TRUE(presets->GetFactoryPresets().Get(index).Apply());
        EXPECT_EQ(presets->GetCurrentProgram(), index);
        return instance.GetValues();
    };
    CEventCounter gestures(params.Get(1).GetEndCaptureEvent());
    EXPECT_EQ(apply(0), "0.0 3.0 4.0");
    EXPECT_EQ(gestures.Take(), 1);
    EXPECT_EQ(apply(1), "0.0 3.0 10.");
    EXPECT_EQ(apply(3), "0.0 6.0 10.");
    apply(2);
    EXPECT_EQ(params.Get(1).GetValue(), 6);
    EXPECT_LT(params.Get(2).GetValue(), 10);

    EXPECT_TRUE(presets->GetUserPresets().Get(0).Apply());
    apply(0);
    EXPECT_EQ(Name() + Path(), "Stored") << "saving it must not replace the file of the one before";

    presets->SetCurrentProgram(4);
    EXPECT_EQ(Name(), "a");
    instance.filter.legacyPresets = CLegacyPresets();
    EXPECT_FALSE(presets->GetFactoryPresets().Get(0).Apply());
    EXPECT_EQ(presets->GetCurrentProgram(), 4);
}
