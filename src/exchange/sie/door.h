// SIE files, with which Swedish accounting programs exchange their books: app/wiring.cpp calls JoinSieFiles, which adds
// their export and import. docs/accounting-files.md describes both.
#pragma once

#include "registers/RcVc.h"

void JoinSieFiles();

void ExportSie(const RcVc &spec);
void ImportSie(const RcVc &spec);
