// Payment advices. For each approved supplier payment, the bank gets a list of the payees and amounts. The payment is
// not marked as sent, so it can still be written to a bank file.
#include "blocks/CompanyBlock.h"
#include "definitions/needs.h"
#include "documents/door.h"
#include "documents/values/sales.h"
#include "lists/documents.h"
#include "output/phrases.h"
#include "output/report.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "texts/PaymentAdvice.h"
#include "values/Country.h"

namespace {

using namespace texts::PaymentAdvice;

constexpr int amountEnd = 100, textColumn = 120, nameColumn = 210, rightEdge = 1;

void PrintPayer(Report &report, const SuppPayVc &payment) {
  const auto &company = Settings<CompanyBlock>();
  report.line().labelRight(amountEnd, PaidBy).at(textColumn, payment.Comment).at(nameColumn, company.Name);
  for (const auto &line : {company.Addr1, company.Addr2, company.Addr3})
    if (!line.empty()) report.line().at(nameColumn, line);
}

void PrintPayee(Report &report, const SuppPayVc::Row &row) {
  const auto invoice = Find<PurchInvVc>(row.InvSerNr);
  const auto supplier = Find<SupplierVc>(invoice ? invoice->VECode : row.VECode);
  const auto line = [&](auto write) { write(report.line().struck(row.Excluded)); };
  report.keepTogether(4);
  line([&](ReportLine &first) {
    first.right(amountEnd, row.Sum).between(textColumn, nameColumn - 5, row.Comment);
    first.at(nameColumn, invoice ? invoice->VEName : supplier->Name).right(rightEdge, invoice->InvoiceNr);
  });
  line([&](ReportLine &second) {
    if (GetCountryCode() == Country::finland) second.at(textColumn, invoice->PayRef);
    second.at(nameColumn, supplier->Addr1).right(rightEdge, row.BankAccount);
  });
  for (const auto &address : {supplier->Addr2, supplier->Addr3})
    if (!address.empty()) line([&](ReportLine &further) { further.at(nameColumn, address); });
  report.line(7);
}

void PrintAdvice(const SuppPayVc &payment) {
  constexpr std::int16_t paymentRow = 1; // the other kinds of rows are discounts
  Report report(Title);
  report.line()
      .labelRight(amountEnd, Amount)
      .label(textColumn, Text)
      .label(nameColumn, Recipient)
      .labelRight(rightEdge, Invoice);
  report.rule();
  PrintPayer(report, payment);
  report.rule();
  for (const SuppPayVc::Row &row : RowsOf(payment))
    if (row.RowKind == paymentRow) PrintPayee(report, row);
  report.rule();
  report.line()
      .right(amountEnd, payment.CurPayVal)
      .label(textColumn, Total)
      .at(nameColumn, CurrencyOrHome(payment.CurncyCode));
  report.rule();
}

void PrintPaymentAdvices(RcVc &spec) {
  RepPageSetup(spec.rn);
  for (auto &payment : Walk<SuppPayVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    if (!payment->ApprovedFlag) continue;
    spec.SerFrom = payment->SerNr; // shown in the head of the page
    PrintAdvice(*payment);
  }
}

} // namespace

std::span<const Run> AdviceBatches() {
  static const Run runs[] = {{.number = DocType::paymentAdvice,
                              .body = PrintPaymentAdvices,
                              .head = {phrases::Labelled(texts::Selections::SupplierPayment, &RcVc::SerFrom)}}};
  return runs;
}
