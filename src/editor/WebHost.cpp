#include "editor/WebHost.h"

namespace Nexel::Audio::Plugin {

const char* GetWebHost() {
    return WEB_HOST;
}

}
