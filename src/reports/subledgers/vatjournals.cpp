// Reports 94 and 95: invoices and purchase invoices with their VAT by VAT code. The amounts are in home currency, as
// they are posted.
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "modules/purchase/payables.h"
#include "reports/sales/invoices.h"
#include "reports/subledgers/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/PurchaseVATJournal.h"
#include "texts/ReportWords.h"
#include "texts/SalesVATJournal.h"
#include "values/Country.h"

namespace {

// ---- the journal ----------------------------------------------------------------------------------------------------

struct VatDocument {
  std::int32_t number;
  Link link = {};
  std::string reference; // printed below the number
  tLongDate posted, dated;
  // These views point into the records of the caller, which have to stay alive until print()
  // returns.
  std::string_view partner, name, registration;
  std::array<std::string_view, 3> address;
  bool isCreditNote;
  // Has one element for each row of the VAT code settings, in the same order. The index is the
  // only link between an amount and its code.
  VatTotals byCode;          // VAT and its base, for each VAT code
  VatTotal withoutCode = {}; // VAT and its base for the rows without a VAT code
};

// The layout that both journals share. The constructor prints the headings, print() is called for
// each document and adds to totals_, the caller's own lines follow it, and printTotals() comes
// last.
class VatJournal {
public:
  VatJournal(const RcVc &spec, int title, int partner, int reference)
      : allCodes_(spec.Opt10), report_(title, spec.SelText2) {
    using namespace texts::PurchaseVATJournal;
    report_.line().label(0, Invoice).label(80, TransDate).label(145, partner).label(240, Name);
    report_.line().label(15, reference).label(80, InvDate).label(145, VATRegNo).label(240, Address);
  }

  // Prints a document with its VAT. The caller then adds its own lines, such as the total of the invoice.
  void print(VatDocument document) {
    report_.keepTogether(8);
    report_.rule();
    report_.line()
        .at(0, document.number, document.link)
        .at(80, document.posted)
        .at(145, document.partner)
        .at(240, document.name);
    report_.line()
        .at(15, document.reference)
        .at(80, document.dated)
        .at(145, document.registration)
        .between(240, 480, joined(document.address));
    // Puts the amounts without a code behind those of the last code, where totals_ has its extra
    // element too. `document` is a copy, so the totals of the caller keep their size.
    document.byCode.push_back(document.withoutCode);
    for (std::size_t i = 0; i < totals_.size(); i++)
      for (const auto amount : {&VatTotal::base, &VatTotal::second}) {
        m4val &shown = document.byCode[i].*amount;
        // The sign is turned in the document itself, so the printed lines and the totals agree. An
        // invoice with a base of 100 and VAT of 20, followed by a credit note of 40 and 8, leaves
        // totals of 60 and 12.
        if (document.isCreditNote) shown = -shown;
        // Blank means that the document has nothing for this code, which is not the same as zero:
        // printCodes() tests for blank when it decides whether a code gets a line.
        if (!shown.isBlank()) totals_[i].*amount += shown;
      }
    printCodes(document.byCode);
  }

  // The callers pass amounts in the currency of the invoice, so they can differ from the VAT lines
  // above, which are in home currency. They are not added to the totals.
  void printOwnLine(int label, const m4val &amount, std::string_view currency) {
    report_.line().skip(2).label(340, label).right(400, currency).right(480, amount);
  }
  Report &report() { return report_; }

  void printTotals() {
    // The room grows with the number of codes, so that the totals stay on one page.
    report_.keepTogether(6 + static_cast<int>(totals_.size()));
    report_.rule();
    printCodes(totals_);
    m4val base, vat;
    // Includes the last element, the amounts without a code.
    for (const VatTotal &total : totals_) base += total.base, vat += total.second;
    report_.line().label(120, texts::ReportWords::Total).skip(1).right(340, base).skip(1).right(480, vat);
    report_.line().label(120, texts::SalesVATJournal::WithVAT).skip(3).right(480, base + vat);
  }

private:
  static std::string joined(const std::array<std::string_view, 3> &address) {
    std::string line;
    // Empty parts leave no stray comma: "Street", "" and "City" give "Street, City".
    for (const std::string_view part : address)
      if (!part.empty()) line.append(line.empty() ? "" : ", ").append(part);
    return line;
  }

