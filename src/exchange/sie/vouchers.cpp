// The vouchers of a SIE file become ledger transactions.
#include "core/userbreak.h"
#include "exchange/import/fiscalyears.h"
#include "exchange/ledger/series.h"
#include "exchange/sie/books.h"
#include "ledger/books/objects.h"
#include "output/needs.h"

namespace {

// ---- storing ----------------------------------------------------------------------------------------------------------

ObjectList ObjectsOf(const SieVoucher::Row &row) {
  str255 list;
  for (const SieObjectName &object : row.objects) PStrAppendItem(list, object.second, ObjectList::capacity);
  return SortObjectList(list);
}

// If a voucher has more rows than a transaction can have, its rows are added up by account and objects.
Record<TransactionVc> TransactionOf(const SieVoucher &voucher) {
  Record<TransactionVc> transaction;
  transaction->Number = voucher.number;
  transaction->TransDate = voucher.date;
  transaction->RegDate = voucher.registered;
  transaction->TransText = voucher.text;
  transaction->Reference = voucher.name; // the name on its paper
  const auto add = [&](std::string_view account, const ObjectList &objects, const m4val &amount,
                       std::string_view text) {
    TransactionVc::Row row = AccountRow(account, amount, text);
    row.Objects = objects;
    AddRow(*transaction, row);
  };
  std::map<std::pair<std::string, std::string>, m4val> joined;
  for (const SieVoucher::Row &row : voucher.rows)
    if (voucher.rows.size() > mostTransactionRows)
      joined[{row.account.str(), ObjectsOf(row).str()}] += row.amount;
    else
      add(row.account, ObjectsOf(row), row.amount, row.text);
  for (const auto &[place, amount] : joined) add(place.first, place.second, amount, {});
  return transaction;
}

// Shows the progress, and ignores Esc: if the import stopped within the vouchers, a second one could not tell which are
// missing.
void ShowStored(const TransactionVc &transaction) {
  ShowStatusText(transaction.TransText, 2);
  PollUserBreak();
  userBreak = false;
}

// The fiscal year of this day. A year of the file that overlaps one of the company was left out. If the day lies
// outside the company's years, the free days around it become a short fiscal year, so that their transactions are not
// lost.
std::int16_t FiscalYearFor(const SieFile &file, const tLongDate &day) {
  if (const std::int16_t handle = FiscalYearHandle(day); handle != NoFiscalYear) return handle;
  for (const auto &[index, year] : file.years) {
    DateRange gap = year.dates;
    if (day < gap.first || day > gap.last) continue;
    for (const FiscalYearsBlock &other : SettingsRows<FiscalYearsBlock>()) {
      if (other.EndDate < day) gap.first = std::max(gap.first, DateAddDays(other.EndDate, 1));
      if (other.StartDate > day) gap.last = std::min(gap.last, DateAddDays(other.StartDate, -1));
    }
    AddFiscalYear(gap);
    break;
  }
  return FiscalYearHandle(day);
}

} // namespace

bool StoreInYearOfFile(const SieFile &file, IncomingLedger &ledger, Record<TransactionVc> &transaction) {
  transaction->SourceType = FiscalYearFor(file, transaction->TransDate);
  return ledger.store(transaction);
}

// A file with closing figures has all vouchers of its year.
void StoreVouchers(const SieFile &file, IncomingLedger &ledger) {
  using Known = IncomingSeries::Known;
  const SieYear &year = file.years.at(0);
  const bool hasAll = year.hasClosingFigures();
  IncomingSeries series(ledger, hasAll ? Known::byAmounts : Known::notAtAll, year.dates);
  if (hasAll) {
    for (auto &slip : Walk<PaySlipVc>()) series.addKnown(*slip);
    for (auto &amounts : Walk<AccAmountVc>()) series.addKnown(*amounts);
  }
  for (const SieVoucher &voucher : file.vouchers) {
    auto transaction = TransactionOf(voucher);
    transaction->SourceType = FiscalYearFor(file, voucher.date);
    ShowStored(*transaction);
    series.add(std::move(transaction));
  }
  series.storeOthers(ShowStored);
}
