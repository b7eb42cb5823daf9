#include "math/FunctionsOperation.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CFunctionsSum, IFunction>::Register() &
                                         Runtime::TStaticFactory<CFunctionsDiff, IFunction>::Register() &
                                         Runtime::TStaticFactory<CFunctionsProduct, IFunction>::Register() &
                                         Runtime::TStaticFactory<CFunctionsRatio, IFunction>::Register();

}

}
