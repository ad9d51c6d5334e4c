// The maintenance that charges interest for a period: on what is overdue at its end, and on what was paid late in it.
//
// A customer gets an invoice for each currency, with a row for each charge. Nothing remembers which periods have been
// charged: that is left to whoever starts the job.
#include "blocks/InterestBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "core/needs.h"
#include "core/storedtexts.h"
#include "ledger/money/terms.h"
#include "ledger/records/jobs.h"
#include "ledger/records/newrows.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/jobs.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "output/runs.h"
#include "registers/CustHistVc.h"
#include "registers/OpenInvVc.h"
#include "values/Country.h"
#include "values/InterestBasis.h"
#include "values/InterestRateSource.h"

#include <map>

namespace {

constexpr std::size_t mostRows = 199; // of an invoice, before its fee

struct Charge {
  InvoiceVc::Row row;
  std::int32_t reminds = NoInvoice; // the invoice for which this counts as a reminder
};
using Charges = std::map<std::string, std::vector<Charge>>; // by currency

// An amount that was not paid in time.
struct Debt {
  std::int32_t invoice;
  tLongDate due;
  m4val amount;
  std::int32_t days;
  std::string_view rateOfInvoice;
  int salesKind;
};

class InterestRun {
public:
  explicit InterestRun(const RcVc &spec)
      : first_(spec.SelDate1), last_(spec.SelDate2), date_(spec.SelDate3.empty() ? Today() : spec.SelDate3),
        withHeading_(spec.Opt2) {}

  // False: an invoice could not be stored.
  bool charge(const CustVc &customer) const {
    Charges charges;
    if (fromPeriodStart() || settings_.AlwaysRows) chargeOpenInvoices(customer, charges);
    if (GetCountryCode() != Country::iceland) chargePayments(customer, charges);
    return std::ranges::all_of(charges, [&](const auto &some) { return invoice(customer, some.first, some.second); });
  }

private:
  // ---- what is charged ----

  bool fromPeriodStart() const { return settings_.IntBasis == InterestBasis::fromStartPeriod; }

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

  bool isWorthCharging(const InvoiceVc::Row &row) const {
    return row.Sum > 0 && (row.Quant >= settings_.MinDays || row.Sum >= settings_.MinInterest);
  }

  void chargeOpenInvoices(const CustVc &customer, Charges &charges) const {
    for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code)) {
      const auto invoice = Find<InvoiceVc>(open->InvNr);
      if (invoice && invoice->InvType != InvoiceKind::invoice) continue;
      const std::int32_t days = std::min(DateDiffDays(last_, open->DueDate), DateDiffDays(last_, first_) + 1);
      Charge charge = {
          rowOf({open->InvNr, open->DueDate, open->OpenVal, days, open->IntRate, customer.SalesKind}, days > 0)};
      if (!settings_.AlwaysRows && !isWorthCharging(charge.row)) continue;
      charge.row.RowCost = open->OpenVal;
      if (charge.row.Sum > 0) {
        charge.row.OrdRow = invoice ? NextReminder(*invoice) : 0;
        charge.reminds = open->InvNr;
      }
      charges[open->CurncyCode.str()].push_back(charge);
    }
  }

  // The history has one entry for all that a receipt pays of an invoice on a day.
  void chargePayments(const CustVc &customer, Charges &charges) const {
    for (auto &entry : Walk<CustHistVc>(customer.Code).from(first_).to(last_)) {
      if (entry->EntryKind != HistoryEntry::receipt || entry->IVNr == NoInvoice) continue;
      const auto paid = Find<InvoiceVc>(entry->IVNr);
      if (!paid || paid->InvType != InvoiceKind::invoice || entry->DocDate <= paid->PayDate) continue;
      const tLongDate since = fromPeriodStart() ? std::max(first_, paid->PayDate) : paid->PayDate;
      const std::int32_t days = DateDiffDays(entry->DocDate, since);
      const auto receipt = Find<ReceiptVc>(entry->DocNr);
      for (const ReceiptVc::Row &payment : receipt.rows()) {
        if (payment.RowOff || payment.RowKind != ReceiptRow::payment) continue;
        if (payment.InvNr != entry->IVNr || payment.PaidDate != entry->DocDate) continue;
        const auto row =
            rowOf({paid->SerNr, paid->PayDate, payment.RecVal, days, paid->IntRate, paid->SalesKind}, true);
        if (isWorthCharging(row)) charges[paid->CurncyCode.str()].push_back({row});
      }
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

  void addFee(InvoiceVc &invoice) const {
    SumTotals(invoice);
    if (invoice.Total <= 0 || settings_.FeeItem.empty() || !Exists<ItemVc>(settings_.FeeItem)) return;
    AddRow(invoice, TextRow());
    AddRow(invoice, RowOfItem(invoice, settings_.FeeItem, 1));
    SumTotals(invoice);
  }

  // What did not fit on a stored invoice follows it however little it is.
  bool invoice(const CustVc &customer, std::string_view currency, std::span<const Charge> charges) const {
    m4val least = settings_.MinInterest;
    while (!charges.empty()) {
      auto invoice = newInvoice(customer, currency);
      const auto taken = charges.first(std::min(charges.size(), mostRows - invoice.rows().size()));
      charges = charges.subspan(taken.size());
      for (const Charge &charge : taken) AddRow(*invoice, charge.row);
      addFee(*invoice);
      if (invoice->Total <= 0 || MultiplyByRate(invoice->Total, invoice->ExchRate) < least) continue;
      if (!store(invoice, taken)) return false;
      least = 0;
    }
    return true;
  }

  // It follows the last interest invoice, as long as the series of that is in use.
  bool store(Record<InvoiceVc> &invoice, std::span<const Charge> charges) const {
    const auto remind = [&] {
      for (const Charge &charge : charges)
        if (charge.reminds != NoInvoice) CountReminder(charge.reminds);
    };
    const std::int32_t last = Settings<LastNumbersBlock>().LastInterestNr;
    if (!StoreJobDocument(invoice, remind, IsNumberInSeries(InvoiceVc::number, last, date_) ? last : 0)) return false;
    RememberedSettings<LastNumbersBlock>().LastInterestNr = invoice->SerNr;
    return true;
  }

  const InterestBlock settings_ = Settings<InterestBlock>();
  const tLongDate first_, last_, date_;
  const bool withHeading_;
};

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
  const std::string_view category = spec.SelText3;
  const InterestRun run(spec);
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!customer->InterestFlag || (!category.empty() && PStrCompare(customer->CustCat, category) != 0)) continue;
    if (!run.charge(*customer)) return;
  }
}
