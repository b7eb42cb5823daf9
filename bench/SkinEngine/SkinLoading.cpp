#include <benchmark/benchmark.h>

#include <string>

#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/SkinModel.h"
#include "core/MemMessageLog.h"
#include "tests/core/ManualTime.h"

// What a user waits for when a skin opens, without its widgets.

namespace Nexel::AppEngine {
namespace {

struct SHandler {
    bool Begin(const Containers::IConstNamedAttributes&) { return true; }
    bool End() { return true; }
};

/// 10000 elements that come from a template, with variables in their attributes.
void ReadElements(benchmark::State& state) {
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser(log);
    SHandler handler;
    parser.AddElementHandler("SKIN", &handler, &SHandler::Begin, &SHandler::End);
    parser.AddElementHandler("KNOB", &handler, &SHandler::Begin, &SHandler::End);
    for (auto _ : state)
        parser.ParseString("<SKIN><VARIABLE id='w' value='24'/><TEMPLATE id='T'><KNOB id='knob$id$' param_id='$param$'"
                           " width='$w$' height='$w$' image='images/knob.png' image_hover='images/knob_hover.png'/></TEMPLATE>"
                           "<REPEAT count='10000'><T id='$index$' param='dsp.input$index$'/></REPEAT></SKIN>");
    state.SetItemsProcessed(state.iterations() * 10000);
}
BENCHMARK(ReadElements)->Unit(benchmark::kMillisecond);

/// 1000 parameters, each with a formula and a link.
void BuildModel(benchmark::State& state) {
    for (auto _ : state) {
        Tests::CManualTimerProvider timers;
        Tests::CManualInvoker thread;
        CoreUtilities::CMemMessageLog log;
        CSkinModel model(timers, thread, &log);
        CSkinParser parser(log);
        CSkinModelFactory factory(log, parser, model);
        factory.ParseText("<MODEL><REPEAT count='1000'><PARAM id='p$index$' max='1'/><PARAM id='q$index$' max='2'/>"
                          "<FORMULA_PARAM id='f$index$' formula='2*p$index$'/><PARAM_LINK from='f$index$' to='q$index$'/>"
                          "</REPEAT></MODEL>",
                          true);
        if (!model.GetObjects().GetObject("f999"))
            state.SkipWithError("The model is not complete.");
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(BuildModel)->Unit(benchmark::kMillisecond);

}
}
