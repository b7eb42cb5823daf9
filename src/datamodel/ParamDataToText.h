#pragma once

#include <string>

#include "datamodel/ParamInfo.h"
#include "datamodel/ParamValueToText.h"

namespace Nexel::DataModel::Objects {

/// A converter that also knows the parameter's description, and fills in "{text_value}" (the value as the description's
/// own converter shows it), "{unit}", "{min}", "{max}", "{default}", "{comment}" and "{name}".
class CParamDataToText : public CParamValueToText {
public:
    CParamDataToText(const char* valueFormat, bool valueSuffix, const char* content);
    explicit CParamDataToText(const CParamValueToText& settings);

    /// Call it again whenever the description changes: a copy is kept.
    void SetParamInfo(const IConstParamInfo& info);

    /// Reads what the description's converter reads, also with a space and the unit behind it or within the content,
    /// and its own prefixes. An exact label wins.
    bool TextToValue(const char* text, double& value) const override;

    /// The clone knows no description until it is given one.
    IParamValueToText* Clone() const override;

protected:
    bool AppendKey(const Core::CCharString& key, double value, Core::CCharString& text) const override;

private:
    /// What stands in the place of "{text_value}"; all of the text when the rest of it isn't this converter's.
    std::string WithoutContent(const std::string& text) const;

    CParamInfo m_info;
};

}
