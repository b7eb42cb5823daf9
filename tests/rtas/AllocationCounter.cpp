// Every test program that counts allocations needs the operators for itself.
#include "tests/audio/AllocationCounter.cpp"
