#pragma once

namespace Foundation {

/// Where the program or library that holds this function was loaded. Null when the address belongs to none.
const void* GetModuleAddress(const void* function);

}
