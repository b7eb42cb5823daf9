#include "SkinEngine/model/IModelFileReader.h"

namespace Nexel::AppEngine {
namespace {

IModelFileReaderFactory* g_factory = nullptr;

}

void SetModelFileReaderFactory(IModelFileReaderFactory* factory) {
    g_factory = factory;
}

IModelFileReaderFactory* GetModelFileReaderFactory() {
    return g_factory;
}

}
