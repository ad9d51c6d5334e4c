// What each report tells of its selection.
#include "output/selections.h"

#include "classes/contracts.h"
#include "classes/orders.h"
#include "classes/projects.h"
#include "definitions/language.h"
#include "definitions/needs.h"
#include "output/phrases.h"
#include "output/writer.h"
#include "texts/ActivityLists.h"
#include "texts/AssetDepreciation.h"
#include "texts/AssetInventory.h"
#include "texts/AssetSummary.h"
#include "texts/Assets.h"
#include "texts/CashFlow.h"
#include "texts/Commission.h"
#include "texts/Contracts.h"
#include "texts/CustomerLedger.h"
#include "texts/CustomerList.h"
#include "texts/CustomerSales.h"
#include "texts/CustomerSalesAndMargin.h"
#include "texts/CustomerStatus.h"
#include "texts/Deliveries.h"
#include "texts/ExpenseJournal.h"
#include "texts/GeneralLedger.h"
#include "texts/GoodsReceipts.h"
#include "texts/ItemPrices.h"
#include "texts/ItemReports.h"
#include "texts/ItemSales.h"
#include "texts/ItemTransactions.h"
#include "texts/ItemsThatCanBeProduced.h"
#include "texts/KeyFigures.h"
#include "texts/OpenInvoicesByDueDate.h"
#include "texts/OrderBacklogByItem.h"
#include "texts/OrderStatus.h"
#include "texts/PaymentForecast.h"
#include "texts/PersonalLedger.h"
#include "texts/PersonalPaymentJournal.h"
#include "texts/PostingJournal.h"
#include "texts/PriceList.h"
#include "texts/Productions.h"
#include "texts/ProjectResults.h"
#include "texts/PurchaseInvoiceJournal.h"
#include "texts/PurchaseOrderStatus.h"
#include "texts/PurchaseSuggestions.h"
#include "texts/QuotationJournal.h"
#include "texts/Recipes.h"
#include "texts/ReportWords.h"
#include "texts/SalesStatisticsTwoPeriods.h"
#include "texts/Selections.h"
#include "texts/SerialNumberHistory.h"
#include "texts/StockList.h"
#include "texts/SupplierPaymentJournal.h"
#include "texts/TimeReport.h"
#include "texts/TransactionChanges.h"
#include "texts/TransactionJournal.h"
#include "texts/TrialBalance.h"
#include "texts/WorkToInvoice.h"
#include "values/Country.h"

using namespace phrases;
using namespace texts;

