// Functions that prepare a new row: they clear all its fields, and set its kind. Most amounts become blank, not 0, and
// links to other rows -1.
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"

void InitRegisterRow(InvoiceVc::Row &row, int kind);
void InitRegisterRow(ShipVc::Row &row);
void InitRegisterRow(TransactionVc::Row &row, int kind);
void InitRegisterRow(PurchInvVc::Row &row, int kind);
void InitRegisterRow(SuppPayVc::Row &row, int kind);
void InitRegisterRow(POVc::Row &row, int kind);
