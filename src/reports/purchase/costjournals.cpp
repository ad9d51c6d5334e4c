// Reports 26 and 91: the purchase invoices and the expenses of the period, one line for each, or with all their rows.
// Report 36: a page for each purchase invoice, to be filed with the supplier's invoice.
#include "ledger/money/lookups.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/payables.h"
#include "reports/links.h"
#include "reports/purchase/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/ExpenseJournal.h"
#include "texts/PrintedTransactions.h"
#include "texts/PurchaseInvoiceJournal.h"
#include "texts/PurchaseInvoicePostings.h"
#include "texts/PurchaseVATJournal.h"
#include "values/Country.h"

namespace {

// ---- journals -------------------------------------------------------------------------------------------------------

class CostJournal {
public:
  // Numbers of texts. The code and name head the third and fourth columns, and vat labels the VAT
  // line below the rows of a document.
  struct Words {
    int title, code, name, vat;
  };
  // Sets up the report and its table for both journals, which differ only in their words and in
  // what they put in the cells.
  CostJournal(const RcVc &spec, const Words &words)
      : isDetailed(spec.RepVariant == 1), report(words.title), vat_(words.vat), table_(report, columns(words)) {
    table_.headings(!isDetailed);
  }

  // In a detailed journal a rule separates the documents, and a document's first rows stay on the
  // page of its main line.
  void printLine(Table::Cells cells) {
    if (isDetailed) report.keepTogether(6), report.rule();
    table_.line(cells);
  }
  // For a credit note, pass -1 as `sign`: its amounts are stored as positive, but printed as negative.
  template <class Row> void printRows(std::span<Row> rows, const m4val &vat, int sign = 1) {
    // Works for any row type that has these fields. Only cost rows are printed, and excluded ones
    // are struck through. With sign -1, a row of 100 and VAT of 21 appear as -100 and -21.
    for (const Row &row : rows) {
      if (row.RowKind != PurchaseRow::cost) continue;
      auto line = report.line();
      line.struck(row.Excluded)
          .at(20, row.Account, links::account)
          .between(70, 145, row.Objects)
          .between(150, 320, row.Comment);
      line.right(380, sign < 0 ? -row.Sum : row.Sum);
    }
    // Documents without VAT get no VAT line.
    if (!vat.isZero()) report.line().at(20, "").at(70, "").label(150, vat_).right(380, sign < 0 ? -vat : vat);
  }
  void printTotals() { table_.total(); }

  // Both are declared before table_, which is built on the report. They are public because the
  // journals read the variant and print lines of their own.
  const bool isDetailed;
  Report report;

private:
  static std::vector<col::Column> columns(const Words &words) {
    using namespace texts::PurchaseInvoiceJournal;
    return {
        col::Text(No, 0),      col::Text(Date, 55), col::Name(words.code, 120, 215), col::Name(words.name, 220, 380),
        col::Sum(Amount, 450), col::Currency(0, 1)};
  }

  const int vat_;
  Table table_;
};

// The kind of invoice picks the one option that admits it. Credit notes are tested first, so a
// credit note of the cash kind follows Opt6 and not Opt5. The supplier, the approval and the stop
// on payment must then match as well.
bool IsListed(const PurchInvVc &invoice, const RcVc &spec) {
  const bool onlyStopped = spec.Opt11;
  const bool isOfKind = IsCreditNote(invoice)                          ? spec.Opt6
                        : invoice.InvType == PurchaseInvoiceKind::cash ? spec.Opt5
                                                                       : spec.Opt4;
  return isOfKind && IsAsked(invoice.VECode, spec.SelText2) && IsApprovalAsked(invoice.OKFlag, spec) &&
         (invoice.PayStop || !onlyStopped);
}

// ---- vouchers -------------------------------------------------------------------------------------------------------

void PrintVoucher(Report &report, const PurchInvVc &invoice) {
  using namespace texts::PrintedTransactions;
  report.line();
  report.line().labelRight(400, Number).right(1, invoice.SerNr, LinkOf(invoice));
  report.line()
      .at(0, invoice.VECode, links::supplier)
      .at(70, invoice.VEName)
      .labelRight(400, RegDate)
      .right(1, invoice.RegDate);
  report.line().label(0, Person).at(70, invoice.Attest).labelRight(400, TransDate).right(1, invoice.TransDate);
  report.line()
      .label(0, texts::PurchaseInvoiceJournal::InvNo)
      .at(70, invoice.InvoiceNr)
      .at(190, invoice.PayRef)
      .right(1, invoice.Comment);
  report.line(60);
  report.goesOn(std::to_string(invoice.SerNr) + "  " + invoice.VEName.str());
  Table table(report, {col::Text(Account, 20), col::Name(Objects, 70, 155), col::Name(RowText, 160, 300),
                       col::Figure(Debit, 370), col::Figure(Credit, 450), col::Figure(0, 1)});
  table.headings();
  // Places a sum by its sign after Signed has been applied. On an ordinary invoice 100 goes to
  // debit. On a credit note it becomes -100 and is printed as 100 in credit. A negative row on an
  // ordinary invoice also moves to credit.
  const auto print = [&](std::string_view account, std::string_view objects, std::string_view text, const m4val &sum,
                         bool struck = false) {
    const m4val debit = Signed(sum, invoice), none = m4val::blank();
    const std::vector<Table::Cell> cells = {
        account,           objects, text, debit.isNegative() ? none : debit, debit.isNegative() ? -debit : none,
        invoice.CurncyCode};
    struck ? table.struck(cells) : table.line(cells);
  };
  // Only cost rows are listed. A row without a comment of its own shows the name of its account,
  // so the text is not left empty.
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (row.RowKind == PurchaseRow::cost)
      print(row.Account, row.Objects, row.Comment.empty() ? GetAccountName(row.Account) : row.Comment, row.Sum,
            row.Excluded);
  if (!VatInTotal(invoice).isZero()) print("", "", GetLangText(texts::PurchaseVATJournal::VAT), VatInTotal(invoice));
  report.rule();
  // Goes through the same function as the costs, so the total stands on their side and is not a
  // balancing entry.
  print("", "", GetLangText(Total), invoice.InvTotal);
}

} // namespace

