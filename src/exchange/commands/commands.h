// Text commands: how a shop, a scale or any other program stores and reads records (docs/text-commands.md). A request is
// lines of text, the name of the command and a tag first, and so is its reply. Records stand as in text files.
#pragma once

#include "database/network/textport.h"

// For the session, which is in force.
std::string AnswerTextCommand(TextSession &session, std::string_view request, bool busy);
bool IsLoginCommand(std::string_view text);
bool IsQuestionCommand(std::string_view text); // it stores nothing
// Its login, its cursors, and its lock on the server.
void EndTextSession(TextSession &session);
