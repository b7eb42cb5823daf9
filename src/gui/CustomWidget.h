#pragma once

#include "gui/osx/Widget.h"

namespace Nexel::GUI {

/// A widget that draws itself and has its own input: override `GetGraphics` and the targets.
class CCustomWidget : public CWidget {
public:
    using CWidget::Create;
    bool Create(IWidget& parent) override { return CreateNativeView(parent); }
};

/// An empty widget that holds all others in a view of the host, so that none of ours lies among the host's own.
class CIsolationWidget : public CWidget {
public:
    using CWidget::Create;
    bool Create(IWidget& parent) override { return CreateNativeView(parent); }

    using CWidget::CreateNativeView;
};

}
