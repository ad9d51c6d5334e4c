#include "exchange/ledger/series.h"

#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "messages/Import.h"

namespace {

// By which its program knows a voucher. Import 4 has no more than its number.
std::string NameOf(const TransactionVc &transaction) {
  if (!transaction.Reference.empty()) return transaction.Reference.str();
  return transaction.Number == -1 ? "" : std::to_string(transaction.Number);
}

bool IsNumber(std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; }

} // namespace

void IncomingSeries::addKnown(const TransactionVc &transaction) {
  if (!SourceOf(transaction).simulated && IsBookedItself(transaction))
    ofDays_[transaction.TransDate].emplace(AmountsOf(transaction),
                                           Own{transaction.Number, transaction.Reference.str()});
}
void IncomingSeries::addKnown(const PaySlipVc &slip) {
  if (IsBookedItself(slip)) ofDays_[slip.TransDate].emplace(AmountsOf(slip), Own());
}
void IncomingSeries::addKnown(const AccAmountVc &amounts) {
  if (!SourceOf(amounts).simulated && IsBookedItself(amounts))
    ofDays_[amounts.TransDate].emplace(AmountsOf(amounts), Own());
}

// The company's own of that day, before the file adds to them.
IncomingSeries::OfDay &IncomingSeries::knownOn(const tLongDate &day) {
  if (read_.insert(day).second)
    for (auto &transaction : Walk(TransactionVc::By::TransDate).from(day).to(day)) addKnown(*transaction);
  return ofDays_[day];
}

bool IncomingSeries::isKnown(const TransactionVc &transaction) {
  OfDay &ofDay = knownOn(transaction.TransDate);
  const auto [first, last] = ofDay.equal_range(AmountsOf(transaction));
  const auto find = [first, last](auto Own::*field, const auto &value) {
    return std::find_if(first, last, [&](const auto &own) { return own.second.*field == value; });
  };
  const std::string name = NameOf(transaction);
  auto found = name.empty() ? last : find(&Own::reference, name);
  if (found == last && known_ == Known::notAtAll) return false;
  if (found == last) found = find(&Own::number, transaction.Number);
  const bool isNumberTaken = Exists<TransactionVc>(transaction.SourceType, transaction.Number);
  if (found == last && (known_ == Known::byAmounts || isNumberTaken)) found = first;
  if (found == last) return false;
  ofDay.erase(found);
  return true;
}

// The number went to a voucher of another series when an earlier file came. Their references tell them apart: where files
// have none, those that got another number have their old one.
bool IncomingSeries::hasNumberOfAnother(const TransactionVc &transaction) const {
  const auto stored = Find<TransactionVc>(transaction.SourceType, transaction.Number);
  if (stored->Reference.empty() || stored->Reference.view() == NameOf(transaction)) return false;
  return known_ != Known::byNumber || IsNumber(stored->Reference);
}

// It has another number in the company, which has it as it once was.
bool IncomingSeries::hasChanged(const TransactionVc &transaction) {
  const std::string name = NameOf(transaction);
  OfDay &ofDay = knownOn(transaction.TransDate);
  const auto found = std::ranges::find_if(ofDay, [&](const auto &own) { return own.second.reference == name; });
  if (name.empty() || found == ofDay.end()) return false;
  ledger_.nameDiffering(FormatTransactionNumber(transaction.SourceType, found->second.number));
  ofDay.erase(found);
  return true;
}

void IncomingSeries::add(Record<TransactionVc> transaction) {
  TakeFiscalYear(*transaction);
  const std::pair name(transaction->SourceType, transaction->Number);
  if (isKnown(*transaction)) {
    ledger_.countExisting();
    taken_.insert(name);
  } else if (transaction->Number == -1 || taken_.contains(name) || hasNumberOfAnother(*transaction)) {
    others_.push_back(std::move(transaction));
  } else if (ledger_.store(transaction)) {
    taken_.insert(name);
  }
}

void IncomingSeries::storeOthers(const std::function<void(const TransactionVc &)> &show) {
  int renumbered = 0;
  for (Record<TransactionVc> &transaction : others_) {
    if (hasChanged(*transaction)) continue;
    const std::int32_t number = std::exchange(transaction->Number, -1);
    if (number != -1 && transaction->Reference.empty()) transaction->Reference = std::to_string(number); // as its paper
    renumbered += ledger_.store(transaction) && number != -1;
    if (show) show(*transaction);
  }
  others_.clear();
  TellCount(msg::TransactionsRenumbered, renumbered);
}
