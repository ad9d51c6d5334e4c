/*
 * Gathers the debits and credits of one document as rows of a ledger transaction, and stores it at
 * once or together with the document. A problem with a row does not stop the caller: the first one
 * is kept, and check() returns it before anything is stored. prepare() hands the transaction over
 * to the shared list `prepared`, where StorePreparedPosting() finds it by source type and number.
 * So all rows must be added before prepare(), and the document must be stored before the hold
 * ends, as the entry is removed then.
 */
#include "ledger/books/posting.h"

#include "blocks/PostingBlock.h"
#include "core/services.h"
#include "database/records/limits.h"
#include "definitions/language.h"
#include "ledger/books/entries.h"
#include "ledger/books/transactions.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Posting.h"
#include "messages/Records.h"
#include "texts/Program.h"

#include <ranges>
#include <utility>
#include <vector>

namespace {

// Postings whose documents are not stored yet. There can be several, as storing one document can store another one.
std::vector<Record<TransactionVc>> prepared;

// Whether the ledger is locked on the day of the transaction. Always false for invoices and payments, as they have lock
// dates of their own.
bool IsInClosedPeriod(const TransactionVc &transaction) {
  using namespace SourceType;
  for (const std::int16_t source : {invoice, receipt, purchaseInvoice, preliminaryPurchaseInvoice, supplierPayment})
    if (transaction.SourceType == source) return false;
  return IsDateLocked(transaction.TransDate, TransactionVc::number);
}

// Describes a row for the message that its account is missing. The user finds the row by its amount and text.
std::string AmountAndText(const m4val &amount, std::string_view text) {
  const std::string shown = M4ValToText(amount, 2).str();
  return text.empty() ? shown : shown + " (" + std::string(text) + ")";
}

} // namespace

Posting::Posting(std::int16_t source, std::int32_t number, const tLongDate &date, std::string_view text) {
  transaction_->SourceType = source;
  transaction_->Number = number;
  transaction_->RegDate = Today();
  transaction_->TransDate = date;
  transaction_->TransText = text;
}

// An account that is not found is kept too, as an empty record, so the search is not repeated for
// the next row.
const AccountVc *Posting::findAccount(std::string_view account) {
  auto known = accounts_.find(account);
  if (known == accounts_.end()) known = accounts_.emplace(account, Find<AccountVc>(account)).first;
  return known->second ? &*known->second : nullptr;
}

void Posting::refuse(int message, std::string_view text) {
  if (!refusal_) refusal_ = {message, text};
}

void Posting::refuseAccount(std::string_view account, const std::string &whatFor) {
  const std::string missing = account.empty() ? GetLangText(msg::NoAccountFor).str()
                                              : GetLangText(msg::UnknownAccount).str() + std::string(account) + ": ";
  refuse(texts::Program::PleaseNote, missing + whatFor);
}

void Posting::requireAccount(std::string_view account, std::string_view owner) {
  if (!findAccount(account)) refuseAccount(account, std::string(owner));
}

void Posting::add(bool debit, std::string_view account, const m4val &amount, const LedgerRow &details) {
  // This comes before the search for the account, so a missing account does not matter as long as
  // nothing is posted on it.
  if (amount.isZero()) return;
  if (IsTooLarge(amount)) return refuse(msg::AmountTooLarge);
  const AccountVc *found = findAccount(account);
  if (!found) return refuseAccount(account, AmountAndText(M4ValAbs(amount), details.text));
  LedgerRow row = details;
  if (row.text.empty()) row.text = found->Comment;
  // Debits are stored above 0 and credits below 0: a credit of 100 becomes -100, but 100 after
  // turnSides(). The amount in currency changes its sign along with it.
  const bool above0 = debit != turned_;
  if (!above0) row.inCurrency = -row.inCurrency;
  AddAmount(*transaction_, account, above0 ? amount : -amount, row);
}

// Given from the caller's side, so that balanceOn() also works after turnSides(). A debit of 100
// and a credit of 98 are then stored as -100 and 98, which leaves -2. This returns 2, and a credit
// of 2 is stored as 2, which closes the gap.
m4val Posting::difference() const {
  const m4val difference = LedgerDifference(*transaction_);
  return turned_ ? -difference : difference;
}

