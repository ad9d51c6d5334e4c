// Payments to persons, who have paid expenses for the company.
#include "ledger/money/homecurrency.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "modules/purchase/door.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/payments.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/PersHistVc.h"
#include "registers/UserVc.h"
#include "texts/NeededRecords.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

using Row = PersPayVc::Row;

// ---- when a field is typed ------------------------------------------------------------------------------------------

// Updates the payment after `field` was typed. BasePayVal is the amount in home currency that has left the bank, with
// the fee.
void PaymentTyped(PersPayVc &payment, const PersPayVc &before, FieldRef field) {
  using T = PersPayVc;
  if (field == &Row::PersonCode) {
    Row &row = RowsOf(payment)[field.row];
    const auto person = Find<UserVc>(row.PersonCode);
    row.PersonName = person->UserName;
    row.BankAccount = person->BankAccount;
    return;
  }
  if (field == &T::PayMode) return PayModeTyped(payment, before, *field.opened);
  // The bank has reported the amount in home currency: the exchange rate follows from it.
  if (field == &T::BasePayVal || (field == &T::BankFee && IsForeign(payment.CurncyCode)))
    return WorkOutRate(payment, 2, *field.opened);
  if (payment.TransDate.empty()) payment.TransDate = payment.RegDate;
  if (HasAgreedRate(payment, before, *field.opened) && field == &T::TransDate) return;
  if (field == &T::TransDate || field == &T::CurncyCode) TakeRate(payment);
  SumRows(payment);
}

// ---- the check ------------------------------------------------------------------------------------------------------

int CheckRow(const Row &row, int place, bool isApproval) {
  if (!Counts(row)) return 0;
  if (!Exists<UserVc>(row.PersonCode))
    return SetCellError<PersPayVc>(msg::UnknownCode, place, &Row::PersonCode, row.PersonCode);
  const bool lacksAmount = row.Sum.isBlank() || (isApproval && row.Sum.isZero());
  return lacksAmount ? SetCellError<PersPayVc>(msg::EnterPaymentAmount, place, &Row::Sum) : 0;
}

// If a person has several rows, the exchange gain is worked out for all of them together and stored in the last one.
void WorkOutExchangeGains(PersPayVc &payment) {
  struct Paid {
    m4val amount, atHome;
    Row *last;
  };
  std::map<std::string, Paid> persons;
  for (Row &row : RowsOf(payment)) {
    row.ExchGain = 0;
    if (!Counts(row)) continue;
    Paid &paid = persons[row.PersonCode.str()];
    paid.amount += row.Sum;
    paid.atHome += MultiplyByRate(row.Sum, payment.ExchRate);
    paid.last = &row;
  }
  for (const auto &[person, paid] : persons)
    paid.last->ExchGain = ExchangeGainOf(person, payment.CurncyCode, payment.TransDate, paid.amount, paid.atHome);
}

int ValidatePersonPayment(PersPayVc &payment, const PersPayVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (const int error = CheckNumberAndApproval(payment, stored)) return error;
  if (payment.RegDate.empty()) return SetFieldError(msg::EnterValue, &PersPayVc::RegDate);
  if (payment.PayMode.empty()) return SetFieldError(msg::EnterModeOfPayment, &PersPayVc::PayMode);
  if (RowsOf(payment).empty()) return SetCellError<PersPayVc>(msg::EnterRow, 0, &Row::PersonCode);
  for (int place = 0; const Row &row : RowsOf(payment))
    if (const int error = CheckRow(row, place++, occasion == Occasion::store && payment.ApprovedFlag)) return error;
  if (const int error = occasion == Occasion::store ? CheckBeforePosting(payment) : 0) return error;
  if (occasion == Occasion::store) SumRowsAsTold(payment, stored);
  if (const int error = occasion == Occasion::store ? CheckModeToPay(payment, stored) : 0) return error;
  // The exchange gains are worked out when the user posts the payment. The job "Post documents again" does not change
  // them.
  if (payment.OKFlag && !Find<PersPayVc>(payment.SerNr)->OKFlag) WorkOutExchangeGains(payment);
  return payment.OKFlag ? PreparePosting<PersPayVc>(PostingOf(payment)) : 0;
}

