#include "platform/quartz/KeepLoaded.h"

#include <dlfcn.h>

namespace Quartz {

void KeepLoaded(const void* function) {
    Dl_info info;
    if (dladdr(function, &info) && info.dli_fname)
        dlopen(info.dli_fname, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

}
