#include "core/RandomGenerator.h"

#include <ctime>

namespace Nexel::Core {

void CRandomGenerator::SeedFromTime() {
    Seed(static_cast<std::uint32_t>(std::time(nullptr)));
}

std::uint32_t CRandomGenerator::GetInt(std::uint32_t a, std::uint32_t b) {
    return a == b ? a : a + Next() % (b - a);
}

float CRandomGenerator::GetFloat(float a, float b) {
    return a + (b - a) * (static_cast<float>(Next()) * 0x1p-32f);
}

double CRandomGenerator::GetDouble(double a, double b) {
    return a + (b - a) * (Next() * (1.0 / 4294967295.0));
}

}
