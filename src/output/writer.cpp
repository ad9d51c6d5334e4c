#include "output/writer.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "definitions/language.h"
#include "output/findings.h"
#include "output/header.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "output/selections.h"
#include "output/serving.h"
#include "texts/Log.h"

int reportLineHeight = 0;
std::uint32_t writtenCount = 0;

ReportCalls &TheReport() { return clientReport ? *clientReport : LocalReport(); }

// ---- a report -------------------------------------------------------------------------------------------------------

static void StartWithTitle(std::string_view title) {
  writtenCount++;
  M4Log(texts::Log::Report, title);
  // A report without a title still needs a name in the printer's queue: the one in the list of reports.
  TheReport().start(title.empty() ? ListedName(currentRun) : std::string(title), true);
  RepClearHeader();
}

void RepTitle(int languageText, std::string_view heading) { RepStartWithHeader(GetLangText(languageText), heading); }
void RepStartWithHeader(std::string_view title, std::string_view heading) {
  StartWithTitle(title);
  if (!title.empty()) ReportHeaderLines(title, heading);
  SelectionSummaryLines(currentRun);
  RepHeaderFinish();
}
void RepStartWithHeaderNoSelection(std::string_view title) {
  StartWithTitle(title);
  ReportHeaderLines(title, {});
}
void RepStart(std::string_view title) { TheReport().start(title, false); }
void RepEnd() { TheReport().end(); }

void RepClearHeader() { TheReport().clearHeader(); }
void RepSetHeaderLeft(int line, std::string_view text) { TheReport().headerLeft(line, text); }
void RepSetHeaderRight(int line, std::string_view text) { TheReport().headerRight(line, text); }
void RepHeaderFinish() { TheReport().headerDone(); }

// ---- lines ----------------------------------------------------------------------------------------------------------

void RepBeginLine(int height) {
  reportLineHeight = height;
  TheReport().beginLine(height);
}
void RepEndLine() { RepLineFeed(reportLineHeight); }
void RepLineFeed(int height) { TheReport().lineFeed(height); }

void RepText(int column, int linkKind, std::string_view text, int alignment) {
  TheReport().text({.column = column, .alignment = alignment, .linkKind = linkKind}, text, true);
}
void RepLangText(int column, int linkKind, int languageText, int alignment) {
  TheReport().languageText({.column = column, .alignment = alignment, .linkKind = linkKind}, languageText);
}
void RepValueAt(int column, int linkKind, const FieldValue &value, int alignment) {
  RepValueAt({.column = column, .alignment = alignment, .linkKind = linkKind}, value);
}
void RepValueAt(const Place &place, const FieldValue &value) { TheReport().value(place, value, true); }

void RepRule(int lastColumn, int pen) { TheReport().rule(lastColumn, pen); }
void RepRuleBetween(int column, int lastColumn, int pen) { TheReport().ruleBetween(column, lastColumn, pen); }
void RepPageBreak(bool last) { TheReport().pageBreak(last); }

// ---- text files -----------------------------------------------------------------------------------------------------

void RepFieldValue(const FieldValue &value) {
  writtenCount++;
  TheReport().value({}, value, false);
}
str255 RepFormatFixedField(const FieldValue &value, int width, char fill, int alignment) {
  const std::size_t size = std::clamp<int>(width, 0, str255::capacity);
  const str255 text = value.shown().view().substr(0, size);
  return alignment == 1 ? PStrPadLeft(text, fill, size) : PStrPadRight(text, fill, size);
}
void RepFileField(std::string_view text) {
  writtenCount++;
  TheReport().fileText(text);
}
void RepEndFileLine() { TheReport().endFileLine(); }
void RepNextFile(int number) { TheReport().nextFile(number); }
void RepStatusText(std::string_view text, int line) { TheReport().statusText(text, line); }

// ---- paper ----------------------------------------------------------------------------------------------------------

void RepPageSetup(int number) {
  ReportCalls &report = TheReport();
  // Uses the printer settings of the user at the computer that prints.
  report.pageSetup(LoadPageSetup(number, report.platformCode(), UserAtOutput()));
}

int RepPlatformCode() { return TheReport().platformCode(); }
