// The Finnish file for a finance company, KRFL. It has the invoices of one currency, in records of 400 characters. Each
// invoice follows the record of its customer.
#include "blocks/CompanyBlock.h"
#include "blocks/RoundOffBlock.h"
#include "database/records/records.h"
#include "documents/values/lookups.h"
#include "exchange/bank/finance.h"
#include "ledger/money/amounts.h"
#include "modules/sales/invoices.h"

#include <array>

namespace bank {
namespace {

constexpr std::size_t recordLength = 400;
constexpr std::string_view homeCurrency = "EUR";

// Returns 1 for an invoice, 2 for a credit note, 3 for an interest invoice.
int KindOf(const InvoiceVc &invoice) {
  return IsCreditNote(invoice) ? 2 : invoice.InvType == InvoiceKind::interest ? 3 : 1;
}

struct CashDiscount {
  tLongDate lastDay;
  m4val amount;
};

// For an invoice in home currency, returns the same cash discount as the printed invoice: the total less the rounded
// amount that is left to pay.
CashDiscount CashDiscountOf(const InvoiceVc &invoice) {
  if (invoice.CashDiscPrc.isZero()) return {};
  const m4val toPay =
      M4ValRound(AddPercent(invoice.Total, -invoice.CashDiscPrc), Settings<RoundOffBlock>().TotalRounding);
  return {invoice.CashDiscDays == -1 ? invoice.PayDate : DateAddDays(invoice.InvDate, invoice.CashDiscDays),
          invoice.Total - M4ValRound(toPay, 2)};
}

// clang-format off

Records RecordsOf(const InvoiceVc &invoice, const CustVc &customer, const Contents &ourNumber, std::string_view currency) {
  const auto [lastDay, discount] = CashDiscountOf(invoice);
  Records records;
  records.add(recordLength, {
      {  1,  5, "KRFL1"},
      {  6,  6, ourNumber},
      { 12,  6, Zeros(customer.Code)},
      { 22, 10, Digits(customer.OrgNr)},
      { 32, 30, customer.Name},
      { 92, 20, customer.Addr1},
      {112, 20, OwnOr(customer.Addr2, customer.Addr3)},
      {132, 13, customer.Phone},
      {145, 30, invoice.CustContact},
      {188, 13, customer.Fax},
      {201,  2, OwnOr(customer.Country, currency == homeCurrency ? "FI" : currency)},
      {203,  3, currency},
      {206,  4, Zeros(Digits(invoice.IntRate).substr(0, 4))},
      {210,  9, Zeros()},
      {219, 10, CountryOf(customer)},
  });
  records.add(recordLength, {
      {  1,  5, "KRFL3"},
      {  6,  6, ourNumber},
      { 12,  6, Zeros(customer.Code)},
      { 22, 10, Zeros(invoice.SerNr)},
      { 32,  6, DateToYYMMDD(invoice.InvDate)},
      { 38,  3, currency},
      { 41,  6, DateToYYMMDD(invoice.TransDate)},
      { 47,  2, Zeros(KindOf(invoice))},
      { 49, 12, Cents(invoice.Total)},
      { 61,  6, DateToYYMMDD(invoice.PayDate)},
      { 67,  6, DateToYYMMDD(lastDay)},
      { 73, 18, Zeros()},
      {103, 12, Cents(discount)},
      {115, 36, Zeros()},
      {175,  4, lastDay.empty() ? "0000" : "1000"},
      {181, 10, Zeros(std::max(CreditedNumber(invoice), 0))},
      {191,  4, Zeros()},
      {225,  6, Zeros()},
      {241, 20, invoice.Addr1},
      {261, 20, OwnOr(invoice.Addr2, invoice.Addr3)},
      {281, 30, invoice.CustContact},
      {311, 13, OwnOr(invoice.Phone, customer.Phone)},
      {324, 30, invoice.Addr0},
      {354,  6, DateToYYMMDD(invoice.InvDate)},
      {360, 10, CountryOf(customer)},
  });
  return records;
}

} // namespace

Records FinnishFinanceFile(InvoicesToHandOver &invoices, std::int32_t batch) {
  const auto &company = Settings<CompanyBlock>();
  const Contents ourNumber = Zeros(invoices.spec.SelText3);
  const std::string_view currency = OwnOr(invoices.spec.RcCurrency, homeCurrency);
  const std::string made = TodayYYMMDD() + NowHHMM();
  const Str<30> registration = company.OrgNr;

  Records file;
  file.add(recordLength, {
      {  1,  5, "KRFL0"},
      {  6, 17, registration},
      { 23, 10, made},
      { 33,  6, ourNumber},
      { 39,  3, currency},
      { 42,  2, "MR"},
      { 44, 30, company.Name},
      { 74,  6, Zeros(batch)},
  });
  std::array<std::int32_t, 4> counts{};
  std::array<m4val, 4> sums{};
  const auto write = [&](const InvoiceVc &invoice, const CustVc &customer) {
    const std::string tooLong = AddIfTheyFit(file, RecordsOf(invoice, customer, ourNumber, currency));
    if (!tooLong.empty()) return tooLong;
    counts[KindOf(invoice)]++;
    sums[KindOf(invoice)] += invoice.Total;
    return tooLong;
  };
  invoices.each(InvoicesToHandOver::byDate, write, [&](std::string_view code) { return OwnOr(code, homeCurrency) == currency; });
  file.add(recordLength, {
      {  1,  5, "KRFL9"},
      {  6, 17, registration},
      { 23, 10, made},
      { 33,  6, Zeros(invoices.written)},
      { 39,  6, Zeros(counts[1])},
      { 45, 13, Cents(sums[1])},
      { 58,  6, Zeros(counts[2])},
      { 64, 13, Cents(sums[2])},
      { 77,  6, Zeros(counts[3])},
      { 83, 13, Cents(sums[3])},
      { 96, 19, Zeros()},
  });
  return file;
}

// clang-format on

} // namespace bank
