#pragma once

namespace Nexel::Tests {

/// How often the calling thread has asked for heap memory so far. This program's operator new counts.
long GetAllocationCount();

}
