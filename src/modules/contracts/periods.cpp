#include "modules/contracts/periods.h"

#include "texts/ContractInvoicing.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace {

// The first day of a period. `number`: 0 for the first period of the contract.
tLongDate FirstDay(const ContractVc &contract, int number) {
  const int units = number * contract.PerLength;
  if (contract.PerInDays) return DateAddDays(contract.StartDate, units);
  tLongDate day = DateAddMonths(contract.StartDate, units);
  // Gives 30 April instead of 31 April.
  day.day = std::min<std::int16_t>(day.day, DaysInMonth(day.year, day.month));
  return day;
}

// Passes the contract's periods to `take`, one after the other, until `take` returns false. Does not stop at EndDate.
void ForPeriods(const ContractVc &contract, const std::function<bool(const ContractPeriod &)> &take) {
  constexpr int lastYear = 9999;
  if (HasNoPeriods(contract)) return;
  tLongDate first = contract.StartDate;
  for (int number = 1;; number++) {
    const tLongDate next = FirstDay(contract, number), last = DateAddDays(next, -1);
    if (next <= first || next.year > lastYear) return;
    const tLongDate date =
        contract.InvAfter ? DateAddDays(last, contract.InvOffset) : DateAddDays(first, -contract.InvOffset);
    if (!take({first, last, date})) return;
    first = next;
  }
}

struct NextPeriod {
  ContractPeriod period;
  // The invoice date of the period before. If `period` is the first one, the day before its own invoice date.
  tLongDate invoicedUntil;
};
std::optional<NextPeriod> FindPeriod(const ContractVc &contract, const auto &isNext) {
  std::optional<NextPeriod> found;
  tLongDate invoicedUntil;
  ForPeriods(contract, [&](const ContractPeriod &period) {
    if (isNext(period)) found = {period, invoicedUntil.empty() ? DateAddDays(period.invoiceDate, -1) : invoicedUntil};
    invoicedUntil = period.invoiceDate;
    return !found;
  });
  return found;
}

bool HaveSamePeriods(const ContractVc &a, const ContractVc &b) {
  const auto fields = [](const ContractVc &contract) {
    return std::tie(contract.StartDate, contract.PerInDays, contract.PerLength, contract.InvAfter, contract.InvOffset);
  };
  return fields(a) == fields(b);
}

// Called when the periods of a contract have changed. Sets LastInvDate so that the next period begins where the
// invoiced ones have ended.
int FollowPeriods(ContractVc &contract, const ContractVc &stored) {
  const auto before =
      FindPeriod(stored, [&](const ContractPeriod &period) { return period.invoiceDate > stored.LastInvDate; });
  if (!before) return 0;
  const bool isUntouched = before->period.first == stored.StartDate;
  const tLongDate from = isUntouched ? contract.StartDate : before->period.first;
  const auto next = FindPeriod(contract, [&](const ContractPeriod &period) { return period.first >= from; });
  if (!next) return 0;
  // Refuses a change that would leave days without an invoice, unless the contract itself starts later now.
  if (next->period.first != from && next->period.first != contract.StartDate)
    return SetFieldError(texts::ContractInvoicing::NoPeriodBeginsThere, &ContractVc::PerLength, DateToText(from));
  contract.LastInvDate = next->invoicedUntil;
  return 0;
}

// ---- pauses -------------------------------------------------------------------------------------------------------------

// Whether the whole period lies in the pause of the contract. Such a period is not invoiced.
bool IsPaused(const ContractVc &contract, const ContractPeriod &period) {
  return period.first >= contract.PausedFrom && period.last < contract.PausedUntil;
}

void ForgetPause(ContractVc &contract) { contract.PausedFrom = contract.PausedUntil = {}; }

// Moves LastInvDate past the pause, so that its periods are never invoiced. Does nothing while earlier periods are
// still to be invoiced: they would be skipped, too.
void PassOverPause(ContractVc &contract) {
  const auto nextThat = [&](bool isPaused) {
    return FindPeriod(contract, [&](const ContractPeriod &period) {
      return period.invoiceDate > contract.LastInvDate && IsPaused(contract, period) == isPaused;
    });
  };
  if (const auto paused = contract.PausedUntil.empty() ? std::nullopt : nextThat(true)) {
    const auto next = nextThat(false);
    if (next && next->period.first < paused->period.first) return;
    if (next) contract.LastInvDate = next->invoicedUntil;
  }
  ForgetPause(contract);
}

