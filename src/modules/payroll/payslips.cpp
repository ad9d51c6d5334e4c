// Pay slips, and the persons who get them.
#include "ledger/books/ledgerchecks.h"
#include "ledger/books/objects.h"
#include "ledger/books/transactions.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "messages/Payroll.h"
#include "modules/payroll/door.h"
#include "registers/PaySlipVc.h"
#include "registers/PersonVc.h"

namespace {

int ValidatePaySlip(PaySlipVc &slip, const PaySlipVc *stored, Occasion) {
  if (stored && IsInLedger(*stored)) return SetFieldError(msg::PaySlipPosted, &PaySlipVc::SerNr);
  slip.Status = 0; // only the posting marks it
  if (const int error = CheckNumberAndDate(slip, stored)) return error;
  if (const int error = CheckStoredDate(stored)) return error;
  if (const int error = CheckRows(slip, stored)) return error;
  return CheckBalance(slip);
}

int ValidatePerson(PersonVc &person, const PersonVc *, Occasion) {
  return CheckObjectList({}, person.Objects) ? 0 : SetFieldError(0, &PersonVc::Objects);
}

void BeginPaySlip(PaySlipVc &slip) {
  slip.RegDate = Today();
  slip.TransDate = NextTransactionDate();
  TakeNumberAway(slip);
}

void CopyPaySlip(PaySlipVc &slip) {
  slip.IndexDone = slip.PostDone = slip.Status = 0;
  TakeNumberAway(slip);
}

void KeepPaySlip(const PaySlipVc &stored, PaySlipVc &slip) {
  Keep(stored, slip, &PaySlipVc::IndexDone, &PaySlipVc::PostDone);
}

} // namespace

std::span<const RegisterRules> PaySlipRules() {
  static const RegisterRules rules[] = {
      Rules<PersonVc>{.validate = ValidatePerson},
      Rules<PaySlipVc>{
          .validate = ValidatePaySlip, .keep = KeepPaySlip, .defaults = BeginPaySlip, .resetDuplicate = CopyPaySlip},
  };
  return rules;
}
