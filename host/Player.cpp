#include "host/Player.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <exception>
#include <fstream>
#include <iterator>
#include <ostream>
#include <semaphore>
#include <thread>

#include "host/EditorWindow.h"
#include "host/Error.h"
#include "host/Instance.h"
#include "host/NewFile.h"
#include "host/SoundFile.h"

namespace Host {

namespace {

using Clock = std::chrono::steady_clock;

constexpr double kTempo = 120.0;
constexpr int32_t kRateWithoutFile = 44100;
constexpr auto kLongestWait = std::chrono::milliseconds(20);
constexpr auto kProgressInterval = std::chrono::milliseconds(500);
/// In which an editor has seen the last of what the plug-in did.
constexpr auto kEditorDelay = std::chrono::milliseconds(400);

std::string Format(const char* format, auto... values) {
    char text[256];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

/// Without the sign that a value just below 0 would leave.
std::string FormatLevel(double decibels) {
    return Format("%6.1f dB", std::round(decibels * 10) / 10 + 0.0);
}

std::string CountChannels(int32_t count) {
    return std::to_string(count) + (count == 1 ? " channel" : " channels");
}

std::string FormatDuration(double seconds) {
    const auto whole = static_cast<int64_t>(seconds);
    if (whole >= 3600)
        return Format("%d:%02d:%02d h", static_cast<int>(whole / 3600), static_cast<int>(whole / 60 % 60),
                      static_cast<int>(whole % 60));
    return whole >= 60 ? Format("%d:%02d min", static_cast<int>(whole / 60), static_cast<int>(whole % 60)) : Format("%.1f s", seconds);
}

/// Buffers for a number of channels, and the array of pointers that plug-ins take.
class Buffers {
public:
    Buffers(int32_t channels, int32_t frames) : m_samples(static_cast<size_t>(channels) * frames) {
        for (int32_t i = 0; i < channels; ++i)
            m_channels.push_back(m_samples.data() + static_cast<size_t>(i) * frames);
    }

    float** Get() { return m_channels.data(); }

private:
    std::vector<float> m_samples;
    std::vector<float*> m_channels;
};

class LevelMeter {
public:
    void Add(const float* const* channels, int32_t channelCount, int32_t first, int32_t frames) {
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            for (int32_t i = first; i < first + frames; ++i) {
                const double sample = channels[channel][i];
                m_peak = std::max(m_peak, std::abs(sample));
                m_energy += sample * sample;
            }
        }
        m_count += static_cast<int64_t>(channelCount) * frames;
    }

    double GetPeak() const { return m_peak; }

    std::string Describe() const {
        if (m_peak <= 0)
            return "silence";
        return "peak " + FormatLevel(20 * std::log10(m_peak)) + ", average " +
               FormatLevel(10 * std::log10(m_energy / static_cast<double>(m_count)));
    }

private:
    double m_peak = 0;
    double m_energy = 0;
    int64_t m_count = 0;
};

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

std::vector<char> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    if (!file.is_open() || file.bad())
        throw Error("there is no file " + path + " that can be read");
    return bytes;
}

void WriteFile(const std::string& path, const std::vector<char>& bytes) {
    NewFile target(path);
    std::ofstream file(target.GetPathToWrite(), std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file)
        throw Error(path + " can't be written");
    target.Finish();
}

/// Nobody wants to lose a recording for what a plug-in made of it.
void KeepSounds(const Options& options) {
    for (const std::string& read : {options.input, options.sideChain})
        for (const std::string& written : {options.output, options.saveState, options.outputs, options.editorPicture})
            if (std::error_code ignored; std::filesystem::equivalent(read, written, ignored))
                throw Error(written + " is to be read and written; what is written needs another name");
}

/// What the options say before anything plays.
void SetUpInstance(const Options& options, Instance& instance, int32_t sampleRate) {
    instance.SetSampleRate(sampleRate);
    instance.Reinitialize();
    if (!options.loadState.empty())
        instance.LoadState(ReadFile(options.loadState));
    // Later, the echoes of the state's values would replace the settings.
    instance.EchoValues();
    for (const ControlOption& option : options.controls) {
        const Instance::Control& control = instance.FindControl(option.name);
        instance.ChangeControl(control.number, instance.ParseValue(control, option.value));
    }
}

void RequireScreen(const Options& options, const EditorWindow& editor) {
    if (options.showEditor && !editor.IsOnScreen())
        throw Error("there is no display to show the editor on");
}

/// Lets the editor follow the plug-in for that time, or until the user closes it.
void RunEditor(const Bundle& bundle, Instance& instance, EditorWindow& editor, std::chrono::milliseconds time,
               const std::atomic<bool>& stop) {
    const Clock::time_point end = Clock::now() + time;
    while (Clock::now() < end && !stop && editor.Update()) {
        bundle.RunMainLoop();
        instance.EchoValues();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

/// A plug-in learns of new values, and shows what follows from them, only while blocks come.
void PlaySilence(const std::stop_token& stop, Instance& instance, int32_t frames) {
    Buffers inputs(instance.GetInputChannelCount(), frames);
    Buffers outputs(instance.GetOutputChannelCount() + instance.GetAuxiliaryChannelCount(), frames);
    while (!stop.stop_requested()) {
        SRTASBlock block{};
        block.inputs = inputs.Get();
        block.outputs = outputs.Get();
        block.frames = frames;
        instance.Render(block);
        std::this_thread::sleep_for(std::chrono::duration<double>(static_cast<double>(frames) / kRateWithoutFile));
    }
}

/// One line a block, with what the plug-in measured.
class MeterFile {
public:
    MeterFile(const std::string& path, const Instance& instance)
        : m_target(path), m_instance(instance), m_file(m_target.GetPathToWrite()) {
        m_file << "frames";
        for (const Instance::Control& control : instance.GetControls())
            if (control.isOutput)
                m_file << ',' << Quote(control.name);
        m_file << '\n';
    }

    void Write(int64_t frames) {
        m_file << frames;
        for (const Instance::Control& control : m_instance.GetControls())
            if (control.isOutput)
                m_file << ',' << GetNumber(m_instance.GetText(control.number, m_instance.GetValue(control.number)));
        m_file << '\n';
    }

    void Finish() {
        m_file.close();
        if (!m_file)
            throw Error(m_target.GetName() + " can't be written");
        m_target.Finish();
    }

private:
    static std::string Quote(std::string text) {
        if (text.find_first_of(",\"") == text.npos)
            return text;
        for (size_t i = 0; (i = text.find('"', i)) != text.npos; i += 2)
            text.insert(i, 1, '"');
        return '"' + text + '"';
    }

    /// The text without its unit, when it begins with a number.
    static std::string GetNumber(const std::string& text) {
        const size_t start = text.starts_with('+') ? 1 : 0;
        const size_t end = text.find_first_not_of("-0123456789.", start);
        return text.find_first_of("0123456789") < end ? text.substr(start, end - start) : Quote(text);
    }

    NewFile m_target;
    const Instance& m_instance;
    std::ofstream m_file;
};

/// The song's way through the plug-in. The sound has a thread of its own; between two blocks it lets the main thread do what
/// belongs there, whenever there is something: so the result doesn't depend on which of the two is faster.
class Session {
public:
    Session(const Options& options, SoundReader& input)
        : m_options(options),
          m_input(input),
          m_bundle(options.bundle),
          m_channels(input.GetChannelCount()),
          m_instance(m_bundle, {ChooseType(m_bundle, options.input, m_channels, !options.sideChain.empty()), options.blockSize,
                                !options.sideChain.empty()}),
          m_inputBuffers(m_channels + 1, options.blockSize),
          m_outputBuffers(m_channels + m_instance.GetAuxiliaryChannelCount(), options.blockSize) {
        if (!options.sideChain.empty())
            OpenSideChain();
        SetUpInstance(options, m_instance, input.GetSampleRate());
        for (const AutomationOption& option : options.automation) {
            const Instance::Control& control = m_instance.FindControl(option.name);
            // Values between the two lie inside the range when these do.
            for (double end : {option.from, option.to})
                m_instance.ParseValue(control, FormatNumber(end));
            m_automation.push_back({&control, option.from, option.to});
        }
        CollectMIDI();
        m_instance.EchoValues();

        m_latency = m_instance.GetLatency();
        m_total = input.GetFrameCount() > 0 ? input.GetFrameCount() + m_latency : 0;
        m_blockCount = (m_total + options.blockSize - 1) / options.blockSize;
        for (const Instance::Control& control : m_instance.GetControls())
            if (control.isOutput && control.name.find("GR") != control.name.npos)
                m_reductions.push_back({control.number, m_instance.GetValue(control.number)});
    }

    void Run(std::ostream* progress, const std::atomic<bool>& stop) {
        SoundWriter output(m_options.output, m_channels, m_input.GetSampleRate(), m_input.GetFrameCount());
        std::unique_ptr<MeterFile> meters;
        if (!m_options.outputs.empty())
            meters = std::make_unique<MeterFile>(m_options.outputs, m_instance);
        m_waitsEachBlock = meters || !m_automation.empty();
        std::unique_ptr<EditorWindow> editor;
        if (m_options.showEditor || !m_options.editorPicture.empty()) {
            editor = std::make_unique<EditorWindow>(m_instance, m_bundle.GetName());
            RequireScreen(m_options, *editor);
        }
        m_playsInRealTime = m_options.showEditor;

        const Clock::time_point start = Clock::now();
        std::thread sound([&] { PlaySound(output); });
        Clock::time_point nextProgress = start + 2 * kProgressInterval;
        int64_t metered = 0;
        for (bool isPlaying = true; isPlaying;) {
            if (m_mainTurn.try_acquire_for(kLongestWait)) {
                isPlaying = !m_isFinished;
                try {
                    m_instance.EchoValues();
                    if (meters && m_done > metered)
                        meters->Write(metered = m_done);
                    if (isPlaying)
                        Automate();
                } catch (...) {
                    m_failure = std::current_exception();
                    m_shouldStop = true;
                }
                if (isPlaying)
                    m_soundTurn.release();
            }
            m_bundle.RunMainLoop();
            if (editor && !editor->Update()) {
                SaveEditorPicture(*editor);
                editor.reset();
                m_playsInRealTime = false;
            }
            if (stop)
                m_shouldStop = true;
            if (progress && Clock::now() >= nextProgress) {
                nextProgress = Clock::now() + kProgressInterval;
                *progress << "\r" << 100 * m_done / m_total << " % of " << FormatDuration(GetDuration()) << "  " << std::flush;
                m_showedProgress = true;
            }
        }
        sound.join();
        m_playingTime = std::chrono::duration<double>(Clock::now() - start).count();
        if (progress && m_showedProgress)
            *progress << "\r" << std::string(40, ' ') << "\r" << std::flush;
        if (m_failure)
            std::rethrow_exception(m_failure);
        if (stop)
            throw Error("stopped; nothing was written");

        if (editor) {
            RunEditor(m_bundle, m_instance, *editor, kEditorDelay, stop);
            SaveEditorPicture(*editor);
        }
        if (meters)
            meters->Finish();
        if (!m_options.saveState.empty())
            WriteFile(m_options.saveState, m_instance.SaveState());
        output.Finish();
    }

    void Report(std::ostream& report) const {
        report << m_options.input << ": " << FormatDuration(GetDuration()) << ", " << CountChannels(m_channels) << ", "
               << m_input.GetSampleRate() << " Hz\n"
               << "before  " << m_before.Describe() << "\n"
               << "after   " << m_after.Describe() << (m_after.GetPeak() > 1.0 ? ", louder than most players can play" : "") << "\n";
        const auto largest = std::min_element(m_reductions.begin(), m_reductions.end(),
                                              [](const Reduction& a, const Reduction& b) { return a.lowest < b.lowest; });
        if (largest != m_reductions.end())
            report << "largest gain reduction " << m_instance.GetText(largest->control, largest->lowest) << "\n";
        if (m_total > 0 && m_playingTime > 0)
            report << Format("%.0f times faster than real time\n", GetDuration() / m_playingTime);
    }

private:
    struct Automation {
        const Instance::Control* control;
        double from;
        double to;
    };

    struct Reduction {
        int32_t control;
        int32_t lowest;
    };

    double GetDuration() const { return static_cast<double>(m_input.GetFrameCount()) / m_input.GetSampleRate(); }

    void SaveEditorPicture(const EditorWindow& editor) const {
        if (!m_options.editorPicture.empty())
            editor.SavePicture(m_options.editorPicture);
    }

    static std::string FormatNumber(double value) { return Format("%.9g", value); }

    void OpenSideChain() {
        m_sideChain = std::make_unique<SoundReader>(m_options.sideChain);
        if (m_sideChain->GetSampleRate() != m_input.GetSampleRate())
            throw Error(m_options.sideChain + " has " + std::to_string(m_sideChain->GetSampleRate()) + " Hz, but " + m_options.input +
                        " has " + std::to_string(m_input.GetSampleRate()) + " Hz");
        m_sideChainBuffers = std::make_unique<Buffers>(m_sideChain->GetChannelCount(), m_options.blockSize);
    }

    void CollectMIDI() {
        for (const MIDIOption& option : m_options.midi) {
            const double frame = std::round(option.seconds * m_input.GetSampleRate());
            if (frame >= static_cast<double>(m_input.GetFrameCount()))
                throw Error(Format("the MIDI message at %g s comes after the end of ", option.seconds) + m_options.input);
            MIDIMessage message{static_cast<int64_t>(frame), {}};
            message.packet.length = static_cast<int32_t>(option.bytes.size());
            std::copy(option.bytes.begin(), option.bytes.end(), message.packet.data);
            m_midi.push_back(message);
        }
        std::stable_sort(m_midi.begin(), m_midi.end(), [](const MIDIMessage& a, const MIDIMessage& b) { return a.frame < b.frame; });
        m_packets.resize(m_midi.size());
    }

    void Automate() {
        const int64_t block = m_done / m_options.blockSize;
        for (const Automation& automation : m_automation) {
            const double share = m_blockCount > 1 ? static_cast<double>(block) / static_cast<double>(m_blockCount - 1) : 0.0;
            const std::string value = FormatNumber(automation.from + (automation.to - automation.from) * share);
            m_instance.ChangeControl(automation.control->number, m_instance.ParseValue(*automation.control, value));
        }
    }

    void PlaySound(SoundWriter& output) {
        const Clock::time_point start = Clock::now();
        try {
            while (m_done < m_total && !m_shouldStop) {
                if (m_waitsEachBlock || m_instance.HasEvents()) {
                    m_mainTurn.release();
                    m_soundTurn.acquire();
                    if (m_shouldStop)
                        break;
                }
                if (m_playsInRealTime)
                    std::this_thread::sleep_until(start + std::chrono::microseconds(m_done * 1000000 / m_input.GetSampleRate()));
                PlayBlock(output, static_cast<int32_t>(std::min<int64_t>(m_options.blockSize, m_total - m_done)));
            }
        } catch (...) {
            m_failure = std::current_exception();
        }
        m_isFinished = true;
        m_mainTurn.release();
    }

    void PlayBlock(SoundWriter& output, int32_t frames) {
        const int32_t read = m_input.Read(m_inputBuffers.Get(), frames);
        m_before.Add(m_inputBuffers.Get(), m_channels, 0, read);
        if (m_sideChain)
            ReadSideChain(frames);

        const int64_t position = m_done;
        const double ticksPerSample = kTempo / 60 * kRTASTicksPerQuarterNote / m_input.GetSampleRate();
        const SRTASTransport transport{kTempo, 4, 4, 1, 0, position, std::llround(static_cast<double>(position) * ticksPerSample),
                                       0,      0};
        const SRTASMIDITiming timing{position, position};
        SRTASBlock block{};
        block.inputs = m_inputBuffers.Get();
        block.outputs = m_outputBuffers.Get();
        block.frames = frames;
        block.transport = &transport;
        block.midiTiming = &timing;
        block.midiInput = m_packets.data();
        for (; m_nextMIDI < m_midi.size() && m_midi[m_nextMIDI].frame < position + frames; ++m_nextMIDI) {
            SRTASMIDIPacket& packet = m_packets[block.midiInputCount++];
            packet = m_midi[m_nextMIDI].packet;
            packet.time = static_cast<uint32_t>(m_midi[m_nextMIDI].frame - position);
        }
        m_instance.Render(block);

        // What comes out before the latency is over belongs to nothing in the file.
        const auto early = static_cast<int32_t>(std::clamp<int64_t>(m_latency - position, 0, frames));
        std::vector<const float*> rest(m_outputBuffers.Get(), m_outputBuffers.Get() + m_channels);
        for (const float*& channel : rest)
            channel += early;
        output.Write(rest.data(), frames - early);
        m_after.Add(rest.data(), m_channels, 0, frames - early);
        for (Reduction& reduction : m_reductions)
            reduction.lowest = std::min(reduction.lowest, m_instance.GetValue(reduction.control));
        m_done = position + frames;
    }

    /// The side chain is one channel: of a file with more it hears the average.
    void ReadSideChain(int32_t frames) {
        float** const channels = m_sideChainBuffers->Get();
        m_sideChain->Read(channels, frames);
        float* const sideChain = m_inputBuffers.Get()[m_channels];
        const int32_t count = m_sideChain->GetChannelCount();
        for (int32_t i = 0; i < frames; ++i) {
            float sum = 0;
            for (int32_t channel = 0; channel < count; ++channel)
                sum += channels[channel][i];
            sideChain[i] = sum / static_cast<float>(count);
        }
    }

    struct MIDIMessage {
        int64_t frame;
        SRTASMIDIPacket packet;
    };

    const Options& m_options;
    SoundReader& m_input;
    Bundle m_bundle;
    int32_t m_channels;
    Instance m_instance;
    Buffers m_inputBuffers;
    Buffers m_outputBuffers;
    std::unique_ptr<SoundReader> m_sideChain;
    std::unique_ptr<Buffers> m_sideChainBuffers;
    std::vector<Automation> m_automation;
    std::vector<MIDIMessage> m_midi;
    std::vector<SRTASMIDIPacket> m_packets;
    size_t m_nextMIDI = 0;
    int64_t m_latency = 0;
    int64_t m_total = 0; ///< frames to play, the latency's included
    int64_t m_blockCount = 0;
    std::vector<Reduction> m_reductions;
    LevelMeter m_before;
    LevelMeter m_after;

    bool m_waitsEachBlock = false;
    bool m_showedProgress = false;
    double m_playingTime = 0;
    std::counting_semaphore<> m_mainTurn{0};
    std::binary_semaphore m_soundTurn{0};
    std::atomic<int64_t> m_done{0};
    std::atomic<bool> m_shouldStop{false};
    std::atomic<bool> m_playsInRealTime{false};
    bool m_isFinished = false; ///< passes with the main thread's turn, as the failure
    std::exception_ptr m_failure;
};

std::string GetFirstLine(const char* text) {
    return std::string(text, std::strcspn(text, "\n"));
}

}

void Play(const Options& options, std::ostream& report, std::ostream* progress, const std::atomic<bool>& stop) {
    SoundReader input(options.input);
    KeepSounds(options);
    Session session(options, input);
    session.Run(progress, stop);
    session.Report(report);
}

void ShowEditor(const Options& options, const std::atomic<bool>& stop) {
    Bundle bundle(options.bundle);
    const Instance::Setup setup;
    Instance instance(bundle, setup);
    SetUpInstance(options, instance, kRateWithoutFile);
    const std::jthread silence(PlaySilence, std::ref(instance), setup.maximumBlockSize);
    EditorWindow editor(instance, bundle.GetName());
    RequireScreen(options, editor);
    RunEditor(bundle, instance, editor, options.showEditor ? std::chrono::hours(24 * 365) : kEditorDelay, stop);
    if (!options.editorPicture.empty())
        editor.SavePicture(options.editorPicture);
    if (!options.saveState.empty())
        WriteFile(options.saveState, instance.SaveState());
}

void ShowFile(const Options& options, std::ostream& report) {
    const SoundReader input(options.input);
    report << input.GetChannelCount() << ' ' << input.GetSampleRate() << ' ' << input.GetFrameCount() << '\n';
}

void List(const Options& options, std::ostream& report) {
    Bundle bundle(options.bundle);
    report << GetFirstLine(bundle.GetGroup().names) << " by " << bundle.GetGroup().manufacturer << "\n\nChannels\n";
    for (const SRTASTypeInfo& type : bundle.GetTypes()) {
        const int32_t* const end = type.properties + type.propertyCount;
        report << Format("  %d in, %d out", GetStemChannelCount(type.inputStemFormat), GetStemChannelCount(type.outputStemFormat))
               << (std::find(type.properties, end, kRTASPropertySideChain) != end ? ", side chain\n" : "\n");
    }
    if (bundle.GetTypes().empty())
        return;

    Instance instance(bundle, {});
    instance.SetSampleRate(kRateWithoutFile);
    instance.Reinitialize();
    size_t width = 0;
    for (const Instance::Control& control : instance.GetControls())
        width = std::max(width, control.name.size());
    for (bool outputs : {false, true}) {
        report << (outputs ? "\nMeters\n" : "\nControls, their values now and what they take\n");
        for (const Instance::Control& control : instance.GetControls()) {
            if (control.isOutput != outputs)
                continue;
            report << Format("  %-*s", static_cast<int>(width), control.name.c_str());
            if (!outputs)
                report << Format("  %-12s", instance.GetText(control.number, instance.GetValue(control.number)).c_str());
            report << "  " << instance.DescribeRange(control) << "\n";
        }
    }
}

}
