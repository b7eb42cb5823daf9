#pragma once

#include "core/Holder.h"
#include "datamodel/CaptureText.h"
#include "gui/osx/TooltipBase.h"

namespace Nexel::GUI::Widgets {

/// A tip with a text of its own.
class CTooltip : private Core::THolder<DataModel::CCaptureText>, public CTooltipBase {
public:
    explicit CTooltip(bool balloon) : THolder(""), CTooltipBase(GetHeld(), balloon) {}

    void SetText(const char* text) { GetHeld().SetValue(text); }
};

}
