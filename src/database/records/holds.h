// Work that has to wait until no database transaction is open, as other users cannot store anything during one.
#pragma once

#include <functional>

void AfterHolds(std::function<void()> work); // at once if none is open, else when the outermost one has ended
