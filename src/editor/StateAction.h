#pragma once

#include "datamodel/ActionWrapper.h"
#include "datamodel/ChangeCause.h"

namespace Nexel::Audio::Plugin {

/// An action that gives the plug-in another state. A skin can't run it because of the state that it has just got.
template <class T>
class TStateAction : public DataModel::Objects::TConstAsyncActionWrapper<T> {
public:
    using DataModel::Objects::TConstAsyncActionWrapper<T>::TConstAsyncActionWrapper;

    void Execute() override {
        if (!DataModel::CChangeCause::IsCatchingUp())
            DataModel::Objects::TConstAsyncActionWrapper<T>::Execute();
    }
};

}
