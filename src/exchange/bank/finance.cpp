#include "exchange/bank/finance.h"

#include "blocks/BankFileBlock.h"
#include "core/userbreak.h"
#include "documents/values/lookups.h"
#include "exchange/bank/door.h"
#include "exchange/text/fieldlines.h"
#include "ledger/books/objects.h"
#include "messages/BankFiles.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "output/textfile.h"
#include "registers/CountryVc.h"
#include "registers/CustHistVc.h"
#include "registers/OpenInvVc.h"
#include "reports/walks.h"
#include "texts/BankFiles.h"
#include "values/Country.h"
#include "values/PaymentReferenceKind.h"

#include <algorithm>

namespace bank {

// Nothing is left to collect, and some of it has come as money. What was only credited stays: the company takes it in with
// its credit note.
static bool IsPaidByCustomer(const InvoiceVc &invoice) {
  if (IsPaidAtOnce(invoice)) return true;
  if (IsCreditNote(invoice) || Find<OpenInvVc>(invoice.SerNr)->OpenVal > 0) return false;
  const auto isItsPayment = [&](const ReceiptVc::Row &row) {
    return Counts(row) && row.RowKind == ReceiptRow::payment && row.InvNr == invoice.SerNr && !row.RecVal.isZero();
  };
  for (auto &entry : Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::receipt))
    if (std::ranges::any_of(RowsOf(*Find<ReceiptVc>(entry->DocNr)), isItsPayment)) return true;
  return false;
}

void InvoicesToHandOver::each(Order order, const Write &write, const std::function<bool(std::string_view)> &currency) {
  const std::string_view customers = spec.SelText2, objects = spec.SelText4;
  std::vector<std::pair<tLongDate, std::int32_t>> asked;
  ForDocumentsByDate(spec, InvoiceVc::By::TransDate, [&](Record<InvoiceVc> &invoice) {
    if (invoice->OKFlag && IsInRange(invoice->CustCode, customers) && MatchObjectList(objects, invoice->Objects) &&
        (!currency || currency(invoice->CurncyCode)) && !IsPaidByCustomer(*invoice))
      asked.emplace_back(order == byDate ? invoice->InvDate : tLongDate(), invoice->SerNr);
  });
  std::ranges::sort(asked);
  for (const auto &[date, number] : asked)
    for (auto &invoice : Walk<InvoiceVc>(number).breakable()) {
      const auto customer = Find<CustVc>(invoice->CustCode);
      if (!customer)
        leftOut.add(texts::BankFiles::NoCustomer, number);
      else if (!write(*invoice, *customer))
        leftOut.add(texts::BankFiles::DoesNotFit, number);
      else
        written++;
      ShowExported(number);
    }
}

bool AddIfTheyFit(Records &file, const Records &records) {
  if (records.fit()) file.add(records);
  return records.fit();
}

PostalAddress PostalAddressOf(const CustVc &customer) {
  const auto [code, town] = SplitLeadingDigits(OwnOr(customer.Addr3, customer.Addr2));
  return {PStrRemoveSpaces(code).str(), std::string(town)};
}

Str<60> CountryOf(const CustVc &customer) { return Find<CountryVc>(customer.Country)->Name; }

std::string ThreeDigits(std::int32_t days) {
  return PStrPadLeft(std::to_string(std::clamp(days, 0, 999)), '0', 3).str();
}

// There is no room for ten percent and more.
std::string CashDiscountCode(const PayTermsVc &terms) {
  const std::int32_t tenths = M4ValToInt(terms.TermDiscPrc * 10);
  return ThreeDigits(terms.TermDiscDays) + ThreeDigits(tenths < 100 ? tenths : 0).substr(1);
}

} // namespace bank

// Only the Finnish files are counted, in the settings.
void ExportFinanceFile(const RcVc &spec) {
  using namespace bank;
  const int country = GetCountryCode();
  BankFileBlock settings = Settings<BankFileBlock>();
  const std::int32_t batch = spec.SeqStart < 0 ? settings.DaySeq + 1 : spec.SeqStart;
  const bool isFinnish = country == Country::finland && !settings.RefPrefix.empty() &&
                         settings.FormatKind == PaymentReferenceKind::prefixAndNumber;
  if (country != Country::sweden && country != Country::norway && !isFinnish) return FailRun(msg::NoBankFileFormat);

  convertFileCodes = country != Country::sweden;
  InvoicesToHandOver invoices(spec);
  const Records file = isFinnish                    ? FinnishFinanceFile(invoices, batch)
                       : country == Country::sweden ? SwedishFinanceFile(invoices)
                                                    : NorwegianFinanceFile(invoices);
  if (userBreak) return;
  if (!invoices.written) return invoices.leftOut.tellWithoutFile(msg::InvoicesLeftOut);
  if (!file.fit()) return FailRun(msg::BankSettingsDoNotFit);
  if (!file.write({})) return;
  if (isFinnish) {
    settings = Settings<BankFileBlock>();
    settings.DaySeq = static_cast<std::int16_t>(std::min(batch, INT16_MAX));
    settings.LastFileDate = Today();
    StoreSettings(settings);
  }
  invoices.leftOut.tell(msg::InvoicesLeftOut);
}
