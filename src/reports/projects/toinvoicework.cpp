// The work on a project that is not invoiced, next to its budget. All amounts are without VAT.
#include "modules/projects/due.h"
#include "modules/projects/sums.h"
#include "registers/ItemVc.h"
#include "reports/links.h"
#include "reports/projects/door.h"
#include "reports/projects/toinvoice.h"
#include "reports/table.h"
#include "texts/ProjectReports.h"
#include "texts/ProjectResults.h"
#include "texts/WorkToInvoice.h"
#include "texts/WorkToInvoiceOneItem.h"

using namespace texts::WorkToInvoice;
namespace shared = texts::ProjectReports;

namespace {

using Works = std::vector<Record<ProjTransVc>>;

// A list of the work on a project. The head of the project is printed with the first line, so a project without work
// prints nothing.
class WorkList {
public:
  // The three columns that apply to a single entry are shown only with eachEntry. They still count
  // as columns, so each line passes empty cells for them and the later columns keep their index.
  WorkList(Report &report, const ProjectVc &project, bool eachEntry)
      : report_(report), project_(project), net_(project), budget_(BudgetAtHome(project.Code)), unused_(*budget_),
        eachEntry_(eachEntry),
        table_(report, {col::Text(Item, 0), col::Name(eachEntry ? WorkPerson : Description, 90, eachEntry ? 140 : 320),
                        col::Figure(Quantity, 200, ftDec3).only(eachEntry), col::Figure(Price, 270).only(eachEntry),
                        col::Figure(Disc, 315).only(eachEntry), col::Sum(Amount, 390), col::Sum(BudgetLeft, 480)}) {}

  // Collects either the hours or the other work that is not invoiced and is due at the cut-off
  // date. The order of the index is kept, and addWork depends on it for grouping.
  Works dueWork(bool hours, const tLongDate &cutOff) const {
    Works works;
    for (auto &work : Walk(ProjTransVc::By::InvKey, NotInvoiced, project_.Code).breakable())
      if (IsHours(*work) == hours && IsDue(*work, *budget_, cutOff)) works.push_back(work);
    return works;
  }

  // Prints a line for each entry, or one for each run of entries with the same item. For items A,
  // A, B worth 100, 50 and 30 it prints A with 150 and B with 30. Entries of one item that are not
  // adjacent would give several lines.
  void addWork(const Works &works) {
    WorkSums ofItem;
    for (auto work = works.begin(); work != works.end(); work++) {
      const ProjTransVc &one = **work;
      // The budget is claimed from unused_ entry by entry, also when the entries are summed. What
      // is claimed here is no longer available to orders or to the rest of the budget.
      const m4val budget = net_.of(one.ArtCode, unused_.take(one.ArtCode, one.EMCode)), value = net_.of(one);
      if (eachEntry_) {
        const Link link = {Link::projectTransaction, work->id};
        line({{one.ArtCode, link},
              {one.EMCode, link},
              {one.InvQty, link},
              {IsBought(one) ? one.Price : net_.of(one.ArtCode, one.Price), link},
              {one.Discount, link},
              {value, link},
              {budget, link}});
        continue;
      }
      ofItem.work += value;
      // An item whose entries have no budget keeps a blank cell.
      if (!budget.isBlank()) ofItem.budget += budget;
      // The line waits for the last entry of the item, so its links carry the id of that entry.
      if (work + 1 != works.end() && work[1]->ArtCode == one.ArtCode) continue;
      const Link link = {Link::workToInvoice, work->id};
      line({{one.ArtCode, link},
            {Find<ItemVc>(one.ArtCode)->Name, link},
            {},
            {},
            {},
            {ofItem.work, link},
            ofItem.budget});
      ofItem = {};
    }
  }