  // Prints a line for each VAT code. The last element of `totals` has the amounts without a code.
  void printCodes(const VatTotals &totals) {
    using namespace texts::SalesVATJournal;
    const auto codes = SettingsRows<VATCodesBlock>();
    // Stands in for the settings row that the last element of `totals` does not have. Its blank
    // rate keeps the rate column empty.
    const VATCodesBlock none = {.VATText = GetLangText(WithoutCode).view(), .NetPrc = m4val::blank()};
    report_.line(7);
    report_.line().label(120, VATCode).at(170, "").labelRight(340, Base).labelRight(400, Rate).labelRight(480, VAT);
    report_.rule(120, 480, lightRule);
    for (std::size_t i = 0; i < totals.size(); i++) {
      const VATCodesBlock &code = i < codes.size() ? codes[i] : none;
      const auto &[base, vat] = totals[i];
      // A code with blank amounts is printed only if all codes are asked for. The line for amounts
      // without a code needs an amount even then.
      if (!base.isBlank() || !vat.isBlank() || (allCodes_ && i < codes.size()))
        report_.line()
            .at(120, code.VATCode)
            .at(145, code.VATText)
            .right(340, base)
            .right(400, code.NetPrc)
            .right(480, vat);
    }
    report_.rule(120, 480, lightRule);
  }

  const bool allCodes_;
  Report report_;
  // One element more than there are codes, for the amounts without a code.
  VatTotals totals_{SettingsRows<VATCodesBlock>().size() + 1};
};

// Here Opt2 selects approved invoices and Opt3 drafts. In other journals it is the other way round.
template <class T> void ForAskedInvoices(const RcVc &spec, const Take<T> &take) {
  const bool byDate = spec.Opt8, invoices = spec.Opt6, creditNotes = spec.Opt7;
  const auto takeAsked = [&](Record<T> &invoice) {
    // An invoice has to pass both tests: its state (approved or draft) and its type (invoice or
    // credit note). If neither state or neither type is selected, nothing is taken.
    if ((invoice->OKFlag ? spec.Opt2 : spec.Opt3) && (IsCreditNote(*invoice) ? creditNotes : invoices)) take(invoice);
  };
  byDate ? ForDocumentsByDate(spec, T::By::TransDate, takeAsked) : ForDocuments(spec, T::By::TransDate, takeAsked);
}

// ---- sales ----------------------------------------------------------------------------------------------------------

// The VAT of an invoice by VAT code. A sale abroad has no VAT, whatever its codes are. If the VAT of the invoice was
// rounded, the difference goes to the first code that has VAT.
VatTotals OutputVatOf(const InvoiceVc &invoice) {
  // Sums the rows by code in the currency of the invoice, works out the VAT once on each sum, and
  // converts to home currency last. Working it out row by row could round differently.
  const bool hasVat = HasVat(invoice.SalesKind);
  const auto home = [&](const m4val &amount) { return MultiplyByRate(amount, invoice.ExchRate); };
  VatTotals totals = NewVatTotals();
  const auto add = [&](const InvoiceVc::Row &row) {
    // A row without a code gets the default code for the kind of sale, so a sales invoice has no
    // amounts without a code.
    const Str<2> code = row.VATCode.empty() ? DefaultVatCode(invoice.SalesKind) : row.VATCode;
    if (!row.Sum.isBlank())
      AddToVatTotals(totals, code, hasVat ? row.Sum : AmountLessVat(code, row.Sum, invoice.InclVAT));
  };
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (HasAmount(row)) add(row);
  // Freight is not among the rows, so it is added as if it were one.
  if (!invoice.FrPrice.isZero()) add(FreightRow(invoice));

  m4val all;
  for (std::size_t i = 0; i < totals.size(); i++) {
    // Codes that the invoice does not use stay blank and so get no line.
    if (totals[i].base.isBlank()) continue;
    const m4val vat =
        hasVat ? CalcVatAmount(SettingsRows<VATCodesBlock>()[i].VATCode, totals[i].base, invoice.InclVAT) : 0;
    // If prices include VAT, the sum still contains it: 125 with VAT of 25 becomes a base of 100.
    // The two parts are converted separately and subtracted, so base and VAT together still equal
    // the converted sum.
    totals[i] = {home(totals[i].base) - (invoice.InclVAT ? home(vat) : 0), home(vat)};
    all += vat;
  }
  const auto first = std::ranges::find_if(totals, [](const VatTotal &total) { return !total.second.isZero(); });
  // If the invoice has VAT of 25.00 and the codes add up to 24.98, the first code gets 0.02 more,
  // at a rate of 1. If no code has VAT, there is nowhere to put a difference and it is left out.
  if (first != totals.end()) first->second += home(invoice.VATSum) - home(all);
  return totals;
}

// ---- purchases ------------------------------------------------------------------------------------------------------

// Prints the running number `count` and the total of the purchase invoice. Invoices without VAT have a column of their
// own for the total.
void PrintCounted(Report &report, std::int32_t count, const PurchInvVc &invoice, const VatTotals &byCode) {
  // One used code with a rate other than zero is enough to put the total in the column at 200;
  // otherwise it goes to 300. `byCode` must not have the extra element for amounts without a code,
  // since each index is looked up in the settings.
  bool hasRate = false;
  for (std::size_t i = 0; i < byCode.size(); i++)
    hasRate |= !byCode[i].base.isBlank() && !SettingsRows<VATCodesBlock>()[i].NetPrc.isZero();
  report.line().at(15, count).right(hasRate ? 200 : 300, invoice.InvTotal);
}

m4val CostsWithoutCode(const PurchInvVc &invoice) {
  m4val sum = m4val::blank();
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && row.VATCode.empty()) sum += row.Sum;
  // Rows that cancel out give blank instead of zero, so that they alone do not bring up a line
  // without a code.
  return sum.isZero() ? m4val::blank() : MultiplyByRate(sum, invoice.ExchRate);
}

} // namespace

