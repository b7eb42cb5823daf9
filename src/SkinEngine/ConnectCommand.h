#pragma once

#include <memory>
#include <utility>

#include "core/CharString.h"
#include "core/ICommand.h"
#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"
#include "SkinEngine/model/ISkinModel.h"

namespace Nexel::AppEngine {

/// The object of that name and interface, for something in the model `user` to refer to. Null, and reported, when there is none.
template <class I>
I* UseObject(ISkinModel& user, const ISkinDynamicObjectsDictionary& objects, const char* name) {
    user.AddHold(DataModel::HoldObject(objects.GetObject(name)));
    return GetDynamicObject<I>(objects, name);
}

/// Finds an object in this way once all objects exist, and calls `connect(object)`. False when there is none.
template <class I, class Connect>
class TConnectCommand : public Core::TIReturnCommand<bool> {
public:
    TConnectCommand(ISkinModel& user, const ISkinDynamicObjectsDictionary& objects, const char* name, Connect connect)
        : m_user(user), m_objects(objects), m_name(name), m_connect(std::move(connect)) {}

    bool Execute() override {
        I* object = UseObject<I>(m_user, m_objects, m_name.GetString());
        if (object)
            m_connect(*object);
        return object;
    }

private:
    ISkinModel& m_user;
    const ISkinDynamicObjectsDictionary& m_objects;
    Core::CCharString m_name;
    Connect m_connect;
};

template <class I, class Connect>
std::unique_ptr<Core::TIReturnCommand<bool>> MakeConnectCommand(ISkinModel& user, const ISkinDynamicObjectsDictionary& objects,
                                                                const char* name, Connect connect) {
    return std::make_unique<TConnectCommand<I, Connect>>(user, objects, name, std::move(connect));
}

}
