// The door of SIE files, in which Swedish accounting programs hand each other their books. docs/accounting-files.md tells
// what goes out and how it comes in.
#pragma once

#include "registers/RcVc.h"

void JoinSieFiles();

void ExportSie(const RcVc &spec);
void ImportSie(const RcVc &spec);
