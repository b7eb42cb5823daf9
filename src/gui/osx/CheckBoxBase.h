#pragma once

#include "gui/IButton.h"
#include "gui/osx/ButtonBase.h"

namespace Nexel::GUI::Widgets {

/// Something to switch on and off. Derived classes bring the handler that hears of clicks first; the box shows its new state by then.
class CCheckBoxBase : public CButtonBase {
public:
    CCheckBoxBase() : CButtonBase({18, 18}) {}

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// A button that stays pressed, in place of a box.
    void SetPushButtonLook(bool pushButton);
    void Click() { PerformClick(); }
    bool IsChecked() const;
    /// Raises no event.
    void SetChecked(bool checked);

    virtual IButtonEventsHandler& GetEventsHandler() = 0;

protected:
    void OnNativeClick() override { GetEventsHandler().OnClick(); }

private:
    void ApplyLook();

    bool m_pushButtonLook = false;
};

}
