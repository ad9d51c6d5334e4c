// The job that charges interest for a period: on amounts that are overdue when the period ends, and on amounts that
// were paid late during the period.
//
// A customer gets an invoice for each currency, with a row for each charge. The user can start the job again for the
// same period, such as after he has broken it off. It then charges only what was not charged before
// (chargedinterest.h).
//
// If two periods overlap, their common days may be charged twice. The job then shows the numbers of the interest
// invoices for the other period.
#include "texts/InterestInvoices.h"
#include "blocks/InterestBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "core/needs.h"
#include "core/storedtexts.h"
#include "ledger/money/terms.h"
#include "ledger/records/jobs.h"
#include "ledger/records/newrows.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "modules/sales/chargedinterest.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/invoices.h"
#include "modules/sales/jobs.h"
#include "modules/sales/receivables.h"
#include "modules/sales/statistics.h"
#include "output/closingmessage.h"
#include "output/runs.h"
#include "registers/CustHistVc.h"
#include "registers/OpenInvVc.h"
#include "values/Country.h"
#include "values/InterestBasis.h"
#include "values/InterestRateSource.h"
#include "values/SalesKind.h"

#include <map>
#include <ranges>
#include <set>

namespace {

// The most rows that an interest invoice gets, without its reminder fee.
constexpr std::size_t mostRows = 199;

using Rows = std::vector<InvoiceVc::Row>;
using Charges = std::map<std::string, Rows>; // by currency

// An amount that was not paid in time.
struct Debt {
  std::int32_t invoice;
  tLongDate due;
  m4val amount;
  std::int32_t days;
  std::string_view rateOfInvoice;
  int salesKind;
};

// What was owed on an invoice when the period ended, and by how much each payment in the period has lowered the debt.
struct DebtInPeriod {
  m4val atEnd;
  // The latest payment first. An amount is below 0 if the customer got money back.
  std::vector<PaymentOfInvoice> paid;

  DebtInPeriod(const InvoiceVc &invoice, const tLongDate &first, const tLongDate &last) {
    // Begins with the amount that is open today, and goes back in time payment by payment.
    m4val left = Find<OpenInvVc>(invoice.SerNr)->OpenVal;
    const auto owed = [&] { return left.isNegative() ? m4val() : left; };
    atEnd = owed();
    // Goes back in time, and adds each payment to the debt again. No interest is charged on amounts that were credited
    // or written off, so these are not added.
    for (const PaymentOfInvoice &payment : PaymentsOf(invoice) | std::views::reverse) {
      if (payment.day < first) break;
      const m4val after = owed();
      left += payment.amount;
      if (payment.day > last)
        atEnd = owed();
      else
        paid.push_back({payment.day, owed() - after});
    }
  }
};

class InterestRun {
public:
  explicit InterestRun(const RcVc &spec)
      : first_(spec.SelDate1), last_(spec.SelDate2), date_(spec.SelDate3.empty() ? Today() : spec.SelDate3),
        withHeading_(spec.Opt2) {}

  // Returns false if an invoice could not be stored.
  bool charge(const CustVc &customer) {
    const std::set<std::int32_t> invoices = invoicesOf(customer);
    if (invoices.empty()) return true;
    const ChargedInterest charged(customer, first_, last_);
    Charges charges;
    std::vector<PaidLate> payments;
    for (const std::int32_t number : invoices) {
      const auto invoice = Find<InvoiceVc>(number);
      if (invoice && invoice->InvType != InvoiceKind::invoice) continue;
      DebtInPeriod debt(*invoice, first_, last_);
      const bool isRepeated = charged.hasCurrency(invoice ? invoice->CurncyCode : Find<OpenInvVc>(number)->CurncyCode);
      const tLongDate since = interestSince(*invoice, charged);
      charged.leaveNew(debt.paid, number, since);
      if (!isRepeated && (countsDaysOfPeriod() || settings_.AlwaysRows))
        chargeOpen(customer, number, invoice, debt.atEnd, charges);
      if (paymentsAreCharged_) chargePayments(*invoice, debt.paid, since, payments);
    }
    std::ranges::stable_sort(payments, {}, &PaidLate::day);
    for (const PaidLate &one : payments) charges[one.currency.str()].push_back(one.row);
    for (const auto &[currency, rows] : charges)
      if (!invoice(customer, currency, rows, charged)) return false;
    return true;
  }