namespace {

constexpr int beside = 0;
struct Line {
  template <std::convertible_to<Phrase> Right> Line(Right right) : phrase(std::move(right)) {}
  Line(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  int left = -1; // line on the left side; `beside`: the one that the next phrase on the right comes to
};
using Lines = std::vector<Line>;

struct ReportLines {
  std::vector<int> reports;
  Lines lines;
};

bool InIceland(const Asked &) { return GetCountryCode() == Country::iceland; }

// The reports of open orders ask for them alike, beside what each has of its own.
Lines OfOpenOrders(Lines lines) {
  lines.insert(lines.end(),
               {WhenSet(&Asked::SelText1, SerialNumbers), Labelled(Selections::Item, &Asked::SelCode2),
                Labelled(Selections::ItemGroup, &Asked::SelText3), Labelled(Selections::OneCustomer, &Asked::SelText2),
                Labelled(Selections::Salesperson, &Asked::SelText5), Labelled(Selections::OrderClass, &Asked::SelCode1),
                Labelled(OrderStatus::PlannedDelivery, &Asked::SelText7), Objects()});
  return lines;
}

// Of the cash flow: by due date, by discount date, or so many days late.
Phrase WhenPaid(int who, std::int16_t Asked::*choice, std::int32_t Asked::*days) {
  return [=](const Asked &asked) {
    const std::string begin = GetLangText(who).str();
    if (asked.*choice == 2 && asked.*days != -1)
      return begin + std::to_string(asked.*days) + GetLangText(CashFlow::DaysLate).str();
    return begin + GetLangText(asked.*choice == 1 ? PaymentForecast::ByDiscountDate : PaymentForecast::ByDueDate).str();
  };
}

// In each row the phrases on the right side, and in front of them the line of those on the left.
std::vector<ReportLines> AllReports() {
  const Phrase detail = OneOf(&Asked::RepVariant, {{0, Selections::Overview}, {1, Selections::Detailed}});
  const Phrase order =
      OneOf(&Asked::Opt3, {{0, Selections::ByNumber}, {1, Selections::ByGroup}, {2, Selections::ByName}});
  const Phrase simulations = When(&Asked::Opt82, Selections::IncludingSimulations);
  const Phrase unit = OneOf(&Asked::Opt127, {{0, Selections::AmountsWithDecimals},
                                             {1, Selections::AmountsInThousands},
                                             {2, Selections::AmountsInMillions},
                                             {3, Selections::AmountsByKeyFigure},
                                             {4, Selections::WholeAmounts}});
  const Phrase accountChoice = OneOf(&Asked::Opt129, {{0, Selections::AllAccounts},
                                                      {1, Selections::UsedAccounts},
                                                      {2, Selections::LedgerTotalsOnly},
                                                      {3, Selections::TotalsOnlyNotEmpty}});
  const Phrase invoiceKinds = ListOf({{&Asked::Opt4, Selections::Invoices},
                                      {&Asked::Opt5, Selections::CashInvoices},
                                      {&Asked::Opt6, Selections::CreditNotes},
                                      {&Asked::Opt7, Selections::InterestInvoices}});
  const Phrase payments = ListOf({{&Asked::Opt1, Selections::PaymentsNotApproved},
                                  {&Asked::Opt2, Selections::PaymentsApproved},
                                  {&Asked::Opt3, Selections::Posted}});
  const Phrase detailFirst = OneOf(&Asked::RepVariant, {{0, Selections::Detailed}, {1, Selections::Overview}});
  const Phrase assets = Either(Labelled(Selections::Asset, &Asked::SelText1, " "), Always(AssetSummary::AllAssets));
  const Phrase assetClass = Labelled(Selections::AssetClass, &Asked::SelText3, " ");
  const Phrase assetLocation = Labelled(Assets::Location, &Asked::SelText5, " ");
  const Phrase regions = Either(
      When([](const Asked &asked) { return asked.Opt2 && asked.Opt3 && asked.Opt4; }, Always(Selections::AllCustomers)),
      ListOf({{&Asked::Opt2, Selections::DomesticCustomers},
              {&Asked::Opt3, Selections::EUCustomers},
              {&Asked::Opt4, Selections::ExportCustomers}}));
  const Phrase items = ItemsOfGroup(&Asked::SelText1, &Asked::SelText3);
  const Phrase department = Labelled(Selections::Department, &Asked::SelText5);
  const Phrase classes = Labelled(CustomerSales::CustomerClasses, &Asked::SelText7);
  const Phrase projectClass = Labelled(Selections::ProjectClass, &Asked::SelCode1);
  const Phrase orderClass = Labelled(Selections::OrderClass, &Asked::SelCode1);
  const Phrase contractClass = Labelled(Contracts::ContractClass, &Asked::SelCode1);
  const Phrase backlogLayout = OneOf(&Asked::RepVariant, {{0, Selections::Overview},
                                                          {1, Selections::Detailed},
                                                          {2, OrderStatus::OneLinePerRow},
                                                          {3, OrderStatus::ByComponent}});
  const Phrase figures = OneOf(&Asked::Opt11, {{0, Selections::Values}, {1, Selections::Quantities}});
  const Phrase groupsOnly = When(&Asked::Opt83, OrderStatus::SumsOfGroupsOnly);

  return {
      {{-43}, {Labelled(Selections::SupplierPayment, &Asked::SerFrom)}},
      {{1},
       {InPeriod(),
        {2, OneOf(&Asked::RepVariant, {{0, Selections::Overview}, {1, Selections::Detailed}, {2, PriceList::ExclVAT}})},
        Invoices(&Asked::SelText1),
        Labelled(Selections::OneCustomer, &Asked::SelText2),
        invoiceKinds,
        Approval(&Asked::Opt2, &Asked::Opt3),
        Labelled(Selections::Salesperson, &Asked::SelText5),
        Either(Objects(), ObjectType()),
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        orderClass}},
      {{3},
       {Customers(&Asked::SelText1),
        {2, OneOf(&Asked::Opt1, {{0, Selections::Detailed}}, Selections::OneLineEach)},
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        Salesperson(&Asked::SelText2),
        Labelled(Selections::PriceList, &Asked::SelCode1),
        Labelled(CustomerList::PaymentTerms, &Asked::SelCode2),
        OneOf(&Asked::Opt2, {{0, Selections::ByNumber}, {1, Selections::ByName}, {2, Selections::ByCategory}}),
        classes}},
      {{4},
       {InPeriod(),
        {2, Joined(" - ", {{&Asked::Opt2, Selections::ToInvoice},
                           {&Asked::Opt3, Selections::ToDeliver},
                           {&Asked::Opt4, OrderStatus::Finished}})},
        SerialNumbers(&Asked::SelText1),
        {3,
         OneOf(&Asked::RepVariant, {{0, Selections::Overview}, {1, Selections::Detailed}, {2, ItemPrices::ExclVAT}})},
        OfTwo(&Asked::Opt7, &Asked::Opt8,
              {Selections::NoOrdersChosen, Selections::PrintedOrdersOnly, Selections::OrdersNotPrintedOnly, 0}),
        WhenSet(&Asked::SelText2, Customers),
        Labelled(Selections::Salesperson, &Asked::SelText5)}},
      {{5},
       {Customers(&Asked::SelText1),
        {2, OneOf(&Asked::Opt1, {{0, Selections::AllOpenInvoices}, {2, Selections::OverdueInvoicesOnly}})},
        OneOf(&Asked::Opt2, {{0, Selections::ByNumber}, {1, Selections::ByName}, {2, Selections::ByCategory}}),
        {3, OneOf(&Asked::RepVariant, {{0, Selections::WithPayments},
                                       {1, Selections::Overview},
                                       {2, Selections::ByAge},
                                       {3, Selections::OpenInvoiceTotals},
                                       {4, Selections::Revaluation}})},
        OneOf(&Asked::Opt3, {{0, Selections::TotalsInHomeCurrency}}, Selections::InvoiceCurrency),
        Salesperson(&Asked::SelText2),
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        Labelled(0, &Asked::SelDate1)}},
      {{6},
       {Accounts(),
        {2, LastTransaction()},
        InPeriod(),
        YearToDate(),
        Objects(),
        ObjectType(),
        Quoted(Selections::TextContains, &Asked::SelText7),
        Labelled(GeneralLedger::VATCodes, &Asked::SelText1),
        simulations,
        Either(When(&Asked::Opt2, Selections::IncludingCorrectedRows),
               When(InIceland, Always(Selections::WithoutCorrectedRows))),
        StillOpen()}},
      {{7},
       {InPeriod(),
        {2, detail},
        Numbers(Deliveries::AllDeliveries, Deliveries::Delivery, &Asked::SelText1),
        Numbers(Deliveries::AllOrders, Deliveries::Order, &Asked::SelRange2),
        Customers(&Asked::SelText2),
        Labelled(Selections::DeliveryMode, &Asked::SelText3),
        Approval(&Asked::Opt2, &Asked::Opt3),
        When(&Asked::Opt4, Selections::ByCustomer)}},
      {{8},
       {items,
        {2, order},
        department,
        Labelled(ItemPrices::Location, &Asked::SelText2),
        Either(
            OneOf(&Asked::Opt12, {{1, StockList::AtSalesPrices}, {2, StockList::AtCostPrices}}),
            When([](const Asked &) { return !IsSmallEdition(); },
                 OneOf(&Asked::Opt2, {{0, StockList::AtPurchaseExchangeRates}, {1, StockList::AtTodayExchangeRates}}))),
        Labelled(StockList::StockOn, &Asked::SelDate1)}},
      {{9},
       {InPeriod(),
        {2, When(&Asked::RepVariant, ItemSales::SalesAndStock)},
        items,
        department,
        Either(WhenSet(&Asked::SelText2, Customers),
               Either(Labelled(ReportWords::CustomerCategory, &Asked::SelText4), Always(Selections::AllCustomers))),
        Labelled(Selections::OrderClass, &Asked::SelCode1)}},
      {{10},
       {items,
        {2, order},
        department,
        Labelled(PriceList::Title, &Asked::SelText2, ": "),
        Labelled(PriceList::Language, &Asked::SelText7)}},
      {{11, 77},
       {items,
        {2, order},
        department,
        {3, When(&Asked::Opt4, Selections::WithoutEmptyLines)},
        Labelled(ItemPrices::Location, &Asked::SelCode1),
        WhenSet(&Asked::SelText2, Suppliers),
        When([](const Asked &asked) { return !asked.SelText2.empty(); },
             OneOf(&Asked::Opt2, {{0, Selections::DefaultSupplierOnly}}, PurchaseSuggestions::AnyOfHis)),
        When(&Asked::Opt5, PurchaseSuggestions::OnlyToOrder)}},
      {{12}, {items, {2, order}, department}},
      {{13},
       {InPeriod(), Labelled(Selections::Receipt, &Asked::SelText1), Customers(&Asked::SelText2),
        Labelled(Selections::PaymentMode, &Asked::SelText3), Approval(&Asked::Opt2, &Asked::Opt3)}},
      {{14},
       {InPeriod(), Customers(&Asked::SelText1), Labelled(ReportWords::CustomerCategory, &Asked::SelText3), classes,
        WhenSet(&Asked::SelText2, Items), Salesperson(&Asked::SelText5),
        Labelled(CustomerSalesAndMargin::SalesAtLeast, &Asked::RcAmount1),
        Labelled(CustomerSalesAndMargin::MarginAtLeast, &Asked::RcAmount2)}},
      {{15},
       {Either(Labelled(TransactionJournal::Transactions, &Asked::SelText1),
               Always(TransactionJournal::AllTransactions)),
        {2, LastTransaction()},
        InPeriod(),
        Labelled(GeneralLedger::VATCodes, &Asked::SelText2)}},
      {{16},
       {Either(Labelled(Selections::OneCustomer, &Asked::SelText2), Always(Selections::AllCustomers)),
        Labelled(PaymentForecast::Until, &Asked::SelDate1),
        {2, OneOf(&Asked::Opt1, {{0, OpenInvoicesByDueDate::OneLinePerInvoice}}, OpenInvoicesByDueDate::TotalsOnly)},
        OneOf(&Asked::RepVariant, {{1, OpenInvoicesByDueDate::ByDiscountDate}}, OpenInvoicesByDueDate::ByDueDate)}},
      {{17}, {{2, LastTransaction()}}},
      {{18},
       {Customers(&Asked::SelText1),
        {2, OneOf(&Asked::Opt1, {{0, Selections::AllOpenInvoices}, {2, Selections::OverdueInvoicesOnly}})},
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        Objects(&Asked::SelText2)}},
      {{19},
       {InPeriod(), {2, LastTransaction()}, Labelled(KeyFigures::Codes, &Asked::SelText1), Objects(), simulations}},
      {{37, 38, 39, 40, 41}, {InPeriod(), {2, LastTransaction()}, Objects(), simulations}},
      {{20},
       {InPeriod(),
        {2, LastTransaction()},
        YearToDate(),
        Accounts(),
        Objects(),
        Labelled(GeneralLedger::VATCodes, &Asked::SelText1),
        simulations,
        StillOpen(),
        When(&Asked::Opt5, Selections::WithNumbersOfTransactions),
        When(&Asked::Opt6, TrialBalance::ByVATCode)}},
      {{21, 42, 43, 44, 45, 46},
       {InPeriod(),
        {2, LastTransaction()},
        Objects(),
        ObjectType(),
        simulations,
        unit,
        StatementColumns(true),
        accountChoice,
        When(&Asked::Opt3, Selections::WithAmountsWithoutObject),
        When(&Asked::Opt5, Selections::WithNumbersOfTransactions),
        StillOpen()}},
      {{22, 47, 48, 49, 50, 51},
       {InPeriod(),
        {2, LastTransaction()},
        YearToDate(),
        Objects(),
        ObjectType(),
        simulations,
        unit,
        StatementColumns(false),
        accountChoice,
        When(&Asked::Opt3, Selections::WithAmountsWithoutObject),
        When(&Asked::Opt5, Selections::WithNumbersOfTransactions),
        StillOpen()}},
      {{24},
       {InPeriod(), {2, LastTransaction()}, Labelled(TransactionChanges::ChangesSince, &Asked::SelDate3), StillOpen()}},
      {{26},
       {InPeriod(),
        {2, detail},
        Invoices(&Asked::SelText1),
        Labelled(PurchaseInvoiceJournal::Supplier, &Asked::SelText2, ": "),
        When(&Asked::Opt11, PaymentForecast::OnlyStopped),
        Approval(&Asked::Opt2, &Asked::Opt3),
        ListOf({{&Asked::Opt4, Selections::Invoices},
                {&Asked::Opt5, Selections::CashInvoices},
                {&Asked::Opt6, Selections::CreditNotes}})}},
      {{27},
       {Suppliers(&Asked::SelText1),
        Labelled(Selections::Group, &Asked::SelText2, ": "),
        {beside, OneOf(&Asked::Opt1, {{0, Selections::Detailed}, {1, Selections::OneLineEach}})},
        OneOf(&Asked::Opt2, {{0, Selections::ByNumber}, {1, Selections::ByName}, {2, Selections::ByCategory}})}},
      {{28},
       {InPeriod(), payments, Labelled(Selections::PaymentMode, &Asked::SelText3),
        Numbers(SupplierPaymentJournal::AllSupplierPayments, SupplierPaymentJournal::SupplierPayment,
                &Asked::SelText1)}},
      {{30},
       {Labelled(Selections::Supplier, &Asked::SelText1), InPeriod(),
        Labelled(Selections::Group, &Asked::SelText2, ": ")}},
      {{31},
       {Suppliers(&Asked::SelText1),
        {2, OneOf(&Asked::Opt1, {{0, Selections::AllOpenInvoices}, {2, Selections::OverdueInvoicesOnly}})},
        OneOf(&Asked::Opt3, {{0, Selections::HomeCurrency}, {1, Selections::OpenInvoicesInTheirCurrency}}),
        {3, OneOf(&Asked::RepVariant, {{0, Selections::WithPayments},
                                       {1, Selections::Overview},
                                       {2, Selections::ByAge},
                                       {3, Selections::OpenInvoiceTotals},
                                       {4, Selections::Revaluation}})},
        OneOf(&Asked::Opt2, {{0, Selections::ByNumber}, {1, Selections::ByName}, {2, Selections::ByCategory}}),
        Labelled(Selections::Group, &Asked::SelText3, ": "),
        Labelled(0, &Asked::SelDate1)}},
      {{32},
       {Either(Labelled(Selections::Supplier, &Asked::SelText2), Always(Selections::AllSuppliers)),
        Labelled(PaymentForecast::Until, &Asked::SelDate1),
        {2, OneOf(&Asked::RepVariant, {{1, PaymentForecast::ByDiscountDate}}, PaymentForecast::ByDueDate)},
        OneOf(&Asked::Opt2, {{0, Selections::AllOpenPurchaseInvoices}}, Selections::WithoutStoppedInvoices),
        {3, OneOf(&Asked::Opt1, {{0, PaymentForecast::OneLinePerInvoice}}, PaymentForecast::TotalsByAge)}}},
      {{33},
       {InPeriod(),
        {2, LastTransaction()},
        Objects(),
        simulations,
        When(&Asked::Opt5, Selections::WithTransactionNumbers),
        StillOpen()}},
      {{34},
       {InPeriod(),
        {2, detail},
        Customers(&Asked::SelText1),
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        Objects(),
        When(&Asked::Opt2, Selections::WithoutEmptyLines),
        When(&Asked::Opt4, CustomerLedger::OnlyReceiptsOfInvoices),
        When(&Asked::Opt3, Selections::InvoiceCurrency)}},
      {{35},
       {InPeriod(), Suppliers(&Asked::SelText1), Labelled(Selections::Group, &Asked::SelText2, ": "),
        When(&Asked::Opt2, Selections::WithoutEmptyLines),
        OneOf(&Asked::Opt3, {{0, Selections::TotalsInHomeCurrency}, {1, Selections::InvoiceCurrency}})}},
      {{53},
       {InPeriod(),
        {2, detail},
        Numbers(GoodsReceipts::AllGoodsReceipts, GoodsReceipts::GoodsReceipt, &Asked::SelText1),
        Numbers(GoodsReceipts::AllPurchaseOrders, GoodsReceipts::PurchaseOrders, &Asked::SelRange2),
        Labelled(Selections::Supplier, &Asked::SelText2),
        Approval(&Asked::Opt2, &Asked::Opt3)}},
      {{54},
       OfOpenOrders({{2, Joined(" - ", {{&Asked::Opt3, Selections::ToDeliver},
                                        {&Asked::Opt4, Selections::PartlyDelivered},
                                        {&Asked::Opt5, Selections::ToInvoice}})},
                     {3, backlogLayout},
                     {4, When(&Asked::SelMode, OrderStatus::OnlyOpenRows)},
                     {5, groupsOnly},
                     figures})},
      {{57},
       {InPeriod(),
        {2, detail},
        Invoices(&Asked::SelText1),
        Salesperson(&Asked::SelText5),
        ItemsOfGroup(&Asked::SelCode1, &Asked::SelCode2),
        Customers(&Asked::SelText2),
        Approval(&Asked::Opt2, &Asked::Opt3),
        Objects()}},
      {{58},
       {InPeriod(),
        {2, detail},
        Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
        Customers(&Asked::SelText2),
        Salesperson(&Asked::SelText5),
        Objects()}},
      {{59},
       {InPeriod(),
        {2, detail},
        Numbers(QuotationJournal::AllQuotations, QuotationJournal::Quotation, &Asked::SelText1),
        Customers(&Asked::SelText2),
        Salesperson(&Asked::SelText5),
        Labelled(QuotationJournal::QuotationClass, &Asked::SelCode1),
        Labelled(QuotationJournal::ValidUntil, &Asked::SelText7, " ")}},
      {{60}, {InPeriod(), Labelled(Selections::Accounts, &Asked::SelText5)}},
      {{61},
       {InPeriod(),
        {2, LastTransaction()},
        Accounts(),
        Objects(),
        Labelled(Selections::ValuesFrom, &Asked::SelDate1, " "),
        Labelled(Selections::AccumulatedFrom, &Asked::SelDate2, " "),
        simulations,
        When(&Asked::Opt2, Selections::LedgerTotalsOnly),
        When(&Asked::Opt5, Selections::WithTransactionNumbers)}},
      {{64},
       OfOpenOrders({{2, OneOf(&Asked::SelMode, {{0, Deliveries::AllOrders}, {1, OrderStatus::Covered}},
                               OrderStatus::NotCovered)},
                     {3, backlogLayout},
                     {4, groupsOnly},
                     figures})},
      {{118}, OfOpenOrders({{2, backlogLayout}, {3, groupsOnly}, figures})},
      {{120}, OfOpenOrders({{2, OneOf(&Asked::RepVariant, {{1, Selections::ByGroup}}, Selections::ByCategory)}})},
      {{167}, OfOpenOrders({})},
      {{65}, {InPeriod(), {2, detailFirst}, Invoices(&Asked::SelText1)}},
      {{112},
       {InPeriod(),
        {2, detailFirst},
        OneOf(&Asked::Opt1, {{4, Selections::GoodsReceipts},
                             {5, Selections::Invoices},
                             {8, Selections::Deliveries},
                             {10, PostingJournal::Receipts},
                             {28, PostingJournal::PurchaseInvoices},
                             {30, PostingJournal::SupplierPayments},
                             {92, Selections::StockMovements},
                             {138, PostingJournal::CashIn},
                             {139, PostingJournal::CashOut}})}},
      {{66, 170},
       {Customers(&Asked::SelText1),
        {2, OneOf(&Asked::Opt31, {{1, CustomerStatus::OnlyWithOpen}, {2, CustomerStatus::OnlyWithOverdue}})},
        Labelled(ReportWords::CustomerCategory, &Asked::SelText3),
        Either(OneOf(&Asked::RepVariant, {{0, Selections::FromOldestOpenInvoice}}),
               Either(Labelled(CustomerStatus::InvoicesFrom, &Asked::SelDate1), Always(Selections::AllInvoices)))}},
      {{68},
       {Projects(&Asked::SelText1),
        {2, OneOf(&Asked::Opt6, {{0, ProjectResults::Amounts}}, ProjectResults::Quantities)},
        Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
        Customers(&Asked::SelText3),
        projectClass}},
      {{172},
       {Projects(&Asked::SelText1),
        {2, OneOf(&Asked::Opt11, {{0, Selections::Detailed}}, Selections::Overview)},
        Customers(&Asked::SelText3),
        Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
        projectClass}},
      {{69},
       {Projects(&Asked::SelText1),
        {2, OneOf(&Asked::RepVariant, {{0, Selections::Detailed}}, Selections::Overview)},
        Customers(&Asked::SelText3),
        {3, OneOf(&Asked::Opt2, {{0, Selections::ByProject},
                                 {1, Selections::ByCustomer},
                                 {2, Selections::ByProjectName},
                                 {3, Selections::ByCustomerName}})},
        Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
        projectClass}},
      {{70},
       {InPeriod(),
        {2, OneOf(&Asked::RepVariant, {{0, Selections::Detailed},
                                       {1, Selections::Overview},
                                       {2, TimeReport::ByItem},
                                       {3, TimeReport::ByProject}})},
        Projects(&Asked::SelText2),
        Items(&Asked::SelText3),
        Labelled(WorkToInvoice::Person, &Asked::SelText1, " ")}},
      {{72},
       {When([](const Asked &asked) { return !asked.SelDate1.empty() || !asked.SelDate2.empty(); },
             InPeriod(&Asked::SelDate1, &Asked::SelDate2)),
        {2, OneOf(&Asked::Opt1, {{1, Selections::Overview}}, Selections::Detailed)},
        Salesperson(&Asked::SelText1),
        {3, OneOf(&Asked::RepVariant, {{0, Commission::OnInvoices}}, Commission::OnPaymentsReceived)},
        OneOf(&Asked::Opt2, {{0, Commission::OnSales}}, Commission::OnMargin)}},
      {{73},
       {InPeriod(),
        ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
        department,
        Joined(", ", {{&Asked::Opt2, Selections::Invoices},
                      {&Asked::Opt3, Selections::Deliveries},
                      {&Asked::Opt4, Selections::GoodsReceipts},
                      {&Asked::Opt5, Selections::StockMovements},
                      {&Asked::Opt6, Selections::Productions},
                      {&Asked::Opt7, ItemTransactions::StockIssues}}),
        {2, OneOf(&Asked::RepVariant, {{0, ItemTransactions::Quantities}, {1, ItemTransactions::Values}},
                  ItemTransactions::SalesPrices)},
        When(&Asked::Opt12, ItemReports::StockedItemsOnly),
        Labelled(ItemTransactions::Location, &Asked::SelRange2, ": ")}},
      {{74},
       {ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
        OneOf(&Asked::RepVariant, {{0, Selections::ByNumber}}, Selections::ByInventoryCode),
        Labelled(Selections::InventoryCode, &Asked::SelText2), Labelled(ItemPrices::Location, &Asked::SelText5)}},
      {{75},
       {InPeriod(),
        {2,
         OneOf(&Asked::RepVariant, {{0, Selections::Overview}, {1, Selections::Detailed}, {2, ItemPrices::ExclVAT}})},
        Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
        Labelled(Selections::Supplier, &Asked::SelText2)}},
      {{78},
       {Either(Labelled(Productions::Recipe, &Asked::SelText1, " "), Always(Recipes::AllRecipes)),
        ItemsOfGroup(&Asked::SelText2, &Asked::SelText3)}},
      {{79},
       {InPeriod(), Numbers(Productions::AllProductions, Productions::Production, &Asked::SelText1), {2, detail}}},
      {{80},
       {items,
        {2, detail},
        department,
        When(&Asked::Opt2, ItemsThatCanBeProduced::ComponentsExpanded),
        When(&Asked::Opt3, Selections::ByGroup)}},
      {{81},
       {Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1),
        {2, Joined(" - ", {{&Asked::Opt3, PurchaseOrderStatus::NotReceived},
                           {&Asked::Opt4, PurchaseOrderStatus::PartlyReceived}})},
        {3, backlogLayout},
        {4, When(&Asked::SelMode, OrderStatus::OnlyOpenRows)},
        figures,
        Labelled(Selections::Supplier, &Asked::SelText2),
        Labelled(Selections::Item, &Asked::SelCode2),
        Labelled(Selections::ItemGroup, &Asked::SelText3),
        Labelled(OrderStatus::PlannedDelivery, &Asked::SelText7),
        Labelled(ItemTransactions::Location, &Asked::SelRange2, ": ")}},
      {{82}, {InPeriod(), {2, detail}, Customers(&Asked::SelText1)}},
      {{83},
       {InPeriod(),
        {2, LastTransaction()},
        Labelled(Selections::Accounts, &Asked::SelText5),
        ObjectType(),
        Objects(),
        simulations,
        When(&Asked::Opt5, Selections::WithTransactionNumbers)}},
      {{84},
       {InPeriod(), ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
        Labelled(SerialNumberHistory::SerialNumber, &Asked::SelText2), department,
        Labelled(ItemTransactions::Location, &Asked::SelRange2, ": ")}},
      {{88},
       {Numbers(Contracts::AllContracts, Selections::Contract, &Asked::SelText1),
        {2, detail},
        WhenSet(&Asked::SelText2, Customers),
        Labelled(Selections::Item, &Asked::SelText3),
        contractClass}},
      {{89},
       {InPeriod(),
        {2, OneOf(&Asked::RepVariant, {{1, Selections::ByCustomer}})},
        Numbers(Contracts::AllContracts, Selections::Contract, &Asked::SelText1),
        WhenSet(&Asked::SelText2, Customers),
        contractClass,
        Labelled(Contracts::InvoiceDate, &Asked::SelDate1)}},
      {{97}, {InPeriod(), WhenSet(&Asked::SelText1, SerialNumbers), Objects()}},
      {{125}, {InPeriod(), Customers(&Asked::SelText1), Labelled(ReportWords::CustomerCategory, &Asked::SelText3)}},
      {{91},
       {InPeriod(),
        {2, detail},
        Approval(&Asked::Opt2, &Asked::Opt3),
        Numbers(ExpenseJournal::AllExpenses, ExpenseJournal::Expense, &Asked::SelText1),
        Labelled(WorkToInvoice::Person, &Asked::SelText2, " ")}},
      {{92},
       {InPeriod(),
        Numbers(PersonalPaymentJournal::AllPaymentsToPersons, PersonalPaymentJournal::Payment, &Asked::SelText1),
        Labelled(Selections::PaymentMode, &Asked::SelText3), payments}},
      {{93},
       {InPeriod(), When(&Asked::Opt2, PersonalLedger::OnlyPersonsWithValues),
        When(&Asked::Opt3, PersonalLedger::WithCurrency), Labelled(WorkToInvoice::Person, &Asked::SelText1, " ")}},
      {{124},
       {Labelled(PaymentForecast::Until, &Asked::SelDate1),
        {2, ListOf({{&Asked::Opt11, CashFlow::Customers},
                    {&Asked::Opt12, CashFlow::Suppliers},
                    {&Asked::Opt13, CashFlow::Simulations}})},
        WhenPaid(CashFlow::CustomersPay, &Asked::RepVariant, &Asked::SerFrom),
        WhenPaid(CashFlow::SuppliersArePaid, &Asked::Opt14, &Asked::SerTo),
        When(&Asked::Opt2, Selections::WithoutStoppedInvoices)}},
      {{94},
       {InPeriod(),
        {2, ListOf({{&Asked::Opt6, Selections::Ordinary}, {&Asked::Opt7, Selections::Credit}}, Selections::No,
                   Selections::VATInvoices)},
        ListOf({{&Asked::Opt4, Selections::PricesExcluding}, {&Asked::Opt5, Selections::Including}}, Selections::No,
               Selections::VAT),
        Approval(&Asked::Opt3, &Asked::Opt2),
        Plain(&Asked::SelText1)}},
      {{95},
       {InPeriod(),
        {2, ListOf({{&Asked::Opt6, Selections::Ordinary}, {&Asked::Opt7, Selections::Credit}}, Selections::No,
                   Selections::VATInvoices)},
        Invoices(&Asked::SelText1),
        Labelled(Selections::Group, &Asked::SelText3, ": "),
        Approval(&Asked::Opt3, &Asked::Opt2)}},
      {{99, 109},
       {InPeriod(),
        {2, OneOf(&Asked::Opt2, {{0, Selections::DepreciationModel1}}, Selections::DepreciationModel2)},
        assets,
        assetClass,
        assetLocation,
        When(&Asked::Opt83, AssetDepreciation::ByDays)}},
      {{105, 106, 108},
       {assets, assetClass, Labelled(Assets::Person, &Asked::SelText2, " "), assetLocation,
        Labelled(AssetInventory::NotCountedSince, &Asked::SelDate1)}},
      {{115, 116},
       {InPeriod(),
        {2, Joined(" - ", {{&Asked::Opt2, ActivityLists::Done}, {&Asked::Opt3, ActivityLists::NotDone}})},
        Customers(&Asked::SelText1),
        Labelled(ActivityLists::Classes, &Asked::SelText7),
        Labelled(Assets::Person, &Asked::SelText2, " "),
        Labelled(ActivityLists::Type, &Asked::SelText3, " ")}},
      {{96}, {Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1)}},
      {{98}, {Labelled(ItemPrices::Location, &Asked::SelText1)}},
      {{100}, {InPeriod(), Plain(&Asked::SelText1), Labelled(Selections::Department, &Asked::SelText2)}},
      {{101, 104}, {Labelled(0, &Asked::sStartDate), Labelled(Selections::Department, &Asked::SelText2)}},
      {{111},
       {InPeriod(),
        {2, detail},
        {3, Approval(&Asked::Opt2, &Asked::Opt3)},
        Numbers(Deliveries::AllDeliveries, Deliveries::Delivery, &Asked::SelText1),
        Numbers(Deliveries::AllOrders, Deliveries::Order, &Asked::SelRange2),
        Labelled(Selections::OneCustomer, &Asked::SelText2),
        Labelled(Selections::DeliveryMode, &Asked::SelText3),
        Labelled(Selections::Salesperson, &Asked::SelCode2),
        Objects()}},
      {{113},
       {ItemsOfGroup(&Asked::SelText1, &Asked::SelText3), Suppliers(&Asked::SelText2),
        OneOf(&Asked::Opt3, {{0, Selections::ByNumber}, {1, Selections::ByGroup}, {2, Selections::BySupplier}})}},
      {{119}, {ItemsOfGroup(&Asked::SelText2, &Asked::SelText3), {2, detail}}},
      {{168},
       {InPeriod(), Labelled(SalesStatisticsTwoPeriods::SecondPeriod, &Asked::SelText7, " "),
        Customers(&Asked::SelText1), Labelled(ReportWords::CustomerCategory, &Asked::SelText4),
        ItemsOfGroup(&Asked::SelText2, &Asked::SelText3)}},
      {{169}, {InPeriod(), assets, assetClass}},
      {{114}, {InPeriod(), Projects(&Asked::SelText2), Items(&Asked::SelText3)}},
      {{117}, {Projects(&Asked::SelText1), Customers(&Asked::SelText3), projectClass}},
      {{174}, {InPeriod(), Labelled(WorkToInvoice::Person, &Asked::SelText1, " "), Projects(&Asked::SelText2)}},
      {{175},
       {Projects(&Asked::SelText1),
        {2, OneOf(&Asked::Opt9, {{0, Selections::ByProject},
                                 {1, Selections::ByProjectLeader},
                                 {2, Selections::ByCustomer},
                                 {3, Selections::ByCustomerName}})},
        Labelled(Selections::ProjectLeader, &Asked::SelText2, " "),
        Customers(&Asked::SelText3),
        projectClass,
        When(&Asked::Opt2, WorkToInvoice::OnlyProjectsToInvoice)}},
      {{176},
       {VATNumber(),
        {2, Company(&CompanyBlock::Addr1)},
        InPeriod(),
        {3, Company(&CompanyBlock::Addr2)},
        WhenSet(&Asked::SelText1, Customers),
        {4, Company(&CompanyBlock::Addr3)},
        regions,
        classes}},
      {{177},
       {InPeriod(),
        items,
        department,
        {2, OneOf(&Asked::Opt7, {{0, StockList::AtTodayExchangeRates}, {1, OrderBacklogByItem::AtOrderDateExchange}})},
        order,
        {3, OneOf(&Asked::Opt8, {{0, OrderBacklogByItem::CostPriceItem}, {1, OrderBacklogByItem::CostPriceOrder}})}}},
  };
}

