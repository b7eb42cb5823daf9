#pragma once

#include "audio/IFilterProductInfo.h"
#include "core/CharString.h"
#include "core/EventProvider.h"

namespace Nexel::Audio::DSP {

/// The description of a plug-in or a processor. All texts are copied; null counts as the empty text.
/// A setter fires the change event when the value differs.
class CFilterProductInfo : public virtual IConstFilterProductInfo {
public:
    CFilterProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright, const char* comment,
                       int productCode, const char* shortName);
    CFilterProductInfo(const CFilterProductInfo& source);
    CFilterProductInfo(const IConstFilterProductInfo& source);
    CFilterProductInfo& operator=(const CFilterProductInfo& source);

    /// Fires once for each value that differs and once more at the end. A source without a short name
    /// passes its name on as the short name.
    void Assign(const IConstFilterProductInfo& source);

    void SetManufacturer(const char* manufacturer);
    void SetName(const char* name);
    void SetShortName(const char* shortName);
    void SetVersion(const char* version);
    void SetCopyright(const char* copyright);
    void SetComment(const char* comment);
    void SetProductCode(int productCode);

    const char* GetName() const override;
    const char* GetComment() const override;
    Core::IEventProvider& GetChangeEvent() const override;
    const char* GetManufacturer() const override;
    const char* GetShortName() const override;
    const char* GetVersion() const override;
    const char* GetCopyright() const override;
    int GetProductCode() const override;

private:
    void SetText(Core::CCharString& text, const char* value);

    Core::CCharString m_manufacturer;
    Core::CCharString m_name;
    Core::CCharString m_shortName;
    Core::CCharString m_version;
    Core::CCharString m_copyright;
    Core::CCharString m_comment;
    int m_productCode = UnspecifiedProduct;
    mutable Core::CEventProvider m_changeEvent;
};

}
