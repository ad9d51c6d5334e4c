// Report 33: a formula for each box of the VAT return, and the sales that none of them has.
#include "texts/VATReport.h"
#include "blocks/FormulaListBlock.h"
#include "ledger/books/inbooks.h"
#include "ledger/money/lookups.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "modules/sales/invoices.h"
#include "reports/ledger/accounts.h"
#include "reports/period.h"
#include "reports/statements/door.h"
#include "reports/statements/formulas.h"
#include "values/AccountKind.h"

#include <algorithm>

namespace {

bool IsTaxedOrAbroad(const InvoiceVc &invoice, const InvoiceVc::Row &row) {
  const Str<2> code = row.VATCode.empty() ? DefaultVatCode(invoice.SalesKind) : row.VATCode;
  return !row.Sum.isZero() && (!HasVat(invoice.SalesKind) || !GetVatRate(code, false).isZero());
}

// On which accounts invoices of the period have sold with VAT or abroad. What is paid down, or is interest, is no sale.
CountedAccounts SoldOn(const RcVc &spec) {
  CountedAccounts accounts;
  for (auto &invoice : Walk(InvoiceVc::By::TransDate).within(spec.sStartDate, LastDayOf(spec)).breakable()) {
    const bool sells = invoice->InvType == InvoiceKind::invoice || invoice->InvType == InvoiceKind::cash;
    if (!sells || !IsInBooks(*invoice, SourceType::invoice)) continue;
    const auto add = [&](const InvoiceVc::Row &row) {
      const Str<10> account = row.SalesAcc.empty() ? DefaultSalesAccount(invoice->SalesKind) : row.SalesAcc;
      if (IsTaxedOrAbroad(*invoice, row)) accounts.insert(ConvertSalesAccount(account, invoice->SalesKind).str());
    };
    for (const InvoiceVc::Row &row : invoice.rows())
      if (row.RowKind == SalesRow::item) add(row);
    if (!invoice->FrPrice.isZero()) add(FreightRow(*invoice));
  }
  return accounts;
}

// A new account is easily forgotten there. Not every country reports sales, and then no row counts any.
void PrintSalesLeftOut(Report &report, const RcVc &spec, const CountedAccounts &counted) {
  const auto isSales = [](const std::string &account) {
    return Find<AccountVc>(Str<10>(account))->AccType == AccountKind::income;
  };
  if (std::ranges::none_of(counted, isSales)) return;
  CountedAccounts leftOut = SoldOn(spec);
  std::erase_if(leftOut, [&](const std::string &account) { return counted.contains(account); });
  if (leftOut.empty()) return;
  report.line().label(0, texts::VATReport::SalesLeftOut);
  for (const std::string &account : leftOut) report.line().at(0, account).at(50, GetAccountName(account));
  report.line();
}

} // namespace

void VATReport(const RcVc &spec) {
  Report report(texts::VATReport::Title);
  const CountedAccounts counted = PrintFormulas(report, FormulasOf(FormulaListBlock::number));
  PrintSalesLeftOut(report, spec, counted);
  if (spec.Opt5) PrintTransactionNumbers(report, spec);
}
