// Makes forms for tests, and reads what was printed.
#pragma once

#include "blocks/InvoiceFormBlock.h"
#include "database/records/records.h"
#include "documents/forms/drawing.h"
#include "lists/documents.h"
#include "output/runs.h"
#include "support/desktop.h"
#include "windows/jobs/specifications.h"

#include <map>

using Texts = std::vector<std::string>;

// A form with these fields side by side and their rows below each other, so that a page reads as a table.
inline Record<DocVc> FormWith(std::string_view name, const std::vector<int> &codes) {
  Record<DocVc> form(DocVc{.Code = name});
  for (int left = 0; const int code : codes) {
    AddRow(*form, {.Kind = FormElement::field,
                   .Left = left,
                   .Right = left + 100,
                   .Bottom = 10,
                   .RowStep = 10,
                   .FieldCode = static_cast<std::int16_t>(code)});
    left += 100;
  }
  return form;
}

inline void Keep(Record<DocVc> form) { InsertOrUpdateRecord(DocVc::number, form.buffer(), true); }

template <class Row> void StoreRows(BlockNumber block, const std::vector<Row> &rows) {
  const OwnedHandle handle(M4NewHandle(rows.size() * sizeof(Row)));
  std::ranges::copy(rows, HandleItems<Row>(handle.get()).begin());
  StoreBlockHandle(block, handle.get());
}

inline InvoiceFormBlock Entry(std::string_view form, int copy = -1, std::string_view language = {}, int series = -1) {
  return {.LangCode = language, .SerNr = series, .Form = form, .CopyNr = copy};
}

// Makes all kinds of documents print on this form.
inline void PrintAllOn(std::string_view form) {
  for (const BlockNumber block : {140, 141, 142, 143, 144, 146, 147, 148, 151, 154, 157, 158, 160, 174, 178, 180, 183,
                                  184, 185, 207, 209, 210, 212, 215, 217, 221, 222, 225, 226, 228, 229, 230, 235, 240})
    StoreRows(block, std::vector{Entry(form)});
}
inline void PrintAllOn(Record<DocVc> form) {
  PrintAllOn(form->Code);
  Keep(std::move(form));
}

// Prints a batch of documents with the specification that its window proposes, after `change` has edited it.
inline void RunBatch(
    int type, std::string_view range, const std::function<void(RcVc &)> &change = [](RcVc &) {}) {
  currentRun =
      ProposedSpecification(*std::ranges::find(TheLanguage().documents, type, &JobEntry::number), Medium::printer);
  currentRun.SelText1 = range;
  change(currentRun);
  RunReportWithOutput();
}

// The lines of a page from top to bottom, with "|" between the texts of a line. A stamp comes first.
inline Texts LinesOn(const desk::ScreenlessSurface &page) {
  std::map<int, std::multimap<int, std::string>> byPlace;
  for (const desk::DrawnText &text : page.texts)
    byPlace[text.font.angle ? -1 : text.at.y].emplace(text.at.x, text.text);
  Texts lines;
  for (const auto &[y, texts] : byPlace) {
    std::string &line = lines.emplace_back();
    for (const auto &[x, text] : texts) line += (line.empty() ? "" : "|") + text;
  }
  return lines;
}

// The pages that were printed since the last call.
inline std::vector<Texts> TakePages(TestDesktop &screen) {
  std::vector<Texts> pages;
  for (const auto &job : std::exchange(screen.printers.jobs, {}))
    for (const auto &page : job->pages)
      if (!job->cancelled) pages.push_back(LinesOn(*page));
  return pages;
}

inline Texts TakeFirstLines(TestDesktop &screen) {
  Texts lines;
  for (const Texts &page : TakePages(screen)) lines.push_back(page.empty() ? "" : page.front());
  return lines;
}
