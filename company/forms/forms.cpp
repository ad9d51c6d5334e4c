// The fields on each standard form, and the documents that are printed on it.
#include "page.h"

#include "blocks/InvoiceFormBlock.h"
#include "lists/form-fields.h"
#include "values/FormKind.h"

namespace {

using namespace FormField;

// Describes the standard forms as chains of calls on a `Page`. `Form` enters the form's code in
// its settings blocks and returns the page; the calls after it add parts such as head, recipient,
// facts, rows, totals and foot. A field constant such as `total` stands for a value that is
// printed, and the same one can have different headings on different forms. Forms with a like
// layout share a function or a list of facts or columns, so a change there reaches more than one
// form. `StoreForms` runs the functions.
constexpr Alignment figure = alignRight;
constexpr Fact wide;         // an empty place in a line of facts: the fact before it may use this place, too
constexpr int itemCode = 74; // wide enough for bar codes of thirteen digits
// Customers type these numbers into their bank, so they must never be cut off.
constexpr int ibanWidth = 182, referenceWidth = 142;

// Starts a form. Each of the settings `blocks` names the forms for one kind of document, such as invoices: the new form
// becomes the only one there.
Page Form(std::string_view code, int kind, std::initializer_list<BlockNumber> blocks) {
  const InvoiceFormBlock entry{.SerNr = -1, .Form = code, .CopyNr = -1};
  for (const BlockNumber block : blocks) {
    // The handle has room for exactly one entry, so the list in the block gives way to a list of
    // one. `INVOICE_COPY` goes through here three times, for 183, 184 and 185; an empty list
    // stores nothing.
    OwnedHandle rows(M4NewHandle(sizeof entry));
    HandleItems<InvoiceFormBlock>(rows.get())[0] = entry;
    StoreBlockHandle(block, rows.get());
  }
  return Page(code, kind);
}

// ---- selling --------------------------------------------------------------------------------------------------------

const Columns soldRows = {{"Item", itemWithBlanks, itemCode}, {"Description", description, 0},
                          {"Quantity", quantity, 46, figure}, {"", unit, 34},
                          {"Price", priceForOne, 56, figure}, {"Disc.", discountWithSign, 38, figure},
                          {"Amount", rowSum, 66, figure}};

// An interest invoice has a row for each invoice that was paid late, and the fee below them.
const Columns interestRows = {{"Invoice", itemWithBlanks, itemCode},
                              {"Due date, amount", description, 0},
                              {"Days / qty", quantity, 46, figure},
                              {"Price", priceForOne, 56, figure},
                              {"Amount", rowSum, 66, figure}};

// `page` is a temporary that `Form` makes in the caller's statement, and the result refers to that
// same page. So the caller must add its strip in the same statement; a reference kept for later
// would outlive the page. `columns` is a copy, since a column is added to it and `soldRows` serves
// other forms, too.
Page &Invoice(Page &&page, std::string_view sum, Columns columns = soldRows) {
  // The VAT rate goes in before the last column, so `Amount` must stay last in the lists passed
  // in. The seven columns of `soldRows` become eight, the five of `interestRows` six. The fixed
  // widths of `soldRows` grow from 314 to 346; the description has width 0, as its width is not
  // fixed.
  columns.insert(columns.end() - 1, {"VAT %", vatRateOrExempt, 32, figure});
  // The title is a field here, while `head` on other forms gets a fixed text. That lets one layout
  // serve each kind of invoice. A new fact in place of a `wide` takes room from the fact before it
  // but leaves the later ones where they are.
  return page.headByField(invoiceKind, {{"Number", number, strong}, {"Date", date}, {"Customer no.", customerCode}})
      .recipient(nameAndAddress)
      .beside("Delivered to", deliveryElseOwnAddress)
      .facts({{"Your reference", customerContact},
              wide,
              {"Your order no.", customerOrderNumber},
              wide,
              {"Our reference", ourContact},
              {"Our order no.", orderNumber},
              {"First delivery of the order", deliveryDate},
              {"Your VAT no.", customerVATNumber},
              {"Payment terms", paymentTerms},
              {"Interest on late payment, %", latePaymentInterest},
              {"", invoiceComment},
              wide})
      .rows(columns, 18)
      .vatLines()
      .totals({{"Freight", freight}, {"Net", netSum}, {"VAT", vatSum}, {"Rounding", rounding}, {sum, total, strong}})
      .companyFoot();
}

// The five forms share the layout in `Invoice` and differ in the columns, the name of the sum and
// the strip. In `payment` the bank account, reference and due date take 182 + 142 + 66 = 390 in
// fixed widths. The `false` before a width only fills the place of `strong`.
void Invoices() {
  const Facts payment = {{"Pay to Bankgiro / bank", companyBankAccount, false, ibanWidth},
                         {"Quote the reference", paymentReference, false, referenceWidth},
                         {"Due date", dueDate, strong, 66},
                         {"To pay", total, strong}};
  Invoice(Form("INVOICE", FormKind::invoices, {140}), "Total").strip(payment, currency);
  Invoice(Form("INTEREST_INVOICE", FormKind::invoices, {142}), "Total", interestRows).strip(payment, currency);
  Invoice(Form("CASH_INVOICE", FormKind::invoices, {143}), "Total")
      .strip({{"Paid on", date}, {"Paid", total, strong}}, currency);
  // A credit note asks for no money, so its strip leaves out the bank account, the reference and
  // the due date.
  Invoice(Form("CREDIT_NOTE", FormKind::invoices, {144}), "Total credited")
      .strip({{"This is no demand for payment. Date", date}, {"To your credit", total, strong}}, currency);
  Invoice(Form("INVOICE_COPY", FormKind::invoiceCopies, {183, 184, 185}), "Total")
      .text("Copy", Page::left, 44, 100, Style::strong)
      .strip({{"Reference", paymentReference}, {"Due date", dueDate}, {"Total", total, strong}}, currency);
}

// `ORDER` and `ORDER_COPY` differ only in title, code, kind and block. The columns are `soldRows`
// as they stand, without the VAT rate that `Invoice` adds.
void Order(Page &&page, std::string_view title) {
  page.head(title, {{"Order no.", number, strong}, {"Date", date}, {"Customer no.", customerCode}})
      .recipient(nameAndAddress)
      .beside("Deliver to", deliveryLinesElseAddress)
      .facts({{"Your reference", customerContact},
              wide,
              {"Your order no.", customerOrderNumber},
              wide,
              {"Our reference", ourContact},
              {"Delivery terms", deliveryTerms},
              {"Delivery by", deliveryMode},
              {"Planned delivery", plannedDelivery, strong},
              {"Payment terms", paymentTerms},
              {"Currency", currency},
              {"", text},
              wide})
      .rows(soldRows, 23)
      .totals({{"Net", netSum}, {"VAT", vatSum}, {"Total", total, strong}})
      .companyFoot();
}

void Offers() {
  Form("QUOTATION", FormKind::quotations, {178})
      .head("Quotation", {{"Number", documentNumber, strong}, {"Date", quotationDate}, {"Customer no.", customerCode}})
      .recipient(nameAndAddress)
      .beside("Deliver to", deliveryNameAndAddress)
      .facts({{"Your reference", customerContact},
              wide,
              {"Your inquiry", customerInquiry},
              {"Our reference", ourContact},
              {"Payment terms", paymentTerms},
              {"Delivery terms", deliveryTerms},
              {"Delivery by", deliveryMode},
              {"Valid until", quotationValidTo, strong},
              {"Planned delivery", plannedDelivery},
              {"", comment},
              wide,
              wide})
      .rows(soldRows, 23)
      .totals({{"Net", netSum}, {"VAT", vatSum}, {"Total", total, strong}}, currency)
      .companyFoot();
  Order(Form("ORDER", FormKind::orderConfirmations, {151}), "Order confirmation");
  Order(Form("ORDER_COPY", FormKind::orderCopies, {180}), "Copy of order");

  // A copy, as `soldRows` is shared with invoices, orders and quotations, which keep the other
  // discount column.
  Columns rows = soldRows;
  // Index 5 is the discount, after item 0, description 1, quantity 2, unit 3 and price 4. With one
  // more column before it in `soldRows`, this line would overwrite the price instead.
  rows[5] = {"Disc. %", discountPercent, 36, figure};
  Form("CONTRACT", FormKind::contracts, {228})
      .head("Contract", {{"Number", documentNumber, strong}, {"Date", contractDate}, {"Customer no.", customerCode}})
      .recipient(nameAndAddress)
      .beside("Delivered to", deliveryElseOwnAddress)
      .facts({{"Your reference", customerContact},
              wide,
              {"Currency", currency},
              {"Our reference", ourContact},
              {"Begins", startDate, strong},
              {"Ends", lastCounted, strong},
              {"Length of a period", contractPeriodLength},
              {"Counted in", contractPeriodUnit},
              {"Payment terms", paymentTerms},
              {"", text},
              wide,
              wide})
      .rows(rows, 17)
      .totals({{"Freight", freight},
               {"Net", netSum},
               {"VAT", vatSum},
               {"Rounding", rounding},
               {"For each period", total, strong}})
      .signatures({"For the customer", "For the supplier"})
      .companyFoot();
}

// The delivery note and the picking list take the same head and facts from here, so a fact added
// to these lists shows on both. The label sets its facts itself.
void Deliveries() {
  const Facts head = {{"Number", deliveryNumber, strong}, {"Date", deliveryDate}, {"Customer no.", customerCode}};
  const Facts facts = {{"Your reference", customerContact},
                       wide,
                       {"Your order no.", customerOrderNumber},
                       wide,
                       {"Our reference", ourContact},
                       {"Delivery terms", deliveryTerms},
                       {"Delivery by", deliveryMode},
                       {"Waybill", waybillNumber},
                       {"Our order no.", deliveredOrderNumber},
                       {"Location", location},
                       {"", comment},
                       wide};
  // The same form is stored for two blocks. The recipient is the place where the goods go, so the
  // address of the one who ordered stands beside it, as the two can differ.
  Form("DELIVERY_NOTE", FormKind::deliveryNotes, {160, 158})
      .head("Delivery note", head)
      .recipient(deliveryElseOrderAddress)
      .beside("Ordered by", orderNameAndAddress)
      .facts(facts)
      .rows({{"Item", itemWithBlanks, itemCode},
             {"Description", description, 0},
             {"Serial no.", serialNumber, 80},
             {"Ordered", orderedQuantity, 46, figure},
             {"Delivered", deliveredQuantity, 50, figure},
             {"", unit, 34},
             {"Remains", quantityNotDelivered, 44, figure}},
            22)
      .signatures({"Received by", "Date"})
      .companyFoot();
  // `To pick` shows the same field as `Delivered` on the delivery note. The rows also tell where
  // the goods lie, which the delivery note leaves out.
  Form("PICKING_LIST", FormKind::pickingLists, {146})
      .head("Picking list", head)
      .recipient(deliveryElseOrderAddress, "Deliver to")
      .facts(facts)
      .rows({{"Item", itemWithBlanks, itemCode},
             {"Description", description, 0},
             {"Location", rowLocation, 64},
             {"Serial no.", serialNumber, 80},
             {"Ordered", orderedQuantity, 46, figure},
             {"To pick", deliveredQuantity, 50, figure},
             {"", unit, 34}},
            20, 20)
      .signatures({"Picked by", "Checked by"});
  // This form has no rows, so its parts stand at fixed places. The address box starts at 66 and is
  // 178 high, which ends it at 244, just where the second rule is drawn; change both together. Of
  // the facts at 250, the second goes from 170 to 360 and the third begins at 370, which leaves 10
  // between them.
  Form("DELIVERY_LABEL", FormKind::deliveryLabels, {221})
      .fact({"From", companyName}, Page::left, 24, Page::right - Page::left)
      .rule(54)
      .block(deliveryElseOrderAddress, {Page::left, 66, Page::right - Page::left, 178}, Style::large, 28)
      .rule(244)
      .fact({"Delivery no.", deliveryNumber, strong}, Page::left, 250, 120)
      .fact({"Your order no.", customerOrderNumber}, 170, 250, 190)
      .fact({"Delivery by", deliveryMode}, 370, 250, 200);
}

void Claims() {
  // The head has `printDate` because `date` is the date of the invoice, shown further down. The
  // strip must show the sum with the fee, since the customer pays by it: 1000 open and a fee of 60
  // give 1060.
  Form("REMINDER", FormKind::reminders, {141})
      .head("Reminder", {{"Invoice no.", number, strong}, {"Date", printDate}, {"Customer no.", customerCode}})
      .recipient(nameAndAddress)
      .facts({{"Your reference", customerContact}, wide, {"Our reference", ourContact}})
      .letter(reminderText, 4)
      .facts({{"Invoice no.", number},
              {"Invoice date", date},
              {"Was due", dueDate, strong},
              {"Payment terms", paymentTerms}})
      .facts({{"Open amount", total}, {"Reminder fee", reminderFee}, {"Currency", currency}})
      .strip({{"Pay to Bankgiro / bank", companyBankAccount, false, ibanWidth},
              {"Quote the reference", paymentReference, false, referenceWidth},
              {"To pay", toPayWithReminderFee, strong}},
             currency)
      .companyFoot();

  // Both statements show these facts. The limits belong to the earlier group: 15 days late counts
  // in the second, 16 in the third, 60 in the fourth and 61 in the last.
  const Facts ages = {{"Not due", ageingNotDue},          {"1-15 days overdue", ageing1To15Days},
                      {"16-30 days", ageing16To30Days},   {"31-60 days", ageing31To60Days},
                      {"Over 60 days", ageingOver60Days}, {"Open today", ageingTotal, strong}};
  // The currency stands in the head, so the strip gets 0 where the invoices pass `currency`.
  Form("STATEMENT", FormKind::customerStatements, {148})
      .head("Statement", {{"Customer no.", customerCode, strong}, {"Date", today}, {"Currency", customerCurrency}})
      .recipient(nameAndAddress)
      .letter(highestReminderText, 3)
      .rows({{"Invoice", entryNumber, 56},
             {"Date", entryDate, 62},
             {"Text", comment, 0},
             {"Due date", dueDate, 62},
             {"Days late", entryDaysLate, 50, figure},
             {"Interest", entryInterestOrAmount, 60, figure},
             {"Open amount", entryBalance, 76, figure}},
            22)
      // The facts in `ages` show how much of the open amount is overdue, and for how long.
      .totals({{"Total", netSum, strong}, {"Interest so far", interestTotal}})
      .strip(ages, 0, netSum)
      .companyFoot();
  // The balance runs through the whole form: the opening balance in the facts, a balance on each
  // row beside debit and credit, and the closing balance in the totals. With no text column in
  // this table, the due date is the one without a fixed width.
  Form("PAYMENT_STATEMENT", FormKind::paymentStatements, {157})
      .head("Statement of account",
            {{"Customer no.", customerCode, strong}, {"Date", today}, {"Currency", customerCurrency}})
      .recipient(nameAndAddress)
      .facts({{"Period", period}, wide, {"Opening balance", openingBalance, strong}})
      .rows({{"Date", entryDate, 62},
             {"Document", kindWord, 70},
             {"Number", entryNumber, 56},
             {"Due date", dueDate, 0},
             {"Debit", entryDebit, 76, figure},
             {"Credit", entryCredit, 76, figure},
             {"Balance", entryBalance, 80, figure}},
            24)
      .totals({{"Invoiced", sumWithoutCashInvoices}, {"Paid", sumOfPayments}, {"Closing balance", netSum, strong}})
      .strip(ages, 0, netSum)
      .companyFoot();
}

// ---- buying and paying ----------------------------------------------------------------------------------------------

void Purchases() {
  // The fields are shared with the sales forms, so `nameAndAddress` and `customerContact` stand
  // for the supplier here. With two item codes of 74 each, the fixed widths add up to 386, which
  // is 72 more than in `soldRows` and leaves less for the description.
  Form("PURCHASE_ORDER", FormKind::purchaseOrders, {147})
      .head("Purchase order", {{"Number", recordNumber, strong},
                               {"Date", purchaseOrderDate},
                               {"Supplier no.", supplierCodeOrDeliveryNumber}})
      .recipient(nameAndAddress)
      .beside("Deliver to", deliveryNameAndAddress)
      .facts({{"Your reference", customerContact},
              wide,
              {"Our customer no.", ourCustomerNumber},
              {"Our reference", ourContact},
              {"Payment terms", paymentTerms},
              {"Delivery terms", deliveryTerms},
              {"Delivery by", deliveryMode},
              {"Delivery wanted", plannedDelivery, strong},
              {"Currency", currency},
              {"", comment},
              wide,
              wide})
      .rows({{"Item", itemWithBlanks, itemCode},
             {"Your item", supplierItem, itemCode},
             {"Description", description, 0},
             {"Quantity", quantity, 46, figure},
             {"", unit, 34},
             {"Price", priceForOne, 54, figure},
             {"Disc. %", discountPercent, 38, figure},
             {"Amount", rowSum, 66, figure}},
            23)
      .totals({{"Net", netSum}, {"VAT", vatSum}, {"Total", total, strong}})
      .companyFoot();
  Form("SUPPLIER_PAYMENT", FormKind::supplierPayments, {154})
      .head("Payment", {{"Number", paymentNumber, strong}, {"Date", receiptOrPaymentDate}})
      .recipient(deliveryNameAndAddress)
      .facts({{"To the account", bankAccount, strong},
              wide,
              {"Reference", supplierPaymentReference},
              wide,
              {"Bank", bankNameOrAccount},
              wide,
              {"Currency", currency}})
      .rows({{"Invoice", paidInvoiceNumber, 70},
             {"Invoice date", paidInvoiceDate, 70},
             {"Due date", paidInvoiceDueDate, 70},
             {"Text", comment, 0},
             {"Paid", paidAmount, 80, figure}})
      .totals({{"Total paid", total, strong}})
      .paragraph("In words", totalInWords)
      .signatures({"Approved by"})
      .companyFoot();
  // One payment can go to several persons, so there is no recipient, and each row has its own
  // person and account. `bankNameOrAccount` is headed as an account here but as a bank on
  // `SUPPLIER_PAYMENT`.
  Form("PERSON_PAYMENT", FormKind::paymentsToPersons, {235})
      .head("Payment to persons", {{"Number", documentNumber, strong}, {"Date", documentDate}})
      .facts({{"Comment", payeeAccountOrComment}, wide, {"Currency", currency}, {"Bank fee", extraCostOrBankFee}})
      .rows({{"Person", userCode, 60},
             {"Bank account", bankNameOrAccount, 160},
             {"Text", text, 0},
             {"Paid", paidAmount, 80, figure}},
            30)
      .totals({{"Total paid", total, strong}})
      .signatures({"Approved by"});
}

// Neither form has rows: the purpose and the sum in words are paragraphs, and the figures stand in
// the strip. The receipt shows net and VAT apart, the payment just the total.
void Cash() {
  const Facts head = {{"Number", recordNumber, strong}, {"Date", documentDate}};
  Form("CASH_IN", FormKind::cashIn, {229})
      .head("Cash receipt", head)
      .recipient(nameAndAddress, "Received from")
      .paragraph("For", comment)
      .paragraph("In words", totalInWords)
      .strip({{"Received by", salesperson}, {"Net", netSum}, {"VAT", vatSum}, {"Received", total, strong}}, currency)
      .signatures({"Cashier"})
      .companyFoot();
  Form("CASH_OUT", FormKind::cashOut, {230})
      .head("Cash payment", head)
      .recipient(nameAndAddress, "Paid to")
      .paragraph("For", comment)
      .paragraph("In words", totalInWords)
      .strip({{"Paid by", salesperson}, {"Paid", total, strong}}, currency)
      .signatures({"Cashier", "Received by"})
      .companyFoot();
}

// ---- internal documents ---------------------------------------------------------------------------------------------

Columns StockRows(int unitCost) {
  // In here `unitCost` is the parameter, which hides the field constant of that name. Movements
  // and issues pass that very field, but goods receipts pass `rowUnitCost`, and this is the one
  // difference between their columns.
  return {{"Item", itemWithBlanks, itemCode}, {"Description", description, 0},     {"Serial no.", serialNumber, 80},
          {"Quantity", quantity, 50, figure}, {"Unit cost", unitCost, 60, figure}, {"Cost", rowCost, 70, figure}};
}

void Stock() {
  const Facts head = {{"Number", deliveryNumber, strong}, {"Date", deliveryDate}};
  // The goods go from one location to another, so these stand side by side in place of a
  // recipient. `Page::middle` sets the place of the second; without it both calls would ask for
  // the same place.
  Form("STOCK_MOVEMENT", FormKind::stockMovements, {207})
      .head("Stock movement", head)
      .beside("From", fromLocationAddress, fromLocationName)
      .beside("To", toLocationAddress, toLocationName, Page::middle)
      .paragraph("", comment)
      .rows(StockRows(unitCost), 28)
      .totals({{"Quantity", totalQuantity}, {"Total cost", totalCostOrPayment, strong}})
      .signatures({"Sent by", "Received by"});
  Form("STOCK_ISSUE", FormKind::stockIssues, {240})
      .head("Stock issue", head)
      .facts({{"From", fromLocationName}, wide, {"Comment", comment}})
      .rows(StockRows(unitCost), 32)
      .totals({{"Quantity", totalQuantity}, {"Total cost", totalCostOrPayment, strong}})
      .signatures({"Issued by", "Received by"});
  // Number, date, total quantity and unit cost come from other fields than on movements and
  // issues, though the headings are the same. Mind this when you copy a part from one form to
  // another.
  Form("GOODS_RECEIPT", FormKind::goodsReceipts, {210})
      .head(
          "Goods receipt",
          {{"Number", receiptNumber, strong}, {"Date", receiptOrPaymentDate}, {"Purchase order", purchaseOrderNumber}})
      .facts({{"Supplier", supplierOrPayeeName},
              wide,
              wide,
              {"Supplier no.", receiptSupplier},
              {"Location", location},
              {"Comment", comment},
              wide,
              {"Currency", currency}})
      .rows(StockRows(rowUnitCost), 30)
      .totals({{"Quantity", quantityReceived}, {"Total cost", totalCostOrPayment, strong}})
      .signatures({"Received by"});
  // Materials and products are rows of one table, so a row has a place for both quantities: for
  // cooking sets, stove and gas belong under `Used` and the finished set under `Made`.
  Form("PRODUCTION", FormKind::productions, {225})
      .head("Production", {{"Number", productionNumber, strong}, {"Date", productionDate}})
      .facts({{"Product", recipeName, strong},
              wide,
              {"Recipe", recipe},
              {"Quantity", totalQuantity, strong},
              {"Comment", textLines},
              wide,
              {"Location", locationName}})
      .rows({{"Item", itemWithBlanks, itemCode},
             {"Description", text, 0},
             {"Serial no.", assetSerialNumber, 80},
             {"Used", quantityConsumed, 50, figure},
             {"Made", quantityProduced, 50, figure},
             {"", unit, 34},
             {"Unit cost", unitCost, 60, figure}},
            32)
      .signatures({"Made by", "Checked by"});
}

void Work() {
  // In these rows `today` is the date of the row and `netSum` its amount, while on a statement
  // they are the date in the head and the total. The sum of hours is `totalQuantity` here but
  // `netSum` on the time sheet.
  Form("PROJECT", FormKind::projects, {215})
      .head("Project", {{"Code", projectCode, strong}})
      .recipient(nameAndAddress)
      .beside("Project", textLines, projectName)
      .facts(
          {{"Project leader", projectLeader}, {"Begins", startDate}, {"Ends", endDate}, {"Time of the period", period}})
      .rows({{"Date", today, 60},
             {"Person", timeRowUser, 44},
             {"Item", item, itemCode},
             {"Text", description, 0},
             {"Hours", quantity, 44, figure},
             {"Price", unitPrice, 56, figure},
             {"Amount", netSum, 66, figure}},
            28)
      .totals({{"Hours", totalQuantity}, {"Amount", total, strong}})
      .companyFoot();
  Form("TIME_SHEET", FormKind::timeSheets, {226})
      .head("Time sheet", {{"Number", documentNumber, strong}, {"Date", documentDate}})
      .paragraph("Comment", comment)
      .rows({{"Date", today, 60},
             {"Person", userCode, 44},
             {"Project", projectCode, 70},
             {"Item", item, itemCode},
             {"Text", textLines, 0},
             {"Hours", quantity, 50, figure}},
            34)
      .totals({{"Hours", netSum, strong}})
      .signatures({"Worked by", "Approved by"});
  Form("WORK_ORDER", FormKind::workOrders, {}) // no settings block: each work order has its form in a field
      .head("Work order", {{"Number", documentNumber, strong}, {"Date", workOrderDate}, {"Order no.", workOrderOrder}})
      .facts({{"Subject", workOrderSubject, strong},
              wide,
              {"Comment", comment},
              wide,
              {"Customer", orderCustomerName},
              wide,
              wide,
              {"Customer no.", orderCustomerCode},
              {"In charge", userCode}})
      .rows({{"Step", invoicesOrRowNumber, 34},
             {"Work", planTextOrInvoiceComment, 0},
             {"Begins", interestOrStartDate, 62},
             {"Ends", workOrderEndDate, 62},
             {"Planned", planAmount, 50, figure},
             {"Done", entryInterestOrAmount, 50, figure}},
            25, 20)
      .signatures({"Done by", "Approved by"});
}

// ---- labels ---------------------------------------------------------------------------------------------------------

// The sheets have three labels in a row. The program prints the form's fields on each label, but its fixed texts only
// once for each sheet. So labels have fields only.
constexpr int labelLeft = 20, labelTop = 12, labelWidth = 175, labelHeight = 91;

// The address gets the whole label as its box, from 20 to 195 across and from 12 to 103 down.
void AddressLabel(Page &&page) {
  page.block(fullNameAndAddress, {labelLeft, labelTop, labelWidth, labelHeight}, Style::address, 13);
}

// The parts stand below each other: the description from 12 to 34, the bars at 36 and the same
// code in plain characters at 62. The callers add their own fields from `labelTop + 62` on, which
// is 74, and must stay above the label's end at 103.
Page &ItemLabel(Page &&page) {
  return page.block(description, {labelLeft, labelTop, labelWidth, 22}, Style::strong, 11)
      .field(itemAsCode39, labelLeft - 6, labelTop + 24, labelWidth, Style::code39)
      .field(itemWithBlanks, labelLeft, labelTop + 50, labelWidth, Style::body);
}

void Labels() {
  AddressLabel(Form("CUSTOMER_LABELS", FormKind::customerLabels, {174}));
  AddressLabel(Form("CUSTOMER", FormKind::customerDocuments, {222}));
  ItemLabel(Form("ITEM_LABELS", FormKind::itemLabels, {209}))
      .field(salesPrice, labelLeft, labelTop + 62, labelWidth, Style::strong, alignRight);
  ItemLabel(Form("RECEIPT_LABEL", FormKind::goodsReceiptLabels, {212}))
      .field(serialNumber, labelLeft, labelTop + 62, labelWidth, Style::body)
      .field(receiptOrPaymentDate, labelLeft, labelTop + 74, labelWidth, Style::body);
  // These lines have their own places: the code at 12, the name from 30 to 54, the serial number
  // at 56 and the date at 69.
  Form("ASSET_LABELS", FormKind::assetLabels, {217})
      .field(assetCode, labelLeft, labelTop, labelWidth, Style::company)
      .block(assetName, {labelLeft, labelTop + 18, labelWidth, 24}, Style::address, 12)
      .field(assetSerialNumber, labelLeft, labelTop + 44, labelWidth, Style::body)
      .field(acquisitionDate, labelLeft, labelTop + 57, labelWidth, Style::body);
}

} // namespace

// The functions have the same type, so one list can hold them, and they run in its order. A new
// group of forms must be added here, or its forms are not stored. No block number occurs twice in
// these functions; if two forms named the same block, the later would take the place of the
// earlier.
void StoreForms() {
  for (const auto forms : {Invoices, Offers, Deliveries, Claims, Purchases, Cash, Stock, Work, Labels}) forms();
}
