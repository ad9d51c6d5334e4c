// What the bodies of reports are written with:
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
// Columns count from 0 to 480 across the page. 0 is the left edge, 1 the right one, and 2 to 9 are the places that the
// row of the report names (`columns` in output/runs.h).
#pragma once

#include "database/records/records.h" // what bodies read with
#include "output/writer.h"

// What a click in the report window opens.
struct Link {
  enum Kind : int {
    nothing,
    generalLedger,      // of the account that the text names
    transaction,        // of the ledger, by the number that the text shows
    customerActivities, // of the customer that the text names
    userActivities,
    document, // the text is a language text for its kind, ":" and its number
    // The others go by the record.
    projectTransaction,
    projectBudget,
    workToInvoice = 9, // like the project transaction
    order,
    projectTime, // four parts of a project's margins
    projectPurchases,
    projectOtherWork,
    projectOrders,
    project,
    purchaseInvoice,
    expense,
    ofRegister = 100, // and the number of the register: its record whose number or code the text shows
  } kind = nothing;
  std::int32_t record = -1;
};
// For what a line is about, and for what it names: `.at(0, invoice.SerNr, LinkTo<InvoiceVc>)`.
template <class T> constexpr Link LinkTo{static_cast<Link::Kind>(Link::ofRegister + T::number)};

// A line of a report. It ends with its statement or its scope, or when the next one begins.
class ReportLine {
public:
  ReportLine(const ReportLine &) = delete;
  ~ReportLine();

  ReportLine &at(int column, const FieldValue &value, Link link = {});
  ReportLine &right(int column, const FieldValue &value, Link link = {}); // ends there
  // On paper a long text goes on below, between the two columns.
  ReportLine &between(int column, int lastColumn, const FieldValue &value, Link link = {});
  // Texts of the language, by their names in texts/.
  ReportLine &label(int column, int languageText);
  ReportLine &labelRight(int column, int languageText);

  // So many columns without anything, so that in a text file, too, what follows stands in its own.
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

// A report from its start to its end, with the head that every page has. The heading stands there in place of the title
// when it is not empty.
class Report {
public:
  explicit Report(int title, std::string_view heading = {}) { RepTitle(title, heading); }
  explicit Report(std::string_view title, std::string_view heading = {}) { RepStartWithHeader(title, heading); }
  ~Report();
  Report(const Report &) = delete;

  ReportLine line(int height = 15) { return {*this, height}; } // with nothing on it, a gap
  void rule(RulePen pen = lightRule);                          // across the page
  void rule(int column, int lastColumn, RulePen pen = blackRule);
  void newPage();
  void keepTogether(int lines); // a new page unless so many fit, so that a heading is not left alone
  // The lines from here to the next rule are headings for what follows, and stand on every page. At its beginning a report
  // need not say so.
  void headings();
  bool inHeadings() const { return inHeadings_; }
  // What the lines that follow belong to, such as an account. When they go on over a page, it is named there again.
  void goesOn(std::string_view name);
  void endsHere() { goesOn({}); }

  // What a report without lines says in place of "Nothing was found".
  void whenEmpty(int languageText) { emptyText_ = languageText; }
  // There is nothing but headings so far, and people read them. A text file just ends there.
  bool saysItIsEmpty() const;

  // The user has broken the run off, or its output failed: a body that goes on only wastes time.
  bool stopped() const;

private:
  friend class ReportLine;
  void endLine(); // if one is open
  void noteText() { (inHeadings_ ? hasHeadings_ : hasLines_) = true; }

  int lines_ = 0;
  int emptyText_ = 0; // 0: "Nothing was found"
  bool lineOpen_ = false, inHeadings_ = true;
  bool hasHeadings_ = false, hasLines_ = false; // with something on them
};
