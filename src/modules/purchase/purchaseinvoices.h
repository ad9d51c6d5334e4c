// What the company owes its suppliers: purchase invoices, with cash invoices and credit notes.
//
// An invoice begins as a draft. While it waits for somebody to look it over it can be posted as preliminary, on a payables
// account of its own. The approval is final: it undoes that posting, posts the invoice and opens it for payment. What is
// left to pay stands in its RestVal.
//
//   purchaseinvoices.cpp        the life of an invoice, from the new one to the approved one
//   purchaseinvoicetyping.cpp   what follows from its fields
//   purchaseinvoicecheck.cpp    what is refused
//   purchaseinvoiceposting.cpp  what goes on which account
//   payables.cpp                what is open of it, in RestVal and in the ledger
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/vat.h"
#include "registers/PurchInvVc.h"
#include "registers/SupplierVc.h"
#include "values/PurchaseInvoiceKind.h"

namespace PurchaseRow {
constexpr std::int16_t cost = 1;
constexpr std::int16_t credited = 3; // only tells that the invoice credits the one in CredInv
} // namespace PurchaseRow
inline bool Counts(const PurchInvVc::Row &row) { return row.RowKind == PurchaseRow::cost && !row.Excluded; }

// A credit note has its amounts above zero, as an invoice has. They count the other way.
inline bool IsCreditNote(const PurchInvVc &invoice) { return invoice.InvType == PurchaseInvoiceKind::credit; }
inline bool NamesCreditedInvoice(const PurchInvVc &invoice) { return IsCreditNote(invoice) && invoice.CredInv > 0; }
Record<PurchInvVc> CreditedInvoice(const PurchInvVc &invoice); // false when it names none, or that is gone

// That of its day; a credit note has the rate of the invoice that it credits, or there would be a gain that nobody made.
void TakeRate(PurchInvVc &invoice);

// As a check answers; it works out the VAT on its way. What is posted again stands, whatever has become of
// its supplier and projects.
int CheckPurchaseInvoice(PurchInvVc &invoice, const PurchInvVc *stored, Occasion occasion);
int CheckPaymentReference(const PurchInvVc &invoice); // its check digit, in Finland

// ---- VAT ------------------------------------------------------------------------------------------------------------

VatTotals CostsByVatCode(const PurchInvVc &invoice); // rows without a code have no VAT
void RecalcPurchaseInvoiceVat(PurchInvVc &invoice);  // CalcVATVal, from the rows
Str<2> VatCodeFor(const PurchInvVc &invoice,
                  const Str<2> &ofAccount = {}); // of a new row on an account that has that code
// What InvTotal holds of it: as typed, else as worked out. Under reverse charge it holds none.
m4val VatInTotal(const PurchInvVc &invoice);

// As it is posted, in home currency.
struct InputVat {
  VatTotals byCode;                   // the second amount is the VAT
  m4val withoutCode = m4val::blank(); // typed, though no row has a code with VAT
};
InputVat InputVatOf(const PurchInvVc &invoice);

// ---- what it takes from its supplier --------------------------------------------------------------------------------

void TakeSupplier(PurchInvVc &invoice, const SupplierVc &supplier); // name, terms, currency and defaults; and the payee
void TakePayee(PurchInvVc &invoice); // the accounts of whoever gets the money, at his bank and in our ledger

// ---- while it is typed ----------------------------------------------------------------------------------------------

RegisterRules PurchaseInvoiceTyping();                             // what follows from its fields
void TakeAccount(const PurchInvVc &invoice, PurchInvVc::Row &row); // its name and VAT code

// ---- in the ledger --------------------------------------------------------------------------------------------------

Posting PostingOf(const PurchInvVc &invoice); // the final one, which undoes a preliminary one
Posting PreliminaryPostingOf(const PurchInvVc &invoice);
// One that waits for its approval, while its preliminary posting was cleared away with its year.
bool HasClearedPreliminary(const PurchInvVc &stored);
