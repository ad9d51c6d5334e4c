// The instructions by which a script describes registers, settings blocks, texts, lists and windows:
//
//   RecordBegin(UnitVc, UnitVc, enhet2)
//     Field(Code, ftCode, 5, ffNone)
//     MainKey(Code, kaNone)
//       KeySegment(Code)
//   RecordEnd
//
// They act on the language in use, so that a site's own script can add to it. What has a mistake is reported with its
// file and line, and left out.
#pragma once

#include "definitions/script/builtins.h"

std::span<const ScriptBuiltin> DefinitionBuiltins();

// Who else has that section in text backups, from which its records could not be told apart; empty: nobody.
std::string OtherOwnerOfSection(const RecordDesc &record);
std::string OtherOwnerOfSection(const BlockDesc &block);