int BeginPause(ContractVc &contract) {
  PassOverPause(contract);
  if (!contract.PausedUntil.empty())
    return SetFieldError(texts::ContractInvoicing::InvoiceBeforePause, &ContractVc::Active);
  contract.PausedFrom = Today();
  return 0;
}

// Ends the pause today. If PausedFrom is not known, the pause began after the last invoiced period. If the user also
// types a new StartDate that lies inside the pause, the contract begins anew on that day.
void EndPause(ContractVc &contract, const ContractVc &stored) {
  if (contract.PausedFrom.empty() && contract.LastInvDate.empty()) return;
  const tLongDate from = contract.PausedFrom.empty() ? DateAddDays(stored.LastInvDate, 1) : contract.PausedFrom;
  const bool isInPause = contract.StartDate >= from && contract.StartDate <= Today();
  if (isInPause && contract.StartDate != stored.StartDate) return ForgetPause(contract);
  contract.PausedUntil = Today();
  PassOverPause(contract);
}

} // namespace

bool HasNoPeriods(const ContractVc &contract) { return contract.PerLength <= 0 || contract.StartDate.empty(); }
bool EndsBeforeStart(const ContractVc &contract) {
  return !contract.EndDate.empty() && contract.EndDate < contract.StartDate;
}

// The periods that are still to be invoiced, up to the first one for which `isAsked` returns false.
static std::vector<ContractPeriod> OpenPeriodsWhile(const ContractVc &contract, const auto &isAsked) {
  std::vector<ContractPeriod> open;
  ForPeriods(contract, [&](const ContractPeriod &period) {
    if (!isAsked(period) || (!contract.EndDate.empty() && period.first > contract.EndDate)) return false;
    if (period.invoiceDate > contract.LastInvDate && !IsPaused(contract, period)) open.push_back(period);
    return true;
  });
  return open;
}

std::vector<ContractPeriod> OpenPeriods(const ContractVc &contract, const tLongDate &to) {
  return OpenPeriodsWhile(contract, [&](const ContractPeriod &period) { return period.invoiceDate <= to; });
}

std::vector<ContractPeriod> PeriodsLeftBehind(const ContractVc &contract, const ContractVc &stored) {
  ContractVc before = stored;
  // If the user has typed a new LastInvDate, the periods up to that day are taken as invoiced.
  before.LastInvDate = contract.LastInvDate;
  const tLongDate end = stored.Active ? contract.StartDate : std::min(contract.StartDate, stored.PausedFrom);
  return OpenPeriodsWhile(before, [&, today = Today()](const ContractPeriod &period) {
    return period.first < end && std::min(period.first, period.invoiceDate) <= today;
  });
}

std::vector<ContractPeriod> OwedAtItsEnd(const ContractVc &contract, const tLongDate &from, const tLongDate &to) {
  std::vector<ContractPeriod> owed = OpenPeriods(contract, to);
  std::erase_if(owed, [&](const ContractPeriod &period) {
    return period.first >= contract.PausedFrom || period.invoiceDate < from;
  });
  return owed;
}

std::vector<ContractPeriod> DuePeriods(const ContractVc &contract, const tLongDate &from, const tLongDate &to) {
  std::vector<ContractPeriod> due = OpenPeriods(contract, to);
  // If this program has never invoiced the contract, earlier periods are left out: the program that the company used
  // before has probably invoiced them.
  if (contract.LastInvDate.empty())
    std::erase_if(due, [&](const ContractPeriod &period) { return period.invoiceDate < from; });
  return due;
}

int MoveInvoicedUntil(ContractVc &contract, const ContractVc &stored) {
  const bool isTyped = contract.LastInvDate != stored.LastInvDate;
  if (!isTyped && !stored.LastInvDate.empty() && !HaveSamePeriods(contract, stored))
    if (const int error = FollowPeriods(contract, stored)) return error;
  if (isTyped && (contract.Active || stored.Active)) ForgetPause(contract);
  if (stored.Active && !contract.Active) return BeginPause(contract);
  if (contract.Active && !stored.Active && !isTyped) EndPause(contract, stored);
  return 0;
}
