// Payments within Finland, in the bank format LM or its newer version LM02. All records have 300 characters. Each
// payment is a batch of its own, with a header and a trailer.
#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "exchange/bank/payments.h"
#include "ledger/money/paymentreferences.h"

namespace bank {
namespace {

constexpr std::size_t recordLength = 300;

Contents Account(std::string_view account) { return Whole(BankAccountTo14Digits(account)); }
Contents CompanyNumber() { return Zeros(Digits(Settings<CompanyBlock>().OrgNr)); }

// Returns the digits that tell to which bank group an account belongs: two if they begin with 3 or 7, otherwise one.
std::string BankGroupOf(std::string_view account) {
  const std::string digits = BankAccountTo14Digits(account).str();
  if (digits.size() < 2) return "1";
  return digits.substr(0, digits[0] == '3' || digits[0] == '7' ? 2 : 1);
}

std::string In14Digits(std::string_view account) {
  return Digits(account).empty() ? "" : BankAccountTo14Digits(account).str();
}

void TakeAccountsOfInvoices(PaymentOrder &order) {
  for (Transfer &transfer : order.transfers)
    if (!Digits(transfer.invoice->BankAccount).empty()) transfer.account = transfer.invoice->BankAccount.str();
}

struct Sums {
  std::int32_t debits = 0, credits = 0;
  m4val debit, credit;

  explicit Sums(const PaymentOrder &order) {
    for (const Transfer &transfer : order.transfers)
      if (transfer.row.Sum < 0)
        credits++, credit -= transfer.row.Sum;
      else
        debits++, debit += transfer.row.Sum;
  }
};

// clang-format off

void WriteHeader(PaymentOrder &order, bool isLM02) {
  order.records.add(recordLength, {
      {  1,  6, isLM02 ? "LM0200" : "LM  00"},
      {  7, 14, Account(order.payingAccount)},
      { 21,  9, CompanyNumber()},
      { 30,  6, TodayYYMMDD()},
      { 36,  4, NowHHMM()},
      { 40,  2, BankGroupOf(order.payingAccount)},
      { 42,  6, TodayYYMMDD()},
      { 48, 35, isLM02 ? Settings<CompanyBlock>().Name.view() : ""},
      {224,  1, isLM02 ? "0" : ""},
  });
}

// Adds the text by which the payee recognises the payment: the reference of his invoice. If the invoice has none, the
// text is our customer number, and the number and date of his invoice.
void FillInMessage(Records &record, const Transfer &transfer) {
  const PurchInvVc &invoice = *transfer.invoice;
  if (const str255 reference = PStrRemoveSpaces(invoice.PayRef); !reference.empty())
    record.fillIn(0, {
        {108,  1, "1"},
        {109, 20, Zeros(reference)},
    });
  else
    record.fillIn(0, {
        {108,  1, "2"},
        {109, 10, Find<SupplierVc>(invoice.VECode)->CustNr},
        {119, 15, invoice.InvoiceNr},
        {134,  6, DateToYYMMDD(invoice.InvDate)},
    });
}

Records OlderTransfer(const PaymentOrder &order, const Transfer &transfer) {
  return Records(recordLength, {
      {  1,  6, "LM  10"},
      {  7, 14, Account(order.payingAccount)},
      { 21, 30, transfer.payee ? transfer.payee->Name : transfer.invoice->VEName},
      { 51, 20, transfer.payee->Addr1},
      { 71, 20, transfer.payee->Addr2},
      { 91, 14, Account(transfer.account)},
      {105,  3, " 89"},
      {169,  6, DateToYYMMDD(order.payment.TransDate)},
      {175, 12, Zeros()},
      {187, 12, Cents(M4ValAbs(transfer.row.Sum))},
  });
}

Records LM02Transfer(const PaymentOrder &order, const Transfer &transfer) {
  return Records(recordLength, {
      {  1,  5, "LM021"},
      {  6,  1, transfer.row.Sum < 0 ? "2" : "0"},
      {  7, 14, Account(order.payingAccount)},
      { 21, 30, transfer.payeeName()},
      { 91, 14, Account(transfer.account)},
      {105,  3, " 89"},
      {181,  6, DateToYYMMDD(order.payment.TransDate)},
      {187, 12, Cents(M4ValAbs(transfer.row.Sum))},
      {199, 17, Zeros()},
      {216, 20, transfer.row.Comment},
      {236, 20, transfer.row.Objects},
  });
}

void WriteTrailer(PaymentOrder &order, bool isLM02) {
  const Sums sums(order);
  const auto unlessBelow0 = [](const m4val &amount) { return amount < 0 ? Contents("") : Cents(amount); };
  order.records.add(recordLength, {
      {  1,  6, isLM02 ? "LM0290" : "LM  90"},
      {  7, 14, Account(order.payingAccount)},
      { 21,  9, CompanyNumber()},
      { 30,  6, TodayYYMMDD()},
      { 36,  6, Zeros(sums.debits)},
      { 42, 13, Cents(sums.debit)},
      { 55,  6, Zeros(sums.credits)},
      { 61, 13, Cents(sums.credit)},
      isLM02 ? Column{74,  6, Zeros()} : Column{74, 13, unlessBelow0(sums.debit - sums.credit)},
      isLM02 ? Column{87, 13, ""}      : Column{87, 13, unlessBelow0(sums.credit - sums.debit)},
  });
}

// clang-format on

void WritePayment(PaymentOrder &order, bool isLM02) {
  if (!order.isIn("EUR")) return order.refuse(why::OtherCurrency);
  order.needPayingAccount();
  order.needInvoices();
  TakeAccountsOfInvoices(order);
  order.payTo(In14Digits);
  if (!isLM02) order.setOffCredits();
  WriteHeader(order, isLM02);
  for (const Transfer &transfer : order.transfers) {
    Records record = isLM02 ? LM02Transfer(order, transfer) : OlderTransfer(order, transfer);
    FillInMessage(record, transfer);
    order.add(transfer, record);
  }
  WriteTrailer(order, isLM02);
}

} // namespace

std::optional<PaymentFormat> FinnishPayments(const RcVc &spec) {
  if (spec.Opt3 != 0 && spec.Opt3 != 1) return {};
  const bool isLM02 = spec.Opt3 == 1;
  return PaymentFormat{.write = [=](PaymentOrder &order) { WritePayment(order, isLM02); },
                       .form = {.endsLastLine = !isLM02},
                       .inCodePage = isLM02};
}

} // namespace bank
