// What windows need of the rooms above them. They define these functions.
// In tests without those rooms tests/support/needs.cpp does.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"

#include <span>

// ---- ledger ---------------------------------------------------------------------------------------------------------

// The name becomes the user's code, and the current session his, when he is let in.
bool CheckLogin(str255 &name, std::string_view password);
str255 GetRecordKeyText(Register number, const void *record); // its main key as text, empty when it has none to show
Recid FindTransaction(std::string_view name);                 // of the ledger, named as in reports; NoRecord for none
// A record action (ledger/records/actions.h) on each of them; a client lets its server run it, unless it only prints.
void RunListOperation(int action, Register number, std::span<const Recid> ids);

// Kinds of documents that are made from another one, such as a delivery from an order.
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
// The new document; NoRecord when there was nothing to make it of, or the other one is being edited.
Recid CreateRecordFrom(CreateFrom::Kind kind, Recid source);
// Kinds that work on the record itself, as it stands in the window.
void WorkOutRecord(CreateFrom::Kind kind, void *record);

// ---- documents ------------------------------------------------------------------------------------------------------

// Prints a document or report (language/lists/) for one record, as it stands there. False: it was not printed.
bool PrintDocument(int document, Register number, void *record);

// ---- exchange -------------------------------------------------------------------------------------------------------

void ImportTextFileDialog(); // lets the user choose the file; currentRun says what to do with it
