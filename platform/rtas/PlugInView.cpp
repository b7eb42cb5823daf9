#include "platform/rtas/PlugInView.h"

void CCustomView::DrawContents(const SRTASRect&) {}
