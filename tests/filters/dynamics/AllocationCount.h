#pragma once

/// How often this program has allocated with `new`.
int GetAllocationCount();
