#pragma once

namespace Nexel::Tests {

/// How often the calling thread has asked for heap memory so far. This program's operators new and delete count.
long GetAllocationCount();
/// How often it has given some back.
long GetReleaseCount();

}
