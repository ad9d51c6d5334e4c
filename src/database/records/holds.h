// For work that must not run inside a database transaction, such as a message to the user: other users would have to
// wait.
#pragma once

#include <functional>

// Runs `work` when no database transaction is open: now, or after the outermost one has ended.
void AfterHolds(std::function<void()> work);
