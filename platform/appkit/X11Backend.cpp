#include "platform/appkit/X11Backend.h"

namespace AppKit {

std::unique_ptr<IBackend> X11Backend::Open(const char*) { return nullptr; }

}
