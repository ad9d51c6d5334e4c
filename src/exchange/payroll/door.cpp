// Export 161: the wages of a pay day as a file for the bank, with account, amount and name for each pay slip. Amounts
// that earlier files have paid are left out. If a file was lost, the user can ask for all pay slips with their whole
// amounts.
#include "exchange/payroll/door.h"

#include "core/userbreak.h"
#include "database/records/records.h"
#include "exchange/text/fieldlines.h"
#include "messages/BankFiles.h"
#include "messages/Payroll.h"
#include "modules/payroll/paidwages.h"
#include "modules/payroll/pay.h"
#include "modules/payroll/payday.h"
#include "output/closingmessage.h"
#include "output/runs.h"
#include "reports/asked.h"

// Whether the slip belongs to the pay run that the user has chosen.
static bool IsAskedFor(const PaySlipVc &slip, const Record<PersonVc> &person, std::string_view run) {
  if (run.empty() || IsOfPayRun(slip, *person, run)) return true;
  // A slip without a pay run belongs to the pay run of its employee. If the employee was deleted, it belongs to every
  // pay run.
  return slip.PayRun.empty() && (!person || PStrCompare(person->PayRun, run) == 0);
}

struct PaidSlip {
  std::int32_t number;
  m4val pay;
};

static bool MarkAsSent(std::span<const PaidSlip> slips) {
  BeginDbUpdate();
  for (const PaidSlip &paid : slips)
    if (auto slip = Find<PaySlipVc>(paid.number)) {
      SetPaidByFiles(*slip, paid.pay);
      StoreRecord(slip);
    }
  return EndDbUpdate();
}

static void ExportPaySlips(const RcVc &spec) {
  const bool wholeAmounts = spec.SelMode;
  NameList leftOut;
  std::vector<PaidSlip> written;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    const bool wasSent = slip->SentFlag && !wholeAmounts;
    const m4val pay = PaidOutSum(*slip), left = wasSent ? pay - PaidByFiles(*slip) : pay;
    if (wasSent ? left.isZero() : PaidOutAmounts(*slip).empty()) continue;
    if (!IsAsked(slip->DepCode, spec.SelText2)) continue;
    const auto person = Find<PersonVc>(slip->PerCode);
    if (!IsAskedFor(*slip, person, spec.SelText3)) continue;
    if (person && !person->PayAccount.empty() && !left.isNegative()) {
      WriteLine({person->PayAccount, left, person->PerName});
      written.push_back({slip->SerNr, pay});
    } else {
      const std::string amount = left.isNegative() ? " " + M4ValToText(left, 2).str() : "";
      leftOut.add(slip->PerCode.str() + " " + slip->Comment.str() + amount);
    }
  }
  if (userBreak) return;
  if (!written.empty() && FinishExportFile() && !MarkAsSent(written)) return FailRun(msg::PaymentsNotMarked);
  if (leftOut.empty()) return written.empty() ? ShowLangMessage(msg::NothingToSend) : void();
  ClosingMessage message;
  message.add(msg::NotInWageFile, leftOut);
  message.tellAsFailure();
}

void JoinPayrollFiles() {
  static const Run runs[] = {
      {.number = 161, .body = ExportPaySlips, .propose = ProposePayDay, .dropsEmptyFile = true},
  };
  exports.add(runs);
}
