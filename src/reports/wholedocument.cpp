/*
 * Lays out one document of a journal as a head, item rows and sums, at fixed positions that the
 * headings share. Headings come first; then each document needs PrintHead, PrintRow for its rows
 * and PrintSums, in that order. The HeadOf overloads turn records into the common head, whose
 * views require the record to stay alive while it is printed.
 */
#include "reports/wholedocument.h"

#include "texts/InvoiceJournal.h"

using namespace texts::InvoiceJournal;

// The positions must stay equal to those in the first line of PrintHead, or headings and values no
// longer line up.
void PrintHeadHeadings(Report &report, const HeadHeadings &headings) {
  auto line = report.line();
  line.label(0, No).label(50, headings.kind).label(130, Date).label(200, headings.secondDate);
  line.label(260, headings.reference).label(370, headings.order);
}

void PrintHeadings(Report &report, const HeadHeadings &headings) {
  PrintHeadHeadings(report, headings);
  auto line = report.line();
  line.label(20, Item).labelRight(124, Quantity).label(130, Text);
  line.labelRight(350, Price).labelRight(380, Discount).labelRight(documentSumColumn, Sum).labelRight(1, VAT);
  report.rule();
}

void PrintHead(Report &report, const DocumentHead &head) {
  // Has to come before the first line, so that a head does not begin at the very foot of a page.
  report.keepTogether(6);
  auto line = report.line();
  line.at(0, head.number, head.link).label(50, head.kind);
  line.at(130, head.date).at(200, head.secondDate).at(260, head.reference).at(370, head.order);
  if (head.mark) line.labelRight(1, head.mark);
  report.line().at(50, head.partner).at(200, head.name);
  if (!head.ourContact.empty() || !head.theirContact.empty())
    report.line().at(50, head.ourContact).at(200, head.theirContact);
  // Empty address lines are left out and the next one moves up, so a head has no gaps.
  for (const std::string_view address : head.address)
    if (!address.empty()) report.line().at(200, address);
  if (!head.deliveredTo.empty()) report.line().right(documentSumColumn, head.deliveredTo);
  // Its counterpart is endsHere() in PrintSums, so a head should be followed by its sums.
  report.goesOn(std::to_string(head.number) + "  " + std::string(head.name));
}

void PrintRow(Report &report, const DocumentRow &row) {
  report.keepTogether(3); // room for this row and the sums, in case it is the last row
  auto line = report.line();
  line.at(20, row.item).right(124, {row.quantity, ftDec3}).between(130, 300, row.text);
  line.right(350, {row.price, ftDec23}).right(380, {row.discount, ftDec1});
  line.right(documentSumColumn, row.sum).right(1, row.vatCode);
}

void PrintSums(Report &report, const DocumentSums &sums) {
  // Runs from 380, where the discounts end, to 450, and so covers just the sum column.
  report.rule(380, documentSumColumn);
  auto line = report.line();
  line.label(20, sums.note).right(124, {sums.quantity, ftDec3}).label(205, Net).right(280, sums.net);
  line.label(295, VAT).right(370, sums.vat).right(documentSumColumn, sums.total).right(1, sums.currency);
  report.endsHere();
  report.rule();
}

// The two-argument call selects the template for the fields that sales documents share; only what
// is particular to quotations is added here.
DocumentHead HeadOf(const Record<QTVc> &quotation) {
  DocumentHead head = HeadOf(*quotation, quotation->TransDate);
  head.secondDate = quotation->ValidDate;
  head.reference = quotation->InquiryNr;
  return head;
}

DocumentHead HeadOf(const Record<OrderVc> &order) {
  DocumentHead head = HeadOf(*order, order->OrdDate);
  head.link = {Link::order, order.id};
  head.reference = order->CustOrdNr;
  return head;
}

// Purchase orders name their partner fields differently, so the template does not fit. The
// initializers must follow the order of declaration; fields left out keep their defaults.
DocumentHead HeadOf(const Record<POVc> &order) {
  return {.number = order->SerNr,
          .date = order->TransDate,
          .partner = order->VECode,
          .name = order->VEName,
          .ourContact = order->OurContact,
          .theirContact = order->VEContact,
          .address = {order->Addr1, order->Addr2, order->Addr3}};
}
