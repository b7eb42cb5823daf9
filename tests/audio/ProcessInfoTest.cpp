#include "audio/AudioInitParams.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/ProcessInfo.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Nexel::Audio::DSP;

namespace {

/// Each bus as its name, first channel and number of channels.
std::string Describe(const Nexel::Containers::IVector<IBusInfo>& buses) {
    std::string text;
    for (int i = 0; i < buses.GetCount(); ++i)
        text += std::string(buses.Get(i).GetName()) + " " + std::to_string(buses.Get(i).GetFirstChannel()) + "+" +
                std::to_string(buses.Get(i).GetChannelsCount()) + ";";
    return text;
}

}

TEST(IOConfiguration, SidesWithoutABusGetOneOverAllChannels) {
    const CIOConfiguration counts(3, 0, "Any");
    EXPECT_EQ(Describe(counts.GetInputBuses()), "Input 0+3;");
    EXPECT_EQ(Describe(counts.GetOutputBuses()), "");
    EXPECT_STREQ(counts.GetInputs().Get(2).GetName(), "In");

    CBusInfo buses[] = {CBusInfo("Main", 2), CBusInfo("Side Chain", 2)};
    buses[0].SetChannels(7, 2);
    const CIOConfiguration full(4, 2, "Full", nullptr, nullptr, 2, 0, buses);
    EXPECT_EQ(Describe(full.GetInputBuses()), "Main 0+2;Side Chain 2+2;");
    EXPECT_EQ(Describe(full.GetOutputBuses()), "Output 0+2;");
    EXPECT_EQ(Describe(CIOConfiguration(4, 0, "", nullptr, nullptr, 2, 0).GetInputBuses()), " 0+0; 0+0;");
}

TEST(IOConfiguration, BusesAloneGiveTheChannels) {
    const CBusInfo buses[] = {CBusInfo("A", 1), CBusInfo("B", 0), CBusInfo("C", 3)};
    const CIOConfiguration configuration(3, 0, buses, nullptr, "Buses");
    EXPECT_EQ(Describe(configuration.GetInputBuses()), "A 0+1;B 1+0;C 1+3;");
    EXPECT_EQ(configuration.GetInputs().GetCount(), 4);
}

TEST(IOConfiguration, EqualityLooksAtEverything) {
    const CIOConfiguration original(2, 2, "Name");
    CIOConfiguration copy{static_cast<const IIOConfiguration&>(original)};
    EXPECT_TRUE(copy.IsEqual(original));
    copy.GetOutputs().GetItem(1).SetComment("different");
    EXPECT_FALSE(copy.IsEqual(original));
    EXPECT_TRUE(copy == original);
    copy = original;
    copy.GetInputBuses().GetItem(0).SetChannels(1, 2);
    EXPECT_FALSE(copy.IsEqual(original));
    // Copying keeps the channels that the source reports.
    CIOConfiguration assigned;
    assigned.Copy(static_cast<const IIOConfiguration&>(copy));
    EXPECT_TRUE(assigned.IsEqual(copy));
}

TEST(ProcessInfo, OwnConfigurationHasTheMostChannels) {
    const CBusInfo buses[] = {CBusInfo("Main", 2), CBusInfo("Side Chain", 2)};
    const CIOConfiguration configurations[] = {CIOConfiguration(4, 2, "Side", nullptr, nullptr, 2, 0, buses),
                                               CIOConfiguration(4, 2, "Downmix"), CIOConfiguration(2, 2, "Plain")};
    CProcessInfo process(3, configurations, 1);
    EXPECT_STREQ(process.GetName(), "Main");
    EXPECT_EQ(process.GetInputs().GetCount(), 4);
    EXPECT_EQ(process.GetOutputs().GetCount(), 2);
    EXPECT_EQ(process.GetInputBuses().GetCount(), 0);

    const CProcessInfo copy{static_cast<const IProcessInfo&>(process)};
    EXPECT_TRUE(copy.IsEqual(process));
    EXPECT_EQ(copy.GetDefaultIOConfigurationIndex(), 1);
    ASSERT_EQ(copy.GetIOConfigurations().GetCount(), 3);
    EXPECT_TRUE(copy.GetIOConfigurations().GetItem(0).IsEqual(configurations[0]));

    process.UpdateMaxBuses();
    EXPECT_EQ(Describe(process.GetInputBuses()), "Main 0+2;Side Chain 2+2;");
    process.GetIOConfigurations().SetSize(0);
    process.UpdateMaxBuses();
    process.UpdateMaxChannels();
    EXPECT_EQ(process.GetInputBuses().GetCount(), 2);
    EXPECT_EQ(process.GetInputs().GetCount(), 0);
}

