#include "host/ShowEditor.h"

#include <thread>

#include "host/Buffers.h"
#include "host/Error.h"
#include "host/Results.h"
#include "host/Settings.h"

namespace Host {

namespace {

using Clock = std::chrono::steady_clock;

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

}

void ShowEditor(const Options& options, const std::atomic<bool>& stop) {
    Results results(options);
    Bundle bundle(options.bundle);
    const Instance::Setup setup;
    Instance instance(bundle, setup);
    SetUpInstance(options, instance, kRateWithoutFile);
    const std::jthread silence(PlaySilence, std::ref(instance), setup.maximumBlockSize);
    {
        EditorWindow editor(bundle, instance, stop);
        RequireScreen(options, editor);
        RunEditor(bundle, instance, editor, options.showEditor ? std::chrono::hours(24 * 365) : kEditorDelay, stop);
        if (results.picture)
            results.picture->Write(editor.GetPicture());
    }
    // Only now: what was being typed counts when the editor closes.
    instance.EchoValues();
    if (results.state)
        results.state->Write(instance.SaveState());
    results.Finish();
}

void RequireScreen(const Options& options, const EditorWindow& editor) {
    if (options.showEditor && !editor.IsOnScreen())
        throw Error("there is no display to show the editor on");
}

void RunEditor(const Bundle& bundle, Instance& instance, EditorWindow& editor, std::chrono::milliseconds time,
               const std::atomic<bool>& stop) {
    const Clock::time_point end = Clock::now() + time;
    while (Clock::now() < end && !stop && editor.Update()) {
        bundle.RunMainLoop();
        instance.EchoValues();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

}
