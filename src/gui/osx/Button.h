#pragma once

#include "gui/IButton.h"
#include "gui/osx/ButtonBase.h"

namespace Nexel::GUI::Widgets {

/// A push button.
class CButton : public CButtonBase, public virtual IButton {
public:
    CButton() : CButtonBase({80, 25}) {}

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// Whether Return presses it.
    void SetDefault(bool isDefault) override;
    void Click() override { PerformClick(); }
};

}