void PurchaseInvoiceJournal(const RcVc &spec) {
  using namespace texts::PurchaseInvoiceJournal;

  CostJournal journal(spec, {Title, InvNo, Supplier, texts::PurchaseVATJournal::VAT});
  // The walk follows the transaction date, while the date column shows the invoice date. The
  // printed dates need not be in order.
  ForDocuments(spec, PurchInvVc::By::TransDate, [&](Record<PurchInvVc> &invoice) {
    if (!IsListed(*invoice, spec)) return;
    journal.printLine({{invoice->SerNr, {Link::purchaseInvoice, invoice.id}},
                       invoice->InvDate,
                       invoice->InvoiceNr,
                       invoice->VEName,
                       Signed(invoice->InvTotal, *invoice),
                       invoice->CurncyCode});
    if (!journal.isDetailed) return;
    // In Hungary a detailed journal also shows the supplier's OrgNr, placed under the supplier's
    // name at 220.
    if (GetCountryCode() == Country::hungary) journal.report.line().at(220, Find<SupplierVc>(invoice->VECode)->OrgNr);
    // The rows hold unsigned amounts, so the sign is passed here. The invoice total on the main
    // line gets its sign from Signed.
    journal.printRows(invoice.rows(), VatInTotal(*invoice), IsCreditNote(*invoice) ? -1 : 1);
  });
  journal.printTotals();
}

// Works like the purchase journal, but expenses have no credit notes here: the amounts are printed
// with the sign they are stored with.
void ExpenseJournal(const RcVc &spec) {
  using namespace texts::ExpenseJournal;

  CostJournal journal(spec, {Title, Person, Name, OfWhichVAT});
  ForDocuments(spec, &ExpenseVc::TransDate, [&](Record<ExpenseVc> &expense) {
    // Both the person and the approval must match. The options for kinds of invoice are not
    // consulted.
    if (!IsAsked(expense->PersonCode, spec.SelText2) || !IsApprovalAsked(expense->OKFlag, spec)) return;
    journal.printLine({{expense->SerNr, {Link::expense, expense.id}},
                       expense->TransDate,
                       expense->PersonCode,
                       expense->PersonName,
                       expense->TotalVal,
                       expense->CurncyCode});
    if (journal.isDetailed) journal.printRows(expense.rows(), expense->TotalVATVal);
  });
  journal.printTotals();
}

// Prints the invoices in the given range of numbers, each on a page of its own.
void PurchaseInvoiceVouchers(const RcVc &spec) {
  Report report(texts::PurchaseInvoicePostings::Title);
  bool isFirst = true;
  for (const auto &invoice : Walk<PurchInvVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    // The page is changed before each voucher except the first, so the report neither begins nor
    // ends with an empty page. endsHere closes the voucher that PrintVoucher began with goesOn,
    // and must come before the new page.
    if (!std::exchange(isFirst, false)) {
      report.endsHere();
      report.headings(); // each voucher has its own headings
      report.newPage();
    }
    PrintVoucher(report, *invoice);
  }
}
