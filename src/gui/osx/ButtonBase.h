#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::Widgets {

/// What the platform's buttons have in common. Belongs to the main thread.
class CButtonBase : public CWidget {
public:
    ~CButtonBase() override { RemoveView(); }

    /// Raised when the user has clicked it, or `Click` was called.
    Core::IEventProvider& GetClickEventProvider() const { return m_clickEvent; }

    /// What is set before the native button exists isn't shown.
    void SetText(const char* text);
    /// Valid until the next call.
    const char* GetText() const;

protected:
    explicit CButtonBase(const Core::C2DSize& size);

    using CWidget::Create;
    bool CreateButton(IWidget& parent, const char* role);
    /// Before the click event.
    virtual void OnNativeClick() {}
    void PerformClick();
    void OnUnlink() override;

private:
    void NotifyClick();

    mutable Core::CEventProvider m_clickEvent;
    Core::TCommand<CButtonBase> m_onClick{this, &CButtonBase::NotifyClick};
    Foundation::Ref<> m_actionTarget;
    mutable Core::CCharString m_text;
};

}
