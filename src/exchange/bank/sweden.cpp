// Payments within Sweden: the files of Bankgiro and Postgiro. Payment mode P goes by Postgiro, all others by Bankgiro.
#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "exchange/bank/payments.h"
#include "texts/Documents.h"

namespace bank {
namespace {

str255 DayToPay(const PaymentOrder &order, const Transfer &transfer, bool onDueDate) {
  const tLongDate &day = order.payment.TransDate;
  return DateToYYMMDD(onDueDate ? std::max(day, transfer.invoice->DueDate) : day);
}

// clang-format off

void WriteBankgiro(PaymentOrder &order, bool onDueDate) {
  order.records.add(80, {
      { 1,  2, "11"},
      { 3, 10, Zeros(order.payingAccount)},
      {13,  6, TodayYYMMDD()},
      {19, 22, GetLangText(texts::Documents::SwedishPaymentFile)},
  });
  for (const Transfer &transfer : order.transfers)
    order.add(transfer, Records(80, {
        { 1,  2, transfer.isCredit() ? "15" : "14"},
        { 3, 10, Zeros(transfer.account)},
        {13, 25, transfer.invoice->InvoiceNr},
        {38, 12, Cents(M4ValAbs(transfer.row.Sum))},
        {50,  6, DayToPay(order, transfer, onDueDate)},
    }));
  order.records.add(80, {
      { 1,  2, "29"},
      { 3, 10, Zeros(order.payingAccount)},
      {13,  8, Zeros(static_cast<std::int32_t>(order.transfers.size()))},
      {21, 12, Cents(order.sum())},
  });
}

void WritePostgiro(PaymentOrder &order, bool onDueDate) {
  order.refuseRows(why::NothingToPay, [](const Transfer &transfer) { return transfer.row.Sum.isZero(); });
  for (const Transfer &transfer : order.transfers) {
    const bool isCredit = transfer.isCredit();
    const str255 day = DayToPay(order, transfer, onDueDate && !isCredit);
    order.add(transfer, Records(100, {
        { 1,  7, isCredit ? "63" : "53"},
        { 8, 10, WholeRight(transfer.account)},
        {18, 27, Upper(transfer.invoice->InvoiceNr)},
        {45, 11, Cents(M4ValAbs(transfer.row.Sum))},
        {56,  6, day},
        {62,  6, isCredit ? day : str255()},
    }));
  }
}

Records PostgiroFile(const Records &payments, const m4val &sum, std::string_view fileOfTheDay) {
  const auto &company = Settings<CompanyBlock>();
  const Contents customer = ZerosBehind(Whole(company.BankCustNr)), account = WholeRight(Digits(company.PostGiro));
  Records file;
  file.add(100, {
      { 1,  1, "0"},
      { 2,  5, customer},
      { 7,  6, TodayYYMMDD()},
      {13,  1, fileOfTheDay.empty() ? "1" : fileOfTheDay},
  });
  file.add(100, {
      { 1,  1, "2"},
      { 2,  5, customer},
      { 7, 10, account},
      {19, 27, Upper(company.Name)},
      {46, 27, Upper(company.Addr3)},
  });
  file.add(payments);
  file.add(100, {
      { 1,  1, "7"},
      { 2,  5, customer},
      { 7, 10, account},
      {19, 12, Cents(M4ValAbs(sum))},
      {31,  1, sum < 0 ? "-" : "+"},
  });
  return file;
}

// clang-format on

} // namespace

std::optional<PaymentFormat> SwedishPayments(const RcVc &spec) {
  const bool onDueDate = spec.Opt1 == 1, byPostgiro = spec.Opt2;
  const auto write = [=](PaymentOrder &order) {
    if ((order.payment.PayMode == "P") != byPostgiro) return order.refuse(why::OtherPaymentMode);
    order.needPayingAccount();
    order.needInvoices();
    if (!order.isIn("SEK")) return byPostgiro ? order.refuse(why::OtherCurrency) : WriteSwedishForeignPayment(order);
    order.payTo(Digits);
    byPostgiro ? WritePostgiro(order, onDueDate) : WriteBankgiro(order, onDueDate);
  };
  if (!byPostgiro) return PaymentFormat{write};
  if (Digits(Settings<CompanyBlock>().PostGiro).empty()) return {};
  return PaymentFormat{write, [mark = spec.SelText7](const Records &payments, const m4val &sum, BankFileBlock &) {
                         return PostgiroFile(payments, sum, mark);
                       }};
}

} // namespace bank
