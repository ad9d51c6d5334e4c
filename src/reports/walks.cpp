/*
 * Walks registers and open orders and hands the records that match the user's selections to a
 * callback. For partners, items and projects, the chosen order picks an index and, where it can, a
 * selection that narrows the walk. A lambda then tests the selections on each record, so the
 * result is the same set whichever index was read.
 */
#include "reports/walks.h"

#include "database/records/askedbyname.h"
#include "ledger/books/objects.h"
#include "registers/CustVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/SupplierVc.h"

#include <algorithm>

namespace {

// Calls `take` for the records in `range`, which is a range of the first field of the index `key`. `take` has to check
// the user's other selections.
template <class T, class... Fields> void Along(const Key<T, Fields...> &key, std::string_view range, const auto &take) {
  // With 100:199 only that stretch of the index is read; an empty range reads all of it.
  for (auto &record : Walk(key).within(SplitRange(range)).breakable()) take(record);
}

// `category` points to the field that holds the partner's category, CustCat or SuppCat, so one
// body serves customers and suppliers. T needs the field Code and the indexes Code, Group and
// Name.
template <class T> void ForPartners(const AskedPartners &asked, Str<5> T::*category, const Take<T> &take) {
  const AskedByName<T> isNamed(asked.names);
  const auto takeIfAsked = [&](Record<T> &partner) {
    // Tests even the selection that already bounds the walk, because this lambda serves all three
    // orders: by name, for instance, neither codes nor categories have been narrowed yet.
    if (IsInRange(partner->Code, asked.codes) && isNamed(*partner) && IsInRange((*partner).*category, asked.categories))
      take(partner);
  };
  switch (asked.order) {
  // Only the selection on the index's own first field may be passed as the range.
  case ListOrder::byGroup: return Along(T::By::Group, asked.categories, takeIfAsked);
  case ListOrder::byName: return Along(T::By::Name, {}, takeIfAsked);
  // Also catches numbers outside the enum, which a cast such as ListOrder(spec.Opt3) can produce.
  default: return Along(T::By::Code, asked.codes, takeIfAsked);
  }
}

} // namespace

void ForItems(const AskedItems &asked, const Take<ItemVc> &take) {
  const auto takeIfAsked = [&](Record<ItemVc> &item) {
    if (IsInRange(item->Code, asked.codes) && IsInRange(item->Group, asked.groups) &&
        IsAsked(item->DepCode, asked.department))
      take(item);
  };
  switch (asked.order) {
  case ListOrder::byGroup: return Along(ItemVc::By::Group, asked.groups, takeIfAsked);
  // No range here, so this order reads the whole index and leaves all filtering to takeIfAsked.
  case ListOrder::byName: return Along(ItemVc::By::Name, {}, takeIfAsked);
  default: return Along(ItemVc::By::Code, asked.codes, takeIfAsked);
  }
}

void ForCustomers(const AskedPartners &asked, const Take<CustVc> &take) { ForPartners(asked, &CustVc::CustCat, take); }
void ForSuppliers(const AskedPartners &asked, const Take<SupplierVc> &take) {
  ForPartners(asked, &SupplierVc::SuppCat, take);
}

void ForProjects(const AskedProjects &asked, const Take<ProjectVc> &take) {
  const auto takeIfAsked = [&](Record<ProjectVc> &project) {
    // The project's own state picks the flag to test: with open = true and closed = false, a
    // closed project reads asked.closed and is skipped. With both false nothing is taken.
    if ((project->Closed ? asked.closed : asked.open) && IsInRange(project->Code, asked.codes) &&
        IsInRange(project->CustCode, asked.customers) && IsAsked(project->PRLeader, asked.leader) &&
        IsAsked(project->PRClass, asked.projectClass))
      take(project);
  };
  using By = ProjectVc::By;
  switch (asked.order) {
  case ProjectOrder::byLeader: return Along(By::PRLeader, asked.leader, takeIfAsked);
  case ProjectOrder::byCustomer: return Along(By::CustCode, asked.customers, takeIfAsked);
  case ProjectOrder::byClass: return Along(By::PRClass, asked.projectClass, takeIfAsked);
  case ProjectOrder::byName: return Along(By::Name, {}, takeIfAsked);
  case ProjectOrder::byCustomerName: return Along(By::CustName, {}, takeIfAsked);
  default: return Along(By::Code, asked.codes, takeIfAsked);
  }
}

void ForOpenOrders(const RcVc &spec, const Take<OrderVc> &take) {
  constexpr std::int16_t open = 1;
  const auto isOfItem = [&](const OrderVc::Row &row) { return IsAsked(row.ArtCode, spec.SelCode2); };
  // The flag is fixed at 1 as the first index field, so the range of numbers applies to the field
  // after it and the orders come sorted by number.
  for (auto &order : Walk(OrderVc::By::OSFlag, open).within(ParseIntRange(spec.SelText1)).breakable())
    if (IsAsked(order->CustCode, spec.SelText2) && MatchObjectList(spec.SelText4, order->Objects) &&
        IsAsked(order->SalesMan, spec.SelText5) && IsAsked(order->OrdSelCode, spec.SelCode1) &&
        PlannedDeliveryInRange(order->PlanDel, spec.SelText7) &&
        (spec.SelCode2.empty() || std::ranges::any_of(order.rows(), isOfItem)))
      take(order);
}
