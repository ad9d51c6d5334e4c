// The Swedish file for a finance company: the customers, then the invoices, then the credit notes. Invoices and credit
// notes stand in batches of one currency, each with its sum at the end.
#include "database/records/records.h"
#include "exchange/bank/finance.h"
#include "modules/sales/invoices.h"
#include "values/PaymentTermsKind.h"

namespace bank {
namespace {

constexpr std::size_t mostInBatch = 999;

std::string CurrencyOf(std::string_view code) { return code.empty() ? "SEK" : Upper(code); }

std::string TermsCode(std::string_view code) {
  const auto terms = Find<PayTermsVc>(code);
  if (!terms || terms->TermKind == PaymentTermsKind::credit) return "0000000000";
  return (terms->TermKind == PaymentTermsKind::cash ? CashDiscountCode(*terms) : "00000") +
         ThreeDigits(terms->TermDays) + "00";
}

// clang-format off

Records CustomerRecords(const CustVc &customer, const InvoiceVc &invoice, std::string_view ourNumber) {
  const auto [postalCode, town] = PostalAddressOf(customer);
  Records records;
  records.add(80, {
      { 1,  1, "5"},
      {17, 30, Upper(customer.Name)},
      {47, 30, Upper(customer.Contact)},
  });
  records.add(80, {
      { 1,  1, "6"},
  });
  records.add(80, {
      { 1,  1, "7"},
      {17, 30, Upper(customer.Addr1)},
      {47,  5, postalCode},
      {52, 25, Upper(town)},
  });
  records.add(80, {
      { 1,  1, "8"},
      {17,  5, Zeros()},
      {22, 10, TermsCode(invoice.PayDeal)},
      {32,  3, CurrencyOf(customer.CurncyCode)},
      {35, 10, PStrRemoveChar(customer.OrgNr, '-')},
  });
  for (std::size_t record = 0; record < records.size(); record++)
    records.fillIn(record, {
        { 2,  5, Zeros(ourNumber)},
        { 7, 10, Zeros(customer.Code)},
    });
  return records;
}

Records InvoiceRecord(const InvoiceVc &invoice) {
  Records record;
  record.add(80, {
      {19, 16, Zeros()},
      {35,  3, Whole(CurrencyOf(invoice.CurncyCode))},
      {39, 10, Zeros(invoice.CustCode)},
      {49,  7, Zeros(invoice.SerNr)},
      {56, 11, Cents(invoice.Total)},
      {67,  6, DateToYYMMDD(invoice.InvDate)},
      {73,  6, DateToYYMMDD(invoice.PayDate)},
  });
  return record;
}

struct Batch {
  std::string currency;
  Records invoices = {};
  m4val sum = {};
};

void WriteBatch(Records &file, Batch &batch, std::int32_t number, std::string_view kind, std::string_view ourNumber) {
  batch.invoices.add(80, {
      {19,  3, Zeros(static_cast<std::int32_t>(batch.invoices.size()))},
      {22, 13, Cents(batch.sum)},
      {35,  3, batch.currency},
      {39, 10, "BUNTSUMMA"},
  });
  for (std::size_t record = 0; record < batch.invoices.size(); record++)
    batch.invoices.fillIn(record, {
        { 1,  1, "1"},
        { 2,  6, TodayYYMMDD()},
        { 8,  5, Zeros(ourNumber)},
        {13,  4, Zeros(number)},
        {17,  2, kind},
    });
  file.add(batch.invoices);
}

// clang-format on

} // namespace

Records SwedishFinanceFile(InvoicesToHandOver &invoices) {
  const std::string_view ourNumber = invoices.spec.SelText3;
  Records file;
  std::vector<Batch> debits, credits;
  invoices.each(InvoicesToHandOver::byNumber, [&](const InvoiceVc &invoice, const CustVc &customer) {
    const Records record = InvoiceRecord(invoice);
    const std::string tooLong =
        record.fit() ? AddIfTheyFit(file, CustomerRecords(customer, invoice, ourNumber)) : record.tooLong();
    if (!tooLong.empty()) return tooLong;
    std::vector<Batch> &batches = IsCreditNote(invoice) ? credits : debits;
    const std::string currency = CurrencyOf(invoice.CurncyCode);
    if (batches.empty() || batches.back().currency != currency || batches.back().invoices.size() == mostInBatch)
      batches.push_back({currency});
    batches.back().invoices.add(record);
    batches.back().sum += invoice.Total;
    return tooLong;
  });
  std::int32_t number = 0;
  for (Batch &batch : debits) WriteBatch(file, batch, ++number, "FA", ourNumber);
  for (Batch &batch : credits) WriteBatch(file, batch, ++number, "KN", ourNumber);
  return file;
}

} // namespace bank
