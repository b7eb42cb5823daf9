#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <string>

#include "SkinEngine/model/SkinModel.h"
#include "core/MemMessageLog.h"
#include "tests/core/LoggedMessages.h"
#include "tests/core/ManualTime.h"

namespace Nexel::AppEngine {

inline std::set<std::string> GetNames(const ISkinDynamicObjectsDictionary& objects) {
    std::set<std::string> names;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(objects.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        names.insert(name->GetValue());
    return names;
}

using Tests::TakeMessages;

/// A model whose time and thread the test drives by hand.
class CModelTest : public testing::Test {
protected:
    template <class I>
    I& Get(const std::string& name) {
        I* object = GetDynamicObject<I>(model.GetObjects(), name.c_str());
        EXPECT_TRUE(object) << name;
        if (!object)
            std::abort();
        return *object;
    }
    double GetNumber(const std::string& name) { return Get<DataModel::IConstCaptureParam>(name).GetValue(); }
    std::string GetText(const std::string& name) { return Get<DataModel::IConstCaptureString>(name).GetValue(); }

    /// A parameter from -24 to 24 dB that belongs to the model.
    DataModel::Objects::CCaptureParam* AddGain(const char* name, const ISkinModelExposure* filter = nullptr) {
        auto* param = new DataModel::Objects::CCaptureParam;
        param->GetWritableInfo() = DataModel::Objects::CParamInfo(2, -24, 24, 0, "Gain", "dB", "");
        EXPECT_TRUE(model.AddEditableParam(name, param, filter, true));
        return param;
    }

    Tests::CManualTimerProvider timers;
    Tests::CManualInvoker thread;
    CoreUtilities::CMemMessageLog log;
    CSkinModel model{timers, thread, &log};
};

}
