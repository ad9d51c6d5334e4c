/*
 * Turns chained calls on report lines into calls of the Rep functions. A Report has at most one
 * open line: a new line, a rule, a page break or headings close the one before. Values and labels
 * go out as soon as they are put on a line, and the destructor of the Report closes the last line
 * and ends the report.
 */
#include "output/report.h"

#include "core/userbreak.h"
#include "messages/Reports.h"
#include "output/medium.h"
#include "output/runs.h"

// ---- lines ----------------------------------------------------------------------------------------------------------

ReportLine::ReportLine(Report &report, int height) : report_(report), number_(++report.lines_) {
  report.endLine();
  report.lineOpen_ = true;
  RepBeginLine(height);
}
ReportLine::~ReportLine() {
  if (report_.lines_ == number_) report_.endLine();
}

ReportLine &ReportLine::put(Place place, const FieldValue &value, Link link) {
  place.struck = struck_;
  place.linkKind = link.kind;
  place.link = link.record;
  report_.noteText();
  RepValueAt(place, value);
  return *this;
}
ReportLine &ReportLine::at(int column, const FieldValue &value, Link link) {
  return put({.column = column}, value, link);
}
ReportLine &ReportLine::right(int column, const FieldValue &value, Link link) {
  return put({.column = column, .alignment = 1}, value, link);
}
ReportLine &ReportLine::between(int column, int lastColumn, const FieldValue &value, Link link) {
  return put({.column = column, .lastColumn = lastColumn}, value, link);
}

ReportLine &ReportLine::label(int column, int languageText) {
  report_.noteText();
  RepLangText(column, 0, languageText, 0);
  return *this;
}
ReportLine &ReportLine::labelRight(int column, int languageText) {
  report_.noteText();
  RepLangText(column, 0, languageText, 1);
  return *this;
}

ReportLine &ReportLine::skip(int columns) {
  while (columns-- > 0) at(0, "");
  return *this;
}

// Affects the values put on this line from now on, but not its labels, which do not use struck_.
ReportLine &ReportLine::struck(bool struck) {
  struck_ = struck;
  return *this;
}

// ---- reports --------------------------------------------------------------------------------------------------------

Report::~Report() {
  if (saysItIsEmpty()) line().label(0, emptyText_ ? emptyText_ : msg::NothingFound);
  endLine();
  RepEnd();
}

bool Report::saysItIsEmpty() const {
  const MediumKind *medium = FindMedium(currentRun.Media);
  // After headings() only the headings count here, until a rule or goesOn() switches back to the
  // lines.
  return medium && medium->forPeople && !(inHeadings_ ? hasHeadings_ : hasLines_);
}

void Report::endLine() {
  if (lineOpen_) RepEndLine();
  lineOpen_ = false;
}

void Report::rule(RulePen pen) {
  endLine();
  inHeadings_ = false;
  RepRule(1, pen);
}
void Report::rule(int column, int lastColumn, RulePen pen) {
  endLine();
  inHeadings_ = false;
  RepRuleBetween(column, lastColumn, pen);
}
void Report::newPage() {
  endLine();
  RepPageBreak();
}

// Asks for a height of 15 for each line, so 4 lines need 60. lineOpen_ stays false, so the next
// endLine() closes nothing.
void Report::keepTogether(int lines) {
  endLine();
  // Starts a new page if the next `lines` lines do not fit. Writes no line, as RepEndLine is not called.
  RepBeginLine(lines * 15);
}

void Report::headings() {
  endLine();
  inHeadings_ = true;
  RepHeaderFinish();
}

void Report::goesOn(std::string_view name) {
  endLine();
  inHeadings_ = false;
  RepSetHeaderLeft(goingOnLine, name);
}

bool Report::stopped() const { return userBreak; }
