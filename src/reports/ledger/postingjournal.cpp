// Reports 112 and 65: the ledger rows of approved documents of one kind, and their sums by account. The rows are worked
// out for the report, even if the company does not post its documents. It can then enter the sums in the ledger by
// hand.
#include "texts/PostingJournal.h"
#include "definitions/language.h"
#include "definitions/needs.h"
#include "ledger/books/balances.h"
#include "ledger/money/amounts.h"
#include "modules/cashregister/cash.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/sales/invoices.h"
#include "modules/sales/receipts.h"
#include "modules/stock/goodsreceipts.h"
#include "modules/stock/shipments.h"
#include "modules/stock/stockmovements.h"
#include "reports/ledger/door.h"
#include "reports/ledger/transactions.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/GeneralLedger.h"
#include "texts/InvoiceJournal.h"
#include "texts/LedgerSetup.h"
#include "texts/PostingJournalOfInvoices.h"
#include "values/Country.h"

#include <algorithm>

using namespace texts::PostingJournal;

namespace {

// ---- what differs between kinds of documents ------------------------------------------------------------------------

struct DocumentLine {
  std::string_view code, text;
  m4val amount = m4val::blank(); // in home currency
  bool isCredit = false;
  const InvoiceVc *invoice = nullptr; // if the document is an invoice
};

DocumentLine LineOf(const InvoiceVc &invoice) {
  return {invoice.CustCode, invoice.Addr0, MultiplyByRate(invoice.Total, invoice.ExchRate), IsCreditNote(invoice),
          &invoice};
}
DocumentLine LineOf(const PurchInvVc &invoice) {
  return {invoice.VECode, invoice.VEName, MultiplyByRate(invoice.InvTotal, invoice.ExchRate), IsCreditNote(invoice)};
}
DocumentLine LineOf(const ReceiptVc &receipt) { return {receipt.PayMode, receipt.Comment, receipt.BankSum}; }
DocumentLine LineOf(const SuppPayVc &payment) { return {payment.PayMode, payment.Comment, payment.BasePayVal}; }
DocumentLine LineOf(const CashInVc &cash) { return {cash.PayMode, cash.Comment, cash.Total}; }
DocumentLine LineOf(const CashOutVc &cash) { return {cash.PayMode, cash.Comment, cash.Total}; }
DocumentLine LineOf(const GoodsInVc &receipt) { return {receipt.VECode, receipt.VEName, receipt.Total}; }
DocumentLine LineOf(const ShipVc &shipment) { return {shipment.CustCode, shipment.Addr0}; }
DocumentLine LineOf(const StockMovVc &movement) { return {movement.FrLocation, movement.ToLocation}; }

// ---- the journal ----------------------------------------------------------------------------------------------------

struct Layout {
  bool detailed;
  int partner = 0; // heading of the column with the customer or supplier
  bool withAmounts = true, withQuantities = false, byVATCode = false;
};

class Journal {
public:
  explicit Journal(const Layout &layout)
      : layout_(layout), report_(texts::PostingJournalOfInvoices::Title),
        documents_(report_, {col::Text(No, 0), col::Text(Date, 60), col::Text(layout.partner, 140),
                             col::Name(0, 200, inPoland_ ? 330 : 410), col::Figure(0, 410).only(inPoland_),
                             col::Sum(Total, 480).only(!layout.detailed && layout.withAmounts)}) {
    documents_.headings(!layout.detailed);
    if (layout.detailed) printRowHeadings();
  }

  void add(std::int32_t number, const tLongDate &date, const DocumentLine &document, const Posting &posting) {
    const auto asItCounts = [&](const m4val &amount) { return document.isCredit ? -amount : amount; };
    if (layout_.detailed) report_.keepTogether(4);
    const std::string_view vatNumber = document.invoice ? document.invoice->VATNr.view() : "";
    documents_.line({number, date, document.code, document.text, vatNumber, asItCounts(document.amount)});
    if (layout_.detailed && inPoland_ && document.invoice) printAddress(*document.invoice);

    if (posting.refusal()) {
      refused_++;
      report_.line().label(140, CannotBePosted);
    } else {
      for (const TransactionVc::Row &row : RowsOf(posting.transaction())) {
        if (layout_.detailed) PrintJournalRow(report_, posting.transaction(), row, layout_.withQuantities);
        AddAmount(*summary_, row.Account, row.Debit - row.Credit,
                  {.objects = row.Objects,
                   .vatCode = layout_.byVATCode ? row.VATCode.view() : "",
                   .quantity = asItCounts(row.Qty)});
      }
    }
    if (layout_.detailed) report_.rule();
  }

