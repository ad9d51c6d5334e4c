// A pay day: slips are made for all persons, those that are wrong are deleted and made again, and then they are posted.
//
// Wages count once. A slip is in the balances from when it is stored; as it is posted, it leaves them to its transaction.
#include "ledger/records/jobs.h"
#include "definitions/needs.h"
#include "ledger/books/entries.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/transactions.h"
#include "ledger/records/kept.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Editing.h"
#include "messages/Ledger.h"
#include "messages/Payroll.h"
#include "modules/payroll/door.h"
#include "modules/payroll/pay.h"
#include "output/needs.h"
#include "texts/LedgerTransactions.h"
#include "texts/PaySlips.h"
#include "texts/Program.h"

namespace {

bool IsLocked(const tLongDate &day) { return IsDateLocked(day, PaySlipVc::number); }

// ---- making them ----------------------------------------------------------------------------------------------------

// A slip tells its run by the beginning of its text, from which blanks at the end may be gone.
bool HasPaySlip(const PersonVc &person, const tLongDate &payDay, const Str<60> &beginning) {
  for (auto &slip : Walk(PaySlipVc::By::PerCode, person.PerCode, payDay))
    if ((slip->Comment.str() + "  ").starts_with(beginning.view())) return true;
  return false;
}

// A run that is repeated makes only what is missing, or wages would be paid twice.
void CreatePaySlipsJob(const RcVc &spec) {
  const tLongDate &payDay = spec.sStartDate;
  const std::string run = spec.SelText3.str();
  if (payDay.empty()) return FailRun(msg::EnterTransactionDate);
  if (IsLocked(payDay)) return FailRun(msg::DateLocked);

  str255 paidBefore;
  for (auto &person : Walk<PersonVc>().breakable()) {
    ShowProgressText(person->PerName);
    const std::string nameAndRun = person->PerName.str() + " " + run + " ";
    if (HasPaySlip(*person, payDay, nameAndRun)) {
      PStrAppendItem(paidBefore, person->PerCode, 150);
      continue;
    }
    auto slip = NewRecord<PaySlipVc>();
    slip->TransDate = payDay;
    slip->Comment = nameAndRun + person->Text1.str();
    slip->PerCode = person->PerCode;
    slip->DepCode = person->DepCode;
    if (!ComputePaySlipRows(*person, run, *slip)) {
      FailRun(msg::NoPaySlipFor, person->PerCode.str() + " " + person->PerName.str());
    } else if (!slip.rows().empty() && !StoreJobDocument(slip)) {
      break;
    }
  }
  CloseProgressWindow();
  if (!paidBefore.empty()) FailRun(texts::PaySlips::HaveThemAlready, paidBefore);
}

// Deletes them, up to the first one that has to stay.
void PaySlipRangeJob(const RcVc &spec) {
  const IntRange numbers = ParseIntRange(spec.SelText1);
  if (IsOpen(numbers.from) || IsOpen(numbers.to)) return FailRun(msg::EnterBothNumbers);
  for (auto &slip : Walk<PaySlipVc>().within(numbers).breakable()) {
    ShowProgressText(GetLangText(texts::Program::DeletingPaySlip).str() + IntToText(slip->SerNr).str());
    const bool isEdited = IsRecordLocked(PaySlipVc::number, slip.id);
    if (isEdited || !MayDeleteRecord(PaySlipVc::number, slip.buffer(), false)) {
      FailRun(isEdited ? msg::BeingEdited : msg::DateLocked);
      break;
    }
    DeleteRecordById(slip);
  }
  CloseProgressWindow();
}

// ---- posting them ---------------------------------------------------------------------------------------------------

// The slips that go into one transaction.
class Batch {
public:
  explicit Batch(const tLongDate &day) : day_(day) {}

  // A slip that has more rows than that by itself is a batch of its own.
  bool hasRoomFor(const PaySlipVc &slip) const {
    constexpr std::size_t mostRows = 55;
    return slips_.empty() ||
           (slip.DepCode == slips_.front()->DepCode && transaction_.rows().size() + RowsOf(slip).size() <= mostRows);
  }

