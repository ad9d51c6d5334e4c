// The dates up to which the books are closed. They cannot be moved back by mistake: the user first has to empty the
// field and store.
#pragma once

#include "blocks/LockDatesBlock.h"

#include <array>

constexpr std::array datesThatMoveOn = {&LockDatesBlock::LedgerLockDate, &LockDatesBlock::LedgerLockDate2,
                                        &LockDatesBlock::ChangeAfterDate, &LockDatesBlock::SubLedgerLockDate,
                                        &LockDatesBlock::SubLedgerLockDate2};
