// src/windows calls these functions, but folders that include src/windows define them, such as src/ledger. Tests that
// do not link those folders use the definitions in tests/support/needs.cpp.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"

#include <span>

// ---- ledger ---------------------------------------------------------------------------------------------------------

// If the login is accepted, replaces `name` by the user's code and gives the current session to that user.
bool CheckLogin(str255 &name, std::string_view password);
str255 GetRecordKeyText(Register number, const void *record); // code or number of the record; can be empty
Recid FindTransaction(std::string_view name);                 // by the number that reports show; NoRecord if missing
// Does something with each of these records, such as approving it. `action` is one of the numbers in
// ledger/records/actionnumbers.h. If this program is a client, its server does the work, unless the action only prints.
void RunListOperation(int action, Register number, std::span<const Recid> ids);

// What the user can make from a record. Most kinds make a new document, such as a delivery from an order. Others, such
// as budgetSpread, fill in values in the record itself.
namespace CreateFrom {
enum Kind {
  deliveryFromOrder = 1,
  invoiceFromOrder = 2,
  orderFromQuotation = 3,
  prepaymentFromOrder = 4,
  receiptSplit = 5,
  budgetSpread = 6,
  revisedBudgetSpread = 7,
  goodsReceiptFromPurchaseOrder = 8,
  prepaymentFromProject = 9,
  stockMovementCosts = 10,
  purchaseInvoiceFromPurchaseOrder = 11,
  invoiceFromQuotation = 12,
  productionCosts = 13,
};
}
// Makes a new document from the record `source`, and returns it. NoRecord: nothing is left to make it from, or a user
// is editing `source`.
Recid CreateRecordFrom(CreateFrom::Kind kind, Recid source);
// Calculates fields of `record`, such as the unit costs of a stock movement (stockMovementCosts). Stores nothing.
void WorkOutRecord(CreateFrom::Kind kind, void *record);

// ---- documents ------------------------------------------------------------------------------------------------------

// Prints a document or report for one record, with the values in `record`. `document` is its number in language/lists/.
// False: it was not printed.
bool PrintDocument(int document, Register number, void *record);

// ---- exchange -------------------------------------------------------------------------------------------------------

void ImportTextFileDialog(); // lets the user choose a file and imports it; currentRun.rn has the kind of import