  void add(const Record<PaySlipVc> &slip) {
    for (const PaySlipVc::Row &row : slip.rows())
      AddAmount(*transaction_, row.Account, row.Sum, {.objects = row.Objects, .text = row.Comment});
    slips_.push_back(slip);
  }

  // Empty afterwards. False: nothing of it was stored, and the user has been told why.
  bool post() {
    if (slips_.empty()) return true;
    BeginDbUpdate();
    const int refused = isUnchanged() ? store() : msg::BeingEdited;
    const bool stored = EndDbUpdate();
    if (refused) FailRun(refused);
    if (!stored) runFailed = true;
    *this = Batch(day_);
    return stored && !refused;
  }

private:
  // Others went on working while the batch was collected.
  bool isUnchanged() const {
    return std::ranges::all_of(slips_, [](const Record<PaySlipVc> &slip) {
      const auto now = Find<PaySlipVc>(slip->SerNr);
      return now.id == slip.id && !IsRecordLocked(PaySlipVc::number, now.id) && !IsInLedger(*now) &&
             std::ranges::equal(std::as_bytes(now.rows()), std::as_bytes(slip.rows()));
    });
  }

  int store() {
    transaction_->Number = -1;
    transaction_->TransDate = day_;
    transaction_->RegDate = Today();
    transaction_->TransText = slips_.front()->DepCode;
    transaction_->Reference = GetLangText(texts::LedgerTransactions::PaySlips);
    if (!transaction_.rows().empty())
      if (const int refused = StoreLedgerTransaction(transaction_)) return refused;
    ShowProgressText(GetLangText(texts::Program::LedgerTransaction).str() + transaction_->TransText.str() + " " +
                     IntToText(transaction_->Number).str());
    for (const Record<PaySlipVc> &slip : slips_) mark(Find<PaySlipVc>(slip->SerNr));
    return 0;
  }

  // The rules of the update take it out of the balances.
  static void mark(const Record<PaySlipVc> &stored) {
    Record<PaySlipVc> slip = stored;
    slip->Status = TickInLists;
    BeforeRecordUpdate(PaySlipVc::number, slip.buffer(), &*stored, slip.id);
    StoreRecord(slip);
    AfterRecordUpdate(PaySlipVc::number, slip.buffer(), &*stored, slip.id);
  }

  tLongDate day_;
  Record<TransactionVc> transaction_;
  std::vector<Record<PaySlipVc>> slips_;
};

// Without a pay day, all slips that are left go into the ledger today.
void PostPaySlipsJob(const RcVc &spec) {
  const tLongDate &payDay = spec.sStartDate, day = payDay.empty() ? Today() : payDay;
  Batch batch(day);
  for (auto &slip : Walk(PaySlipVc::By::DepCode).breakable()) {
    if (IsInLedger(*slip) || (!payDay.empty() && slip->TransDate != payDay)) continue;
    if (IsLocked(slip->TransDate) || IsLocked(day)) {
      FailRun(msg::DateLocked);
      break;
    }
    if (!LedgerDifference(*slip).isZero()) { // as it was imported
      FailRun(msg::PaySlipDoesNotBalance, IntToText(slip->SerNr));
      continue;
    }
    if (!batch.hasRoomFor(*slip) && !batch.post()) break;
    batch.add(slip);
  }
  batch.post();
  CloseProgressWindow();
}

} // namespace

static void ProposePayDay(RcVc &spec) { spec.sStartDate = Today(); }

std::span<const Run> PayrollMaintenances() {
  static const Run runs[] = {
      {.number = 17, .body = CreatePaySlipsJob, .propose = ProposePayDay},
      {18, PaySlipRangeJob},
      {.number = 19, .body = PostPaySlipsJob, .propose = ProposePayDay},
  };
  return runs;
}