// ---- the history ----------------------------------------------------------------------------------------------------

PersHistVc HistoryOf(const PersPayVc &payment, const Row &row) {
  return {row.PersonCode, PurchaseHistory::payment, payment.SerNr, payment.TransDate};
}

void Count(PersPayVc &payment) {
  for (const Row &row : RowsOf(payment))
    if (Counts(row)) AddToHistory(HistoryOf(payment, row));
  payment.HistoryDone = 1;
}

void TakeBack(const PersPayVc &payment) {
  for (const Row &row : RowsOf(payment)) RemoveFromHistory(HistoryOf(payment, row));
}

void Enter(PersPayVc &payment) {
  StorePreparedPosting(SourceType::personPayment, payment.SerNr);
  Count(payment);
}

void EnterChanged(PersPayVc &payment, const PersPayVc &stored, Recid) {
  TakeBack(stored);
  Enter(payment);
}

void CompleteImported(PersPayVc &payment) {
  GiveRowsAKind(payment);
  CompleteRate(payment, TakeRate);
  if (payment.CurPayVal.isBlank()) SumRows(payment);
}

void EnterImported(PersPayVc &payment) {
  if (const auto replaced = Find<PersPayVc>(payment.SerNr)) TakeBack(*replaced);
  if (payment.OKFlag) payment.ApprovedFlag = 1;
  Count(payment);
}

// ---- deleting persons -----------------------------------------------------------------------------------------------

// What the company owes the person: his expenses less the payments to him. By currency, as expenses and payments may
// have different exchange rates.
std::map<std::string, m4val> ClaimsOf(std::string_view person) {
  std::map<std::string, m4val> claims;
  for (auto &entry : Walk<PersHistVc>(Str<5>(person)))
    if (entry->HistKind == PurchaseHistory::expense) {
      const auto expense = Find<ExpenseVc>(entry->SerNr);
      if (expense->OKFlag) claims[expense->CurncyCode.str()] += expense->TotalVal;
    } else if (const auto payment = Find<PersPayVc>(entry->SerNr); payment->OKFlag) {
      for (const Row &row : payment.rows())
        if (Counts(row) && row.PersonCode == person) claims[payment->CurncyCode.str()] -= row.Sum;
    }
  return claims;
}

bool MayDeletePerson(const UserVc &person, bool show) {
  const auto isOpen = [](const auto &claim) { return !claim.second.isZero(); };
  return MayDeleteUnless(std::ranges::any_of(ClaimsOf(person.UserCode), isOpen), show,
                         texts::NeededRecords::ClaimsLeft);
}

// ---------------------------------------------------------------------------------------------------------------------

bool IsUncounted(const PersPayVc &payment) { return !payment.HistoryDone; }
ActionResult CountLater(PersPayVc &payment, Recid) {
  Count(payment);
  return ActionResult::changed;
}

// ---- exchange gains and losses --------------------------------------------------------------------------------------

// An amount that the company owes a person, or below 0 if the person owes it to the company. `amount` is in a foreign
// currency. `atHome` is in home currency, as it was posted on the person's account.
struct Claim {
  tLongDate day;
  m4val amount, atHome;
};

// The person's approved expenses and posted payments in that currency, sorted by date.
std::vector<Claim> ClaimsIn(std::string_view currency, std::string_view person) {
  std::vector<Claim> claims;
  const auto add = [&](const auto &document, const m4val &amount, const m4val &gain) {
    claims.push_back({document.TransDate, amount, MultiplyByRate(amount, document.ExchRate) - gain});
  };
  for (const auto &entry : Walk(PersHistVc::By::PersTransKey, Str<5>(person)))
    if (entry->HistKind == PurchaseHistory::expense) {
      const auto expense = Find<ExpenseVc>(entry->SerNr);
      if (expense->OKFlag && expense->CurncyCode == currency) add(*expense, expense->TotalVal, expense->ExchGain);
    } else {
      const auto payment = Find<PersPayVc>(entry->SerNr);
      if (!payment->OKFlag || payment->CurncyCode != currency) continue;
      for (const Row &row : payment.rows())
        if (Counts(row) && row.PersonCode == person) add(*payment, -row.Sum, row.ExchGain);
    }
  return claims;
}

