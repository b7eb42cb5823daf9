#pragma once

#include <memory>

#include "core/Command.h"
#include "datamodel/CaptureString.h"
#include "datamodel/EnumToText.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/IParamInfo.h"

namespace Nexel::DataModel::Objects {

/// A string whose text is the list of labels of an enumerated parameter, as CEnumToText takes it, for the values from
/// the parameter's minimum on. While the text is empty the parameter uses the fallback converter.
///
/// The parameter's description has to live until `Disconnect`, which leaves it a converter of its own.
class CParamTextEnumValueBuilderString : public CCaptureString, public virtual TICaptureObjectWrapper<const char*, IConstStringInfo> {
public:
    /// Owns the fallback, which may be null.
    CParamTextEnumValueBuilderString(IParamInfo& paramInfo, IParamValueToText* fallback);
    ~CParamTextEnumValueBuilderString() override;
    CParamTextEnumValueBuilderString(const CParamTextEnumValueBuilderString&) = delete;
    CParamTextEnumValueBuilderString& operator=(const CParamTextEnumValueBuilderString&) = delete;

    void StoreValue(const char* text) override;
    void SetCaseSensitive(bool caseSensitive);
    void Disconnect() override;

private:
    void OnParamInfoChanged();

    CEnumToText m_enumToText;
    std::unique_ptr<IParamValueToText> m_fallback;
    IParamInfo* m_paramInfo;
    Core::TCommand<CParamTextEnumValueBuilderString> m_infoListener;
};

}
