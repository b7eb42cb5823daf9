#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "audio/MIDICCMessage.h"
#include "audio/MIDICCSetting.h"
#include "core/DynamicCollection.h"
#include "datamodel/CaptureParam.h"
#include "platform/appkit/Control.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/TextField.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"
#include "tests/platform/appkit/Controls.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Audio::Plugin {

using Tests::Find;

/// Three parameters with their MIDI bindings, and a screen that nobody sees.
class DialogTest : public testing::Test {
protected:
    class CParams : public Containers::IConstVector<DataModel::IConstCaptureParam> {
    public:
        int GetCount() const override { return static_cast<int>(items.size()); }
        const DataModel::IConstCaptureParam& Get(int index) const override { return *items[index]; }
        std::vector<std::unique_ptr<DataModel::Objects::CCaptureParam>> items;
    };

    DialogTest() {
        using DataModel::Objects::CParamInfo;
        for (const CParamInfo& info : {CParamInfo(2, -60, 24, 0, "Threshold", "dB", ""), CParamInfo(2, 1, 20, 4, "Ratio", "", ""),
                                       CParamInfo(2, 0, 5000, 100, "Release", "ms", "")}) {
            params.items.push_back(std::make_unique<DataModel::Objects::CCaptureParam>());
            params.items.back()->GetWritableInfo() = info;
        }
        for (int i = 0; i < 3; ++i) {
            CMIDICCSetting& setting = settings.GetItem(i);
            setting.SetNumber(10 + i);
            setting.SetMin(params.Get(i).GetInfo().GetMin());
            setting.SetMax(params.Get(i).GetInfo().GetMax());
        }
    }

    static AppKit::Button* FindButton(Foundation::Object* where, const std::string& title) {
        for (AppKit::Button* button : Find<AppKit::Button>(where))
            if (button->GetTitleText() == title)
                return button;
        ADD_FAILURE() << "no button " << title;
        return nullptr;
    }

    /// In place of what the field says.
    void TypeInto(Foundation::Object* field, const char* text) {
        driver.DoubleClick(field, 5, 5);
        driver.Type(text);
        driver.Type(AppKit::kReturn);
    }
    void Receive(int channel, int number) {
        CMIDICCMessage message;
        message.SetChannel(channel);
        message.SetNumber(number);
        lastMessage.CopyFrom(message, false);
    }

    AppKit::Driver driver;
    CParams params;
    CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> settings{3};
    CMIDICCMessage lastMessage;
};

}
