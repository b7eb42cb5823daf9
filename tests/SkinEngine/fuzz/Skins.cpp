#include <memory>
#include <string>
#include <vector>

#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/SkinModel.h"
#include "core/MemMessageLog.h"
#include "core/OpenWithApplication.h"
#include "core/SystemFolders.h"
#include "tests/core/ManualTime.h"

// Reads any bytes as a model file, then lets the model live for a while. Built by hand:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc -I. tests/SkinEngine/fuzz/Skins.cpp
//         src/{core,math,datamodel}/*.cpp src/SkinEngine/model/*.cpp $(ls src/SkinEngine/*.cpp | grep -v ErrorReport)
//         platform/quartz/KeepLoaded.cpp -ltinyxml2 -lxerces-c -ldl -o fuzz
//     ./fuzz -dict=tests/SkinEngine/fuzz/Skins.dict -close_fd_mask=2 -max_len=2000 CORPUS
//
// Keep what it finds as a case of the tests.

using namespace Nexel;
using namespace Nexel::AppEngine;

namespace {

std::vector<std::string> GetNames(const ISkinDynamicObjectsDictionary& objects) {
    std::vector<std::string> names;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(objects.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        names.emplace_back(name->GetValue());
    return names;
}

/// Moves every parameter, also the counts of collections, by which objects come and go.
void MoveParams(CSkinModel& model, double value) {
    for (const std::string& name : GetNames(model.GetObjects()))
        if (auto* param = GetDynamicObject<DataModel::ICaptureParam>(model.GetObjects(), name.c_str(), false))
            param->SetValue(value);
}

}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    System::SetHomeFolder("");
    System::SetOpenProgram("true");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, std::size_t size) {
    const std::string text(reinterpret_cast<const char*>(bytes), size);
    Tests::CManualTimerProvider timers;
    Tests::CManualInvoker thread;
    CoreUtilities::CMemMessageLog log;
    CSkinModel model(timers, thread, &log);
    CSkinParser parser(log);
    parser.SetLargestSkin(16 << 20);
    CSkinModelFactory factory(log, parser, model);
    factory.ParseText(text.c_str(), size % 2 == 0);
    for (double value : {1.0, 3.0, 0.0}) {
        MoveParams(model, value);
        timers.Advance(100);
        thread.RunPosted();
    }
    model.Clear();
    return 0;
}
