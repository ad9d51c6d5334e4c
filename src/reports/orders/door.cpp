/*
 * Builds the table of the reports on quotations, orders, deliveries and purchase orders and adds
 * it to the list of reports. An entry joins a report number to the function that prints the report
 * and to the phrases of its page head, and in some cases to a function that proposes options. The
 * phrases are given pointers to members of Asked rather than values, so one table serves whatever
 * the user asks for. Phrases that several reports share are made first and then copied into the
 * entries, and OfOpenOrders() appends the selections that the reports on open orders have in
 * common.
 */
#include "reports/orders/door.h"

#include "output/phrases.h"
#include "texts/Deliveries.h"
#include "texts/ItemPrices.h"
#include "texts/ItemTransactions.h"
#include "texts/OrderStatus.h"
#include "texts/PurchaseOrderStatus.h"
#include "texts/QuotationJournal.h"

using namespace phrases;

// The page head of a report on open orders: first its own `lines`, then the selections that all these reports have.
static PageHead OfOpenOrders(PageHead lines) {
  // The common selections go behind the report's own lines, so those keep their place at the top
  // of the list. For report 118, three lines of its own and the eight from here make a list of
  // eleven. An empty list is allowed: report 167 passes one and gets the common selections alone.
  // `lines` is a copy, so extending it changes nothing for the caller.
  lines.insert(lines.end(),
               {WhenSet(&Asked::SelText1, SerialNumbers), Labelled(Selections::Item, &Asked::SelCode2),
                Labelled(Selections::ItemGroup, &Asked::SelText3), Labelled(Selections::OneCustomer, &Asked::SelText2),
                Labelled(Selections::Salesperson, &Asked::SelText5), Labelled(Selections::OrderClass, &Asked::SelCode1),
                Labelled(texts::OrderStatus::PlannedDelivery, &Asked::SelText7), Objects()});
  return lines;
}