  // Lists open orders placed by the project's own customer, with the value to invoice and the
  // budget for their items. The value left to deliver only decides about the asterisk, which is
  // explained once below the orders.
  void addOrders() {
    bool isAnyPartlyDelivered = false;
    for (auto &order : Walk(OrderVc::By::PRCode, project_.Code).breakable()) {
      if (!order->OpenFlag || order->CustCode != project_.CustCode) continue;
      const OrderValues values = ValuesOf(*order);
      m4val budget = m4val::blank();
      for (const OrderVc::Row &row : order.rows())
        if (const m4val ofRow = net_.of(row.ArtCode, unused_.take(row.ArtCode)); !ofRow.isBlank()) budget += ofRow;
      const std::string number = std::to_string(order->SerNr) + (values.toDeliver.isZero() ? "" : " *");
      isAnyPartlyDelivered |= !values.toDeliver.isZero();
      line({GetLangText(shared::SalesOrder), {number, {Link::order, order.id}}, {}, {}, {}, values.toInvoice, budget});
    }
    if (isAnyPartlyDelivered) report_.line().label(0, shared::NotFullyDelivered);
  }

  // Lists the budget that neither work nor orders have claimed, so it must run after both. Rows
  // with a milestone after the given date are left out. The text is the item's name, a comma and
  // the person's code, or just the code when each entry is listed.
  void addRestOfBudget(const tLongDate &until) {
    for (const BudgetRow &row : unused_.rest()) {
      if (row.MilestoneDate > until) continue;
      std::string text = eachEntry_ ? "" : Find<ItemVc>(row.ArtCode)->Name.str();
      text += (text.empty() || row.EMCode.empty() ? "" : ", ") + row.EMCode.str();
      line({{row.ArtCode, links::item}, text, {}, {}, {}, {}, net_.of(row)});
    }
  }

  // Resets the flag for the next part. A part without lines gets no subtotal.
  void endPart(int label) {
    if (!std::exchange(partHasLines_, false)) return;
    table_.subtotal(label);
    report_.line(8);
  }

  // Columns count from zero, so 5 is the amount and 6 the budget left. If no line was printed
  // there is no table to total, and the blank sums returned add nothing to the caller's totals.
  WorkSums end(int label) {
    if (!isHeaded_) return {};
    table_.total(label);
    report_.line();
    return {table_.sum(5), table_.sum(6)};
  }

private:
  void line(Table::Cells cells) {
    if (!std::exchange(isHeaded_, true)) {
      PrintProjectHead(report_, WorkNotInvoiced, project_);
      table_.headings();
    }
    partHasLines_ = true;
    table_.line(cells);
  }

  Report &report_;
  const ProjectVc &project_;
  const NetPrices net_;
  // The order of these members matters: unused_ is initialized from budget_, so budget_ must be
  // declared first.
  const Record<ProjBudgetVc> budget_;
  UnusedBudget unused_;
  const bool eachEntry_;
  Table table_;
  bool isHeaded_ = false, partHasLines_ = false;
};

tLongDate OrToday(const tLongDate &day) { return day.empty() ? Today() : day; }

} // namespace

// The order of the parts decides who gets the budget: hours first, then other work, then orders.
// Only what remains is listed as unused budget.
WorkSums PrintWorkNotInvoiced(Report &report, const ProjectVc &project, const tLongDate &cutOff, bool eachEntry) {
  WorkList list(report, project, eachEntry);
  list.addWork(list.dueWork(true, cutOff));
  list.endPart(shared::Time);
  list.addWork(list.dueWork(false, cutOff));
  list.endPart(shared::OtherWork);
  list.addOrders();
  list.endPart(shared::Orders);
  list.addRestOfBudget(OrToday(cutOff));
  list.endPart(shared::Budget);
  return list.end(texts::ProjectResults::ProjectTotal);
}

// Lists each entry of one item on one project. Orders and unused budget are not added, so the
// budget column shows only what these entries claim.
void WorkToInvoiceOfOneItem(const RcVc &spec) {
  const std::string_view item = spec.SelText2;
  const bool hours = spec.Opt1 == ItemKind::time;

  Report report(texts::WorkToInvoiceOneItem::Title);
  const auto project = Find<ProjectVc>(spec.SelText1.view());
  if (!project) return;
  WorkList list(report, *project, true);
  Works works = list.dueWork(hours, spec.SelDate1);
  // Besides being due, an entry must be dated no later than the cut-off date, or today if none was
  // given.
  std::erase_if(works, [&](auto &work) { return work->ArtCode != item || work->TransDate > OrToday(spec.SelDate1); });
  list.addWork(works);
  list.end(shared::Total);
}
