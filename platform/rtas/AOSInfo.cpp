#include "platform/rtas/AOSInfo.h"

CAOSInfo::CAOSInfo(int32_t stemFormat, int32_t firstChannel, const char* name, int32_t option)
    : m_stemFormat(stemFormat), m_firstChannel(firstChannel), m_name(name ? name : "", 0, 255), m_option(option) {}