const Lines *LinesOf(int report) {
  static const std::vector<ReportLines> table = AllReports();
  for (const auto &[reports, lines] : table)
    if (std::find(reports.begin(), reports.end(), report) != reports.end()) return &lines;
  return nullptr;
}

} // namespace

// The first line of the head has the title and the date, the second one the company on the left.
void SelectionSummaryLines(const RcVc &spec) {
  const Lines *lines = LinesOf(spec.rn);
  if (!lines) return;
  int right = 1;
  for (const Line &line : *lines) {
    if (line.left == beside) right = std::max(right, 2);
    const std::string words = line.phrase(spec);
    if (words.empty()) continue;
    if (line.left < 0)
      RepSetHeaderRight(right++, words);
    else
      RepSetHeaderLeft(line.left == beside ? right : line.left, words);
  }
}

// ---- lists of codes -------------------------------------------------------------------------------------------------

CodeList ParseCodeList(std::string_view text) {
  CodeList codes;
  TextReader reader(text);
  std::size_t count = 0;
  for (std::string_view item; count < codes.size() && !(item = reader.listItem()).empty(); count++) codes[count] = item;
  std::stable_sort(codes.begin(), codes.begin() + count,
                   [](const auto &a, const auto &b) { return PStrCompareBytes(a, b) < 0; });
  return codes;
}

bool CodeListContainsAll(const CodeList &wanted, std::string_view text) {
  const CodeList codes = ParseCodeList(text);
  return std::all_of(wanted.begin(), wanted.end(), [&](const auto &code) {
    return code.empty() || std::find(codes.begin(), codes.end(), code) != codes.end();
  });
}
