// Customer invoices, with cash invoices, credit notes and interest invoices.
//
// Until it is approved an invoice is a draft, which may be changed and deleted. The approval is final, and brings about
// everything at once: the ledger transaction, the open item, the goods leaving the stock, statistics and history.
//
//   invoices.cpp        the life of an invoice, from the new one to the approved one
//   invoicecheck.cpp    what is refused
//   invoiceposting.cpp  what goes on which account
//   invoicecosts.cpp    what the goods on it have cost
//   invoiceparts.cpp    what jobs put one together from
//   otherprograms.cpp   what one from a text file needs besides
#pragma once

#include "ledger/books/posting.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "values/InvoiceKind.h"

#include <optional>
#include <set>
#include <vector>

constexpr std::int32_t NoInvoice = -1;

// A credit note has its amounts above zero, as an invoice has. They count the other way.
inline bool IsCreditNote(const InvoiceVc &invoice) { return invoice.InvType == InvoiceKind::credit; }
// An amount or quantity of the invoice as it counts: of a credit note, the other way.
inline m4val Signed(const m4val &amount, const InvoiceVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

// The invoice that the first row of a credit note names. NoInvoice, and a record that is false, for every other one.
std::int32_t CreditedNumber(const InvoiceVc &invoice);
Record<InvoiceVc> CreditedInvoice(const InvoiceVc &invoice);

// Its rows are what orders have delivered. A copy of such an invoice may name the order for its down payment alone.
bool BillsDeliveries(const InvoiceVc &invoice);

// A cash invoice, or a credit note for one: the money changes hands at once, and nothing is ever open.
bool IsPaidAtOnce(const InvoiceVc &invoice);

// At which its total counts among the receivables: a credit note takes from its invoice at the rate of that.
m4val RateOfReceivable(const InvoiceVc &invoice);
// Where its payments go. Who pays a cash invoice once more has the money due to him, as anybody who pays too much.
Str<10> AccountOfPayments(const InvoiceVc &invoice);

inline std::int32_t NextReminder(const InvoiceVc &invoice) { return std::max(invoice.ReminderNr, 0) + 1; }
// The customer was reminded of it today. The answer is how often in all; 0 when there is no such invoice.
std::int32_t CountReminder(std::int32_t invoice);

// Number, date, customer, currency and rows, as a check answers. What is posted again stands, whatever the
// stock and the credit of the customer are today.
int CheckInvoice(InvoiceVc &invoice, const InvoiceVc *stored, Occasion occasion);

// ---- in the ledger --------------------------------------------------------------------------------------------------

// Where the total belongs by today's settings. An approved invoice remembers its own in ARAcc.
Str<10> AccountOfTotal(const InvoiceVc &invoice);
Posting PostingOf(const InvoiceVc &invoice);

// The freight as the row that it would be.
InvoiceVc::Row FreightRow(const InvoiceVc &invoice);

// FIFOCost of the rows: what their goods would cost if they left the stock now.
void SetRowCosts(InvoiceVc &invoice);

struct CostOfGoods {
  int row = -1;
  Str<10> costAccount, stockAccount;
  m4val amount;      // in home currency; zero: there is nothing to post
  Str<20> item = {}; // that lies on the stock account; empty for services
};
// Of a row, in the way that the group of its item has chosen.
CostOfGoods CostOfRow(const InvoiceVc &invoice, const InvoiceVc::Row &row);
// Of all rows in that way, from the accounts on which their goods lie.
std::vector<CostOfGoods> CostsOfRows(const InvoiceVc &invoice);
// Of all that a credit note takes back of orders: what it is worth in the stock, or what its shipments have posted.
// Nothing unless they cover every row.
std::optional<std::vector<CostOfGoods>> CostsOfReturn(const InvoiceVc &creditNote,
                                                      const std::set<std::int32_t> &orders);
