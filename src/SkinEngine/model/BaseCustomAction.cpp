#include "SkinEngine/model/BaseCustomAction.h"

#include "core/CharString.h"

namespace Nexel::AppEngine {

template <class I>
void TMessageLogOwner<I>::Report(std::initializer_list<const char*> parts) const {
    if (!m_log)
        return;
    Core::CCharString text;
    for (const char* part : parts)
        text.Append(part);
    m_log->Log(Core::IMessageLog::Error, text.GetString(), 0);
}

template class TMessageLogOwner<ICustomAction>;
template class TMessageLogOwner<ICustomActionFactory>;

Runtime::IDynamicObject* CBaseCustomAction::FindObject(IAppModelConnect& model, const char* name) const {
    Runtime::IDynamicObject* object = model.GetObject(name);
    if (!object)
        Report({name, ": Unknown identifier (object does not exist)."});
    return object;
}

}
