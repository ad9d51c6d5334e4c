// Export 161: account, amount and name for each slip of a pay day that pays something out. As with payments to suppliers, one
// that was in a file is in the next only for whoever asks for all.
#include "exchange/payroll/door.h"

#include "core/userbreak.h"
#include "database/records/records.h"
#include "exchange/text/fieldlines.h"
#include "messages/BankFiles.h"
#include "messages/Payroll.h"
#include "modules/payroll/pay.h"
#include "modules/payroll/payday.h"
#include "output/runs.h"
#include "reports/asked.h"

// A pay run has the slips that were made for it, and the ordinary ones of those whose own run it is. Nobody knows that of
// people who were deleted: they are asked for in each.
static bool IsAskedFor(const PaySlipVc &slip, const Record<PersonVc> &person, std::string_view run) {
  if (run.empty() || IsOfPayRun(slip, *person, run)) return true;
  return slip.PayRun.empty() && (!person || PStrCompare(person->PayRun, run) == 0);
}

static bool MarkAsSent(std::span<const std::int32_t> slips) {
  BeginDbUpdate();
  for (const std::int32_t number : slips)
    if (auto slip = Find<PaySlipVc>(number); slip && !slip->SentFlag) {
      slip->SentFlag = 1;
      StoreRecord(slip);
    }
  return EndDbUpdate();
}

static void ExportPaySlips(const RcVc &spec) {
  const bool sentOnesToo = spec.SelMode;
  str255 leftOut;
  std::vector<std::int32_t> written;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    if (slip->SentFlag && !sentOnesToo) continue;
    if (!IsAsked(slip->DepCode, spec.SelText2) || PaidOutAmounts(*slip).empty()) continue;
    const auto person = Find<PersonVc>(slip->PerCode);
    if (!IsAskedFor(*slip, person, spec.SelText3)) continue;
    const m4val pay = PaidOutSum(*slip);
    if (person && !person->PayAccount.empty() && !pay.isNegative()) {
      WriteLine({person->PayAccount, pay, person->PerName});
      written.push_back(slip->SerNr);
    } else {
      PStrAppendItem(leftOut, slip->PerCode.str() + " " + slip->Comment.str(), 150);
    }
  }
  if (userBreak) return;
  if (!written.empty() && FinishExportFile() && !MarkAsSent(written)) return FailRun(msg::PaymentsNotMarked);
  if (!leftOut.empty())
    FailRun(msg::NotInWageFile, leftOut);
  else if (written.empty())
    ShowLangMessage(msg::NothingToSend);
}

void JoinPayrollFiles() {
  static const Run runs[] = {
      {.number = 161, .body = ExportPaySlips, .propose = ProposePayDay, .dropsEmptyFile = true},
  };
  exports.add(runs);
}
