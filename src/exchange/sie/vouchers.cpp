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

// Joins rows with the same account and the same objects (such as cost centres) if the voucher has too many rows for a
// transaction.
Record<TransactionVc> TransactionOf(const SieVoucher &voucher) {
  Record<TransactionVc> transaction;
  transaction->Number = voucher.number;
  transaction->TransDate = voucher.date;
  transaction->RegDate = voucher.registered;
  transaction->TransText = voucher.text;
  transaction->Reference = voucher.name; // series and number, as on the paper voucher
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

// Shows the progress. Esc is ignored, so that all vouchers are imported: a second import could not tell which ones are
// missing.
void ShowStored(const TransactionVc &transaction) {
  ShowStatusText(transaction.TransText, 2);
  PollUserBreak();
  userBreak = false;
}

// Returns the fiscal year of this day. If only the file has such a year, it is added to the company.
std::int16_t FiscalYearFor(const SieFile &file, const tLongDate &day) {
  if (const std::int16_t handle = FiscalYearHandle(day); handle != NoFiscalYear) return handle;
  for (const auto &[index, year] : file.years) {
    DateRange gap = year.dates;
    if (day < gap.first || day > gap.last) continue;
    // The new fiscal year must not overlap those that the company has.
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

// Stores the vouchers that the company does not have yet.
void StoreVouchers(const SieFile &file, IncomingLedger &ledger) {
  using Known = IncomingSeries::Known;
  const SieYear &year = file.years.at(0);
  // A file with closing balances has all vouchers of the year, also those that are stored already. Date and amounts are
  // enough to recognise them.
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
