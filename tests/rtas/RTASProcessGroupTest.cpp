#include "rtas/RTASProcessGroup.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/rtas/Codes.h"

using namespace Nexel::Audio;
using namespace NexelExt::RTASPlugin;

namespace {

DSP::CFilterProductInfo MakeProduct(const char* name, const char* shortName) {
    return {"Maker", name, "4.1", "", "", DSP::DynamicsProduct, shortName};
}

struct SType {
    std::uint32_t code;
    std::int32_t input, output;
    std::vector<std::int32_t> properties;

    bool operator==(const SType&) const = default;
};

void PrintTo(const SType& type, std::ostream* stream) {
    *stream << std::hex << type.code << std::dec << " " << type.input << "/" << type.output << " "
            << testing::PrintToString(type.properties);
}

std::vector<SType> Declare(const DSP::IProcessInfo& process) {
    CRTASProcessGroup group(FourCharCode("test"), nullptr, MakeProduct("Name", "Name"), process, 1);
    group.InitializeGroup();
    std::vector<SType> types;
    for (const auto& type : group.GetTypes()) {
        EXPECT_EQ(type->GetGroupCode(), FourCharCode("test"));
        EXPECT_EQ(type->GetCategory(), 2);
        EXPECT_EQ(type->GetKind(), 6);
        types.push_back({type->GetCode(), type->GetInputStemFormat(), type->GetOutputStemFormat(), type->GetProperties()});
    }
    return types;
}

/// One configuration, known by the channels of its buses.
DSP::CProcessInfo MakeProcess(const std::vector<int>& inputs, const std::vector<int>& outputs) {
    std::vector<DSP::CBusInfo> buses;
    for (const std::vector<int>* side : {&inputs, &outputs}) {
        for (int channels : *side)
            buses.emplace_back("Bus", channels);
    }
    const DSP::CIOConfiguration configuration(static_cast<int>(inputs.size()), static_cast<int>(outputs.size()), buses.data(),
                                              buses.data() + inputs.size(), "Layout");
    return {1, &configuration, 0};
}

}

TEST(RTASProcessGroup, NamesTheProductForEveryWidth) {
    const struct {
        const char* name;
        const char* shortName;
        const char* names;
    } cases[] = {
        {"Tarvel's Dadizedu 4(Stereo)", "TV Dadizedu 4(Stereo)", "Tarvel's Dadizedu 4\nTV Dadizedu 4\nTV Dadizedu4\nTVDadzd4\nTVD4"},
        {"Tarvel's Dadizedu 4(Mono)", "TV Dadizedu 4(Mono)", "Tarvel's Dadizedu 4 M\nTV Dadizedu 4\nTV Dadizedu4\nTVDadzd4\nTVD4"},
        {"Gain (Dual)", "Gain(Dual)", "Gain Dual\nGain Dual\nGain Dual\nGainDual\nGnDl"},
    };
    for (const auto& item : cases)
        EXPECT_STREQ(BuildHostNames(MakeProduct(item.name, item.shortName)).GetString(), item.names);
}

TEST(RTASProcessGroup, DeclaresATypeForEachLayoutAndVariant) {
    const std::vector<std::int32_t> common = {8, 48, 55, 60};
    std::vector<std::int32_t> sideChain = common, auxiliary = common;
    sideChain.push_back(5);
    auxiliary.push_back(41);

    EXPECT_EQ(Declare(DSP::CProcessInfo()), (std::vector<SType>{{FourCharCode("0000"), 1, 1, common}}));
    EXPECT_EQ(Declare(MakeProcess({6}, {6})),
              (std::vector<SType>{{FourCharCode("0000"), 6, 6, common}, {FourCharCode("0001"), 7, 7, common}}));
    EXPECT_EQ(Declare(MakeProcess({2, 1}, {2})), (std::vector<SType>{{FourCharCode("0000"), 1, 1, sideChain}}));
    EXPECT_EQ(Declare(MakeProcess({1}, {1, 2})), (std::vector<SType>{{FourCharCode("0000"), 0, 0, auxiliary}}));
    EXPECT_EQ(Declare(MakeProcess({9}, {2})), std::vector<SType>{});
}

TEST(RTASProcessGroup, KnowsTheHostsLayouts) {
    const std::int32_t formats[2][10] = {{-1, 0, 1, 2, 3, 5, 6, 8, 10, -100}, {-100, -100, -100, -100, 4, -100, 7, 9, -100, -100}};
    for (int variant : {0, 1}) {
        for (int channels = 0; channels < 10; ++channels) {
            const std::int32_t format = GetStemFormat(channels, variant);
            EXPECT_EQ(format, formats[variant][channels]) << channels;
            EXPECT_EQ(GetStemChannelCount(format), format == kRTASStemUnknown ? -1 : channels);
        }
    }
}
