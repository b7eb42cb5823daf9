#include <benchmark/benchmark.h>

#include "core/Command.h"
#include "core/EventProvider.h"

using namespace Nexel;

namespace {

struct SCounter {
    void Count() { benchmark::DoNotOptimize(++count); }
    int count = 0;
};

/// One change event with listeners: every observable value pays this whenever it changes.
template <class EventProvider>
void NotifyListeners(benchmark::State& state) {
    SCounter counter;
    Core::TCommand<SCounter> listener(&counter, &SCounter::Count);
    EventProvider event;
    for (int i = 0; i < state.range(0); ++i)
        event.AddListener(listener);
    for (auto _ : state)
        event.Notify();
}

}

BENCHMARK(NotifyListeners<Core::CEventProvider>)->Arg(0)->Arg(10);
BENCHMARK(NotifyListeners<System::CMTEventProvider>)->Arg(0)->Arg(10);
