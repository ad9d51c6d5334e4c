#include "exchange/ledger/series.h"

#include "ledger/books/entries.h"
#include "ledger/books/transactions.h"
#include "messages/Import.h"

namespace {

std::string SignatureOf(const auto &record) {
  std::string signature;
  for (const AccountEntry &entry : EntriesOf(record))
    if (const m4val amount = entry.net(); !amount.isZero())
      signature += std::string(entry.account) + '\t' + M4ValToText(amount, 2).str() + '\t';
  return signature;
}

// The number went to a voucher of another series when an earlier file came. Their references tell them apart.
bool HasNumberOfAnother(const TransactionVc &transaction) {
  const auto stored = Find<TransactionVc>(transaction.SourceType, transaction.Number);
  return stored && !stored->Reference.empty() && stored->Reference != transaction.Reference;
}

} // namespace

void IncomingSeries::addKnown(const TransactionVc &transaction) {
  if (!SourceOf(transaction).simulated && IsBookedItself(transaction))
    ofDays_[transaction.TransDate].emplace(SignatureOf(transaction), transaction.Number);
}
void IncomingSeries::addKnown(const PaySlipVc &slip) {
  if (IsBookedItself(slip)) ofDays_[slip.TransDate].emplace(SignatureOf(slip), noNumber);
}
void IncomingSeries::addKnown(const AccAmountVc &amounts) {
  if (!SourceOf(amounts).simulated && IsBookedItself(amounts))
    ofDays_[amounts.TransDate].emplace(SignatureOf(amounts), noNumber);
}

// The company's own of that day, before the file adds to them.
IncomingSeries::OfDay &IncomingSeries::knownOn(const tLongDate &day) {
  if (read_.insert(day).second)
    for (auto &transaction : Walk(TransactionVc::By::TransDate).from(day).to(day)) addKnown(*transaction);
  return ofDays_[day];
}

bool IncomingSeries::isKnown(const TransactionVc &transaction) {
  if (known_ == Known::notAtAll) return false;
  OfDay &ofDay = knownOn(transaction.TransDate);
  const auto [first, last] = ofDay.equal_range(SignatureOf(transaction));
  auto found = std::find_if(first, last, [&](const auto &known) { return known.second == transaction.Number; });
  const bool isNumberTaken = Exists<TransactionVc>(transaction.SourceType, transaction.Number);
  if (found == last && (known_ == Known::byAmounts || isNumberTaken)) found = first;
  if (found == last) return false;
  ofDay.erase(found);
  return true;
}

void IncomingSeries::add(Record<TransactionVc> transaction) {
  TakeFiscalYear(*transaction);
  const std::pair name(transaction->SourceType, transaction->Number);
  if (isKnown(*transaction))
    ledger_.countExisting();
  else if (transaction->Number == -1 || taken_.contains(name) ||
           (known_ == Known::byAmounts && HasNumberOfAnother(*transaction)))
    others_.push_back(std::move(transaction));
  else if (ledger_.store(transaction))
    taken_.insert(name);
}

void IncomingSeries::storeOthers(const std::function<void(const TransactionVc &)> &show) {
  int renumbered = 0;
  for (Record<TransactionVc> &transaction : others_) {
    const std::int32_t number = std::exchange(transaction->Number, -1);
    if (number != -1 && transaction->Reference.empty()) transaction->Reference = std::to_string(number); // as its paper
    renumbered += ledger_.store(transaction) && number != -1;
    if (show) show(*transaction);
  }
  others_.clear();
  TellCount(msg::TransactionsRenumbered, renumbered);
}
