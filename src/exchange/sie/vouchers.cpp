// The vouchers of a SIE file become ledger transactions. Its series each count from 1, where a fiscal year has one row of
// numbers: who comes first keeps his.
#include "core/userbreak.h"
#include "exchange/import/fiscalyears.h"
#include "exchange/sie/books.h"
#include "ledger/books/entries.h"
#include "messages/Import.h"
#include "output/needs.h"

#include <set>

namespace {

// ---- those that the company has already -------------------------------------------------------------------------------

class Signature {
public:
  explicit Signature(const tLongDate &date) : text_(std::to_string(DateToDayNumber(date))) {}
  void add(std::string_view account, const m4val &amount) {
    if (!amount.isZero()) text_ += '\t' + std::string(account) + '\t' + M4ValToText(amount, 2).str();
  }
  auto operator<=>(const Signature &) const = default;

private:
  std::string text_;
};

// A file with closing figures has all vouchers of its year, so one with the day and the amounts of a transaction here is
// that transaction, whatever number it had or got.
class KnownTransactions {
public:
  explicit KnownTransactions(const SieFile &file) {
    if (!file.years.at(0).hasClosingFigures()) return;
    const auto [first, last] = file.years.at(0).dates;
    for (auto &transaction : Walk(TransactionVc::By::TransDate).from(first).to(last)) add(*transaction);
    for (auto &slip : Walk<PaySlipVc>()) add(*slip);
    for (auto &amounts : Walk<AccAmountVc>()) add(*amounts);
  }

  // Each of them answers for one voucher.
  bool take(const SieVoucher &voucher) {
    if (known_.empty()) return false;
    Signature signature(voucher.date);
    for (const SieVoucher::Row &row : voucher.rows) signature.add(row.account, row.amount);
    return !known_.extract(signature).empty();
  }

private:
  void add(const auto &record) {
    if (SourceOf(record).simulated || !IsBookedItself(record)) return;
    Signature signature(record.TransDate);
    for (const AccountEntry &entry : EntriesOf(record)) signature.add(entry.account, entry.net());
    known_.insert(std::move(signature));
  }

  std::multiset<Signature> known_;
};

// ---- storing ----------------------------------------------------------------------------------------------------------

// More rows than a transaction can have are joined by account.
Record<TransactionVc> TransactionOf(const SieVoucher &voucher) {
  Record<TransactionVc> transaction;
  transaction->Number = voucher.number;
  transaction->TransDate = voucher.date;
  transaction->RegDate = voucher.registered.empty() ? voucher.date : voucher.registered;
  transaction->TransText = voucher.text;
  AmountsByAccount joined;
  for (const SieVoucher::Row &row : voucher.rows)
    if (voucher.rows.size() > mostTransactionRows)
      joined[row.account.str()] += row.amount;
    else
      AddRow(*transaction, AccountRow(row.account, row.amount, row.text));
  for (const auto &[account, amount] : joined) AddRow(*transaction, AccountRow(account, amount, {}));
  return transaction;
}

// Once the books are being changed Esc is too late: no second import could tell which vouchers are still missing.
void ShowStored(const SieVoucher &voucher) {
  ShowStatusText(voucher.text, 2);
  PollUserBreak();
  userBreak = false;
}

// A year of the file that overlaps one of the company was left out. Its days beside the company's years become a short
// one, or what happened on them would be lost.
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

void StoreVouchers(const SieFile &file, IncomingLedger &ledger) {
  KnownTransactions known(file);
  std::set<std::pair<std::int16_t, std::int32_t>> taken; // years and numbers, by this file
  std::vector<const SieVoucher *> unnumbered;
  for (const SieVoucher &voucher : file.vouchers) {
    const std::pair name(FiscalYearFor(file, voucher.date), voucher.number);
    if (known.take(voucher)) {
      ledger.countExisting();
    } else if (voucher.number == -1 || taken.contains(name)) {
      unnumbered.push_back(&voucher);
    } else if (auto transaction = TransactionOf(voucher); ledger.store(transaction)) {
      taken.insert(name);
    }
    ShowStored(voucher);
  }

  int renumbered = 0;
  for (const SieVoucher *voucher : unnumbered) {
    auto transaction = TransactionOf(*voucher);
    const bool hadNumber = std::exchange(transaction->Number, -1) != -1;
    if (hadNumber)
      transaction->Reference = voucher->series + " " + std::to_string(voucher->number); // as its paper has it
    renumbered += ledger.store(transaction) && hadNumber;
    ShowStored(*voucher);
  }
  TellCount(msg::TransactionsRenumbered, renumbered);
}
