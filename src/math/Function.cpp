#include "math/Function.h"

#include <utility>

#include "core/ObjectFactory.h"

namespace Nexel::Math {

namespace {

template <std::size_t... index>
bool RegisterUnary(std::index_sequence<index...>) {
    return (Runtime::TStaticFactory<TFunction<kUnaryFunctions[index].function>, IFunction>::Register() & ...);
}

template <std::size_t... index>
bool RegisterBinary(std::index_sequence<index...>) {
    return (Runtime::TStaticFactory<TBinaryFunction<kBinaryFunctions[index].function>, IBinaryFunction>::Register() & ...);
}

[[maybe_unused]] const bool registered = RegisterUnary(std::make_index_sequence<std::size(kUnaryFunctions)>()) &
                                         RegisterBinary(std::make_index_sequence<std::size(kBinaryFunctions)>());

}

}
