#pragma once

#include <vector>

#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::Tests {

/// The controls of that class in a window or view, in the order in which they were made.
template <class Control>
std::vector<Control*> Find(Foundation::Object* where) {
    if (const auto* window = Foundation::Cast<AppKit::Window>(where))
        where = window->GetContentView();
    std::vector<Control*> found;
    const auto* view = Foundation::Cast<AppKit::View>(where);
    const auto* children = view ? Foundation::Cast<Foundation::Array>(view->GetSubviews()) : nullptr;
    for (int i = 0; children && i < children->GetCount(); ++i) {
        if (auto* control = Foundation::Cast<Control>(children->Get(i)))
            found.push_back(control);
        for (Control* inner : Find<Control>(children->Get(i)))
            found.push_back(inner);
    }
    return found;
}

}
