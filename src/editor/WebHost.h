#pragma once

namespace Nexel::Audio::Plugin {

/// Where the maker's web pages are: the build's setting WEB_HOST.
const char* GetWebHost();

}