Refusal Posting::check() const {
  if (refusal_) return refusal_;
  if (M4ValOverflows() != overflows_) return {msg::AmountTooLarge};
  if (IsInClosedPeriod(*transaction_)) return {msg::DateLocked};
  if (FiscalYearHandle(transaction_->TransDate) == NoFiscalYear) return {msg::DateOutsideFiscalYears};
  return {Exists<TransactionVc>(transaction_->SourceType, transaction_->Number) ? msg::TransactionExists : 0};
}

Refusal Posting::prepare() {
  // Asked before check(), so that a missing account does not block a document that is not posted
  // anyway.
  if (!IsPosted(transaction_->SourceType, transaction_->TransDate)) return {};
  if (const Refusal refused = check()) return refused;
  prepared.push_back(std::move(transaction_));
  // Removes the last entry, whichever it is. So entries must stay in the order of the prepare()
  // calls, and StorePreparedPosting() blanks an entry but does not erase it.
  AtEndOfHold([] { prepared.pop_back(); });
  return {};
}

Refusal Posting::store() {
  if (!IsPosted(transaction_->SourceType, transaction_->TransDate)) return {};
  if (const Refusal refused = check()) return refused;
  return {StoreLedgerTransaction(transaction_)};
}

int TellRefusal(Register document, const Refusal &refusal) {
  if (!refusal) return 0;
  const DocumentKind &kind = *FindDocumentKind(document);
  // If the day is the reason, the error belongs to the date field, otherwise to the serial number.
  const bool isOfDay = refusal.message == msg::DateLocked || refusal.message == msg::DateOutsideFiscalYears;
  return SetFieldError(refusal.message, refusal.text, isOfDay ? kind.date : kind.serial);
}

int PreparePosting(Register document, Posting posting) { return TellRefusal(document, posting.prepare()); }

void StorePreparedPosting(std::int16_t source, std::int32_t number) {
  for (auto &transaction : prepared | std::views::reverse) {
    if (transaction->SourceType != source || transaction->Number != number) continue;
    // Taken out before it is stored: if storing leads to another prepare(), the vector can grow
    // and the reference `transaction` would no longer be valid. The blank record left behind also
    // keeps a second call from storing the same transaction again.
    Record<TransactionVc> own = std::exchange(transaction, {});
    if (const int refused = StoreLedgerTransaction(own)) { // the document is stored without its transaction
      M4Log(refused, " " + TransactionNumberText(*own).str());
      ShowLangMessage(refused);
    }
    return;
  }
}

bool IsPosted(std::int16_t source, const tLongDate &date) {
  static const struct {
    std::int16_t source;
    std::int16_t PostingBlock::*isPosted;
    tLongDate PostingBlock::*from;
  } kinds[] = {
      {SourceType::invoice, &PostingBlock::PostInvoice, &PostingBlock::InvoiceFrom},
      {SourceType::receipt, &PostingBlock::PostReceipt, &PostingBlock::ReceiptFrom},
      {SourceType::purchaseInvoice, &PostingBlock::PostPurchInv, &PostingBlock::PurchInvFrom},
      {SourceType::preliminaryPurchaseInvoice, &PostingBlock::PostPurchInv, &PostingBlock::PurchInvFrom},
      {SourceType::supplierPayment, &PostingBlock::PostSuppPay, &PostingBlock::SuppPayFrom},
      {SourceType::goodsReceipt, &PostingBlock::PostGoodsIn, &PostingBlock::GoodsInFrom},
      {SourceType::shipment, &PostingBlock::PostShipment, &PostingBlock::ShipmentFrom},
      {SourceType::stockMovement, &PostingBlock::PostStockMove, &PostingBlock::StockMoveFrom},
      {SourceType::stockIssue, &PostingBlock::PostStockIssue, &PostingBlock::StockIssueFrom},
      {SourceType::cashIn, &PostingBlock::PostCashIn, &PostingBlock::CashInFrom},
      {SourceType::cashOut, &PostingBlock::PostCashOut, &PostingBlock::CashOutFrom},
  };
  const auto &settings = Settings<PostingBlock>();
  // The first day itself counts: with 1 March in the settings, 1 March is posted and 28 February
  // is not.
  for (const auto &kind : kinds)
    if (kind.source == source) return settings.*kind.isPosted && date >= settings.*kind.from;
  return true; // expenses and payments to persons are always posted
}
