#include "documents/forms/job.h"

#include "core/needs.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/network/readahead.h"
#include "database/records/records.h"
#include "definitions/convert.h"
#include "documents/forms/choice.h"
#include "documents/forms/drawing.h"
#include "messages/Common.h"
#include "output/runs.h"
#include "output/serving.h"
#include "output/writer.h"
#include "registers/PageSetupVc.h"
#include "texts/Documents.h"

namespace {

// A form: its elements, and settings such as the number of copies.
struct Form {
  Record<DocVc> settings, elements;
  std::optional<FormDrawing> drawing; // draws `elements`
};

std::unique_ptr<Form> ReadForm(const Str<20> &name) {
  if (name.size() < name.capacity) Expect<DocVc>(name.str() + "_");
  auto read = std::make_unique<Form>(Form{.elements = Find<DocVc>(name)});
  Form &form = *read;
  // The form INV can have its settings in a second record, INV_.
  if (name.size() < name.capacity) form.settings = Find<DocVc>(name.str() + "_");
  if (!form.settings) form.settings = form.elements;
  // The settings can name another form (FormRef), whose elements are then printed.
  const Str<20> source = form.settings->FormRef.empty() ? name : AsCode(form.settings->FormRef);
  if (source != name) form.elements = Find<DocVc>(source);
  if (form.elements && form.elements->DocName.empty()) {
    form.drawing.emplace(*form.elements);
    return read;
  }
  FailRun(msg::CannotFindOrOpen, source);
  return {};
}

// Returns null if the form does not exist, after a message. A client has to ask its server for each form and style. So
// the forms stay in memory until the job has printed its last document.
const Form *LoadForm(const Str<20> &name) {
  using Forms = std::map<std::string, std::unique_ptr<Form>>;
  std::shared_ptr<void> &common = DocumentBatch::Common();
  if (!common) common = std::make_shared<Forms>();
  std::unique_ptr<Form> &form = (*static_cast<Forms *>(common.get()))[name.str()];
  if (!form) form = ReadForm(name);
  return form.get();
}

int RowsPerPage(const Form &form) {
  constexpr int usual = 20;
  for (const int rows : {int(form.elements->PageRows), int(form.settings->PageRows),
                         TextToInt(GetLangText(texts::Documents::RowsOnPage))})
    if (rows > 0) return rows;
  return usual;
}

struct CopyMarks {
  std::string_view text, pageCode;
};
CopyMarks MarksOfCopy(const DocVc &form, int copy) {
  switch (copy) {
  case 1: return {form.CopyText1, form.PageCode1};
  case 2: return {form.CopyText2, form.PageCode2};
  case 3: return {form.CopyText3, form.PageCode3};
  case 4: return {form.CopyText4, form.PageCode4};
  case 5: return {form.CopyText5, form.PageCode5};
  default: return {};
  }
}

// Returns how many of these lines are printed on the next page. The lines of one row stay together, unless they do not
// fit on a page.
std::size_t EndOfPage(std::span<const DocLine> lines, std::size_t room) {
  if (lines.size() <= room) return lines.size();
  std::size_t end = room;
  while (end > 0 && lines[end].part > 0) end--;
  return end > 0 ? end : room;
}

std::vector<DocPage> PagesOf(std::span<const DocLine> lines, int rowsPerPage) {
  std::vector<DocPage> pages;
  do {
    const std::size_t end = EndOfPage(lines, rowsPerPage);
    pages.push_back({.number = static_cast<int>(pages.size()) + 1, .lines = lines.first(end)});
    lines = lines.subspan(end);
  } while (!lines.empty());
  for (DocPage &page : pages) page.count = static_cast<int>(pages.size());
  return pages;
}

void PrintPages(const DocValues &document, const Form &form, int copies) {
  const DocVc &settings = *form.settings;
  const LinePrinterPage characters{settings.LPLines > 0 ? settings.LPLines : LinePrinterPage().lines, settings.LPValue1,
                                   settings.LPValue2, settings.FormFeed == 1};
  const std::vector<DocLine> lines = form.drawing->linesOf(document);
  const int onPage = std::min(RowsPerPage(form), form.drawing->linesOnPaper(document));
  for (int copy = 1; copy <= copies; copy++)
    for (DocPage page : PagesOf(lines, onPage)) {
      if (PollUserBreak()) return;
      const CopyMarks marks = MarksOfCopy(settings, copy);
      page.copyText = marks.text;
      RepDocStartPage(marks.pageCode);
      RepDocPageLines(characters);
      form.drawing->draw(document, page);
      RepDocEndPage();
    }
}

// Prints the document on one form. Each form is a print job of its own.
bool PrintOnForm(const DocValues &document, const FormChoice &choice, bool once) {
  Expect<PageSetupVc>(CurrentUserCode(), OwnPlatformCode, document.type);
  const Form *form = LoadForm(choice.form);
  if (!form) return false;
  const OutputAtWorkstation workstation(choice.user);
  const std::int16_t medium = currentRun.Media; // restored below, as RepDocOpen may change it
  RepPageSetup(document.type);
  documentRecipient = document.recipient;
  const bool opened = RepDocOpen(document.type, form->settings->AskPrinter == 1, document.title, choice.port);
  formats.grouping = currentRun.Media != Medium::textFile;
  if (opened) PrintPages(document, *form, once ? 1 : std::max<int>(form->settings->Copies, 1));
  RepDocClose();
  const bool isOnlyShown = std::exchange(currentRun.Media, medium) == Medium::window;
  if (!opened || userBreak) return false;
  if (!isOnlyShown) DocumentBatch::NotePrinted(document.title);
  return true;
}

} // namespace

bool DocPrintJob(const DocValues &document) {
  const DocumentBatch batch;
  const ReadAhead ahead;
  if (batch.hasEnded()) return false;
  for (int copy = 1; const auto choice = DocChooseForm(document.form, copy); copy++)
    if (!PrintOnForm(document, *choice, copy == 1 && document.withoutCopies)) {
      batch.end();
      return false;
    }
  return true;
}
