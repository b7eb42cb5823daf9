#pragma once

#include "datamodel/CaptureObjectLink.h"
#include "datamodel/ParamDataToText.h"

namespace Nexel::DataModel::Objects {

/// Writes what a parameter shows into a text: at first its value and its unit. Unless the link is held, the text also
/// follows the source's description and the converter's settings, even while the link is disabled.
class CCaptureParamToStringLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureString> {
public:
    explicit CCaptureParamToStringLink(IConstCaptureParam* source = nullptr, ICaptureString* target = nullptr);
    ~CCaptureParamToStringLink() override;

    CParamDataToText& GetConverter() { return m_converter; }

    void Update() override;

protected:
    void OnSourceDetaching() override;
    void OnSourceAttached() override;

private:
    void OnSourceInfoChanged();
    void OnConverterChanged();

    CParamDataToText m_converter;
    Core::TCommand<CCaptureParamToStringLink> m_converterListener;
    Core::TCommand<CCaptureParamToStringLink> m_sourceInfoListener;
};

}
