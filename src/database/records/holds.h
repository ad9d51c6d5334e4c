// Work that has to wait until no hold is open. During a hold no other user can store anything.
#pragma once

#include <functional>

void AfterHolds(std::function<void()> work); // at once if no hold is open, else when the outermost one has ended
