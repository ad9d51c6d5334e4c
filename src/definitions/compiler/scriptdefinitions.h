// The instructions by which a user's script adds registers, settings blocks, texts, lists and windows to the program:
//
//   RecordBegin(UnitVc, UnitVc, enhet2)
//     Field(Code, ftCode, 5, ffNone)
//     MainKey(Code, kaNone)
//       KeySegment(Code)
//   RecordEnd
//
// A description with a mistake is reported and left out.
#pragma once

#include "definitions/script/builtins.h"

std::span<const ScriptBuiltin> DefinitionBuiltins();

// Returns the name of another register or settings block with the same section name in text backups, or an empty text.
// A backup could not tell the records of the two apart.
std::string OtherOwnerOfSection(const RecordDesc &record);
std::string OtherOwnerOfSection(const BlockDesc &block);