TEST(ProcessInfo, WithTheSameNumberOfBusesChannelsDecideAndThenTheFirst) {
    CIOConfiguration configurations[] = {CIOConfiguration(2, 2), CIOConfiguration(4, 2), CIOConfiguration(4, 2)};
    configurations[1].GetInputBuses().GetItem(0).SetName("Second");
    configurations[2].GetInputBuses().GetItem(0).SetName("Third");
    CProcessInfo process(3, configurations, 0);
    process.UpdateMaxBuses();
    EXPECT_EQ(Describe(process.GetInputBuses()), "Second 0+4;");
}

TEST(IOConfigurationMatching, FindsTheNearest) {
    const CBusInfo buses[] = {CBusInfo("Main", 2), CBusInfo("Side Chain", 2)};
    const CIOConfiguration configurations[] = {CIOConfiguration(2, 2), CIOConfiguration(4, 2, "Side", nullptr, nullptr, 2, 0, buses)};
    const CProcessInfo process(2, configurations, 0);
    struct {
        int inputs, outputs, inputBuses, outputBuses, best;
    } const cases[] = {{4, 2, 2, 1, 1}, {2, 2, 2, 1, 0}, {-1, -1, 1, 1, -1}, {2, 2, 1, 1, 0}, {2147483647, 2, 1, 1, -1}};
    for (const auto& c : cases)
        EXPECT_EQ(FindBestIOConfiguration(process, c.inputs, c.outputs, c.inputBuses, c.outputBuses), c.best)
            << c.inputs << " " << c.inputBuses;

    CAudioInitParams params;
    params.inputChannels = 3;
    params.outputChannels = 5;
    NarrowToBestIOConfiguration(process, params);
    EXPECT_EQ(params.inputChannels, 3);
    EXPECT_EQ(params.outputChannels, 2);
}

TEST(IOConfigurationMatching, MissingBusesNeverBeatEnoughInATie) {
    const auto withInputBuses = [](int count) {
        const std::vector<CBusInfo> buses(static_cast<std::size_t>(count));
        return CIOConfiguration(2, 0, "", nullptr, nullptr, count, 0, buses.data());
    };
    // Two buses are wanted; the own configuration is far off on channels.
    const CIOConfiguration enoughFirst[] = {withInputBuses(4), withInputBuses(1)};
    const CIOConfiguration lackingFirst[] = {withInputBuses(1), withInputBuses(2), withInputBuses(4)};
    const CIOConfiguration own(9, 0);
    EXPECT_EQ(FindBestIOConfiguration(CProcessInfo(own, 2, enoughFirst, 0), 2, 1, 2, 0), 0);
    EXPECT_EQ(FindBestIOConfiguration(CProcessInfo(own, 3, lackingFirst, 0), 2, 1, 2, 0), 1);
}

TEST(IOConfigurationMatching, ProcessWithoutAListOffersItself) {
    const CProcessInfo process(3, 0);
    EXPECT_EQ(FindBestIOConfiguration(process, 1, 1, 1, 1), -1);
    EXPECT_EQ(GetIOConfigurationsCount(process), 1);
    EXPECT_EQ(&GetIOConfiguration(process, 0), static_cast<const IIOConfiguration*>(&process));
    EXPECT_EQ(ToIOConfigurationIndex(process, 0), -1);
    EXPECT_EQ(&GetDefaultIOConfiguration(process), static_cast<const IIOConfiguration*>(&process));
}

TEST(IOConfigurationMatching, ChannelsWithoutABusCountAsOneBus) {
    CIOConfiguration configuration(3, 0);
    configuration.GetInputBuses().SetSize(0);
    EXPECT_EQ(GetInputBusesCount(configuration), 1);
    EXPECT_EQ(GetOutputBusesCount(configuration), 0);
    EXPECT_EQ(GetInputBusChannelsCount(configuration, 0), 3);
    EXPECT_EQ(GetInputBusChannelsCount(configuration, 1), 0);
    EXPECT_EQ(GetInputBus(configuration, 0), nullptr);
    const CProcessInfo process(1, &configuration, -1);
    EXPECT_EQ(GetMaxInputBusesCount(process), 0);
    EXPECT_EQ(GetMaxInputBusChannelsCount(process, 0), 3);
}
