#pragma once

#include "core/IRTTypeInfo.h"

namespace Nexel::Runtime {

/// Where a type's name and identifier come from. Interfaces and creatable classes declare them themselves, always
/// both, in the class that they name:
///
///     static constexpr const char* kTypeName = "CAffineFunction";
///     static constexpr const char* kTypeId = "{971F2261-2DC1-4dcb-9D31-CA9FBF3448FC}";
///
/// Types that cannot carry members specialise this template.
template <class T>
struct TTypeTexts {
    static constexpr const char* name = T::kTypeName;
    static constexpr const char* id = T::kTypeId;
};

template <class T>
struct TTypeTexts<const T> : TTypeTexts<T> {};

/// The identifier of a type, also usable before anything of the module has been initialised.
template <class T>
constexpr const char* TypeIdOf() {
    return TTypeTexts<T>::id;
}

/// The shared record of a type. Any thread may ask for it.
template <class T>
class TTypeInfo : public IRTTypeInfo {
public:
    static const IRTTypeInfo& GetInstance() {
        static const TTypeInfo info;
        return info;
    }

    const char* GetTypeName() const override { return TTypeTexts<T>::name; }
    const char* GetTypeId() const override { return TTypeTexts<T>::id; }

private:
    TTypeInfo() = default;
};

#define NEXEL_BASIC_TYPE(TYPE, NAME, ID)          \
    template <>                                   \
    struct TTypeTexts<TYPE> {                     \
        static constexpr const char* name = NAME; \
        static constexpr const char* id = ID;     \
    }

NEXEL_BASIC_TYPE(float, "Float32", "{D7393EC0-18C1-4733-B0B0-26C5E5CBFBE9}");
NEXEL_BASIC_TYPE(double, "Float64", "{78341601-E4A6-4c98-88F4-79B2619C9AE1}");
NEXEL_BASIC_TYPE(int, "Int32", "{3D11DCDA-619C-4c63-A566-527B32603438}");
NEXEL_BASIC_TYPE(unsigned int, "Uint32", "{5F2EE21E-8567-4bd1-8775-4D11BF81D15E}");
NEXEL_BASIC_TYPE(char, "char", "{48317915-FFB3-43b3-BE98-21A9441D79C3}");
NEXEL_BASIC_TYPE(unsigned char, "unsigned char", "{A96B382D-2DC3-43b7-81EA-659C058052E3}");
NEXEL_BASIC_TYPE(long, "long", "{A898C9B1-23FF-4e0f-B553-1C42BB381B19}");
NEXEL_BASIC_TYPE(unsigned long, "unsigned long", "{E92FC8A6-9D03-477b-A398-00C2F51CED99}");
NEXEL_BASIC_TYPE(bool, "bool", "{6E9BB86C-F5DD-4a4e-BEC5-1085271310E1}");
NEXEL_BASIC_TYPE(float*, "Float32*", "{BA2F0DD1-981B-4e8f-B591-D73382EBE196}");
NEXEL_BASIC_TYPE(double*, "Float64*", "{F0CDC7F7-652A-4060-9F5C-0F90E981AE6E}");
NEXEL_BASIC_TYPE(int*, "Int32*", "{0F264C9C-BBCC-4ae1-839A-F8BD15EEC075}");
NEXEL_BASIC_TYPE(unsigned int*, "Uint32*", "{096A99CD-F702-464C-8485-C0DAE71CB9BB}");
NEXEL_BASIC_TYPE(unsigned char*, "unsigned char*", "{CBB2F3DB-5FBB-4e6c-A371-58431A03953D}");
NEXEL_BASIC_TYPE(char*, "char*", "{A4DF3AE3-ED5B-4804-9290-FDBC9350A708}");
NEXEL_BASIC_TYPE(long*, "long*", "{2733C1C6-A8B6-4b33-9705-3E531A47E993}");
NEXEL_BASIC_TYPE(unsigned long*, "unsigned long*", "{DA1D5872-B240-47a7-B673-13255E112184}");
NEXEL_BASIC_TYPE(bool*, "bool*", "{99E4F6D8-436A-43f2-A427-80D5CB6EDAC2}");

#undef NEXEL_BASIC_TYPE

}
