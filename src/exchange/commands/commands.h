// Text commands: how a shop, a scale or any other program stores and reads records (docs/text-commands.md). A request
// consists of lines of text: first the name of the command, then a tag, with which the reply begins. Records are
// written as in text files.
#pragma once

#include "database/network/textport.h"

// Runs a command and returns the reply. The caller has to make `session` the current session before. If `busy` is set,
// the command is not run, and the reply only says that the server is busy.
std::string AnswerTextCommand(TextSession &session, std::string_view request, bool busy);
bool IsLoginCommand(std::string_view text);
bool IsQuestionCommand(std::string_view text); // such a command stores nothing
// Logs the user of the session out, and releases the session's cursors and locks. If the session had reserved the
// server for itself (command LOCKSERVER), the server is free again.
void EndTextSession(TextSession &session);
