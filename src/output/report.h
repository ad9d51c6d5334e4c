// How the body of a report is written:
//
//   void CustomerList(const RcVc &spec) {
//     using namespace texts::CustomerList;
//     Report report(Title);
//     report.line().label(0, Code).label(60, Name).labelRight(480, Balance);
//     report.rule();
//     m4val total = m4val::blank();
//     for (auto &customer : Walk(CustVc::By::Code).within(SplitRange(spec.SelText1)).breakable()) {
//       report.line().at(0, customer->Code).at(60, customer->Name).right(480, customer->Balance);
//       total += customer->Balance;
//     }
//     report.rule();
//     report.line().right(480, total);
//   }
//
// A column number from 10 on is a position on the page, which is 480 units wide. 0 is the left edge of the page, 1 the
// right edge, and 2 to 9 are positions that the report defines (`columns` in output/runs.h).
#pragma once

#include "database/records/records.h" // for the reports that include this file
#include "output/writer.h"

// What a click in the report window opens.
struct Link {
  enum Kind : int {
    nothing,
    generalLedger,      // opens the general ledger for the account in the text
    transaction,        // opens the ledger transaction whose number the text shows
    customerActivities, // lists the activities of the customer whose code was clicked
    userActivities,
    document, // opens the document that the text names, such as INV:10001
    // Link kinds from here to `expense` need `record`, the id of a record.
    projectTransaction,
    projectBudget,
    workToInvoice = 9, // opens the report on work to be invoiced
    order,
    // A project's margin has four parts: time, purchases, other work and orders. A click on one opens a list of its
    // amounts.
    projectTime,
    projectPurchases,
    projectOtherWork,
    projectOrders,
    project,
    purchaseInvoice,
    expense,
    ofRegister = 100, // 100 + register number: opens the record whose number or code was clicked
  } kind = nothing;
  std::int32_t record = -1; // id of a record, such as a project transaction for links of the kind workToInvoice
};
// Links a number or code to its record: a double click opens it. `.at(0, invoice.SerNr, LinkTo<InvoiceVc>)`
template <class T> constexpr Link LinkTo{static_cast<Link::Kind>(Link::ofRegister + T::number)};

// A line of a report. Usually it is written in one statement, and ends with it. A ReportLine in a variable ends with
// the scope of the variable, or when the next line begins.
class ReportLine {
public:
  ReportLine(const ReportLine &) = delete;
  ~ReportLine();

  ReportLine &at(int column, const FieldValue &value, Link link = {});
  ReportLine &right(int column, const FieldValue &value, Link link = {}); // the value ends at the column
  // On paper, a text that is too long for one line is wrapped between the two columns.
  ReportLine &between(int column, int lastColumn, const FieldValue &value, Link link = {});
  // Example: label(60, texts::CustomerList::Name) writes the word "Name" in the user's language.
  ReportLine &label(int column, int languageText);
  ReportLine &labelRight(int column, int languageText); // the text ends at the column

  // Leaves columns empty. This only has an effect in a text file: it writes empty fields, so that the values that
  // follow are in the right columns.
  ReportLine &skip(int columns);

  ReportLine &struck(bool struck = true); // a line goes through all values that follow

private:
  friend class Report;
  ReportLine(class Report &report, int height);
  ReportLine &put(Place place, const FieldValue &value, Link link);

  Report &report_;
  const int number_;
  bool struck_ = false;
};

// Starts a report with the header that every page has, and ends the report when destroyed. A heading, if there is one,
// replaces the title in the header.
class Report {
public:
  explicit Report(int title, std::string_view heading = {}) { RepTitle(title, heading); }
  explicit Report(std::string_view title, std::string_view heading = {}) { RepStartWithHeader(title, heading); }
  ~Report();
  Report(const Report &) = delete;

  ReportLine line(int height = 15) { return {*this, height}; } // a line without values is a gap
  void rule(RulePen pen = lightRule);                          // draws a rule across the page
  void rule(int column, int lastColumn, RulePen pen = blackRule);
  void newPage();
  void keepTogether(int lines); // starts a new page unless so many lines fit, so that a heading is not left alone
  // The lines from here to the next rule are column headings, and are repeated on every page. At the beginning of a
  // report this call is not needed.
  void headings();
  bool inHeadings() const { return inHeadings_; }
  // Names what the following lines belong to, such as an account. When they continue on a new page, the name is printed
  // there again.
  void goesOn(std::string_view name);
  void endsHere() { goesOn({}); }

  // The text of a report without lines, instead of "Nothing was found".
  void whenEmpty(int languageText) { emptyText_ = languageText; }
  // True when the report has only headings so far, and is not written to a text file. It then ends with a line that
  // says that nothing was found.
  bool saysItIsEmpty() const;

  // True when the user has broken off, or the output has failed. The body of the report should then return.
  bool stopped() const;

private:
  friend class ReportLine;
  void endLine(); // does nothing when no line is open
  void noteText() { (inHeadings_ ? hasHeadings_ : hasLines_) = true; }

  int lines_ = 0;
  int emptyText_ = 0; // the text of an empty report; 0: "Nothing was found"
  bool lineOpen_ = false, inHeadings_ = true;
  bool hasHeadings_ = false, hasLines_ = false; // a text was written in the headings, or below them
};
