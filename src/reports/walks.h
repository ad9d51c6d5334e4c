// The walks that many reports share. Each gives the records that were asked for, in the order that was asked for, until
// the user breaks off. Texts are as they were typed; an empty one takes all.
//
//   ForItems({.codes = spec.SelText1, .groups = spec.SelText3, .order = ListOrder(spec.Opt3)},
//            [&](Record<ItemVc> &item) { table.line({item->Code, item->Name}); });
#pragma once

#include "database/records/records.h"
#include "reports/asked.h"

#include <functional>

struct CustVc;
struct ItemVc;
struct OrderVc;
struct ProjectVc;
struct SupplierVc;

template <class T> using Take = std::function<void(Record<T> &)>;

// ---- registers ------------------------------------------------------------------------------------------------------

enum class ListOrder { byCode, byGroup, byName }; // as the windows of item reports number them

struct AskedItems {
  std::string_view codes = {}, groups = {}; // ranges
  std::string_view department = {};
  ListOrder order = ListOrder::byCode;
};
void ForItems(const AskedItems &asked, const Take<ItemVc> &take);

struct AskedPartners {
  std::string_view codes = {}, names = {}, categories = {}; // ranges
  ListOrder order = ListOrder::byCode;                      // their groups are their categories
};
void ForCustomers(const AskedPartners &asked, const Take<CustVc> &take);
void ForSuppliers(const AskedPartners &asked, const Take<SupplierVc> &take);

enum class ProjectOrder { byCode, byLeader, byCustomer, byClass, byName, byCustomerName };
struct AskedProjects {
  std::string_view codes = {}, customers = {}; // ranges
  std::string_view leader = {}, projectClass = {};
  bool open = true, closed = true;
  ProjectOrder order = ProjectOrder::byCode;
};
void ForProjects(const AskedProjects &asked, const Take<ProjectVc> &take);

// ---- documents ------------------------------------------------------------------------------------------------------

// Orders with something left to deliver or to invoice, by number. All their windows have the same fields: numbers in
// SelText1, customer SelText2, objects SelText4, salesperson SelText5, class SelCode1, planned delivery SelText7, and in
// SelCode2 an item that one of the rows has.
void ForOpenOrders(const RcVc &spec, const Take<OrderVc> &take);

// The documents of the period that have the numbers in SelText1. `take` is called with a Record<T>.
//
//   ForDocuments(spec, &ExpenseVc::TransDate, take);          by number, for a register without a key of its dates
//   ForDocuments(spec, OrderVc::By::OrdDate, take);           by number
//   ForDocumentsByDate(spec, OrderVc::By::OrdDate, take);
template <class T> void ForDocuments(const RcVc &spec, tLongDate T::*date, auto &&take) {
  for (auto &document : Walk<T>().within(ParseIntRange(spec.SelText1)).breakable())
    if (IsInPeriod((*document).*date, spec)) take(document);
}

template <class T> void ForDocumentsByDate(const RcVc &spec, const Key<T, tLongDate, std::int32_t> &key, auto &&take) {
  const IntRange numbers = ParseIntRange(spec.SelText1);
  for (auto &document : Walk(key).within(spec.sStartDate, spec.sEndDate).breakable())
    if (IsInRange(document->SerNr, numbers)) take(document);
}

template <class T> void ForDocuments(const RcVc &spec, const Key<T, tLongDate, std::int32_t> &key, auto &&take) {
  if (!spec.SelText1.empty() || (spec.sStartDate.empty() && spec.sEndDate.empty()))
    return ForDocuments(spec, key.fields.first, take);
  std::vector<std::int32_t> numbers; // a month is few documents among those of many years
  ForDocumentsByDate(spec, key, [&](Record<T> &document) { numbers.push_back(document->SerNr); });
  std::sort(numbers.begin(), numbers.end());
  for (const std::int32_t number : numbers)
    for (auto &document : Walk<T>(number).breakable()) take(document);
}
