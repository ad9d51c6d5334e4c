// Payments within Estonia, in four layouts. In the layouts "mail" and "tagged", each payment order is a file of its own
// in the outbox of the bank's program. The other two layouts have one file with a record for each payment order.
#include "blocks/CompanyBlock.h"
#include "documents/values/lookups.h"
#include "exchange/bank/payments.h"
#include "ledger/money/terms.h"
#include "registers/BankVc.h"

#include <algorithm>

namespace bank {
namespace {

enum Layout { mail, mku, tagged, ttkm };
constexpr std::size_t accountWidth = 14; // the layouts with fixed columns have no room for an IBAN

Record<BankVc> BankOf(const Transfer &transfer) {
  const Str<30> &code = transfer.payee->BankCode;
  return code.empty() ? Record<BankVc>() : Find<BankVc>(code.view());
}

std::string WithPoint(const m4val &amount) {
  std::string digits = PStrPadLeft(AmountToCentsText(M4ValAbs(amount)), '0', 3).str();
  return (amount < 0 ? "-" : "") + digits.insert(digits.size() - 2, ".");
}

// Writes a date such as 30-DEC-26.
std::string InLetters(const tLongDate &day) {
  constexpr std::string_view months = "JANFEBMARAPRMAYJUNJULAUGSEPOCTNOVDEC";
  const std::string digits = DateToYYMMDD(day).str();
  return digits.substr(4) + "-" + std::string(months.substr((day.month - 1) * 3, 3)) + "-" + digits.substr(0, 2);
}

// A number by which the bank recognises that the order comes from this user. It is computed from four numbers that the
// bank has given to the user.
std::string TestNumber(const m4val &amount, const RcVc &spec) {
  const auto number = [](std::string_view text) -> std::int64_t { return text.empty() ? -1 : TextToInt(text); };
  const std::string digits = Digits(WithPoint(amount));
  return std::to_string(number(spec.SelText2) * std::ssize(digits) + number(spec.SelText5) +
                        (digits[0] - '0') * number(spec.SelText3) + number(spec.SelCode1));
}

std::string AddressOfBank(std::string_view paymentMode) {
  std::string address;
  for (const PayModesBlock &mode : SettingsRows<PayModesBlock>())
    if (mode.PMCode == paymentMode) address = mode.PMInfo.str();
  return address;
}

// Writes the whole payment as a single payment order, so all rows must have the same payee.
void WriteMail(PaymentOrder &order, const RcVc &spec) {
  if (order.transfers.empty()) return;
  const Transfer &first = order.transfers.front();
  const auto isForAnother = [&](const Transfer &transfer) { return !transfer.hasSamePayee(first); };
  if (std::ranges::any_of(order.transfers, isForAnother)) return order.refuse(why::SeveralPayees);
  if (order.sum() <= 0) return order.refuse(order.sum().isZero() ? why::NothingToPay : why::MoreCredit);

  const auto &company = Settings<CompanyBlock>();
  const auto bank = BankOf(first);
  const std::string lines[] = {
      "To: " + AddressOfBank(order.payment.PayMode),
      "From: " + company.Name.str(),
      "Date: " + DateTimeStamp(true).str(),
      "Subject: KODUMAINE MAKSEKORRALDUS (1)",
      "",
      "::1 EEK PAYMENT", // the bank's name for this kind of order; the currency is in the line AMOUNT
      ":1 REFERENCE: " + std::to_string(order.payment.SerNr),
      ":2 TEST: " + TestNumber(order.sum(), spec),
      ":3 DATE: " + DateTimeStamp(false).str(),
      ":4 VALUE DATE: " + InLetters(order.day()),
      ":6 AMOUNT: EUR " + WithPoint(order.sum()),
      ":5 FROM ACCOUNT NO: " + order.payingAccount,
      ":7 BY ORDER OF: " + company.Name.str(),
      ":33 COMPANY REGISTRATION CODE: " + company.OrgNr.str(),
      ":8 BENEFICIARY: " + first.payee->Name.str(),
      ":12 BENEFICIARYS BANK CODE: " + bank->ClearingCode.str(),
      ":10 BENEFICIARYS BANK: " + bank->Name.str(),
      ":9 BENEFICIARYS ACCOUNT NO: " + first.account,
      ":11 DETAILS OF PAYMENT: " + first.row.Comment.str(),
      "::0",
      "",
      spec.SelCode2.str(),
  };
  order.records.beginFile();
  for (const std::string &line : lines) order.records.add(line);
}

Records TaggedOrder(const PaymentOrder &order, const Transfer &transfer) {
  const std::string lines[] = {
      "::1",
      ":1 :" + WithPoint(transfer.row.Sum),
      ":101 :" + std::to_string(order.payment.SerNr) + "." + std::to_string(transfer.place + 1),
      ":2 :EUR",
      ":3 :" + BankOf(transfer)->ClearingCode.str(),
      ":6 :" + transfer.account,
      ":7 :" + transfer.payee->Name.str(),
      ":9 :" + transfer.row.Comment.str(),
      ":10 :" + transfer.payee->OrgNr.str(),
      ":13 :" + Settings<CompanyBlock>().Name.str(),
      ":102 :" + AmountInWords(transfer.row.Sum, ftDec3, "EUR").str(),
      ":14 :" + order.payingAccount,
  };
  Records records;
  records.beginFile();
  for (const std::string &line : lines) records.add(line);
  return records;
}

// clang-format off

Records MkuRecord(const PaymentOrder &order, const Transfer &transfer, int batch) {
  return Records(182, {
      {  1,  4, "MKU"},
      {  5,  3, std::to_string(batch)},
      {  8,  3, "767"},
      { 11, accountWidth, Whole(order.payingAccount)},
      { 25,  3, WholeRight(BankOf(transfer)->ClearingCode)},
      { 28, accountWidth, Whole(transfer.account)},
      { 42, 11, transfer.payee->OrgNr},
      { 53, 20, transfer.payee->Name},
      { 73, 12, WholeRight(AmountToCentsText(transfer.row.Sum))},
      { 85,  6, DateToYYMMDD(order.payment.TransDate)},
      { 91,  8, std::to_string(order.payment.SerNr)},
      { 99,  6, DateToYYMMDD(order.payment.TransDate)},
      {105, 75, transfer.row.Comment},
      {180,  3, "EUR"},
  });
}

Records TtkmRecord(const PaymentOrder &order, const Transfer &transfer) {
  const std::string day = DateToDDMMYYYY(order.payment.TransDate).str().erase(4, 2);
  return Records(132, {
      {  1,  4, "TTKM"},
      {  5,  8, ToTheRight(std::to_string(order.payment.SerNr))},
      { 13,  6, day},
      { 19, accountWidth, WholeRight(order.payingAccount)},
      { 33, 20, transfer.payee->Name},
      { 53, accountWidth, WholeRight(transfer.account)},
      { 67,  3, WholeRight(BankOf(transfer)->ClearingCode)},
      { 70, 12, WholeRight(AmountToCentsText(transfer.row.Sum))},
      { 82, 50, transfer.row.Comment},
      {132,  1, "!"},
  });
}

// clang-format on

void WritePayment(PaymentOrder &order, const RcVc &spec) {
  if (!order.isIn("EUR")) return order.refuse(why::OtherCurrency);
  order.needPayingAccount();
  if ((spec.Opt3 == mku || spec.Opt3 == ttkm) && order.payingAccount.size() > accountWidth)
    return order.refuse(why::DoesNotFit, order.payingAccount);
  order.needPayees();
  for (Transfer &transfer : order.transfers)
    if (transfer.account.empty()) transfer.account = transfer.payee->BankAccount.str();
  order.payTo(AsTyped);
  if (spec.Opt3 == mail) return WriteMail(order, spec);
  order.setOffCredits();
  for (const Transfer &transfer : order.transfers) {
    order.add(transfer, spec.Opt3 == tagged ? TaggedOrder(order, transfer)
                        : spec.Opt3 == mku  ? MkuRecord(order, transfer, spec.Opt4 + 1)
                                            : TtkmRecord(order, transfer));
    if (spec.Opt3 != tagged) order.records.add("");
  }
}

} // namespace

std::optional<PaymentFormat> EstonianPayments(const RcVc &spec) {
  if (spec.Opt3 < mail || spec.Opt3 > ttkm) return {};
  PaymentFormat format{.write = [spec](PaymentOrder &order) { WritePayment(order, spec); },
                       .form = {.numberedFiles = spec.Opt3 == tagged}};
  if (spec.Opt3 == mail) format.outbox = 0;
  if (spec.Opt3 == tagged) format.outbox = 1;
  return format;
}

} // namespace bank