void SalesVatJournal(const RcVc &spec) {
  using namespace texts::SalesVATJournal;
  const bool withoutVatInPrices = spec.Opt4, withVatInPrices = spec.Opt5;

  VatJournal journal(spec, Title, Customer, Count);
  int count = 0;
  ForAskedInvoices<InvoiceVc>(spec, [&](Record<InvoiceVc> &invoice) {
    // The two options select by whether the prices of the invoice include VAT; with neither set,
    // the journal stays empty.
    if (!(invoice->InclVAT ? withVatInPrices : withoutVatInPrices)) return;
    journal.print({.number = invoice->SerNr,
                   .reference = std::to_string(++count),
                   .posted = invoice->TransDate,
                   .dated = invoice->InvDate,
                   .partner = invoice->CustCode,
                   .name = invoice->Addr0,
                   .registration = invoice->VATNr,
                   .address = {invoice->Addr1, invoice->Addr2, invoice->Addr3},
                   .isCreditNote = IsCreditNote(*invoice),
                   .byCode = OutputVatOf(*invoice)});
    journal.printOwnLine(texts::ReportWords::Total, Signed(invoice->Total, *invoice), invoice->CurncyCode);
  });
  journal.printTotals();
}

void PurchaseVatJournal(const RcVc &spec) {
  using namespace texts::PurchaseVATJournal;
  const std::string_view category = spec.SelText3;

  VatJournal journal(spec, Title, Supplier, InvNo);
  std::int32_t count = 0;
  ForAskedInvoices<PurchInvVc>(spec, [&](Record<PurchInvVc> &invoice) {
    const auto supplier = Find<SupplierVc>(invoice->VECode);
    const InputVat vat = InputVatOf(*invoice);
    // An invoice on which no VAT code is used does not belong in this journal, even if its
    // supplier is asked for.
    if (!IsAsked(supplier->SuppCat, category) || CountVatCodesUsed(vat.byCode) == 0) return;
    journal.print({.number = invoice->SerNr,
                   .link = {Link::purchaseInvoice, invoice.id},
                   .reference = invoice->InvoiceNr.str(),
                   .posted = invoice->TransDate,
                   .dated = invoice->InvDate,
                   .partner = invoice->VECode,
                   .name = supplier ? supplier->Name : invoice->VEName,
                   .registration = supplier->OrgNr,
                   .address = {supplier->Addr1, supplier->Addr2, supplier->Addr3},
                   .isCreditNote = IsCreditNote(*invoice),
                   .byCode = vat.byCode,
                   .withoutCode = {CostsWithoutCode(*invoice), vat.withoutCode}});
    journal.printOwnLine(VAT, Signed(VatInTotal(*invoice), *invoice), invoice->CurncyCode);
    journal.printOwnLine(Total, Signed(invoice->InvTotal, *invoice), invoice->CurncyCode);
    // The count goes up only after the tests above, so it numbers the printed invoices.
    if (GetCountryCode() == Country::counting) PrintCounted(journal.report(), ++count, *invoice, vat.byCode);
  });
  journal.printTotals();
}