  // Shows the numbers of earlier interest invoices that have charged some of the same days. The user has to check
  // whether a customer was charged twice.
  void tell() const {
    NameList invoices;
    for (const std::int32_t number : withSameDays_) invoices.add(number);
    ClosingMessage message;
    message.add(texts::InterestInvoices::DaysChargedBefore, invoices);
    message.tell();
  }

private:
  struct PaidLate {
    tLongDate day;
    Str<5> currency;
    InvoiceVc::Row row;
  };

  // ---- what is charged ----

  // Invoices that are open, or that were paid after the period began.
  std::set<std::int32_t> invoicesOf(const CustVc &customer) const {
    std::set<std::int32_t> invoices;
    for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code)) invoices.insert(open->InvNr);
    for (auto &entry : Walk<CustHistVc>(customer.Code).from(first_))
      if (entry->EntryKind == HistoryEntry::receipt && Exists<InvoiceVc>(entry->IVNr)) invoices.insert(entry->IVNr);
    return invoices;
  }

  bool fromPeriodStart() const { return settings_.IntBasis == InterestBasis::fromStartPeriod; }
  // Whether interest on open invoices is charged for the days of this period. If not, it is charged when the invoice is
  // paid, for all days since the due date.
  bool countsDaysOfPeriod() const { return fromPeriodStart() || !paymentsAreCharged_; }

  void noteSameDays(std::span<const InvoiceVc::Row> charges, const ChargedInterest &charged) {
    for (const InvoiceVc::Row &row : charges)
      if (countsDaysOfPeriod() && row.Sum > 0)
        withSameDays_.merge(std::set(charged.withSameDays(TextToInt(row.ArtCode))));
  }

  InvoiceVc::Row rowOf(const Debt &debt, bool isLate) const {
    InvoiceVc::Row row;
    InitRegisterRow(row, SalesRow::amount);
    row.ArtCode = IntToText(debt.invoice);
    row.Spec = DateToText(debt.due).str() + ", " + M4ValToText(debt.amount, 2).str();
    row.Quant = debt.days;
    const bool hasOwnRate = settings_.RateSource == InterestRateSource::rateOfTheInvoice;
    row.vRebate = hasOwnRate ? StoredAmount(debt.rateOfInvoice) : settings_.InterestPrc;
    const bool isFlat = settings_.RateSource == InterestRateSource::percentageOfTheAmount;
    const m4val hundredfold = debt.amount * row.vRebate;
    if (isLate) row.Sum = M4ValRound(isFlat ? M4ValDiv100(hundredfold) : hundredfold * debt.days / 36500, 2);
    row.SalesAcc = GetItemSalesAccount(settings_.IntItem, debt.salesKind);
    row.VATCode = GetItemVatCode(settings_.IntItem, debt.salesKind);
    return row;
  }

  // Whether the charge reaches the lowest number of days or the lowest amount in the settings.
  bool isWorthCharging(const InvoiceVc::Row &row) const {
    // A charge below 0 refunds interest on a payment that was reversed.
    return !row.Sum.isZero() && (row.Quant >= settings_.MinDays || M4ValAbs(row.Sum) >= settings_.MinInterest);
  }

  // Adds a row for an open invoice. If interest is charged only when the invoice is paid, the row has no sum: it just
  // lists the invoice.
  void chargeOpen(const CustVc &customer, std::int32_t number, const Record<InvoiceVc> &invoice, const m4val &atEnd,
                  Charges &charges) const {
    const auto open = Find<OpenInvVc>(number);
    const tLongDate due = open ? open->DueDate : invoice->PayDate;
    const std::int32_t days = std::min(DateDiffDays(last_, due), DateDiffDays(last_, first_) + 1);
    const bool isCharged = days > 0 && countsDaysOfPeriod();
    const m4val amount = invoice ? atEnd : open->OpenVal;
    InvoiceVc::Row row =
        rowOf({number, due, amount, days, open ? open->IntRate : invoice->IntRate, customer.SalesKind}, isCharged);
    if (!isWorthCharging(row) && !(settings_.AlwaysRows && open)) return;
    row.RowCost = amount;
    if (open && row.Sum > 0) row.OrdRow = invoice ? NextReminder(*invoice) : 0;
    charges[(open ? open->CurncyCode : invoice->CurncyCode).str()].push_back(row);
  }

  // The date from which interest on a late payment is counted. Days that were already charged while the invoice was
  // open are skipped.
  tLongDate interestSince(const InvoiceVc &invoice, const ChargedInterest &charged) const {
    return fromPeriodStart() ? std::max(DateAddDays(first_, -1), invoice.PayDate)
                             : DateAddDays(invoice.PayDate, charged.daysWhileOpen(invoice.SerNr));
  }

  void chargePayments(const InvoiceVc &invoice, const std::vector<PaymentOfInvoice> &paid, const tLongDate &since,
                      std::vector<PaidLate> &payments) const {
    for (const auto &[day, amount] : paid | std::views::reverse) {
      if (day <= invoice.PayDate) continue;
      const std::int32_t days = std::max(DateDiffDays(day, since), 0);
      const auto row = rowOf({invoice.SerNr, invoice.PayDate, amount, days, invoice.IntRate, invoice.SalesKind}, true);
      if (isWorthCharging(row)) payments.push_back({day, invoice.CurncyCode, row});
    }
  }

  // ---- the invoices ----

  Record<InvoiceVc> newInvoice(const CustVc &customer, std::string_view currency) const {
    auto invoice = NewRecord<InvoiceVc>();
    invoice->InvType = InvoiceKind::interest;
    invoice->InvDate = invoice->TransDate = date_;
    TakeCustomer(customer, *invoice);
    invoice->OurContact.clear();
    invoice->UpdStock = 0;
    invoice->CurncyCode = currency;
    TakeRate(*invoice);
    if (!settings_.IntPayDeal.empty()) invoice->PayDeal = settings_.IntPayDeal;
    ApplyPaymentTerms(*invoice);
    if (withHeading_) AddRow(*invoice, PeriodRow(first_, last_));
    return invoice;
  }

  // Whether to add a reminder fee: the customer was reminded of an invoice in the rows, now or earlier, and no fee was
  // charged for it yet.
  static bool asksForFee(const InvoiceVc &invoice, const ChargedInterest &charged) {
    return std::ranges::any_of(RowsOf(invoice), [&](const InvoiceVc::Row &row) {
      if (row.RowKind != SalesRow::amount) return false;
      const std::int32_t number = TextToInt(row.ArtCode);
      // A row with OrdRow >= 0 reminds the customer of an overdue invoice.
      return !charged.hadFee(number) && (row.OrdRow >= 0 || Find<InvoiceVc>(number)->ReminderNr > 0);
    });
  }

  // Adds a reminder fee if one is due. A single fee covers all overdue invoices in the rows.
  void addFee(InvoiceVc &invoice, const ChargedInterest &charged) const {
    SumTotals(invoice);
    if (invoice.Total <= 0 || settings_.FeeItem.empty() || !Exists<ItemVc>(settings_.FeeItem)) return;
    if (!asksForFee(invoice, charged)) return;
    AddRow(invoice, TextRow());
    // A fee without VAT must not get the VAT code of the header.
    if (GetVatRate(GetItemVatCode(settings_.FeeItem, invoice.SalesKind), false).isZero()) invoice.VATCode.clear();
    AddRow(invoice, RowOfItem(invoice, settings_.FeeItem, 1));
    SumTotals(invoice);
  }

  // Returns the draft of an interest invoice that refunds more than it charges. The next interest invoice replaces this
  // draft, and takes over its rows.
  static Record<InvoiceVc> waitingFor(const CustVc &customer, std::string_view currency) {
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, customer.Code))
      if (invoice->InvType == InvoiceKind::interest && !invoice->OKFlag && invoice->Total.isNegative() &&
          invoice->CurncyCode == currency)
        return invoice;
    return {};
  }

  // Makes the interest invoices of a customer in one currency. The first one must reach MinInterest. Charges that do
  // not fit on it go on further invoices, which may be smaller.
  bool invoice(const CustVc &customer, std::string_view currency, Rows all, const ChargedInterest &charged) {
    auto waiting = waitingFor(customer, currency);
    for (const InvoiceVc::Row &row : waiting.rows())
      if (row.RowKind != SalesRow::amount || !row.Sum.isZero()) all.push_back(row); // all rows except charges of 0
    const auto takeIn = [&] {
      if (waiting) DeleteRecordById(waiting);
      waiting = {};
    };
    std::span<const InvoiceVc::Row> charges = all;
    m4val least = settings_.MinInterest;
    while (!charges.empty()) {
      auto invoice = newInvoice(customer, currency);
      const auto taken = charges.first(std::min(charges.size(), mostRows - invoice.rows().size()));
      charges = charges.subspan(taken.size());
      for (const InvoiceVc::Row &row : taken) AddRow(*invoice, row);
      addFee(*invoice, charged);
      const bool isTooLittle =
          !invoice->Total.isNegative() && MultiplyByRate(invoice->Total, invoice->ExchRate) < least;
      if (invoice->Total.isZero() || isTooLittle) continue;
      if (!store(invoice, takeIn)) return false;
      noteSameDays(taken, charged);
      least = 0;
    }
    takeIn();
    return true;
  }

  // Stores the invoice. Its number comes from the number series of the last interest invoice, if that series is still
  // valid.
  bool store(Record<InvoiceVc> &invoice, const MarkSources &takeIn) const {
    const std::int32_t last = Settings<LastNumbersBlock>().LastInterestNr;
    if (!StoreJobDocument(invoice, takeIn, IsNumberInSeries(InvoiceVc::number, last, date_) ? last : 0)) return false;
    RememberedSettings<LastNumbersBlock>().LastInterestNr = invoice->SerNr;
    return true;
  }

  const InterestBlock settings_ = Settings<InterestBlock>();
  const tLongDate first_, last_, date_;
  const bool withHeading_;
  const bool paymentsAreCharged_ = GetCountryCode() != Country::iceland;
  std::set<std::int32_t> withSameDays_; // earlier interest invoices whose period overlaps the new one
};

