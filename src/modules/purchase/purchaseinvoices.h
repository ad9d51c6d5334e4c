// Purchase invoices, with cash invoices and credit notes: what the company owes its suppliers.
//
// An invoice begins as a draft. While it waits for its approval, it can be posted as preliminary, on a separate
// payables account. The approval is final: it reverses the preliminary posting, posts the invoice and opens it for
// payment. RestVal is the amount that is left to pay.
//
//   purchaseinvoices.cpp        an invoice from its defaults to its approval and deletion
//   purchaseinvoicetyping.cpp   the rules that run when a field is typed
//   purchaseinvoicecheck.cpp    the checks before an invoice is stored
//   purchaseinvoiceposting.cpp  the ledger transaction
//   payables.cpp                what is left to pay, in RestVal and in the ledger
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/vat.h"
#include "registers/PurchInvVc.h"
#include "registers/SupplierVc.h"
#include "values/PurchaseInvoiceKind.h"

namespace PurchaseRow {
constexpr std::int16_t cost = 1;
constexpr std::int16_t credited = 3; // no amount, only the text "Credits the invoice ..."
} // namespace PurchaseRow
inline bool Counts(const PurchInvVc::Row &row) { return row.RowKind == PurchaseRow::cost && !row.Excluded; }

// Amounts in a credit note are above 0, as in an invoice, but lower the debt to the supplier.
inline bool IsCreditNote(const PurchInvVc &invoice) { return invoice.InvType == PurchaseInvoiceKind::credit; }
inline bool NamesCreditedInvoice(const PurchInvVc &invoice) { return IsCreditNote(invoice) && invoice.CredInv > 0; }
Record<PurchInvVc> CreditedInvoice(const PurchInvVc &invoice); // empty if there is none

// Sets the exchange rate of the invoice's date. A credit note gets the rate of the invoice that it credits: with
// another rate, an exchange gain would be posted that nobody made.
void TakeRate(PurchInvVc &invoice);

// Checks an invoice, and updates its VAT before it is stored. Returns 0, or -1 after a message. An old invoice can be
// posted again even if its supplier does not exist any more.
int CheckPurchaseInvoice(PurchInvVc &invoice, const PurchInvVc *stored, Occasion occasion);
int CheckPaymentReference(const PurchInvVc &invoice); // only in Finland: the check digit of PayRef

// ---- VAT ------------------------------------------------------------------------------------------------------------

VatTotals CostsByVatCode(const PurchInvVc &invoice);                        // rows without a code have no VAT
void RecalcPurchaseInvoiceVat(PurchInvVc &invoice);                         // works out CalcVATVal from the rows
Str<2> VatCodeFor(const PurchInvVc &invoice, const Str<2> &ofAccount = {}); // the VAT code for a new row
// The VAT that is included in InvTotal: VATVal if the user has typed it, else CalcVATVal. With reverse charge it is 0.
m4val VatInTotal(const PurchInvVc &invoice);

// The VAT of an invoice as it is posted, in home currency.
struct InputVat {
  VatTotals byCode;                   // for each VAT code in the settings: `base` is the net amount, `second` the VAT
  m4val withoutCode = m4val::blank(); // VAT that was typed, though no row has a code with VAT
};
InputVat InputVatOf(const PurchInvVc &invoice);

// ---- what the invoice takes from its supplier -----------------------------------------------------------------------

void TakeSupplier(PurchInvVc &invoice, const SupplierVc &supplier); // copies name, terms, currency, defaults and payee
void TakePayee(PurchInvVc &invoice); // sets the payee's bank account and his payables account (CredAccount)

// ---- while it is typed ----------------------------------------------------------------------------------------------

RegisterRules PurchaseInvoiceTyping();                             // the rules that run when a field is typed
void TakeAccount(const PurchInvVc &invoice, PurchInvVc::Row &row); // fills in the account's name and VAT code

// ---- in the ledger --------------------------------------------------------------------------------------------------

Posting PostingOf(const PurchInvVc &invoice); // the final posting; it reverses the preliminary one
Posting PreliminaryPostingOf(const PurchInvVc &invoice);
// Whether the preliminary posting of an unapproved invoice is missing in the ledger, because old ledger transactions
// were deleted.
bool HasClearedPreliminary(const PurchInvVc &stored);
