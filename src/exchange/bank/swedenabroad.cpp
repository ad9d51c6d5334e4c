// Payments from Sweden in another currency, in the Bankgiro file. The company's settings choose one of two layouts, A
// or B. In layout B, the Swedish letters are replaced by A and O.
#include "database/records/records.h"
#include "exchange/bank/payments.h"
#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "registers/BankVc.h"

namespace bank {
namespace {

// In the amount of a credit note, the last digit is replaced by a letter (or by "-" for 0): a credit of 12.53 is
// written as 125L.
Contents AmountOf(const m4val &amount, bool isCredit) {
  std::string cents = AmountToCentsText(M4ValAbs(amount)).str();
  if (isCredit) cents.back() = "-JKLMNOPQR"[cents.back() - '0'];
  return Zeros(cents);
}

struct BankOfPayee {
  Contents swift, code;
};

// The codes of the payee's bank. If it is not in the register "Banks", the supplier's own fields are used.
BankOfPayee BankOf(const SupplierVc &payee) {
  const auto bank = payee.ForeignBank.empty() ? Record<BankVc>() : Find<BankVc>(payee.ForeignBank.view());
  return {Whole(Upper(bank ? bank->SWIFT.view() : payee.ForeignBank.view())),
          Whole(Upper(bank ? bank->ClearingCode.view() : payee.BankCode.view()))};
}

// clang-format off

void WritePayee(Records &records, const Transfer &transfer, bool isB) {
  const SupplierVc &payee = *transfer.payee;
  const Contents number = Zeros(payee.Code), account = Whole(Upper(transfer.account));
  records.add(80, {
      { 1,  1, "2"},
      { 2,  7, number},
      { 9, 65, Upper(payee.Name)},
  });
  records.add(80, {
      { 1,  1, "3"},
      { 2,  7, number},
      { 9, 30, Upper(payee.Addr1)},
      {39, 35, Upper(payee.Addr2) + " " + Upper(payee.Addr3)},
      {74,  1, isB ? " " : "0"},
      {75,  2, payee.Country},
      {78,  3, isB ? "0B " : "010"},
  });
  const auto [swift, code] = BankOf(payee);
  records.add(80, {
      { 1,  1, "4"},
      { 2,  7, number},
      isB ? Column{ 9, 30, account} : Column{ 9, 12, swift},
      isB ? Column{39, 12, swift}   : Column{21, 30, account},
      {51, 30, code},
  });
}

void WriteAmount(
    Records &records, const PaymentOrder &order, const Transfer &transfer, const m4val &crowns, bool isB) {
  const auto &settings = Settings<BankFileBlock>();
  const PurchInvVc &invoice = *transfer.invoice;
  const bool isCredit = transfer.isCredit();
  const Contents number = Zeros(transfer.payee->Code);
  records.add(80, {
      { 1,  1, isCredit ? "5" : "6"},
      { 2,  7, number},
      { 9, 25, isB && invoice.InvoiceNr.empty() ? transfer.row.VECode : invoice.InvoiceNr},
      {34, 11, AmountOf(crowns, isCredit)},
      {45, 10, !isB ? Zeros() : Contents(settings.ForeignFlag == "T" ? settings.ForeignCode.view() : "")},
      {55,  3, Whole(order.payment.CurncyCode)},
      {58,  6, isCredit ? DateToYYMMDD(order.day()) : str255()},
      {64,  2, !isB ? "1 " : isCredit ? "  " : " 0"},
      {66, 13, AmountOf(transfer.row.Sum, isCredit)},
      {80,  1, !isB ? "0" : isCredit ? "" : settings.ForeignFlag.view()},
  });
  records.add(80, {
      { 1,  1, "7"},
      { 2,  7, number},
      { 9,  2, invoice.RepCode},
  });
}

} // namespace

void WriteSwedishForeignPayment(PaymentOrder &order) {
  // The file also has each amount in kronor, so the home currency has to be the krona.
  if (!IsKeptInCurrencyOfCountry()) return order.refuse(why::OtherHomeCurrency);
  const int variant = Settings<BankFileBlock>().FormatKind;
  if (variant < 0 || variant > 2) return order.refuse(why::NoForeignFormat);
  const bool isB = variant == 1;
  order.needPayees();
  order.payTo(AsTyped);
  order.payToAccountsAmongBanks();

  order.records.add(80, {
      { 1,  1, "0"},
      { 2,  8, Zeros(order.payingAccount)},
      {10,  6, TodayYYMMDD()},
      {73,  6, DateToYYMMDD(order.day())},
      {79,  2, isB ? "2 " : "20"},
  });
  m4val allCrowns;
  for (const Transfer &transfer : order.transfers) {
    const m4val crowns = MultiplyByRate(transfer.row.Sum, isB ? order.payment.ExchRate : transfer.invoice->ExchRate);
    Records records;
    WritePayee(records, transfer, isB);
    WriteAmount(records, order, transfer, crowns, isB);
    order.add(transfer, records);
    allCrowns += crowns;
  }
  order.records.add(80, {
      { 1,  1, "9"},
      { 2,  8, Zeros(order.payingAccount)},
      {10, 12, Cents(allCrowns)},
      {64, 15, Cents(order.sum())},
  });
  if (isB) order.records.change(PlainLetters);
}

// clang-format on

} // namespace bank
