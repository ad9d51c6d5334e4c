// Records that other programs send, by text command or text file. They become what they would be if somebody had typed
// them: each field that was sent is put into a new record, and the rules of the register say what follows (`typed` in
// database/records/rules.h). What was sent stays. docs/text-commands.md tells it to those who send.
#pragma once

#include "exchange/text/layouts.h"

// A record that has been read, by what its text has filled. One that exists is replaced: then only what differs was typed,
// and what is empty now was emptied. False: it stays as it was read, since it is approved or will be left alone.
bool TypeSentRecord(Register number, void *record, const SentFields &sent);
