#pragma once

#include <memory>
#include <utility>

#include "core/CharString.h"
#include "core/ICommand.h"
#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"

namespace Nexel::AppEngine {

/// Finds the object of that name and interface once all objects exist, and calls `connect(object)`. False, and reported,
/// when there is none.
template <class I, class Connect>
class TConnectCommand : public Core::TIReturnCommand<bool> {
public:
    TConnectCommand(const ISkinDynamicObjectsDictionary& objects, const char* name, Connect connect)
        : m_objects(objects), m_name(name), m_connect(std::move(connect)) {}

    bool Execute() override {
        I* object = GetDynamicObject<I>(m_objects, m_name.GetString());
        if (object)
            m_connect(*object);
        return object;
    }

private:
    const ISkinDynamicObjectsDictionary& m_objects;
    Core::CCharString m_name;
    Connect m_connect;
};

template <class I, class Connect>
std::unique_ptr<Core::TIReturnCommand<bool>> MakeConnectCommand(const ISkinDynamicObjectsDictionary& objects, const char* name,
                                                                Connect connect) {
    return std::make_unique<TConnectCommand<I, Connect>>(objects, name, std::move(connect));
}

}
