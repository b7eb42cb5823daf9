#include "plugin/ControlPosition.h"

#include <gtest/gtest.h>

#include "audio/MIDICCSetting.h"
#include "datamodel/ParamInfo.h"
#include "math/ValueType.h"

using namespace Nexel::Audio::Plugin;
using Nexel::DataModel::Objects::CParamInfo;
using Nexel::DataModel::Objects::kReal;

TEST(ControlPosition, CoversTheSettingsPartOfTheRange) {
    const CParamInfo info(kReal, -60, 20, 0, "Gain", "dB", "");
    CMIDICCSetting setting;
    setting.SetMin(-20);
    setting.SetMax(0);
    for (const auto& [value, position] : {std::pair(-60.0, 0.0), {-20.0, 0.0}, {-15.0, 0.25}, {0.0, 1.0}, {20.0, 1.0}})
        EXPECT_DOUBLE_EQ(ParamValueToControlPosition(info, setting, value), position) << value;
    EXPECT_DOUBLE_EQ(ControlPositionToParamValue(info, setting, 0.25), -15.0);

    setting.SetCurve(2);
    for (double value : {-19.0, -10.0, -0.5})
        EXPECT_NEAR(ControlPositionToParamValue(info, setting, ParamValueToControlPosition(info, setting, value)), value, 1e-9);
}

TEST(ControlPosition, IsPinnedByASettingWithoutRange) {
    const CParamInfo info(kReal, 0, 10, 0, "Time", "s", "");
    const CMIDICCSetting setting;
    EXPECT_DOUBLE_EQ(ControlPositionToParamValue(info, setting, 0.7), 0.0);
    EXPECT_DOUBLE_EQ(ParamValueToControlPosition(info, setting, 4.0), 0.4);
}
