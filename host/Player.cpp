#include "host/Player.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <ostream>
#include <thread>

#include "host/Automation.h"
#include "host/Error.h"
#include "host/Format.h"
#include "host/MeterFile.h"
#include "host/Results.h"
#include "host/Settings.h"
#include "host/ShowEditor.h"
#include "host/Song.h"
#include "host/SoundThread.h"

namespace Host {

namespace {

using Clock = std::chrono::steady_clock;

constexpr auto kProgressInterval = std::chrono::milliseconds(500);
constexpr auto kLongestSleep = std::chrono::milliseconds(20);
constexpr auto kMainLoopPause = std::chrono::milliseconds(2);

/// The layout whose main input and output have the file's channels.
int32_t ChooseType(const Bundle& bundle, const std::string& input, int32_t channels, bool wantsSideChain) {
    std::string layouts;
    bool fits = false;
    for (const SRTASTypeInfo& type : bundle.GetTypes()) {
        const int32_t inputs = GetStemChannelCount(type.inputStemFormat), outputs = GetStemChannelCount(type.outputStemFormat);
        if (inputs != outputs)
            continue;
        const int32_t* const end = type.properties + type.propertyCount;
        if (inputs == channels) {
            fits = true;
            if (!wantsSideChain || std::find(type.properties, end, kRTASPropertySideChain) != end)
                return type.index;
        }
        layouts += (layouts.empty() ? "" : " or ") + std::to_string(inputs);
    }
    if (fits)
        throw Error(bundle.GetName() + " has no side-chain input");
    throw Error(bundle.GetName() + " plays files of " + layouts + (layouts == "1" ? " channel, " : " channels, ") + input + " has " +
                std::to_string(channels));
}

/// A line of a terminal that tells how far the song is, when that takes a while.
class ProgressLine {
public:
    ProgressLine(std::ostream* terminal, double duration) : m_terminal(terminal), m_duration(duration) {}

    ~ProgressLine() {
        if (m_isShown)
            *m_terminal << "\r" << std::string(40, ' ') << "\r" << std::flush;
    }

    void Update(const Song& song) {
        if (!m_terminal || Clock::now() < m_next)
            return;
        m_next = Clock::now() + kProgressInterval;
        *m_terminal << "\r" << 100 * song.GetPosition() / std::max<int64_t>(song.GetLength(), 1) << " % of "
                    << FormatDuration(m_duration) << "  " << std::flush;
        m_isShown = true;
    }

private:
    std::ostream* m_terminal;
    double m_duration;
    Clock::time_point m_next = Clock::now() + 2 * kProgressInterval;
    bool m_isShown = false;
};

/// What the main thread does while a song plays, and the files that come of it.
class Session {
public:
    Session(const Options& options, SoundReader& input, Bundle& bundle, Instance& instance, Results& results,
            const std::atomic<bool>& stop)
        : m_options(options),
          m_input(input),
          m_bundle(bundle),
          m_instance(instance),
          m_results(results),
          m_automation(options.automation, instance),
          m_song(options, input, instance),
          m_output(*results.sound, input.GetChannelCount(), input.GetSampleRate(), input.GetFrameCount()),
          m_playsInRealTime(options.showEditor) {
        if (results.meters)
            m_meters.emplace(*results.meters, instance);
        if (options.showEditor || results.picture)
            RequireScreen(options, m_editor.emplace(bundle, instance, stop));
    }

    void Run(std::ostream* progress, const std::atomic<bool>& stop) {
        const Clock::time_point start = Clock::now();
        ProgressLine line(progress, GetDuration());
        SoundThread sound([this](SoundThread& thread) { PlaySound(thread); });
        Clock::time_point next = start;
        while (!stop && sound.TakeTurn([this] { PrepareBlock(); })) {
            // A slow editor takes its time at each look, so that the sound has to go on for more than one block in between.
            if (Clock::now() < next)
                continue;
            m_bundle.RunMainLoop();
            next = Clock::now() + kMainLoopPause;
            if (m_editor && !m_editor->Update())
                CloseEditor();
            line.Update(m_song);
        }
        if (stop)
            throw Error("stopped; nothing was written");
        FollowBlock();
        m_playingTime = std::chrono::duration<double>(Clock::now() - start).count();
        if (m_editor) {
            RunEditor(m_bundle, m_instance, *m_editor, kEditorDelay, stop);
            CloseEditor();
        }
    }

    void Finish() {
        if (m_meters)
            m_meters->Close();
        if (m_results.state)
            m_results.state->Write(m_instance.SaveState());
        m_output.Close();
        m_results.Finish();
    }

    void Report(std::ostream& report) const {
        report << m_options.input << ": " << FormatDuration(GetDuration()) << ", " << CountChannels(m_input.GetChannelCount()) << ", "
               << m_input.GetSampleRate() << " Hz\n";
        m_song.Report(report);
        if (m_song.GetLength() > 0 && m_playingTime > 0)
            report << Format("%.0f times faster than real time\n", GetDuration() / m_playingTime);
        report << "written to " << m_options.output << "\n";
    }

private:
    double GetDuration() const { return static_cast<double>(m_input.GetFrameCount()) / m_input.GetSampleRate(); }

    /// On the sound's thread.
    void PlaySound(SoundThread& thread) {
        const Clock::time_point start = Clock::now();
        while (m_song.GetPosition() < m_song.GetLength()) {
            if (m_meters || !m_options.automation.empty() || m_instance.HasEvents())
                thread.GiveTurn();
            if (thread.ShouldStop())
                break;
            // Not in one piece: a block may last long, and the editor can close before it.
            const Clock::time_point due = start + std::chrono::microseconds(m_song.GetPosition() * 1000000 / m_input.GetSampleRate());
            while (m_playsInRealTime && !thread.ShouldStop() && Clock::now() < due)
                std::this_thread::sleep_until(std::min(due, Clock::now() + kLongestSleep));
            m_song.PlayOn(m_output);
        }
    }

    void FollowBlock() {
        m_instance.EchoValues();
        if (m_meters && m_song.HasEndedBlock())
            m_meters->Write(m_song.GetPosition());
    }

    void PrepareBlock() {
        FollowBlock();
        const int64_t block = m_song.GetPosition() / m_options.blockSize, last = (m_song.GetLength() - 1) / m_options.blockSize;
        m_automation.MoveTo(last > 0 ? static_cast<double>(block) / static_cast<double>(last) : 0.0);
    }

    void CloseEditor() {
        if (m_results.picture)
            m_results.picture->Write(m_editor->GetPicture());
        m_editor.reset();
        m_playsInRealTime = false;
    }

    const Options& m_options;
    const SoundReader& m_input;
    const Bundle& m_bundle;
    Instance& m_instance;
    Results& m_results;
    Automation m_automation;
    Song m_song;
    SoundWriter m_output;
    std::optional<MeterFile> m_meters;
    std::optional<EditorWindow> m_editor;
    std::atomic<bool> m_playsInRealTime;
    double m_playingTime = 0;
};

}

void Play(const Options& options, std::ostream& report, std::ostream* progress, const std::atomic<bool>& stop) {
    SoundReader input(options.input);
    Results results(options);
    Bundle bundle(options.bundle);
    const bool hasSideChain = !options.sideChain.empty();
    Instance instance(bundle,
                      {ChooseType(bundle, options.input, input.GetChannelCount(), hasSideChain), options.blockSize, hasSideChain});
    instance.SetOffline();
    SetUpInstance(options, instance, input.GetSampleRate());

    Session session(options, input, bundle, instance, results, stop);
    session.Run(progress, stop);
    session.Finish();
    session.Report(report);
}

}
