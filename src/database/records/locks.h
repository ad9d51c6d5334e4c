// Locks on what is being edited: a record window locks its record, a settings window its settings block. The program
// that has the database open keeps the locks in memory.
#pragma once

#include "database/records/editing.h"
#include "database/records/session.h"
#include "definitions/recid.h"

// AddRecordLock locks a record, and AddRegisterLock a settings block. They show a message and return false if another
// window has locked it already, if there are too many locks, or if the settings cannot be changed now.
bool AddRecordLock(Register number, Recid id);
bool AddRegisterLock(BlockNumber number);
// These remove only locks of the current session, so no session can free what another one is editing. RemoveRecordLock
// returns whether the session had the lock.
bool RemoveRecordLock(Register number, Recid id);
void RemoveRegisterLock(BlockNumber number);

// Keeps a copy of the record as it was given to the user. When he stores it, the copy shows what he has changed.
void RememberGiven(Register number, Recid id, const void *record);
// Returns the record as it was given to the user, before he changed it. Null: this session has not locked the record,
// or the record was too large to copy.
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
