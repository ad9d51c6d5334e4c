// What new records and copies begin with. The rules of their register fill them in: `defaults` and `resetDuplicate`
// (database/records/rules.h), with these.
#pragma once

#include "core/date.h"
#include "registers/InvoiceVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"

// The date of the last ledger transaction stored: the next one is mostly for the same day. Empty before there was one.
extern tLongDate lastTransactionDate;

// -1: a document gets its number when it is stored. Only a program that lost its server gives it at once.
std::int32_t NewDocumentNumber(Register number, const tLongDate &date);

// Empty rows of a kind: amounts are blank where nothing was entered, links lead nowhere.
void InitRegisterRow(InvoiceVc::Row &row, int kind);
void InitRegisterRow(ShipVc::Row &row);
void InitRegisterRow(TransactionVc::Row &row, int kind);
void InitRegisterRow(PurchInvVc::Row &row, int kind);
void InitRegisterRow(SuppPayVc::Row &row, int kind);
void InitRegisterRow(POVc::Row &row, int kind);
