// Runs reports in tests, and returns what they print.
#pragma once

#include "output/medium.h"
#include "registers/ObjectVc.h"
#include "reports/ledger/door.h"
#include "reports/purchase/door.h"
#include "reports/sales/door.h"
#include "reports/statements/door.h"
#include "reports/subledgers/door.h"
#include "support/books.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Ask = std::function<void(RcVc &)>;
using Lines = std::vector<std::string>;

// Call this after the company is open.
inline void PrepareReports() {
  JoinLedgerReports();
  JoinStatements();
  JoinSalesReports();
  JoinPurchaseReports();
  JoinSubLedgerReports();
  formats.dateOrder = 2; // 050301
  formats.dateSeparator = "";
  formats.fourDigitYear = 0;
  formats.dayWidth = formats.monthWidth = 1;
}

// Runs a report for March 2005 and returns its lines. The fields of a line have a bar between them.
inline Lines linesOf(int report, const Ask &ask = {}) {
  currentRun = {.Media = textInMemory, .rn = static_cast<std::int16_t>(report)};
  currentRun.sStartDate = D(2005, 3, 1);
  currentRun.sEndDate = D(2005, 3, 31);
  currentRun.SerFrom = currentRun.SerTo = currentRun.SeqStart = -1;
  currentRun.RcAmount1 = Blank;
  if (ask) ask(currentRun);
  RunReportWithOutput();

  Lines lines(1);
  for (const char c : TextInMemory())
    if (c == '\r')
      lines.emplace_back();
    else
      lines.back() += c == '\t' ? '|' : c;
  std::erase(lines, "");
  return lines;
}
// The lines that begin with one of `starts`.
inline Lines starting(std::initializer_list<std::string_view> starts, Lines lines) {
  std::erase_if(lines, [&](const std::string &line) {
    return std::ranges::none_of(starts, [&](std::string_view start) { return line.starts_with(start); });
  });
  return lines;
}

// Prints a report and returns its pages.
inline const auto &pagesOf(Company &company, int report, const Ask &ask) {
  linesOf(report, [&](RcVc &spec) {
    spec.Media = Medium::printer;
    ask(spec);
  });
  return company.screen.printers.jobs.back()->pages;
}

inline Lines without(std::size_t headings, const Lines &lines) { return {lines.begin() + headings, lines.end()}; }

inline TransactionVc::Row WithVAT(TransactionVc::Row row, std::string_view code = "1") {
  row.VATCode = code;
  return row;
}
inline TransactionVc::Row StruckOut(TransactionVc::Row row) {
  row.Excluded = 1;
  return row;
}
// A row that notes a change: the transaction was changed on `day` and had the date `dateBefore` until then.
inline TransactionVc::Row Changed(const tLongDate &day, const tLongDate &dateBefore) {
  TransactionVc::Row row{};
  RowAs<TransactionVc::ChangeRow>(row) = {.RowKind = 2, .FirstDate = day, .DateCode = "EVA", .IndexDate = dateBefore};
  return row;
}

class BooksReport : public testing::Test {
protected:
  BooksReport() { PrepareReports(); }

  static void post(const tLongDate &date, std::initializer_list<TransactionVc::Row> rows, std::string_view text = {}) {
    auto transaction = NewTransaction(date, rows);
    transaction->TransText = text;
    transaction->RegDate = date;
    ASSERT_EQ(InsertRecord(transaction), 0);
  }
  static void addObject(std::string_view code, std::string_view type = {}) {
    Record<ObjectVc> object;
    object->Code = code;
    object->OTCode = type;
    StoreRecord(object);
  }

  Company company;
  Books books;
};
