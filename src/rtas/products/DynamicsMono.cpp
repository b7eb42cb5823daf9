#include "filters/dynamics/Dynamics.h"
#include "platform/rtas/Codes.h"
#include "rtas/products/Product.h"

constinit const Nexel::Audio::Plugin::SProduct Nexel::Audio::Plugin::kProduct = {
    .name = "Tarvel's Dadizedu 4(Mono)",
    .shortName = "TV Dadizedu 4(Mono)",
    .variant = "Mono",
    .groupCode = FourCharCode("ywg5"),
    .uid = {0xc9, 0x43, 0x8f, 0x05, 0x76, 0xd1, 0x4a, 0xeb, 0xa2, 0x3c, 0x14, 0x98, 0x5f, 0xe7, 0x0b, 0x6d},
    .createProcessor = []() -> DSP::IFilter* { return new PluginsFilters::CDynamics; },
};
