// Empty rows of a kind: amounts are blank where nothing was entered, links lead nowhere.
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
