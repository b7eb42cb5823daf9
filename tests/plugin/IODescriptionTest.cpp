#include "plugin/IODescription.h"

#include <gtest/gtest.h>

#include <vector>

#include "audio/ProcessInfo.h"
#include "filters/dynamics/DynamicsInfo.h"

using namespace Nexel::Audio;

namespace {

using Buses = std::vector<DSP::CBusInfo>;

Buses MakeBuses(std::initializer_list<int> channels) {
    Buses buses;
    for (int count : channels)
        buses.emplace_back("Bus", count);
    return buses;
}

DSP::CIOConfiguration MakeConfiguration(std::initializer_list<int> inputs, std::initializer_list<int> outputs) {
    const Buses in = MakeBuses(inputs), out = MakeBuses(outputs);
    return {static_cast<int>(in.size()), static_cast<int>(out.size()), in.data(), out.data(), "Layout"};
}

std::vector<int> List(const std::vector<DSP::CIOConfiguration>& configurations) {
    const DSP::CProcessInfo process(static_cast<int>(configurations.size()), configurations.data(), 0);
    const auto indices = Plugin::ListDistinctIOConfigurations(process);
    return {indices.begin(), indices.end()};
}

}

TEST(IODescription, ResolvesMissingChannelCounts) {
    for (auto [in, out, resolvedIn, resolvedOut] : {std::array{0, 0, 2, 2}, {0, 1, 1, 1}, {2, 0, 2, 2}, {4, 2, 4, 2}}) {
        Plugin::ResolveChannelCounts(in, out);
        EXPECT_EQ(in, resolvedIn);
        EXPECT_EQ(out, resolvedOut);
    }
}

TEST(IODescription, ListsTheRichestConfigurationOfEachLayout) {
    EXPECT_EQ(List({}), std::vector{0}) << "the process itself";
    EXPECT_EQ(List({MakeConfiguration({2}, {2}), MakeConfiguration({2, 1}, {2})}), std::vector{1});
    EXPECT_EQ(List({MakeConfiguration({2, 1}, {2}), MakeConfiguration({2}, {2, 2, 2})}), std::vector{0});
    EXPECT_EQ(List({MakeConfiguration({2}, {2}), MakeConfiguration({2}, {2, 6})}), std::vector{1});
    EXPECT_EQ(List({MakeConfiguration({4}, {2}), MakeConfiguration({2}, {2}), MakeConfiguration({2}, {1})}), (std::vector{2, 1, 0}))
        << "in the order of their channels";
    EXPECT_EQ(List({MakeConfiguration({9}, {2}), MakeConfiguration({10}, {2}), MakeConfiguration({2, 0}, {2})}), std::vector{0});
}

TEST(IODescription, OffersTheDynamicsProcessorsWithTheirSideChain) {
    for (const DSP::IProcessInfo* process :
         {&PluginsFilters::GetDynamicsProcessInfo<1>(), &PluginsFilters::GetDynamicsProcessInfo<2>()}) {
        const auto indices = Plugin::ListDistinctIOConfigurations(*process);
        EXPECT_EQ(std::vector(indices.begin(), indices.end()), (std::vector{0, 1}));
        EXPECT_TRUE(Plugin::SupportsSideChain(*process));
    }
}
