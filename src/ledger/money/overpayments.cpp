#include "ledger/money/overpayments.h"

#include "core/namelist.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/records/needs.h"
#include "messages/Payments.h"

#include <algorithm>

bool MayPayAsSeen(std::span<const PaidInvoice> invoices, const SeenOpen &seen) {
  NameList overpaid;
  for (const PaidInvoice &invoice : invoices) {
    // `seen` has the open amount of the invoice at the time when the user typed its number.
    const auto typed = seen.find(invoice.number);
    // If the number was not typed, because the payment is a copy, the whole invoice is assumed to have been open then.
    const m4val &then = typed == seen.end() ? invoice.total : typed->second;
    if (invoice.isTooMuch() && then != invoice.open) overpaid.add(invoice.number);
  }
  return overpaid.empty() || StoreAllTheSame(msg::MoreThanIsOpenOn, overpaid.text());
}

void TellOverpayments(std::span<const PaidInvoice> invoices) {
  if (std::ranges::any_of(invoices, &PaidInvoice::isTooMuch)) ShowLangMessage(msg::MoreThanIsOpen);
}

bool StoreAllTheSame(int question, std::string_view text) {
  const std::string asked = GetLangText(question).str() + std::string(text) + GetLangText(msg::StoreAllTheSame).str();
  return M4AskYesNoCancel(asked, desk::Answer::no) == desk::Answer::yes;
}
