#include "gui/AskUser.h"

#include <utility>

#include "datamodel/ChangeCause.h"
#include "platform/appkit/Teardown.h"

namespace Nexel::GUI {

void AskUser(const Core::CLife& owner, std::function<void()> ask) {
    // Glides are ended early when somebody saves.
    if (!DataModel::CChangeCause::IsCatchingUp() && DataModel::CChangeCause::Get() != DataModel::ECause::Later)
        return ask();
    AppKit::Teardown::Request([life = Core::CLifeWatch(owner), ask = std::move(ask)] {
        if (!life.IsOver())
            ask();
    });
}

}
