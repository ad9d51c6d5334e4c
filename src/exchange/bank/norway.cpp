// Payments from Norway: Telepay. A record has 320 characters, in four lines. Each payee gets one transfer, followed by
// the invoices that it pays.
#include "blocks/CompanyBlock.h"
#include "blocks/PayModesBlock.h"
#include "database/records/records.h"
#include "definitions/valuelists.h"
#include "documents/values/lookups.h"
#include "exchange/bank/payments.h"
#include "registers/BankVc.h"

#include <algorithm>

namespace bank {
namespace {

constexpr std::size_t recordLength = 320, lineLength = 80;

Record<BankVc> BankOf(const Transfer &transfer) {
  const Str<10> &code = transfer.payee->ForeignBank;
  return code.empty() ? Record<BankVc>() : Find<BankVc>(code.view());
}

m4val SumForPayee(const std::vector<Transfer> &transfers, const Transfer &one) {
  m4val sum;
  for (const Transfer &transfer : transfers)
    if (transfer.hasSamePayee(one)) sum += transfer.row.Sum;
  return sum;
}

std::string InPlainLetters(std::string_view text) { return PlainLetters(TelepayLetters(text)); }

// The purpose of a payment abroad, in words. Authorities ask for it if the payment is larger than `largestUntold`.
std::string PurposeOf(const Transfer &transfer) {
  constexpr int reportingCodes = 23, largestUntold = 60000;
  if (transfer.row.Sum <= largestUntold || transfer.invoice->RepCode.empty()) return {};
  return TelepayLetters(ValueListText(reportingCodes, TextToInt(transfer.invoice->RepCode)).text);
}

// The first 80 positions of each record are the same for all kinds of payments. The functions below leave them blank,
// except for the name of the record, and TelepayFile fills them in.
// clang-format off

Records DomesticTransfer(const PaymentOrder &order, const Transfer &first) {
  const SupplierVc &payee = *first.payee;
  const auto [postalCode, town] = SplitLeadingDigits(payee.Addr3);
  const std::string city = TelepayLetters(town);
  return Records(recordLength, {
      { 41,  8, "BETFOR21"},
      { 81,  6, DateToYYMMDD(order.day())},
      { 87, 30, std::to_string(order.payment.SerNr)},
      {118, 11, Zeros(first.account)},
      {129, 30, TelepayLetters(first.payeeName())},
      {159, 30, TelepayLetters(payee.Addr1)},
      {189, 30, TelepayLetters(payee.Addr2)},
      {219,  4, ZerosBehind(postalCode)},
      {223, 18, city},
      {241,  8, ToTheRight(city.substr(std::min<std::size_t>(18, city.size())))},
      {264,  4, "150F"},
      {269, 15, Cents(SumForPayee(order.transfers, first))},
      {289,  6, DateToYYMMDD(order.day())},
  });
}

Records DomesticInvoice(const Transfer &transfer) {
  const PurchInvVc &invoice = *transfer.invoice;
  const str255 kid = PStrRemoveSpaces(invoice.PayRef);
  return Records(recordLength, {
      { 41,  8, "BETFOR23"},
      { 81, 40, kid.empty() ? TelepayLetters("Faktura: " + invoice.InvoiceNr.str()) : ""},
      {121, 40, kid.empty() ? TelepayLetters(invoice.Comment) : ""},
      {201, 27, Whole(kid)},
      {228, 30, std::to_string(invoice.SerNr)},
      {258, 15, Cents(M4ValAbs(transfer.row.Sum))},
      {273,  1, transfer.isCredit() ? "K" : "D"},
  });
}

Records ForeignTransfer(const PaymentOrder &order) {
  return Records(recordLength, {
      { 41,  8, "BETFOR01"},
      { 81,  6, DateToYYMMDD(order.day())},
      { 87, 30, std::to_string(order.payment.SerNr)},
      {120,  3, Whole(order.payment.CurncyCode)},
      {160,  2, "00"},
  });
}

Records ForeignInvoice(const Transfer &transfer) {
  const PurchInvVc &invoice = *transfer.invoice;
  const SupplierVc &payee = *transfer.payee;
  const auto bank = BankOf(transfer);
  Records records;
  records.add(recordLength, {
      { 41,  8, "BETFOR02"},
      { 81, 11, Whole(InPlainLetters(bank->SWIFT))},
      { 92, 35, InPlainLetters(bank->Name)},
      {127, 34, InPlainLetters(bank->Addr1)},
      {162, 35, InPlainLetters(bank->Addr2)},
      {197, 35, InPlainLetters(bank->Addr3)},
  });
  records.add(recordLength, {
      { 41,  8, "BETFOR03"},
      { 81, 35, Whole(transfer.account + "/")},
      {116, 35, TelepayLetters(transfer.payeeName())},
      {151, 35, payee.Addr1},
      {186, 35, payee.Addr2},
      {221, 35, payee.Addr3},
      {256,  2, payee.Country},
  });
  records.add(recordLength, {
      { 41,  8, "BETFOR04"},
      { 81, 35, TelepayLetters(invoice.PayRef.empty() ? "Invoice: " + invoice.InvoiceNr.str() : invoice.PayRef.str())},
      {116, 35, TelepayLetters(invoice.Comment)},
      {151, 15, Cents(M4ValAbs(transfer.row.Sum))},
      {166,  1, transfer.isCredit() ? "K" : "D"},
      {167,  6, invoice.RepCode},
      {173, 60, PurposeOf(transfer)},
  });
  return records;
}

// Adds the first and the last record of the file, and numbers all records.
Records TelepayFile(const Records &payments, const m4val &, BankFileBlock &settings) {
  const auto &company = Settings<CompanyBlock>();
  const std::string monthAndDay = TodayYYMMDD().substr(2);
  Records file;
  file.add(recordLength, {
      { 41,  8, "BETFOR00"},
      { 81,  4, monthAndDay},
      { 95, 10, "VERSJON002"},
      {115, 11, Zeros(settings.RefPrefix)},
  });
  file.add(payments);
  file.add(recordLength, {
      { 41,  8, "BETFOR99"},
      { 81,  4, monthAndDay},
      {104,  5, Zeros(static_cast<std::int32_t>(file.size() + 1))},
  });

  // Each record gets two numbers, so that the bank notices if one is missing: `DaySeq` begins with 1 each day, `RecSeq`
  // goes on from file to file.
  if (settings.LastFileDate != Today()) settings.DaySeq = 1;
  settings.LastFileDate = Today();
  for (std::size_t record = 0; record < file.size(); record++) {
    const bool isOfPayment = record > 0 && record + 1 < file.size();
    file.fillIn(record, {
        { 1,  9, "AH100TBII"},
        {10,  4, monthAndDay},
        {14,  6, Zeros(settings.DaySeq++)},
        {39,  2, "04"},
        {49, 11, Zeros(Digits(company.BankCustNr))},
        {60, 11, isOfPayment ? Zeros(Digits(company.BankAccount)) : Contents("")},
        {71,  4, Zeros(settings.RecSeq)},
    });
    settings.RecSeq = static_cast<std::int16_t>((settings.RecSeq + 1) % 10000);
  }
  return file;
}

// clang-format on

bool IsNamedByAMode(const std::string &account) {
  return std::ranges::any_of(SettingsRows<PayModesBlock>(), [&](const PayModesBlock &mode) {
    return Digits(mode.PMText).find(account) != std::string::npos;
  });
}

void WritePayment(PaymentOrder &order) {
  const bool isDomestic = order.isIn("NOK");
  // Keeps cash payments out of the bank's file: their payment mode has no bank account in its text.
  if (IsNamedByAMode(Digits(Settings<CompanyBlock>().BankAccount))) order.needPayingAccount();
  order.needInvoices();
  order.payTo(isDomestic ? Digits : AsTyped);
  if (!isDomestic) {
    order.needPayees();
    order.refuseRows(why::NoBank, [](const Transfer &transfer) { return !BankOf(transfer); });
    order.payToAccountsAmongBanks();
  }
  const std::vector<Transfer> all = order.transfers;
  order.refuseRows(why::MoreCredit, [&](const Transfer &transfer) { return SumForPayee(all, transfer) < 0; });

  for (auto first = order.transfers.begin(); first != order.transfers.end(); ++first) {
    const auto isOfPayee = [&](const Transfer &transfer) { return transfer.hasSamePayee(*first); };
    if (std::any_of(order.transfers.begin(), first, isOfPayee)) continue;
    const Records head = isDomestic ? DomesticTransfer(order, *first) : ForeignTransfer(order);
    if (head.fit()) order.records.add(head);
    for (const Transfer &transfer : order.transfers)
      if (isOfPayee(transfer))
        order.add(transfer, !head.fit() ? head : isDomestic ? DomesticInvoice(transfer) : ForeignInvoice(transfer));
  }
}

} // namespace

std::optional<PaymentFormat> NorwegianPayments() {
  if (Digits(Settings<CompanyBlock>().BankAccount).empty()) return {};
  return PaymentFormat{
      .write = WritePayment, .frame = TelepayFile, .form = {.lineLength = lineLength}, .fileName = "TILTB.TBD"};
}

} // namespace bank
