#pragma once

#include <locale.h>

namespace Nexel::Core {

/// While one lives, numbers have a decimal point on this thread, whatever the process's locale. For code of others that writes and
/// reads them in it.
class CDecimalPoint {
public:
    CDecimalPoint() : m_locale(newlocale(LC_NUMERIC_MASK, "C", duplocale(uselocale(nullptr)))), m_outer(uselocale(m_locale)) {}
    ~CDecimalPoint() {
        uselocale(m_outer);
        freelocale(m_locale);
    }
    CDecimalPoint(const CDecimalPoint&) = delete;
    CDecimalPoint& operator=(const CDecimalPoint&) = delete;

private:
    const locale_t m_locale;
    const locale_t m_outer;
};

}
