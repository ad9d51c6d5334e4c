// The building site in the random year of unusualyear.cpp. New rows are inserted into its budget above rows that were
// invoiced already, material is returned after the customer was invoiced for it, and the value or the disposal date of
// a crane is corrected every month. Still, all budget rows and material have to be invoiced exactly once, and the
// posted depreciation has to be what the depreciation report shows.
#pragma once

#include "ledger/stock/goods.h"
#include "modules/assets/depreciation.h"
#include "modules/projects/budgets.h"
#include "modules/sales/invoices.h"
#include "registers/ProjectVc.h"
#include "unusualsuppliers.h"
#include "values/InvoiceRowMode.h"
#include "windows/jobs/jobs.h"

class UnusualProjects : public UnusualSuppliers {
protected:
  void openSite() {
    for (const char *item : {"ROOF", "NAILS"}) enter(Record(ItemVc{.Code = item, .Name = item, .Group = "SERV"}));
    enter(Record(SupplierVc{.Code = "YARD", .PayTerm = "30", .PurchAcc = "5010"}));
    auto project = NewRecord<ProjectVc>();
    project->Code = "SITE", project->CustCode = "EAST", project->OtherInvMethod = InvoiceRowMode::eachEntry;
    enter(project);
    Record<ProjBudgetVc> budget(ProjBudgetVc{.PRCode = "SITE"});
    AddRow(*budget, agreed());
    enter(budget);
    for (const char *code : {"CRANE", "MIXER"}) {
      Record<AssetVc> asset(AssetVc{.Code = code, .ATClass = "EQUIP", .AcqDate = D(2026, 1, 1), .AcqVal = 60000});
      AddRow(*asset, {.TransDate = D(2026, 1, 1), .Model1 = "5Y", .NewVal = Blank});
      enter(asset);
    }
  }

  void buildOn() {
    constexpr void (UnusualProjects::*events[])() = {&UnusualProjects::agreeOnMore, &UnusualProjects::buyNails,
                                                     &UnusualProjects::returnNails, &UnusualProjects::bill,
                                                     &UnusualProjects::leaveOut,    &UnusualProjects::approveBills};
    (this->*events[roll(0, std::ssize(events) - 1)])();
    recountDrafts();
  }

  // Posts the depreciation of the month, and then corrects the value or the disposal date of the crane.
  void writeCraneOff(int month) {
    const tLongDate last = D(2026, month, DaysInMonth(2026, month));
    StartMaintenance({.rn = 20, .sStartDate = D(2026, month, 1), .sEndDate = last});
    screen.dialogs.errors.clear();
    auto crane = Find<AssetVc>("CRANE");
    if (roll(0, 1))
      crane->AcqVal = 1000 * roll(40, 80);
    else
      crane->DispDate = crane->DispDate.empty() ? D(2026, roll(3, month), 10) : tLongDate();
    EXPECT_EQ(UpdateRecord(crane), 0);
    for (const std::string &message : std::exchange(screen.dialogs.errors, {}))
      bookedByHand_ += TextToM4Val(message.substr(message.rfind(' ') + 1));
    m4val posted = bookedByHand_;
    for (auto &simulation : Walk<SimulationVc>()) posted += simulation->DebitSum;
    m4val reported;
    ForAssets({}, [&](const AssetVc &asset) {
      reported += FiguresOf(asset, {D(2026, 3, 1), last}).depreciation.change;
    });
    EXPECT_EQ(posted, reported);
  }

  static void recountSite() {
    m4val billed, due;
    for (auto &invoice : Walk<InvoiceVc>())
      for (const InvoiceVc::Row &row : invoice.rows())
        if (invoice->PRCode == "SITE" && row.RowKind == SalesRow::item)
          billed += IsCreditNote(*invoice) ? -row.Sum : row.Sum;
    const auto budget = Find<ProjBudgetVc>("SITE");
    for (const BudgetRow &row : budget.rows())
      if (IsInvoiced(row)) due += row.Sum;
    for (auto &work : Walk<ProjTransVc>("SITE"))
      if (IsInvoiced(*work)) due += work->Sum;
    EXPECT_EQ(billed, due);
  }

private:
  int roll(int low, int high) { return low + static_cast<int>(dice_() % static_cast<unsigned>(high - low + 1)); }

