// What stands on each of the standard forms, and which documents are printed on it.
#include "page.h"

#include "blocks/InvoiceFormBlock.h"
#include "values/FormKind.h"

namespace {

constexpr Alignment figure = alignRight;
constexpr Fact wide; // the fact before it takes its place too

// The form is the one entry of these settings blocks.
Page Form(std::string_view code, int kind, std::initializer_list<BlockNumber> blocks) {
  const InvoiceFormBlock entry{.SerNr = -1, .Form = code, .CopyNr = -1};
  for (const BlockNumber block : blocks) {
    OwnedHandle rows(M4NewHandle(sizeof entry));
    HandleItems<InvoiceFormBlock>(rows.get())[0] = entry;
    StoreBlockHandle(block, rows.get());
  }
  return Page(code, kind);
}

// ---- selling --------------------------------------------------------------------------------------------------------

const Columns soldRows = {{"Item", 9, 62},           {"Description", 14, 0},    {"Quantity", 13, 46, figure}, {"", 20, 30},
                          {"Price", 15, 56, figure}, {"Disc.", 17, 38, figure}, {"Amount", 18, 66, figure}};

Page &Invoice(Page &&page, std::string_view total) {
  Columns columns = soldRows;
  columns.insert(columns.end() - 1, {"VAT %", 22, 32, figure});
  return page.headByField(220, {{"Number", 153, strong}, {"Date", 152}, {"Customer no.", 79}})
      .recipient(2)
      .beside("Delivered to", 5)
      .facts({{"Your reference", 83}, {"Your order no.", 107}, {"Our reference", 82}, {"Our order no.", 286},
              {"Your VAT no.", 109}, {"First delivery of the order", 99}, {"Payment terms", 81}, {"Interest on late payment, %", 95}})
      .paragraph("", 283)
      .rows(columns)
      .vatLines()
      .totals({{"Freight", 309}, {"Net", 73}, {"VAT", 74}, {"Rounding", 311}, {total, 77, strong}})
      .companyFoot();
}

void Invoices() {
  constexpr int currency = 88;
  const Facts payment = {{"Pay to Bankgiro / bank", 58, strong}, {"Quote the reference", 221, strong},
                         {"Due date", 222, strong}, {"To pay", 77, strong}};
  Invoice(Form("INVOICE", FormKind::invoices, {140, 233}), "Total").strip(payment, currency);
  Invoice(Form("INTEREST_INVOICE", FormKind::invoices, {142}), "Total").strip(payment, currency);
  Invoice(Form("CASH_INVOICE", FormKind::invoices, {143}), "Total").strip({{"Paid on", 152}, {"Paid", 77, strong}}, currency);
  Invoice(Form("CREDIT_NOTE", FormKind::invoices, {144}), "Total credited")
      .strip({{"This is no demand for payment. Date", 152}, {"To your credit", 77, strong}}, currency);
  Invoice(Form("INVOICE_COPY", FormKind::invoiceCopies, {183, 184, 185}), "Total")
      .text("Copy", Page::left, 44, 100, Style::strong)
      .strip({{"Reference", 221}, {"Due date", 222}, {"Total", 77, strong}}, currency);
}

void Order(Page &&page, std::string_view title) {
  page.head(title, {{"Order no.", 153, strong}, {"Date", 152}, {"Customer no.", 79}})
      .recipient(2)
      .beside("Deliver to", 136)
      .facts({{"Your reference", 83}, {"Your order no.", 107}, {"Our reference", 82}, {"Planned delivery", 84, strong},
              {"Delivery terms", 90}, {"Delivery by", 86}, {"Payment terms", 81}, {"Currency", 88}})
      .paragraph("", 160)
      .rows(soldRows, 24)
      .totals({{"Net", 73}, {"VAT", 74}, {"Total", 77, strong}})
      .companyFoot();
}

void Offers() {
  Form("QUOTATION", FormKind::quotations, {178})
      .head("Quotation", {{"Number", 72, strong}, {"Date", 71}, {"Customer no.", 79}})
      .recipient(2)
      .beside("Deliver to", 3)
      .facts({{"Your reference", 83}, {"Your inquiry", 68}, {"Our reference", 82}, {"Valid until", 91, strong},
              {"Delivery terms", 90}, {"Delivery by", 86}, {"Payment terms", 81}, {"Planned delivery", 84}})
      .paragraph("", 69)
      .rows(soldRows, 24)
      .totals({{"Net", 73}, {"VAT", 74}, {"Total", 77, strong}})
      .companyFoot();
  Order(Form("ORDER", FormKind::orderConfirmations, {151}), "Order confirmation");
  Order(Form("ORDER_COPY", FormKind::orderCopies, {180}), "Copy of order");

  Columns rows = soldRows;
  rows[5] = {"Disc. %", 16, 36, figure};
  Form("CONTRACT", FormKind::contracts, {228})
      .head("Contract", {{"Number", 72, strong}, {"Date", 363}, {"Customer no.", 79}})
      .recipient(2)
      .beside("Delivered to", 5)
      .facts({{"Your reference", 83}, {"Our reference", 82}, {"Begins", 268, strong}, {"Ends", 279, strong},
              {"Length of a period", 366}, {"Counted in", 365}, {"Payment terms", 81}, {"Currency", 88}})
      .paragraph("", 160)
      .rows(rows, 19)
      .totals({{"Freight", 309}, {"Net", 73}, {"VAT", 74}, {"Rounding", 311}, {"For each period", 77, strong}})
      .signatures({"For the customer", "For the supplier"})
      .companyFoot();
}

void Deliveries() {
  const Facts head = {{"Number", 100, strong}, {"Date", 99}, {"Customer no.", 79}};
  const Facts facts = {{"Your reference", 83}, {"Your order no.", 107}, {"Our reference", 82}, {"Our order no.", 101},
                       {"Delivery terms", 90}, {"Delivery by", 86},     {"Waybill", 98},       {"Location", 48}};
  Form("DELIVERY_NOTE", FormKind::deliveryNotes, {160, 158})
      .head("Delivery note", head)
      .recipient(50)
      .beside("Ordered by", 376)
      .facts(facts)
      .paragraph("", 69)
      .rows({{"Item", 9, 70}, {"Description", 14, 0}, {"Serial no.", 43, 80}, {"Ordered", 45, 46, figure},
             {"Delivered", 44, 50, figure}, {"", 20, 30}, {"Remains", 46, 44, figure}}, 24)
      .signatures({"Received by", "Date"})
      .companyFoot();
  Form("PICKING_LIST", FormKind::pickingLists, {146})
      .head("Picking list", head)
      .recipient(50, "Deliver to")
      .facts(facts)
      .paragraph("", 69)
      .rows({{"Item", 9, 70}, {"Description", 14, 0}, {"Location", 377, 56}, {"Serial no.", 43, 80},
             {"Ordered", 45, 46, figure}, {"To pick", 44, 50, figure}, {"", 20, 30}}, 20, 20)
      .signatures({"Picked by", "Checked by"});
  Form("DELIVERY_LABEL", FormKind::deliveryLabels, {221})
      .fact({"From", 55}, 30, 24, 300)
      .rule(54, 30, 330)
      .field(102, 30, 64, 300, Style::large)
      .field(103, 30, 88, 300, Style::company)
      .field(104, 30, 107, 300, Style::company)
      .field(105, 30, 126, 300, Style::company)
      .rule(156, 30, 330)
      .fact({"Delivery no.", 100, strong}, 30, 162, 90)
      .fact({"Your order no.", 107}, 120, 162, 110)
      .fact({"Delivery by", 86}, 230, 162, 100);
}

void Claims() {
  Form("REMINDER", FormKind::reminders, {141})
      .head("Reminder", {{"Invoice no.", 153, strong}, {"Date", 218}, {"Customer no.", 79}})
      .recipient(2)
      .facts({{"Your reference", 83}, wide, {"Our reference", 82}})
      .paragraph("", 216, 4)
      .facts({{"Invoice no.", 153}, {"Invoice date", 152}, {"Was due", 222, strong}, {"Payment terms", 81}})
      .facts({{"Open amount", 77}, {"In home currency", 225}})
      .strip({{"Pay to Bankgiro / bank", 58, strong}, {"Quote the reference", 221, strong},
              {"To pay with the reminder fee, in home currency", 390, strong}})
      .companyFoot();

  const Facts ages = {{"Not due", 249}, {"1-15 days overdue", 250}, {"16-30 days", 251}, {"31-60 days", 252},
                      {"Over 60 days", 253}, {"Open today", 248, strong}};
  Form("STATEMENT", FormKind::customerStatements, {148})
      .head("Statement", {{"Customer no.", 79, strong}, {"Date", 65}})
      .recipient(2)
      .paragraph("", 227, 3)
      .rows({{"Invoice", 229, 56}, {"Date", 228, 62}, {"Text", 69, 0}, {"Due date", 222, 62},
             {"Days to go", 230, 50, figure}, {"Interest", 231, 60, figure}, {"Open amount", 234, 76, figure}}, 23)
      .totals({{"Overdue", 254}, {"Not overdue", 255}, {"Total", 73, strong}, {"Interest so far", 244}})
      .strip(ages)
      .companyFoot();
  Form("PAYMENT_STATEMENT", FormKind::paymentStatements, {157})
      .head("Statement of account", {{"Customer no.", 79, strong}, {"Date", 65}})
      .recipient(2)
      .facts({{"Period", 67}, wide, {"Opening balance", 247, strong}})
      .rows({{"Date", 228, 62}, {"Document", 259, 70}, {"Number", 229, 56}, {"Due date", 222, 0},
             {"Debit", 232, 76, figure}, {"Credit", 233, 76, figure}, {"Balance", 234, 80, figure}}, 25)
      .totals({{"Invoiced", 240}, {"Paid", 241}, {"Closing balance", 73, strong}})
      .strip(ages)
      .companyFoot();
}

// ---- buying and paying ----------------------------------------------------------------------------------------------

void Purchases() {
  Form("PURCHASE_ORDER", FormKind::purchaseOrders, {147})
      .head("Purchase order", {{"Number", 179, strong}, {"Date", 178}, {"Supplier no.", 180}})
      .recipient(2)
      .beside("Deliver to", 3)
      .facts({{"Your reference", 83}, {"Our customer no.", 181}, {"Our reference", 82}, {"Delivery wanted", 84, strong},
              {"Delivery terms", 90}, {"Delivery by", 86}, {"Payment terms", 81}, {"Currency", 88}})
      .paragraph("", 69)
      .rows({{"Item", 9, 58}, {"Your item", 150, 58}, {"Description", 14, 0}, {"Quantity", 13, 46, figure}, {"", 20, 28},
             {"Price", 15, 54, figure}, {"Disc. %", 16, 34, figure}, {"Amount", 18, 66, figure}}, 24)
      .totals({{"Net", 73}, {"VAT", 74}, {"Total", 77, strong}})
      .companyFoot();
  Form("SUPPLIER_PAYMENT", FormKind::supplierPayments, {154})
      .head("Payment", {{"Number", 331, strong}, {"Date", 209}})
      .recipient(3)
      .facts({{"To the account", 324, strong}, {"Bank", 326}, {"Reference", 325}, {"Currency", 88}})
      .rows({{"Invoice", 323, 70}, {"Invoice date", 320, 70}, {"Due date", 321, 70}, {"Text", 69, 0},
             {"Paid", 322, 80, figure}})
      .totals({{"Total paid", 77, strong}})
      .paragraph("In words", 78)
      .signatures({"Approved by"})
      .companyFoot();
  Form("PERSON_PAYMENT", FormKind::paymentsToPersons, {235})
      .head("Payment to persons", {{"Number", 72, strong}, {"Date", 285}})
      .facts({{"Comment", 319}, wide, {"Currency", 88}, {"Bank fee", 339}})
      .rows({{"Person", 350, 60}, {"Bank account", 326, 130}, {"Text", 160, 0}, {"Paid", 322, 80, figure}}, 30)
      .totals({{"Total paid", 77, strong}})
      .signatures({"Approved by"});
}

void Cash() {
  const Facts head = {{"Number", 179, strong}, {"Date", 285}};
  Form("CASH_IN", FormKind::cashIn, {229})
      .head("Cash receipt", head)
      .recipient(2, "Received from")
      .paragraph("For", 69)
      .paragraph("In words", 78)
      .strip({{"Received by", 92}, {"Net", 73}, {"VAT", 74}, {"Received", 77, strong}})
      .signatures({"Cashier"})
      .companyFoot();
  Form("CASH_OUT", FormKind::cashOut, {230})
      .head("Cash payment", head)
      .recipient(2, "Paid to")
      .paragraph("For", 69)
      .paragraph("In words", 78)
      .strip({{"Paid by", 92}, {"Paid", 77, strong}})
      .signatures({"Cashier", "Received by"})
      .companyFoot();
}

// ---- inside the house -----------------------------------------------------------------------------------------------

Columns StockRows(int unitCost) {
  return {{"Item", 9, 70},           {"Description", 14, 0},           {"Serial no.", 43, 80},
          {"Quantity", 13, 50, figure}, {"Unit cost", unitCost, 60, figure}, {"Cost", 188, 70, figure}};
}

void Stock() {
  const Facts head = {{"Number", 100, strong}, {"Date", 99}};
  Form("STOCK_MOVEMENT", FormKind::stockMovements, {207})
      .head("Stock movement", head)
      .beside("From", 183, 192)
      .fact({"To", 193}, Page::middle, 102, 260)
      .field(184, Page::middle, 126, 260, Style::body, alignLeft, 13)
      .paragraph("", 69)
      .rows(StockRows(185), 28)
      .totals({{"Quantity", 204}, {"Total cost", 203, strong}})
      .signatures({"Sent by", "Received by"});
  Form("STOCK_ISSUE", FormKind::stockIssues, {240})
      .head("Stock issue", head)
      .facts({{"From", 192}, wide, {"Comment", 69}})
      .rows(StockRows(185), 32)
      .totals({{"Quantity", 204}, {"Total cost", 203, strong}})
      .signatures({"Issued by", "Received by"});
  Form("GOODS_RECEIPT", FormKind::goodsReceipts, {210})
      .head("Goods receipt", {{"Number", 210, strong}, {"Date", 209}, {"Purchase order", 205}})
      .facts({{"Supplier", 208}, wide, {"Supplier no.", 207}, {"Location", 48}, {"Comment", 69}, wide, {"Currency", 88}})
      .rows(StockRows(144), 30)
      .totals({{"Quantity", 211}, {"Total cost", 203, strong}})
      .signatures({"Received by"});
  Form("PRODUCTION", FormKind::productions, {225})
      .head("Production", {{"Number", 343, strong}, {"Date", 340}})
      .facts({{"Product", 342, strong}, wide, {"Recipe", 341}, {"Runs", 204, strong}, {"Comment", 265}, wide,
              {"Location", 392}})
      .rows({{"Item", 9, 70}, {"Description", 160, 0}, {"Serial no.", 274, 80}, {"Used", 337, 50, figure},
             {"Made", 338, 50, figure}, {"", 20, 30}, {"Unit cost", 185, 60, figure}}, 32)
      .signatures({"Made by", "Checked by"});
}

void Work() {
  Form("PROJECT", FormKind::projects, {215})
      .head("Project", {{"Code", 270, strong}})
      .recipient(2)
      .beside("Project", 265)
      .facts({{"Project leader", 267}, {"Begins", 268}, {"Ends", 269}, {"Time of the period", 67}})
      .rows({{"Date", 65, 60}, {"Person", 414, 44}, {"Item", 8, 62}, {"Text", 14, 0}, {"Hours", 13, 44, figure},
             {"Price", 15, 56, figure}, {"Amount", 73, 66, figure}}, 32)
      .companyFoot();
  Form("TIME_SHEET", FormKind::timeSheets, {226})
      .head("Time sheet", {{"Number", 72, strong}, {"Date", 285}})
      .paragraph("Comment", 69)
      .rows({{"Date", 65, 60}, {"Person", 350, 44}, {"Project", 270, 70}, {"Item", 8, 70}, {"Text", 265, 0},
             {"Hours", 13, 50, figure}}, 34)
      .totals({{"Hours", 73, strong}})
      .signatures({"Worked by", "Approved by"});
  Form("WORK_ORDER", FormKind::workOrders, {}) // a work order names its form itself
      .head("Work order", {{"Number", 72, strong}, {"Date", 380}, {"Order no.", 378}})
      .facts({{"Subject", 379, strong}, wide, {"Customer", 293}, wide, {"Comment", 69}, wide, {"In charge", 350},
              {"Customer no.", 292}})
      .rows({{"Step", 334, 34}, {"Work", 263, 0}, {"Begins", 256, 62}, {"Ends", 381, 62}, {"Planned", 262, 50, figure},
             {"Done", 231, 50, figure}}, 25, 20)
      .signatures({"Done by", "Approved by"});
}

// ---- labels ---------------------------------------------------------------------------------------------------------

// Each fits the cell of a sheet with three in a row. They have fields only: nothing else is repeated over the sheet.
constexpr int labelLeft = 20, labelTop = 12, labelWidth = 175;

void AddressLabel(Page &&page) {
  for (int y = labelTop; const int line : {128, 135, 129, 130, 131})
    page.field(line, labelLeft, std::exchange(y, y + 13), labelWidth, line == 128 ? Style::strong : Style::address);
}

Page &ItemLabel(Page &&page) {
  return page.field(14, labelLeft, labelTop, labelWidth, Style::strong)
      .field(10, labelLeft - 6, labelTop + 16, labelWidth, Style::code39)
      .field(9, labelLeft, labelTop + 44, 100, Style::body);
}

void Labels() {
  AddressLabel(Form("CUSTOMER_LABELS", FormKind::customerLabels, {174}));
  AddressLabel(Form("CUSTOMER", FormKind::customerDocuments, {222}));
  ItemLabel(Form("ITEM_LABELS", FormKind::itemLabels, {209}))
      .field(186, labelLeft + 100, labelTop + 43, labelWidth - 100, Style::strong, alignRight);
  ItemLabel(Form("RECEIPT_LABEL", FormKind::goodsReceiptLabels, {212}))
      .field(209, labelLeft + 100, labelTop + 44, labelWidth - 100, Style::body, alignRight)
      .field(43, labelLeft, labelTop + 57, labelWidth, Style::body);
  Form("ASSET_LABELS", FormKind::assetLabels, {217})
      .field(271, labelLeft, labelTop, labelWidth, Style::company)
      .field(276, labelLeft, labelTop + 20, labelWidth, Style::address)
      .field(274, labelLeft, labelTop + 35, labelWidth, Style::body)
      .field(275, labelLeft, labelTop + 48, labelWidth, Style::body);
}

} // namespace

void StoreForms() {
  for (const auto forms : {Invoices, Offers, Deliveries, Claims, Purchases, Cash, Stock, Work, Labels}) forms();
}
