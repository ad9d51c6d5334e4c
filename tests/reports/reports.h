// Reports on the books of a company.
#pragma once

#include "output/medium.h"
#include "reports/tables.h"
#include "support/books.h"

#include <gmock/gmock.h>

class BooksReport : public testing::Test {
protected:
  BooksReport() { reports.add(LedgerReports()); }

  static void post(const tLongDate &date, std::initializer_list<TransactionVc::Row> rows) {
    auto transaction = NewTransaction(date, rows);
    ASSERT_EQ(InsertRecord(transaction), 0);
  }

  // What the report writes, a text for each line: the fields with a bar between them.
  static std::vector<std::string> linesOf(int report, const std::function<void(RcVc &)> &ask = {}) {
    currentRun = {.Media = textInMemory, .rn = static_cast<std::int16_t>(report)};
    currentRun.sStartDate = D(2005, 3, 1);
    currentRun.sEndDate = D(2005, 3, 31);
    currentRun.SerFrom = currentRun.SerTo = currentRun.SeqStart = -1;
    if (ask) ask(currentRun);
    RunReportWithOutput();

    std::vector<std::string> lines(1);
    for (const char c : TextInMemory())
      if (c == '\r')
        lines.emplace_back();
      else
        lines.back() += c == '\t' ? '|' : c;
    std::erase(lines, "");
    return lines;
  }

  Company company;
  Books books;
};
