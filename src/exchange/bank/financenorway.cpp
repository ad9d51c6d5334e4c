// The two Norwegian files for a factoring company: the invoices that it buys or collects, and their customers.
#include "database/records/records.h"
#include "exchange/bank/finance.h"
#include "ledger/money/amounts.h"
#include "modules/sales/invoices.h"
#include "values/PaymentTermsKind.h"

namespace bank {
namespace {

// For a credit note the number of the credited invoice, otherwise the code of the cash discount.
std::string TermsOf(const InvoiceVc &invoice) {
  if (IsCreditNote(invoice))
    return CreditedNumber(invoice) == NoInvoice ? "" : PStrPadLeft(IntToText(CreditedNumber(invoice)), '0', 8).str();
  const auto terms = Find<PayTermsVc>(invoice.PayDeal);
  return terms && terms->TermKind != PaymentTermsKind::credit && terms->TermDiscDays >= 1 ? CashDiscountCode(*terms)
                                                                                          : "00000";
}

// clang-format off

Records CustomerRecord(const CustVc &customer, std::string_view ourNumber) {
  constexpr std::size_t postalCodeWidth = 4;
  auto [postalCode, town] = PostalAddressOf(customer);
  // A postal code with more than four characters is that of another country, and is written before the town.
  if (postalCode.size() > postalCodeWidth) town = std::exchange(postalCode, {}) + " " + town;
  Records record;
  record.add(213, {
      {  1,  5, "K9409"},
      {  6,  4, Zeros(ourNumber)},
      { 10,  9, Zeros(customer.Code)},
      { 19, 11, customer.OrgNr},
      { 30, 35, customer.Name},
      { 85, 30, customer.Addr1},
      {115, postalCodeWidth, postalCode},
      {119, 23, town},
      {142, 20, customer.Contact},
      {162, 12, customer.Phone},
      {174, 20, CountryOf(customer)},
      {194,  2, customer.Country},
  });
  return record;
}

Records InvoiceRecord(const InvoiceVc &invoice, std::string_view ourNumber) {
  Records record;
  record.add(128, {
      {  1,  1, IsCreditNote(invoice) ? "9" : "1"},
      {  2,  4, Zeros(ourNumber)},
      {  6,  9, Zeros(invoice.CustCode)},
      { 15,  8, Zeros(invoice.SerNr)},
      { 23,  6, DateToYYMMDD(invoice.InvDate)},
      { 29,  6, DateToYYMMDD(invoice.PayDate)},
      { 35, 11, Cents(MultiplyByRate(invoice.Total, invoice.ExchRate))},
      { 46,  8, Whole(TermsOf(invoice))},
      { 59, 40, invoice.Comment},
      { 99,  4, invoice.SalesMan},
      {110,  3, Whole(invoice.CurncyCode)},
      {113, 11, Cents(invoice.Total)},
  });
  return record;
}

// clang-format on

} // namespace

Records NorwegianFinanceFile(InvoicesToHandOver &invoices) {
  const std::string_view ourNumber = invoices.spec.SelText3;
  const bool ofInvoices = invoices.spec.Opt2;
  Records file;
  invoices.each(InvoicesToHandOver::byDate, [&](const InvoiceVc &invoice, const CustVc &customer) {
    return AddIfTheyFit(file, ofInvoices ? InvoiceRecord(invoice, ourNumber) : CustomerRecord(customer, ourNumber));
  });
  return file;
}

} // namespace bank
