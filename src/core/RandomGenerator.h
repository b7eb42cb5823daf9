#pragma once

#include <cstdint>
#include <random>

namespace Nexel::Core {

/// The Mersenne Twister MT19937 with draws in a range. A new generator is seeded from the time.
class CRandomGenerator {
public:
    CRandomGenerator() { SeedFromTime(); }

    void Seed(std::uint32_t seed) { m_engine.seed(seed); }
    /// The calendar time in seconds.
    void SeedFromTime();

    std::uint32_t Next() { return static_cast<std::uint32_t>(m_engine()); }

    /// From a up to, but without, b.
    std::uint32_t GetInt(std::uint32_t a, std::uint32_t b);
    /// From a to b, which can come out.
    float GetFloat(float a, float b);
    /// From a to b, both reachable.
    double GetDouble(double a, double b);

private:
    std::mt19937 m_engine;
};

}
