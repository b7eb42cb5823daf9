#include "platform/foundation/Module.h"

#include <dlfcn.h>

namespace Foundation {

const void* GetModuleAddress(const void* function) {
    Dl_info info;
    return function && dladdr(function, &info) ? info.dli_fbase : nullptr;
}

}
