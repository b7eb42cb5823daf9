#include "gui/AskUser.h"

#include <utility>

#include "datamodel/ChangeCause.h"

namespace Nexel::GUI {

void AskUser(const Core::CLife& owner, std::function<void()> ask) {
    if (!CAskLater::IsGoingOn())
        return ask();
    if (DataModel::CChangeCause::Get() == DataModel::ECause::Missed)
        return;
    AppKit::Teardown::Request([life = Core::CLifeWatch(owner), ask = std::move(ask)] {
        if (!life.IsOver())
            ask();
    });
}

}
