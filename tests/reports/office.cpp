// Simulates two years of an office at random: contracts and projects for all kinds of customers, jobs that were
// forgotten and drafts that were deleted. Every period, hour and expense has to be invoiced exactly once, and the
// reports have to agree with that.
#include "modules/contracts/door.h"
#include "modules/contracts/invoicing.h"
#include "modules/projectwork.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/statistics.h"
#include "registers/CustCatVc.h"
#include "registers/PriceListVc.h"
#include "reports.h"
#include "reports/contracts/door.h"
#include "reports/projects/door.h"
#include "support/fuzz.h"

namespace {

// SHOP has prices that include VAT, FREE pays no VAT, HEAD pays the invoices of PART, and YANK pays in dollars. Each
// customer has a project of the same name.
class Office : public ProjectWork {
protected:
  Office() {
    PrepareReports();
    JoinProjectReports();
    JoinContractReports();
    JoinContracts();
    Put(ExchRateVc{"USD", D(2003, 1, 1), 800});
    Put(PriceListVc{.Code = "GROSS", .InclVAT = 1});
    Put(CustCatVc{.Code = "SHOP", .PriceList = "GROSS"});
    Put(CustVc{.Code = "SHOP", .CustCat = "SHOP"});
    Put(CustVc{.Code = "FREE", .VATCode = "0"});
    Put(CustVc{.Code = "HEAD"});
    Put(CustVc{.Code = "PART", .InvCustCode = "HEAD"});
    for (const std::string code : customers) {
      addProject(code, code);
      const int price = code == "YANK" ? 1000 : code == "SHOP" ? 10000 : 8000; // all 8000 in home currency without VAT
      budget({planned("DESIGN", 1, price, BudgetRowPriceMode::fixedPrice)}, code);
    }
  }

  int any(int limit) { return static_cast<int>(fuzz.below(limit)); }
  std::string customer() { return customers[any(std::size(customers))]; }

  // ---- contracts ----

  void sign(const tLongDate &month) {
    auto contract = NewRecord<ContractVc>();
    contract->CustCode = customer();
    TakeCustomer(*Find<CustVc>(contract->CustCode), *contract);
    contract->StartDate = DateAddDays(month, any(31));
    contract->PerLength = 1 + any(6), contract->PerInDays = any(4) == 0, contract->InvAfter = any(2);
    if (contract->PerInDays) contract->PerLength *= 10;
    contract->InvOffset = any(20);
    ContractVc::Row row;
    TakeRow(sold("WORK", 1, 100), row);
    AddRow(*contract, row);
    ASSERT_EQ(InsertRecord(contract), 0);
  }
  // Changes a contract at random. The change is refused if the last invoiced period does not end together with one of
  // the new periods.
  void change(Record<ContractVc> &contract) {
    switch (any(12)) {
    case 0: contract->InvAfter = !contract->InvAfter; break;
    case 1: contract->InvOffset = any(40); break;
    case 2: contract->PerLength = 1 + any(6); break;
    case 3: contract->Active = 0; break;
    default:
      if (contract->Active || any(3)) return;
      contract->Active = 1;
      resumed[contract->SerNr].push_back(Today());
    }
    UpdateRecord(contract);
  }

  // The periods on invoices, by contract and in the order of the invoices.
  static auto invoicedPeriods() {
    std::map<std::int32_t, std::vector<ContractPeriod>> periods;
    for (auto &invoice : Walk<InvoiceVc>())
      for (const Row &row : invoice.rows())
        if (const std::string text = row.Spec.str(); text.starts_with("Period ")) {
          const auto contract = TextToInt(TextReader((&row - 1)->Spec.view().substr(9)).digits());
          periods[contract].push_back({TextToDate(text.substr(7, 6)), TextToDate(text.substr(text.size() - 6))});
        }
    return periods;
  }

  // ---- projects ----

  void workFor(const std::string &project) {
    const char *items[] = {"ADVICE", "DESIGN", "KM"};
    const std::string item = items[any(3)];
    const int quantity = 1 + any(9);
    work({worked(any(2) ? "ANN" : "BO", item, quantity, 1 + any(28), project)});
    if (item != "DESIGN") earned += quantity * (item == "KM" ? 2 : 100);
    if (any(2)) return;
    approve(PurchInvVc{}, {with(bought(1, 200), &PurchInvVc::Row::PRCode, project)});
    earned += 220;
  }

  static m4val invoicedForProjects() {
    m4val sum;
    for (auto &invoice : Walk<InvoiceVc>())
      if (!invoice->PRCode.empty()) sum += MultiplyByRate(NetSales(*invoice), invoice->ExchRate);
    return sum;
  }

  static constexpr const char *customers[] = {"ACME", "SHOP", "FREE", "PART", "YANK"};
  Fuzz fuzz;
  std::map<std::int32_t, std::vector<tLongDate>> resumed;
  m4val earned = 8000 * std::ssize(customers);
};

TEST_F(Office, BillsEverythingOnce) {
  tLongDate month = D(2003, 1, 1), end;
  for (int number = 0; number < 24; number++, month = DateAddDays(end, 1)) {
    end = DateAddDays(DateAddMonths(month, 1), -1);
    company.screen.machine.setClock(month.year, month.month, 20);
    for (int i = 0; i < 2; i++) sign(month);
    for (auto &contract : Walk<ContractVc>()) change(contract);
    for (int i = 0; i < 4; i++) workFor(customer());
    const bool isLast = number == 23;
    if (isLast || any(3)) InvoiceContracts({.RepVariant = std::int16_t(any(2)), .sStartDate = month, .sEndDate = end});
    if (isLast || any(3)) invoiceProjects({.Opt2 = std::int16_t(any(2))});
    for (auto &invoice : Walk<InvoiceVc>())
      if (!isLast && !invoice->OKFlag && !invoice->PRCode.empty() && any(3) == 0)
        DeleteRecordById(invoice);
      else
        RunRecordAction(RecordActions::approveInvoice, InvoiceVc::number, invoice.id);
  }
  invoiceProjects();

  for (const auto &[contract, periods] : invoicedPeriods())
    for (std::size_t i = 1; i < periods.size(); i++) {
      const tLongDate next = DateAddDays(periods[i - 1].last, 1), &first = periods[i].first;
      const bool followsPause =
          std::ranges::any_of(resumed[contract], [&](const tLongDate &day) { return next < first && first <= day; });
      EXPECT_TRUE(first == next || followsPause) << contract << " " << DateToText(first).view();
    }
  const auto due = linesOf(89, [&](RcVc &spec) { spec.sStartDate = spec.sEndDate = end; });
  EXPECT_THAT(due, testing::Each(testing::Not(testing::HasSubstr("Period "))));

  EXPECT_FALSE(Exists(ProjTransVc::By::InvKey, NotInvoiced));
  EXPECT_EQ(invoicedForProjects(), earned);
  const Lines results = linesOf(68, [](RcVc &spec) { spec.Opt20 = spec.Opt13 = 1; });
  EXPECT_THAT(results.back(), testing::HasSubstr("|" + M4ValToText(earned, 2).str() + "|"));
  for (auto &invoice : Walk(InvoiceVc::By::CustCode, Str<20>("FREE"))) EXPECT_TRUE(invoice->VATSum.isZero());
}

} // namespace
