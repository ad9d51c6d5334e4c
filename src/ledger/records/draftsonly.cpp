// Documents that this version keeps as drafts only: nothing checks or posts them, or enters what is owed for them. An
// approval cannot be taken back, so one that leaves the books as they were is refused. What comes approved from a text
// file has its ledger transaction with it, and is left alone.
//
// A module that gives one of them its own check takes its row away.
#include "ledger/books/posting.h"
#include "ledger/door.h"
#include "ledger/records/numbers.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"

namespace {

template <class T, auto... Approvals> int StaysDraft(T &document, const T *stored, bool) {
  if (const int error = CheckNumber(document, stored)) return error;
  const bool isApprovedNow = ((document.*Approvals && !(stored && stored->*Approvals)) || ...);
  return isApprovedNow ? SetFieldError(msg::CannotBeApprovedYet, &T::SerNr) : 0;
}

// Where the company does not want them posted, their approval lacks nothing: goods move by the rules of quantities.
template <class T, std::int16_t source> int StaysDraftIfPosted(T &document, const T *stored, bool full) {
  return IsPosted(source, document.TransDate) ? StaysDraft<T, &T::OKFlag>(document, stored, full)
                                              : StaysDraft<T>(document, stored, full);
}

template <class T, auto... Approvals> Rules<T> Draft() { return {.validate = StaysDraft<T, Approvals...>}; }
template <class T, std::int16_t source> Rules<T> DraftIfPosted() { return {.validate = StaysDraftIfPosted<T, source>}; }

} // namespace

std::span<const RegisterRules> DraftsOnlyRules() {
  static const RegisterRules rules[] = {
      DraftIfPosted<CashInVc, SourceType::cashIn>(),
      DraftIfPosted<CashOutVc, SourceType::cashOut>(),
      // These are never posted, and only need their numbers.
  };
  return rules;
}
