// Locks on what is being edited: a record window locks its record, a settings window its settings block. The program
// that has the database open keeps the locks in memory.
#pragma once

#include "database/records/editing.h"
#include "database/records/session.h"
#include "definitions/recid.h"

// True: the lock was added. False: a window of any session has it locked already, or there are too many locks. Then a
// message is shown.
bool AddRecordLock(Register number, Recid id);
bool AddRegisterLock(BlockNumber number);
// These remove only locks of the current session, so no session can free what another one is editing.
// True: it had the lock.
bool RemoveRecordLock(Register number, Recid id);
void RemoveRegisterLock(BlockNumber number);

// RememberGiven keeps a copy of the record as the current session got it (see editing.h) with the session's
// lock. FindGiven returns null if the session has not locked the record, or if its rows take more room than a
// new record may have.
void RememberGiven(Register number, Recid id, const void *record);
const GivenRecord *FindGiven(Register number, Recid id);
void RememberGivenSettings(BlockNumber number, std::string_view stored);
const GivenSettings *FindGivenSettings(BlockNumber number);

// True if other users are logged in whose clients would go on with the old settings. Then a message is shown.
bool OthersKeepSettings(BlockNumber number);

// Whether any session is editing the record. Shows no message: jobs that ask this report by themselves which
// records they have left out.
bool IsBeingEdited(Register number, Recid id);

// Whether another session is editing the record. If so, a message is shown.
bool IsEditedByOther(Register number, Recid id);

void ReleaseSessionLocks(std::int32_t session);
void ReleaseAllLocks();
