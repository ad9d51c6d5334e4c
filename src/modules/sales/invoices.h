// Customer invoices, with cash invoices, credit notes and interest invoices.
//
// Until it is approved, an invoice is a draft, which may be changed and deleted. The approval is final, and does
// everything at once: it stores the ledger transaction and the open item, takes the goods out of the stock, and updates
// statistics and history.
//
//   invoices.cpp        an invoice from its defaults to its approval and deletion
//   invoicecheck.cpp    the checks before an invoice is stored
//   invoiceposting.cpp  the ledger transaction
//   invoicecosts.cpp    the cost of the goods
//   invoiceparts.cpp    what jobs need to make invoices
//   otherprograms.cpp   additions for invoices from other programs' text files
#pragma once

#include "ledger/books/posting.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "values/InvoiceKind.h"

#include <optional>
#include <set>
#include <vector>

constexpr std::int32_t NoInvoice = -1;

// Amounts in a credit note are above 0, as in an invoice, but reduce the customer's debt.
inline bool IsCreditNote(const InvoiceVc &invoice) { return invoice.InvType == InvoiceKind::credit; }
// The amount or quantity, with a minus if the document is a credit note.
inline m4val Signed(const m4val &amount, const InvoiceVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

// The invoice that a credit note credits: it is named in the first row. NoInvoice, or an empty record, if there is
// none.
std::int32_t CreditedNumber(const InvoiceVc &invoice);
Record<InvoiceVc> CreditedInvoice(const InvoiceVc &invoice);

// Whether the rows invoice what an order has delivered. A copied invoice can have the number of an order (OrderNr)
// without invoicing its deliveries.
bool BillsDeliveries(const InvoiceVc &invoice);

// A cash invoice, or a credit note for one: the money changes hands at once, and nothing is ever open.
bool IsPaidAtOnce(const InvoiceVc &invoice);

// The exchange rate at which the total is added to what the customer owes. A credit note has the rate of the invoice
// that it credits.
m4val RateOfReceivable(const InvoiceVc &invoice);
// Returns the receivables account to which payments of the invoice are posted.
Str<10> AccountOfPayments(const InvoiceVc &invoice);

inline std::int32_t NextReminder(const InvoiceVc &invoice) { return std::max(invoice.ReminderNr, 0) + 1; }
// Stores that the customer is reminded of the invoice today. Returns the number of reminders so far, or 0 if there is
// no such invoice.
std::int32_t CountReminder(std::int32_t invoice);

// Checks number, date, customer, currency and rows. Returns 0, or -1 after it has shown a message. The job "Post
// documents again" passes Occasion::postedAgain: then the stock and the customer's credit limit are not checked.
int CheckInvoice(InvoiceVc &invoice, const InvoiceVc *stored, Occasion occasion);

// ---- in the ledger --------------------------------------------------------------------------------------------------

// The account for the total according to today's settings. An approved invoice has its account in ARAcc.
Str<10> AccountOfTotal(const InvoiceVc &invoice);
Posting PostingOf(const InvoiceVc &invoice);

// The freight of the invoice, in the form of a row.
InvoiceVc::Row FreightRow(const InvoiceVc &invoice);

// Sets FIFOCost of the rows: what their goods would cost if they left the stock now.
void SetRowCosts(InvoiceVc &invoice);

struct CostOfGoods {
  int row = -1;
  Str<10> costAccount, stockAccount;
  m4val amount;      // in home currency; zero: there is nothing to post
  Str<20> item = {}; // the item whose value is on stockAccount; empty for services
};
// The cost of a row. The settings of its item group say how it is worked out.
CostOfGoods CostOfRow(const InvoiceVc &invoice, const InvoiceVc::Row &row);
// The costs of all rows. Unlike CostOfRow(), uses the stock account for the location of the goods.
std::vector<CostOfGoods> CostsOfRows(const InvoiceVc &invoice);
// The cost of the goods that come back with a credit note. `orders` are the orders that have delivered them. Returns
// std::nullopt if more goods come back than these orders have delivered.
std::optional<std::vector<CostOfGoods>> CostsOfReturn(const InvoiceVc &creditNote,
                                                      const std::set<std::int32_t> &orders);
