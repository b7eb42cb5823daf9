#include "gui/AskUser.h"

#include <utility>

#include "datamodel/CaptureParamTimeLink.h"
#include "datamodel/ChangeCause.h"
#include "platform/appkit/Teardown.h"

namespace Nexel::GUI {

void AskUser(const Core::CLife& owner, std::function<void()> ask) {
    if (!DataModel::CChangeCause::IsCatchingUp() && !DataModel::Objects::CGlides::AreEnding())
        return ask();
    if (DataModel::CChangeCause::Get() == DataModel::ECause::Missed)
        return;
    AppKit::Teardown::Request([life = Core::CLifeWatch(owner), ask = std::move(ask)] {
        if (!life.IsOver())
            ask();
    });
}

}
