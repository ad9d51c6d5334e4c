// Reports 28 and 92: the payments of the period to suppliers and to persons, with their rows, and at the end the sum of
// each payment mode.
#include "ledger/money/terms.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/supplierpayments.h"
#include "reports/links.h"
#include "reports/purchase/door.h"
#include "reports/subledgers/paymentjournal.h"
#include "reports/walks.h"
#include "texts/PersonalPaymentJournal.h"
#include "texts/ReportWords.h"
#include "texts/SupplierPaymentJournal.h"

using namespace texts::SupplierPaymentJournal;
using namespace paymentJournal;

namespace {

// Horizontal positions that headings, payment lines and rows share, so that changing one moves the
// whole column.
constexpr int paid = 20, account = 70;

// ---- what differs between payments to suppliers and to persons ------------------------------------------------------

void PrintRow(Report &report, const SuppPayVc::Row &row) {
  auto line = report.line();
  line.struck(row.Excluded)
      .at(paid, row.InvSerNr, links::purchaseInvoice)
      .between(account, text - 5, row.BankAccount)
      .between(text, 330, row.Comment);
  // Discount is tested first, so a discount row is labelled as such even if IsOnAccount() holds
  // for it too. A plain payment of an invoice passes 0, for no words.
  line.labelRight(date + 15, row.RowKind == PaymentRow::discount ? texts::ReportWords::CashDiscount
                             : IsOnAccount(row)                  ? texts::ReportWords::OnAccount
                                                                 : 0);
  line.right(amount, row.Sum);
}
void PrintRow(Report &report, const PersPayVc::Row &row) {
  auto line = report.line();
  // The name may run on as far as the date position, because these rows print no label there.
  line.struck(row.Excluded).at(paid, row.PersonCode).at(account, row.BankAccount).between(text, date, row.PersonName);
  line.right(amount, row.Sum);
}

std::string_view DetailsOf(const SuppPayVc &payment) { return payment.PayModeInfo; }
// The empty text lets PrintPayment() serve both kinds of payment without a branch.
std::string_view DetailsOf(const PersPayVc &) { return {}; }

// The payment mode of a payment; null if the settings have no mode with its code.
const PayModesBlock *ModeOf(const SuppPayVc &payment) { return FindPaymentModeByCode(payment.PayMode); }
const PayModesBlock *ModeOf(const PersPayVc &payment) {
  // The mode that PaymentModeOf() returns is accepted only if its code, taken as Str<1>, equals
  // PayMode. Otherwise the result is null, so that the payment is not added under a different
  // mode.
  const PayModesBlock *mode = PaymentModeOf(payment);
  return mode && Str<1>(mode->PMCode) == payment.PayMode ? mode : nullptr;
}

// ---- the journal ----------------------------------------------------------------------------------------------------

template <class T> bool IsListed(const T &payment, const RcVc &spec) {
  // The options select by state, and OKFlag is tested before ApprovedFlag. A payment with both
  // flags is therefore listed only if Opt3 is set; Opt2 alone does not bring it in.
  const bool notApproved = spec.Opt1, approved = spec.Opt2, posted = spec.Opt3;
  return IsAsked(payment.PayMode, decltype(payment.PayMode)(spec.SelText3)) && (payment.OKFlag         ? posted
                                                                                : payment.ApprovedFlag ? approved
                                                                                                       : notApproved);
}

template <class T> void PrintPayment(Report &report, const T &payment) {
  // Comes before the rule is drawn, so that the rule is not parted from the payment below it.
  report.keepTogether(4);
  report.rule();
  report.line()
      .at(0, payment.SerNr, LinkOf(payment))
      .at(account, payment.EntryDate)
      .at(135, payment.TransDate)
      .between(text, 325, payment.Comment)
      .between(330, 480, DetailsOf(payment));
  for (const auto &row : RowsOf(payment)) PrintRow(report, row);
  // Blank is not the same as zero: a CurPayVal of 0.00 still prints these sums.
  if (!payment.CurPayVal.isBlank())
    PrintPaymentSums(report, {payment.CurncyCode, payment.ExchRate, payment.CurPayVal, payment.BankFee, FromBank,
                              payment.BasePayVal});
}

// Numbers of texts, not the texts themselves. `details` stays 0 in a journal that has no such
// heading.
struct Words {
  int title, paid, name, details = 0;
};

// Pass the index of the payments by date as `dates`, such as SuppPayVc::By::TransDate. If the payments have no such
// index, pass their date field, such as &PersPayVc::TransDate.
template <class T> void PrintJournal(const RcVc &spec, const Words &words, const auto &dates) {
  Report report(words.title);
  // There are two heading lines because a payment prints in two layouts: the first names the
  // columns of the payment line, the second those of its rows.
  report.line().label(0, No).label(account, RegDate).label(135, TransDate).label(text, Text).label(330, words.details);
  report.line().label(paid, words.paid).label(account, BankAccount).label(text, words.name).labelRight(amount, Amount);
  SumsByPaymentMode sums;
  ForDocuments(spec, dates, [&](Record<T> &payment) {
    // The test stands before both printing and adding, so the sums at the end cover the same
    // payments that are listed.
    if (!IsListed(*payment, spec)) return;
    PrintPayment(report, *payment);
    // ModeOf() can give null here. The amount is handed over all the same, so a payment with an
    // unknown mode is not skipped at this point.
    sums.add(ModeOf(*payment), payment->BasePayVal);
  });
  report.rule();
  // Printing the modes also yields their total, so this has to run before the total line is
  // written.
  const m4val total = sums.print(report);
  report.rule(400, amount);
  report.line().skip(1).label(100, texts::ReportWords::Total).skip(2).right(amount, total);
}

} // namespace

void SupplierPaymentJournal(const RcVc &spec) {
  PrintJournal<SuppPayVc>(spec, {Title, Invoice, Supplier, Details}, SuppPayVc::By::TransDate);
}

void PersonalPaymentJournal(const RcVc &spec) {
  namespace words = texts::PersonalPaymentJournal;
  // Passes the date field instead of an index, and leaves out `details`, which PrintPayment()
  // would have nothing to print under.
  PrintJournal<PersPayVc>(spec, {words::Title, words::Person, words::Name}, &PersPayVc::TransDate);
}
