#include "filters/dynamics/StereoDynamics.h"
#include "platform/rtas/Codes.h"
#include "rtas/products/Product.h"

constinit const Nexel::Audio::Plugin::SProduct Nexel::Audio::Plugin::kProduct = {
    .name = "Tarvel's Dadizedu 4(Stereo)",
    .shortName = "TV Dadizedu 4(Stereo)",
    .variant = "Stereo",
    .groupCode = FourCharCode("zo8v"),
    .uid = {0x7b, 0x1e, 0x52, 0xc4, 0x0d, 0x9a, 0x4f, 0x36, 0x91, 0xe8, 0x27, 0x5d, 0xb3, 0x60, 0xfa, 0x18},
    .createProcessor = []() -> DSP::IFilter* { return new PluginsFilters::CMSLRDynamics; },
};
