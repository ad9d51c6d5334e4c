// Files for banks and finance companies (docs/bank-files.md): app/wiring.cpp calls JoinBankFiles, which adds them to
// the program's exports and imports.
#pragma once

#include "output/runs.h"

void JoinBankFiles();

void OpenBankPaymentFile(const RcVc &spec);
void ExportBankPaymentFile(const RcVc &spec);
void ExportFinanceFile(const RcVc &spec);
void ImportBankReferencePayments(const RcVc &spec);
void ImportBankStatement(const RcVc &spec);
