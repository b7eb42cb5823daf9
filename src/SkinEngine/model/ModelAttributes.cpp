#include "SkinEngine/model/ModelAttributes.h"

#include <cstring>

#include "core/INamedAttributes.h"
#include "math/ResponseCurves.h"
#include "math/ValueType.h"

namespace Nexel::AppEngine {
namespace {

struct SKeyword {
    const char* text;
    int code;
};

constexpr SKeyword kResponseCurves[] = {
    {"log3", 0}, {"log2", 1},   {"log1", 2},  {"square_root", 4}, {"log", 5},
    {"exp", 7},  {"square", 8}, {"exp1", 10}, {"exp2", 11},       {"exp3", 12},
};

constexpr SKeyword kParamTypes[] = {
    {"boolean", DataModel::Objects::kTwoState},
    {"integer", DataModel::Objects::kInteger},
    {"enumeration", DataModel::Objects::kInteger},
};

template <int N>
int FindKeyword(const SKeyword (&keywords)[N], const Containers::IConstNamedAttributes& attributes, const char* name, int other) {
    const char* value = attributes.GetAttribute(name);
    for (const SKeyword& keyword : keywords)
        if (value && std::strcmp(value, keyword.text) == 0)
            return keyword.code;
    return other;
}

}

int GetResponseCurveAttribute(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return FindKeyword(kResponseCurves, attributes, name, Math::kLinearCurve);
}

int GetParamTypeAttribute(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return FindKeyword(kParamTypes, attributes, name, DataModel::Objects::kReal);
}

}