  // ---- the project's budget, with a fixed price for each part of the roof ----

  BudgetRow agreed() {
    return {.ArtCode = "ROOF",
            .Qty = 1,
            .Sum = 1000 * roll(1, 3),
            .RateMode = BudgetRowPriceMode::fixedPrice,
            .RowInvNr = NotInvoiced};
  }
  void agreeOnMore() {
    auto budget = Find<ProjBudgetVc>("SITE");
    const BudgetRow more = agreed();
    MatRowInsert(ProjBudgetVc::number, budget.buffer(), roll(0, static_cast<int>(budget.rows().size())), &more);
    EXPECT_EQ(UpdateRecord(budget), 0);
  }

  // ---- material ----

  void takeNails(int kind, const m4val &quantity) {
    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *Find<SupplierVc>("YARD"));
    invoice->InvDate = invoice->TransDate = Today(), invoice->InvType = static_cast<std::int16_t>(kind);
    AddRow(*invoice, {.RowKind = PurchaseRow::cost,
                      .Account = "5010",
                      .Sum = quantity * 30,
                      .ItemCode = "NAILS",
                      .Qty = quantity,
                      .PRCode = "SITE",
                      .VATCode = "1"});
    RecalcPurchaseInvoiceVat(*invoice);
    invoice->InvTotal = PurchaseInvoiceDifference(*invoice);
    ApplyPurchaseInvoiceTerms(*invoice);
    approve(invoice);
  }
  void buyNails() { takeNails(PurchaseInvoiceKind::invoice, roll(1, 90)); }
  void returnNails() {
    m4val billed;
    for (auto &work : Walk<ProjTransVc>("SITE"))
      if (Find<InvoiceVc>(work->InvNr)->OKFlag) billed += work->Qty;
    if (billed > 0) takeNails(PurchaseInvoiceKind::credit, billed);
  }

  // ---- invoices, some of which wait as drafts ----

  static void forDrafts(const std::function<void(Record<InvoiceVc> &)> &take) {
    for (auto &draft : Walk<InvoiceVc>())
      if (!draft->OKFlag && draft->PRCode == "SITE") take(draft);
  }
  void bill() { StartMaintenance({.rn = 9, .SelText2 = "SITE"}); }
  void leaveOut() {
    forDrafts([this](Record<InvoiceVc> &draft) {
      if (IsCreditNote(*draft) || draft.rows().size() < 2) return;
      RemoveRow(*draft, roll(0, static_cast<int>(draft.rows().size()) - 1));
      SumUpRecord(InvoiceVc::number, draft.buffer());
      EXPECT_EQ(UpdateRecord(draft), 0);
    });
  }
  void approveBills() {
    forDrafts([this](Record<InvoiceVc> &draft) { approve(draft); });
  }
  // Each draft has to find the budget rows that it invoices, although new rows have moved them.
  static void recountDrafts() {
    const auto budget = Find<ProjBudgetVc>("SITE");
    forDrafts([&](Record<InvoiceVc> &draft) {
      const auto sources = SourcesOf(*draft);
      for (const InvSourceVc::Row &source : sources.rows()) {
        if (source.SourceReg != ProjBudgetVc::number) continue;
        ASSERT_GE(source.SourceRow, 0);
        const BudgetRow &row = budget.rows()[source.SourceRow];
        EXPECT_EQ(row.RowInvNr, draft->SerNr);
        EXPECT_EQ(row.Sum, IsCreditNote(*draft) ? -source.Sum : source.Sum);
      }
    });
  }

  std::mt19937 dice_{1};
  m4val bookedByHand_;
};
