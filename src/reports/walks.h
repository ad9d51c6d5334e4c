// Loops that many reports share. Each calls `take` for the records that the user selected, in the order that he chose,
// until he presses Esc. Selections are passed as he typed them; an empty one matches every record.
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

enum class ListOrder { byCode, byGroup, byName }; // the same numbers as the field "Sorted" of item reports

struct AskedItems {
  std::string_view codes = {}, groups = {}; // ranges such as 100:199
  std::string_view department = {};
  ListOrder order = ListOrder::byCode;
};
void ForItems(const AskedItems &asked, const Take<ItemVc> &take);

struct AskedPartners {
  std::string_view codes = {}, names = {}, categories = {}; // ranges such as 100:199
  ListOrder order = ListOrder::byCode;                      // byGroup: sorted by category
};
void ForCustomers(const AskedPartners &asked, const Take<CustVc> &take);
void ForSuppliers(const AskedPartners &asked, const Take<SupplierVc> &take);

enum class ProjectOrder { byCode, byLeader, byCustomer, byClass, byName, byCustomerName };
struct AskedProjects {
  std::string_view codes = {}, customers = {}; // ranges such as 100:199
  std::string_view leader = {}, projectClass = {};
  bool open = true, closed = true;
  ProjectOrder order = ProjectOrder::byCode;
};
void ForProjects(const AskedProjects &asked, const Take<ProjectVc> &take);

// ---- documents ------------------------------------------------------------------------------------------------------

// Calls `take` for orders with something left to deliver or to invoice, sorted by number. The user can limit them:
// - SelText1: order numbers
// - SelText2: customer
// - SelText4: objects, such as cost centres
// - SelText5: salesperson
// - SelText7: planned delivery
// - SelCode1: order class
// - SelCode2: an item that the order must have
void ForOpenOrders(const RcVc &spec, const Take<OrderVc> &take);

// Calls `take` with a Record<T> for each document of the period whose number is in the range in SelText1.
//
//   ForDocuments(spec, OrderVc::By::OrdDate, take);           sorted by number
//   ForDocumentsByDate(spec, OrderVc::By::OrdDate, take);     sorted by date
//   ForDocuments(spec, &ExpenseVc::TransDate, take);          sorted by number; slow, for registers not indexed by date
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
  // Reads only the documents of the period and sorts them by number: faster than reading those of all years.
  std::vector<std::int32_t> numbers;
  ForDocumentsByDate(spec, key, [&](Record<T> &document) { numbers.push_back(document->SerNr); });
  std::sort(numbers.begin(), numbers.end());
  for (const std::int32_t number : numbers)
    for (auto &document : Walk<T>(number).breakable()) take(document);
}
