// The instructions by which a script describes registers, settings blocks, texts, lists and windows:
//
//   RecordBegin(UnitVc, UnitVc, enhet2)
//     Field(Code, ftCode, 5, ffNone)
//     MainKey(Code, kaNone)
//       KeySegment(Code)
//   RecordEnd
//
// They add to the language file that the program has loaded. So a user's own script can add a register, for example. A
// description with a mistake is reported with its file and line, and left out.
#pragma once

#include "definitions/script/builtins.h"

std::span<const ScriptBuiltin> DefinitionBuiltins();

// Returns the name of another register or settings block with the same section name in text backups, or an empty text.
// A backup could not tell the records of the two apart.
std::string OtherOwnerOfSection(const RecordDesc &record);
std::string OtherOwnerOfSection(const BlockDesc &block);
