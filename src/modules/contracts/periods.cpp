#include "modules/contracts/periods.h"

#include "texts/ContractInvoicing.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace {

// The first day of the period with that number, from 0. A month that is too short gives its last day.
tLongDate FirstDay(const ContractVc &contract, int number) {
  const int units = number * contract.PerLength;
  if (contract.PerInDays) return DateAddDays(contract.StartDate, units);
  tLongDate day = DateAddMonths(contract.StartDate, units);
  day.day = std::min<std::int16_t>(day.day, DaysInMonth(day.year, day.month));
  return day;
}

// One after the other until `take` answers false. Nobody asks here when the contract ends.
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
  tLongDate invoicedUntil; // what LastInvDate is when this one comes next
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

// What is done stays done when the periods change. One of the new ones has to begin where those end; a contract may also
// begin anew later on.
int FollowPeriods(ContractVc &contract, const ContractVc &stored) {
  const auto before =
      FindPeriod(stored, [&](const ContractPeriod &period) { return period.invoiceDate > stored.LastInvDate; });
  if (!before) return 0;
  const bool isUntouched = before->period.first == stored.StartDate;
  const tLongDate from = isUntouched ? contract.StartDate : before->period.first;
  const auto next = FindPeriod(contract, [&](const ContractPeriod &period) { return period.first >= from; });
  if (!next) return 0;
  if (next->period.first != from && next->period.first != contract.StartDate)
    return SetFieldError(texts::ContractInvoicing::NoPeriodBeginsThere, &ContractVc::PerLength, DateToText(from));
  contract.LastInvDate = next->invoicedUntil;
  return 0;
}

// ---- pauses -------------------------------------------------------------------------------------------------------------
// Nobody pays for a period that lies wholly inside one. Those from before it are still owed, so LastInvDate passes over the
// pause only when they are invoiced. Until then the contract keeps its two days.

bool IsPaused(const ContractVc &contract, const ContractPeriod &period) {
  return period.first >= contract.PausedFrom && period.last < contract.PausedUntil;
}

void ForgetPause(ContractVc &contract) { contract.PausedFrom = contract.PausedUntil = {}; }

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

// Where nobody knows when it began, all that was not invoiced counts as paused. Who comes back on a first day that was typed
// for it begins there.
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

// Up to the first one that is not asked for.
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
  before.LastInvDate = contract.LastInvDate; // whoever types it knows what is invoiced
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
