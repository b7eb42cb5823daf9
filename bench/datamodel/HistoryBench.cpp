#include <benchmark/benchmark.h>

#include <malloc.h>

#include <string>
#include <vector>

#include "core/ISerializable.h"
#include "datamodel/IncrementalMemDataObject.h"

namespace {

using namespace Nexel::Serialization;

/// About what a plug-in saves: a few hundred parameters and a sound of one megabyte.
class CPluginState : public ISerialize {
public:
    CPluginState() : m_values(300), m_sound(1 << 20) {
        for (std::size_t i = 0; i < m_values.size(); ++i)
            m_names.push_back("parameter" + std::to_string(i));
    }
    void Change() { m_values[7] += 1.0; }
    bool Serialize(IWriteDataStream& stream) const override {
        for (std::size_t i = 0; i < m_values.size(); ++i)
            stream.WriteDouble(m_names[i].c_str(), m_values[i]);
        return stream.WriteData("sound", m_sound.data(), static_cast<unsigned>(m_sound.size()));
    }

private:
    std::vector<std::string> m_names;
    std::vector<double> m_values;
    std::vector<char> m_sound;
};

enum ESnapshot { kFirst, kOneChange, kUnchanged };

/// Taking one undo snapshot, and the memory that it takes beside the one before.
void TakeSnapshot(benchmark::State& state) {
    CPluginState plugin;
    CIncrementalMemDataObject previous;
    plugin.Serialize(previous);
    if (state.range(0) == kOneChange)
        plugin.Change();

    std::size_t bytes = 0;
    for (auto _ : state) {
        const std::size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        CIncrementalMemDataObject snapshot(state.range(0) == kFirst ? nullptr : &previous, false, nullptr);
        plugin.Serialize(snapshot);
        bytes = mallinfo2().uordblks + mallinfo2().hblkhd - before;
        if (snapshot.IsUnchanged() != (state.range(0) == kUnchanged))
            state.SkipWithError("wrong sharing");
    }
    state.counters["bytes"] = static_cast<double>(bytes);
}
BENCHMARK(TakeSnapshot)->ArgName("first/change/unchanged")->Arg(kFirst)->Arg(kOneChange)->Arg(kUnchanged);

}
