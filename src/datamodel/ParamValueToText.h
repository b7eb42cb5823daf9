#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"
#include "datamodel/IParamValueToText.h"

namespace Nexel::DataModel::Objects {

/// The standard converter: fills a template such as "{value} dB". A brace written twice stands for itself; keys that
/// the converter does not know stay as they are.
///
/// With the value suffix on, numbers are shown with an engineering prefix ("1.50k"), and read back with it where this
/// converter would have written it; micro is U+00B5 in UTF-8.
class CParamValueToText : public IParamValueToText {
public:
    /// `valueFormat`: as FormatNumber takes it (datamodel/ValueTexts.h).
    CParamValueToText(const char* valueFormat, bool valueSuffix, const char* content);
    CParamValueToText(const CParamValueToText& other) = default;
    CParamValueToText& operator=(const CParamValueToText&) = delete;

    void ValueToText(double value, char*& text) const override;
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

    /// Each setter fires the change event when the setting really changes.
    void SetContent(const char* content);
    void SetValueFormat(const char* valueFormat);
    void SetValueSuffix(bool valueSuffix);
    /// 0 and less switch the rounding off.
    void SetSignificantDigits(int digits);
    void SetDropTrailingZeros(bool drop);
    /// Puts a space between number and prefix, and after a number without prefix too.
    void SetAddSpaceAfterValue(bool add);

    const char* GetContent() const;
    const char* GetValueFormat() const;
    bool GetValueSuffix() const;
    Core::IEventProvider& GetChangeEvent() const;

protected:
    /// Appends what stands for `key` (braces included) and returns true, or returns false for an unknown key.
    virtual bool AppendKey(const Core::CCharString& key, double value, Core::CCharString& text) const;
    void AppendNumber(double value, Core::CCharString& text) const;
    /// What the prefix behind the number at the start of `text` stands for; 1 where this converter would have written none.
    double ReadPrefix(const char* text) const;
    void NotifyChange() const;

private:
    template <class T, class U>
    void Change(T& setting, U value);

    Core::CCharString m_content;
    Core::CCharString m_valueFormat;
    bool m_valueSuffix;
    mutable Core::CEventProvider m_changeEvent;
    int m_significantDigits = -1;
    bool m_dropTrailingZeros = false;
    bool m_addSpaceAfterValue = false;
};

/// Shows a text such as "--" at one end of the range, where the parameter is off.
class CParamValueToTextWithOffText : public CParamValueToText {
public:
    /// What the off text is read as; at first the limit, which the least rounding carries over to "on".
    void SetOffValue(double value) { m_offValue = value; }

    void ValueToText(double value, char*& text) const override;
    bool TextToValue(const char* text, double& value) const override;

protected:
    CParamValueToTextWithOffText(double limit, const char* valueFormat, const char* offText, bool valueSuffix, const char* content);
    virtual bool IsOff(double value) const = 0;

    Core::CCharString m_offText;
    double m_limit;
    double m_offValue;
};

/// Off at and below the threshold.
class CParamValueToTextWithOffThreshold : public CParamValueToTextWithOffText {
public:
    CParamValueToTextWithOffThreshold(double threshold, const char* valueFormat, const char* offText, bool valueSuffix,
                                      const char* content);
    IParamValueToText* Clone() const override;

protected:
    bool IsOff(double value) const override;
};

/// Off at and above the ceiling, and for NaN.
class CParamValueToTextWithOffCeiling : public CParamValueToTextWithOffText {
public:
    CParamValueToTextWithOffCeiling(double ceiling, const char* valueFormat, const char* offText, bool valueSuffix,
                                    const char* content);
    IParamValueToText* Clone() const override;

protected:
    bool IsOff(double value) const override;
};

}
