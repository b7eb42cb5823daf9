#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"
#include "datamodel/IProductInfo.h"

namespace Nexel::DataModel::Objects {

/// A product description that can be copied from any other and filled in. Texts are copied; null counts as the empty text.
class CProductInfo : public virtual IConstProductInfo {
public:
    CProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright, const char* comment);
    CProductInfo(const CProductInfo& source);
    explicit CProductInfo(const IConstProductInfo& source);
    CProductInfo& operator=(const CProductInfo& source);
    CProductInfo& operator=(const IConstProductInfo& source);

    /// Fires the change event as the setters do, and once more at the end. A source without a short name passes its
    /// name on as the short name.
    void Assign(const IConstProductInfo& source);

    // These two fire the change event when the text differs, the others always.
    void SetManufacturer(const char* manufacturer);
    void SetShortName(const char* shortName);

    void SetName(const char* name);
    void SetVersion(const char* version);
    void SetCopyright(const char* copyright);
    void SetComment(const char* comment);

    const char* GetName() const override;
    const char* GetComment() const override;
    Core::IEventProvider& GetChangeEvent() const override;
    const char* GetManufacturer() const override;
    const char* GetShortName() const override;
    const char* GetVersion() const override;
    const char* GetCopyright() const override;

private:
    void SetText(Core::CCharString& text, const char* value);
    void SetDifferentText(Core::CCharString& text, const char* value);

    Core::CCharString m_manufacturer;
    Core::CCharString m_name;
    Core::CCharString m_version;
    Core::CCharString m_copyright;
    Core::CCharString m_comment;
    Core::CCharString m_shortName;
    mutable Core::CEventProvider m_changeEvent;
};

}
