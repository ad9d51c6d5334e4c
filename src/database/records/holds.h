// What waits until others may store again.
#pragma once

#include <functional>

void AfterHolds(std::function<void()> work); // at once, or when the outermost hold has ended
