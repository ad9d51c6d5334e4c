// Functions that windows/ calls, but that rooms built on it define (docs/architecture.md). Tests that do not link those
// rooms get them from tests/support/needs.cpp.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"

#include <span>

// ---- ledger ---------------------------------------------------------------------------------------------------------

// If the login is accepted, replaces `name` by the user's code and gives the current session to that user.
bool CheckLogin(str255 &name, std::string_view password);
str255 GetRecordKeyText(Register number, const void *record); // main key as text; empty if it has none to show
Recid FindTransaction(std::string_view name);                 // ledger transaction by its name in reports, or NoRecord
// Runs a record action (ledger/records/actions.h) on each of the records. A client lets its server run it, unless the
// action only prints.
void RunListOperation(int action, Register number, std::span<const Recid> ids);

// The documents and values that can be made from another record, such as a delivery from an order.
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
// Returns the new document, or NoRecord when the source gives nothing to make it from or is being edited.
Recid CreateRecordFrom(CreateFrom::Kind kind, Recid source);
// For kinds that fill in the record itself, such as budgetSpread: changes `record`, the buffer of the window.
void WorkOutRecord(CreateFrom::Kind kind, void *record);

// ---- documents ------------------------------------------------------------------------------------------------------

// Prints a document or report (language/lists/) for one record, with the values in `record`. False: it was not printed.
bool PrintDocument(int document, Register number, void *record);

// ---- exchange -------------------------------------------------------------------------------------------------------

void ImportTextFileDialog(); // lets the user choose the file; currentRun has the kind of import
