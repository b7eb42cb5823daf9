// The product that the adapter is measured with is that of its tests.
#include "tests/rtas/TestDefinition.cpp"
