// Delays work until no database transaction is open, such as a message that waits for the user: no other user can store
// anything during a transaction.
#pragma once

#include <functional>

void AfterHolds(std::function<void()> work); // at once, or when the outermost transaction has ended