// Interest is normally charged without VAT. Returns true if it would be charged with VAT, because the settings name no
// item for interest: it then gets the VAT code of ordinary sales.
bool WouldHaveVat() {
  const Str<20> &item = Settings<InterestBlock>().IntItem;
  return !Exists<ItemVc>(item) && !GetVatRate(GetItemVatCode(item, SalesKind::domestic), false).isZero();
}

} // namespace

void ProposeInterest(RcVc &spec) {
  spec.Opt2 = 1;
  spec.SelDate2 = Today();
  spec.SelDate2.day = 1;
  spec.SelDate2 = DateAddDays(spec.SelDate2, -1);
  spec.SelDate1 = spec.SelDate2;
  spec.SelDate1.day = 1;
  spec.IntLimit() = 2;
  spec.SetIntPrc(Settings<InterestBlock>().InterestPrc);
  if (GetCountryCode() == Country::iceland) spec.RepVariant = 2;
}

void CreateInterestInvoices(const RcVc &spec) {
  if (spec.SelDate1.empty() || spec.SelDate1 >= spec.SelDate2) return FailRun(msg::StartAfterEnd);
  if (WouldHaveVat()) return FailRun(texts::InterestInvoices::ItemMissing);
  const std::string_view category = spec.SelText3;
  InterestRun run(spec);
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable())
    if (customer->InterestFlag && (category.empty() || PStrCompare(customer->CustCat, category) == 0) &&
        !run.charge(*customer))
      return;
  run.tell();
}
