// Who is editing what: a record window holds a lock on its record, a settings window one on its block. They are kept
// in memory by the program that has the database open.
#pragma once

#include "database/records/editing.h"
#include "database/records/session.h"
#include "definitions/recid.h"

// The answer is whether nobody else had it locked, in any window of any session, and there was room for one more.
// They tell the user when not.
bool AddRecordLock(Register number, Recid id);
bool AddRegisterLock(BlockNumber number);
// Those of the current session: nobody frees what another one is editing. True: it had one.
bool RemoveRecordLock(Register number, Recid id);
void RemoveRegisterLock(BlockNumber number);

// What the current session was given of a record that it has locked: null for one that it has not, or that has more rows
// than a new one can have.
void RememberGiven(Register number, Recid id, const void *record);
const GivenRecord *FindGiven(Register number, Recid id);
void RememberGivenSettings(BlockNumber number, std::string_view stored);
const GivenSettings *FindGivenSettings(BlockNumber number);

// Others are logged in, who would go on with the settings that they have read. The user is told.
bool OthersKeepSettings(BlockNumber number);

// By anybody. Jobs that ask this tell by themselves what they have left out.
bool IsBeingEdited(Register number, Recid id);

// Another session is editing it, which the user is told.
bool IsEditedByOther(Register number, Recid id);

void ReleaseSessionLocks(std::int32_t session);
void ReleaseAllLocks();
