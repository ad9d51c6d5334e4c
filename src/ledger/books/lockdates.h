// The dates up to which the books are closed. They can only be moved forward: what was closed stays closed.
#pragma once

#include "blocks/LockDatesBlock.h"

#include <array>

constexpr std::array datesThatMoveOn = {&LockDatesBlock::LedgerLockDate, &LockDatesBlock::LedgerLockDate2,
                                        &LockDatesBlock::ChangeAfterDate, &LockDatesBlock::SubLedgerLockDate,
                                        &LockDatesBlock::SubLedgerLockDate2};
