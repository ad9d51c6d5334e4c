// Locks on what is being edited: a record window locks its record, a settings window its settings block. The program
// that has the database open keeps the locks in memory.
#pragma once

#include "database/records/editing.h"
#include "database/records/session.h"
#include "definitions/recid.h"

// Both return true if the lock was added. Otherwise they show a message and return false: a window of any session has
// the record or the settings locked already, or there are too many locks.
bool AddRecordLock(Register number, Recid id);
bool AddRegisterLock(BlockNumber number);
// These remove only locks of the current session, so no session can free what another one is editing. RemoveRecordLock
// returns whether the session had the lock.
bool RemoveRecordLock(Register number, Recid id);
void RemoveRegisterLock(BlockNumber number);

// While a user edits a record, its lock also contains a copy of the record as he has opened it. When he stores the
// record, this copy shows which fields he has changed (see editing.h). RememberGiven makes the copy, and FindGiven
// returns it. FindGiven returns null if the current session has not locked the record, or if the record is too large
// for a copy (HasRoomForRows).
void RememberGiven(Register number, Recid id, const void *record);
const GivenRecord *FindGiven(Register number, Recid id);
void RememberGivenSettings(BlockNumber number, std::string_view stored);
const GivenSettings *FindGivenSettings(BlockNumber number);

// Whether the settings cannot be changed now, as other users are logged in and their clients keep a copy of them. If
// so, a message is shown.
bool OthersKeepSettings(BlockNumber number);

// Whether any session is editing the record. Shows no message: jobs use this, and report at their end which records
// they have left out.
bool IsBeingEdited(Register number, Recid id);

// Whether another session is editing the record. If so, a message is shown.
bool IsEditedByOther(Register number, Recid id);

void ReleaseSessionLocks(std::int32_t session);
void ReleaseAllLocks();