// When a person has got all dollars that he has claimed, his account in home currency may still not be at 0, as
// exchange rates change. Returns what is left there from `claims[from]` on, or an empty value if he never gets all
// dollars from then on.
std::optional<m4val> LeftBySettlements(std::span<const Claim> claims, std::ptrdiff_t from) {
  std::optional<m4val> left;
  m4val amount, atHome;
  for (std::ptrdiff_t i = 0; i < std::ssize(claims); i++) {
    amount += claims[i].amount;
    atHome += claims[i].atHome;
    if (!amount.isZero()) continue;
    if (i >= from) left = left.value_or(0) + atHome;
    atHome = 0;
  }
  return left;
}

} // namespace

m4val ExchangeGainOf(std::string_view person, std::string_view currency, const tLongDate &day, const m4val &paid,
                     const m4val &paidAtHome) {
  if (currency.empty()) return 0;
  std::vector<Claim> claims = ClaimsIn(currency, person);
  // Documents are sorted by date, even if some were entered late.
  const auto place = std::ranges::upper_bound(claims, day, {}, &Claim::day) - claims.begin();
  const m4val leftBefore = LeftBySettlements(claims, place).value_or(0);
  claims.insert(claims.begin() + place, {day, -paid, -paidAtHome});
  const auto left = LeftBySettlements(claims, place);
  return left ? *left - leftBefore : 0;
}

void PostExchangeGain(Posting &posting, const UserVc &person, const m4val &gain) {
  posting.debit(person.AccNumber, gain, {.objects = person.Objects, .ownRow = true});
  PostExchangeGain(posting, gain, person.Objects);
}

Posting PostingOf(const PersPayVc &payment) {
  Posting posting(SourceType::personPayment, payment.SerNr, payment.TransDate, TextWithRate("", "", payment));
  for (const Row &row : RowsOf(payment)) {
    const auto person = Find<UserVc>(row.PersonCode);
    if (!Counts(row) || !person) continue;
    const std::string text = person->UserCode.str() + "  " + person->UserName.str();
    posting.debit(person->AccNumber, MultiplyByRate(row.Sum, payment.ExchRate),
                  OwnRowIn(payment, row.Sum, {.objects = person->Objects, .text = text}));
    PostExchangeGain(posting, *person, row.ExchGain);
  }
  PostBank(posting, payment, PaymentModeOf(payment));
  return posting;
}

std::span<const RegisterRules> PersonPaymentRules() {
  using T = PersPayVc;
  static const RegisterRules rules[] = {
      Rules<PersPayVc>{
          .validate = ValidatePersonPayment,
          .beforeInsert = Enter,
          .keep = KeepPayment,
          .approvals = {{.tick = &T::ApprovedFlag,
                         .open = {&T::TransDate, &T::BasePayVal, &T::BankFee, &T::OKFlag},
                         .untyped = {&T::ExchRate, &T::CurPayVal, &Row::Excluded}},
                        {&T::OKFlag}},
          .beforeUpdate = EnterChanged,
          .mayDelete = MayDeleteUnapproved,
          .onDelete = TakeBack,
          .defaults = BeginPayment,
          .resetDuplicate = CopyPayment,
          .typed = PaymentTyped,
          .typedFields = {&PersPayVc::TransDate, &PersPayVc::PayMode, &PersPayVc::CurncyCode, &PersPayVc::ExchRate,
                          &Row::PersonCode, &Row::Sum, &PersPayVc::BankFee, &PersPayVc::BasePayVal},
          .completeImport = CompleteImported,
          .prepareImport = EnterImported,
      },
      Rules<UserVc>{.mayDelete = MayDeletePerson},
  };
  return rules;
}

std::span<const RecordAction> PersonPaymentActions() {
  using T = PersPayVc;
  static const RecordAction actions[] = {
      Action<T>{.number = RecordActions::approvePersonPayment, .run = ApproveAndStore<T, &T::ApprovedFlag>},
      Action<T>{.number = RecordActions::postPersonPayment, .run = ApproveAndStore<T>},
      Action<T>{.number = RecordActions::countPersonPayment, .mayRun = IsUncounted, .run = CountLater},
  };
  return actions;
}