  void printSummary() {
    if (!layout_.detailed) documents_.total(Total);
    std::ranges::stable_sort(summary_.rows(), {}, [](const TransactionVc::Row &row) { return row.Account.view(); });
    report_.line(25);
    report_.keepTogether(5);
    printRowHeadings();
    DebitAndCredit sums;
    for (const TransactionVc::Row &row : summary_.rows()) {
      report_.keepTogether(3);
      PrintJournalRow(report_, *summary_, row, layout_.withQuantities);
      sums += {row.Debit, row.Credit};
    }
    report_.rule();
    report_.line()
        .label(journal::account, Total)
        .skip(layout_.withQuantities ? 3 : 2)
        .right(journal::debit, sums.debit)
        .right(journal::credit, sums.credit);
    if (refused_) report_.line().at(journal::account, GetLangText(Missing).str() + std::to_string(refused_));
  }

private:
  void printRowHeadings() {
    using namespace journal;
    auto line = report_.line();
    line.label(account, Account).label(objects, texts::GeneralLedger::Objects).label(name, Text);
    if (layout_.withQuantities) line.labelRight(quantity, texts::InvoiceJournal::Quantity);
    line.labelRight(debit, Debit).labelRight(credit, Credit).labelRight(vatCode, texts::LedgerSetup::VAT);
    report_.rule();
  }
  void printAddress(const InvoiceVc &invoice) {
    for (const auto *address : {&invoice.Addr1, &invoice.Addr2, &invoice.Addr3})
      if (!address->empty()) report_.line().at(200, *address);
  }

  const Layout layout_;
  const bool inPoland_ = GetCountryCode() == Country::poland; // the law requires the customer's VAT number and address
  Report report_;
  Table documents_;
  Record<TransactionVc> summary_;
  int refused_ = 0;
};

// A payment to a supplier is approved before the bank makes it (`ApprovedFlag`), and posted afterwards (`OKFlag`).
bool IsApproved(const auto &document) { return document.OKFlag; }
bool IsApproved(const SuppPayVc &payment) { return payment.ApprovedFlag || payment.OKFlag; }

template <class T>
void PrintPostings(const RcVc &spec, const Key<T, tLongDate, std::int32_t> &byDate, const Layout &layout) {
  Journal journal(layout);
  ForDocumentsByDate(spec, byDate, [&](Record<T> &document) {
    if (IsApproved(*document))
      journal.add(document->SerNr, (*document).*byDate.fields.first, LineOf(*document), PostingOf(*document));
  });
  journal.printSummary();
}

} // namespace

void PostingJournal(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 0;
  switch (spec.Opt1) {
  case InvoiceVc::number: return PrintPostings(spec, InvoiceVc::By::TransDate, {detailed, Customer});
  case ReceiptVc::number: return PrintPostings(spec, ReceiptVc::By::TransDate, {detailed});
  case PurchInvVc::number: return PrintPostings(spec, PurchInvVc::By::TransDate, {detailed, Supplier});
  case SuppPayVc::number: return PrintPostings(spec, SuppPayVc::By::TransDate, {detailed});
  case CashInVc::number: return PrintPostings(spec, CashInVc::By::TransDate, {detailed});
  case CashOutVc::number: return PrintPostings(spec, CashOutVc::By::TransDate, {detailed});
  case GoodsInVc::number: return PrintPostings(spec, GoodsInVc::By::TransDate, {detailed, Supplier});
  case ShipVc::number: return PrintPostings(spec, ShipVc::By::ShipDate, {detailed, Customer, false});
  case StockMovVc::number: return PrintPostings(spec, StockMovVc::By::TransDate, {detailed, 0, false});
  }
}

void InvoicePostingJournal(const RcVc &spec) {
  PrintPostings(
      spec, InvoiceVc::By::TransDate,
      {.detailed = spec.RepVariant == 0, .partner = Customer, .withQuantities = spec.Opt1 != 0, .byVATCode = true});
}