// A new report needs its function declared in door.h and an entry in the table here. What an
// option means is settled in two places, the phrase here and the code of the report that reads the
// same field, so the two have to be changed together.
void JoinOrderReports() {
  // Reports 54, 64, 81 and 118 share this reading of RepVariant. The value 3 has to agree with
  // `byComponent` in OrderStatus(), which hands that layout to another function, and the value 1
  // also decides in PurchaseOrderStatus() which received quantity is counted. Report 120 gives
  // RepVariant another meaning and therefore has a phrase of its own.
  const Phrase backlogLayout = OneOf(&Asked::RepVariant, {{0, Selections::Overview},
                                                          {1, Selections::Detailed},
                                                          {2, texts::OrderStatus::OneLinePerRow},
                                                          {3, texts::OrderStatus::ByComponent}});
  // Opt11 set means quantities, not set means values. OrderStatus() and OrdersToDeliver() choose
  // their titles by the same option, so the title and this phrase agree.
  const Phrase figures = OneOf(&Asked::Opt11, {{0, Selections::Values}, {1, Selections::Quantities}});
  // Used by the three reports on open orders that print a backlog, 54, 64 and 118; the purchase
  // orders of report 81 do not have it.
  const Phrase groupsOnly = When(&Asked::Opt83, texts::OrderStatus::SumsOfGroupsOnly);
  // The table is static and is built once, at the first call. Designated initialisers must follow
  // the order in which Run declares its members, so number, body, head and propose stay in this
  // order, and a member left out gets its default. The proposals matter where options choose
  // between states: in report 4, with Opt2, Opt3 and Opt4 all 0, HasAskedState() accepts no order,
  // and with Opt7 and Opt8 both 0 neither printed nor unprinted orders pass, so the journal would
  // be empty.
  static const Run runs[] = {
      {.number = 4,
       .body = OrderJournal,
       .head = {InPeriod(),
                {2, Joined(" - ", {{&Asked::Opt2, Selections::NotAllInvoiced},
                                   {&Asked::Opt3, Selections::PartlyDelivered},
                                   {&Asked::Opt4, texts::OrderStatus::Finished}})},
                SerialNumbers(&Asked::SelText1),
                {3, OneOf(&Asked::RepVariant,
                          {{0, Selections::Overview}, {1, Selections::Detailed}, {2, texts::ItemPrices::ExclVAT}})},
                OfTwo(&Asked::Opt7, &Asked::Opt8,
                      {Selections::NoOrdersChosen, Selections::PrintedOrdersOnly, Selections::OrdersNotPrintedOnly, 0}),
                WhenSet(&Asked::SelText2, Customers),
                Labelled(Selections::Salesperson, &Asked::SelText5)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt7 = spec.Opt8 = 1; }},
      {.number = 7,
       .body = DeliveryList,
       .head = {InPeriod(),
                {2, Detail()},
                Numbers(texts::Deliveries::AllDeliveries, texts::Deliveries::Delivery, &Asked::SelText1),
                Numbers(texts::Deliveries::AllOrders, texts::Deliveries::Order, &Asked::SelRange2),
                Customers(&Asked::SelText2),
                Labelled(Selections::DeliveryMode, &Asked::SelText3),
                WhetherApproved(&Asked::Opt2, &Asked::Opt3),
                When(&Asked::Opt4, Selections::ByCustomer)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }},
      {.number = 54,
       .body = OrderStatus,
       .head = OfOpenOrders({{2, Joined(" - ", {{&Asked::Opt3, Selections::ToDeliver},
                                                {&Asked::Opt4, Selections::PartlyDelivered},
                                                {&Asked::Opt5, Selections::ToInvoice}})},
                             {3, backlogLayout},
                             {4, When(&Asked::SelMode, texts::OrderStatus::OnlyOpenRows)},
                             {5, groupsOnly},
                             figures}),
       .propose = [](RcVc &spec) { spec.Opt1 = spec.Opt3 = spec.Opt4 = spec.Opt5 = 1; }},
      {.number = 58,
       .body = OrderValuesAndMargins,
       .head = {InPeriod(),
                {2, Detail()},
                Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
                Customers(&Asked::SelText2),
                Salesperson(&Asked::SelText5),
                Objects()}},
      {.number = 59,
       .body = QuotationJournal,
       .head = {InPeriod(),
                {2, Detail()},
                Numbers(texts::QuotationJournal::AllQuotations, texts::QuotationJournal::Quotation, &Asked::SelText1),
                Customers(&Asked::SelText2),
                Salesperson(&Asked::SelText5),
                Labelled(texts::QuotationJournal::QuotationClass, &Asked::SelCode1),
                Labelled(texts::QuotationJournal::ValidUntil, &Asked::SelText7, " ")}},
      {.number = 64,
       .body = OrdersToDeliver,
       .head = OfOpenOrders(
           {{2, OneOf(&Asked::SelMode, {{0, texts::Deliveries::AllOrders}, {1, texts::OrderStatus::Covered}},
                      texts::OrderStatus::NotCovered)},
            {3, backlogLayout},
            {4, groupsOnly},
            figures})},
      {.number = 75,
       .body = PurchaseOrderJournal,
       .head = {InPeriod(),
                {2, OneOf(&Asked::RepVariant,
                          {{0, Selections::Overview}, {1, Selections::Detailed}, {2, texts::ItemPrices::ExclVAT}})},
                Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
                Labelled(Selections::Supplier, &Asked::SelText2)}},
      {.number = 81,
       .body = PurchaseOrderStatus,
       .head = {Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
                {2, Joined(" - ", {{&Asked::Opt3, texts::PurchaseOrderStatus::NotReceived},
                                   {&Asked::Opt4, texts::PurchaseOrderStatus::PartlyReceived}})},
                {3, backlogLayout},
                {4, When(&Asked::SelMode, texts::OrderStatus::OnlyOpenRows)},
                figures,
                Labelled(Selections::Supplier, &Asked::SelText2),
                Labelled(Selections::Item, &Asked::SelCode2),
                Labelled(Selections::ItemGroup, &Asked::SelText3),
                Labelled(texts::OrderStatus::PlannedDelivery, &Asked::SelText7),
                Labelled(texts::ItemTransactions::Location, &Asked::SelRange2, ": ")},
       .propose = [](RcVc &spec) { spec.Opt1 = spec.Opt3 = spec.Opt5 = 1; }},
      {.number = 97,
       .body = OrdersPerObject,
       .head = {InPeriod(), WhenSet(&Asked::SelText1, SerialNumbers), Objects()}},
      {.number = 110, .body = OrderHistory, .head = ToldBelow()},
      {.number = 111,
       .body = DeliveryValues,
       .head = {InPeriod(),
                {2, Detail()},
                {3, WhetherApproved(&Asked::Opt2, &Asked::Opt3)},
                Numbers(texts::Deliveries::AllDeliveries, texts::Deliveries::Delivery, &Asked::SelText1),
                Numbers(texts::Deliveries::AllOrders, texts::Deliveries::Order, &Asked::SelRange2),
                Labelled(Selections::OneCustomer, &Asked::SelText2),
                Labelled(Selections::DeliveryMode, &Asked::SelText3),
                Labelled(Selections::Salesperson, &Asked::SelCode2),
                Objects()},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }},
      {.number = 118, .body = OrdersToInvoice, .head = OfOpenOrders({{2, backlogLayout}, {3, groupsOnly}, figures})},
      {.number = 120,
       .body = BacklogByGroup,
       .head = OfOpenOrders({{2, OneOf(&Asked::RepVariant, {{1, Selections::ByGroup}}, Selections::ByCategory)}})},
      {.number = 167, .body = OrderCheck, .head = OfOpenOrders({})},
  };
  // The array outlives this call because it is static, so its entries remain valid even if the
  // list keeps only a reference to them.
  reports.add(runs);
}
