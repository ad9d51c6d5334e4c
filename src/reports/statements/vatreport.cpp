// Report 33: the boxes of the VAT return, each calculated by a formula. Below them, the report warns of accounts that
// have sales but are used by no formula.
#include "texts/VATReport.h"
#include "blocks/FormulaListBlock.h"
#include "blocks/InterestBlock.h"
#include "ledger/books/inbooks.h"
#include "ledger/money/lookups.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "modules/cashregister/cash.h"
#include "modules/sales/invoices.h"
#include "reports/ledger/accounts.h"
#include "reports/period.h"
#include "reports/statements/door.h"
#include "reports/statements/formulas.h"
#include "values/AccountKind.h"

#include <algorithm>

namespace {

bool IsIncome(const Str<10> &account) { return Find<AccountVc>(account)->AccType == AccountKind::income; }

// The VAT codes of the income accounts that the formulas of the VAT report use.
std::set<std::string> CodesOf(const CountedAccounts &counted) {
  std::set<std::string> codes;
  for (const CountedAccount &one : counted)
    if (IsIncome(Str<10>(one.account))) codes.insert(Find<AccountVc>(Str<10>(one.account))->VATCode.str());
  return codes;
}

Str<2> CodeOf(const InvoiceVc &invoice, const InvoiceVc::Row &row) {
  return row.VATCode.empty() ? DefaultVatCode(invoice.SalesKind) : row.VATCode;
}

// Sales with VAT and sales abroad always belong in the VAT report. A domestic sale without VAT belongs there only if
// `codesCounted` has its VAT code, and if it is no reminder fee.
bool BelongsInReport(const InvoiceVc &invoice, const InvoiceVc::Row &row, const Str<10> &account,
                     const std::set<std::string> &codesCounted) {
  const Str<2> code = CodeOf(invoice, row);
  if (row.Sum.isZero()) return false;
  if (!HasVat(invoice.SalesKind) || !GetVatRate(code, false).isZero()) return true;
  const bool isFee = !row.ArtCode.empty() && row.ArtCode == Settings<InterestBlock>().FeeItem;
  return !code.empty() && codesCounted.contains(code.str()) && IsIncome(account) && !isFee;
}

// The accounts and VAT codes of the sales on the period's invoices. Down payments and interest are no sales.
CountedAccounts SoldOn(const RcVc &spec, const std::set<std::string> &codesCounted) {
  CountedAccounts accounts;
  for (auto &invoice : Walk(InvoiceVc::By::TransDate).within(spec.sStartDate, LastDayOf(spec)).breakable()) {
    const bool sells = invoice->InvType == InvoiceKind::invoice || invoice->InvType == InvoiceKind::cash;
    if (!sells || !IsInBooks(*invoice, SourceType::invoice)) continue;
    const auto add = [&](const InvoiceVc::Row &row) {
      const Str<10> typed = row.SalesAcc.empty() ? DefaultSalesAccount(invoice->SalesKind) : row.SalesAcc;
      const Str<10> account = ConvertSalesAccount(typed, invoice->SalesKind);
      if (BelongsInReport(*invoice, row, account, codesCounted))
        accounts.insert({account.str(), CodeOf(*invoice, row).str()});
    };
    for (const InvoiceVc::Row &row : invoice.rows())
      if (row.RowKind == SalesRow::item) add(row);
    if (!invoice->FrPrice.isZero()) add(FreightRow(*invoice));
  }
  return accounts;
}

// The accounts and VAT codes of money taken in by the cash register. Not all of it is from sales, so amounts without
// VAT are left out.
CountedAccounts TakenInWithVat(const RcVc &spec) {
  CountedAccounts accounts;
  for (auto &cash : Walk(CashInVc::By::TransDate).within(spec.sStartDate, LastDayOf(spec)).breakable())
    if (!VatInTakings(*cash).isZero() && IsInBooks(*cash, SourceType::cashIn))
      accounts.insert({CounterAccount(cash->CounterCode).str(), cash->VATCode.str()});
  return accounts;
}

// Warns of accounts that have sales but are used by no formula of the VAT report: it is easy to forget a new account.
void PrintSalesLeftOut(Report &report, const RcVc &spec, const CountedAccounts &counted) {
  // Empty in countries whose VAT report does not cover sales.
  const std::set<std::string> codes = CodesOf(counted);
  if (codes.empty()) return;
  CountedAccounts sold = SoldOn(spec, codes);
  sold.merge(TakenInWithVat(spec));
  std::set<std::string> leftOut;
  for (const CountedAccount &one : sold)
    if (!counted.contains({one.account}) && !counted.contains(one)) leftOut.insert(one.account);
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
