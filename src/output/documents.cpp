#include "output/documents.h"

#include "core/drawing.h"
#include "core/files.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/records.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "output/characterpage.h"
#include "output/findings.h"
#include "output/lineprinter.h"
#include "output/medium.h"
#include "output/needs.h"
#include "output/reportwindow.h"
#include "output/runs.h"
#include "output/textfile.h"
#include "texts/Log.h"
#include "texts/Program.h"
#include "values/Country.h"

#include <cctype>
#include <map>
#include <set>

DocumentRecipient documentRecipient;

static DocumentCalls &TheDocument() { return clientDocument ? *clientDocument : LocalDocument(); }

bool RepDocOpen(int document, bool ask, std::string_view title, std::string_view destination) {
  writtenCount++;
  return TheDocument().open(document, ask, title, destination);
}
void RepDocClose() { TheDocument().close(documentRecipient); }
void RepDocStartPage(std::string_view code) { TheDocument().startPage(code); }
void RepDocEndPage() { TheDocument().endPage(); }
void RepDocPageLines(const LinePrinterPage &page) { TheDocument().pageLines(page); }
void RepDocText(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment,
                bool clip) {
  TheDocument().text(text, box, style, row, alignment, clip);
}
void RepDocLine(const FormBox &box, const m4val &width) { TheDocument().line(box, width); }
void RepDocFrame(const FormBox &box, const m4val &width) { TheDocument().frame(box, width); }
void RepDocPicture(Handle bitmap, const FormBox &box, bool stretch, int medium) {
  TheDocument().picture(bitmap, box, stretch, medium);
}
void RepDocEps(Handle eps, const FormBox &box, const FormBox &bounds, std::string_view file) {
  TheDocument().eps(eps, box, bounds, file);
}
void RepDocStamp(int languageText) { TheDocument().stamp(languageText); }
void RepDocStampOption(int form, int width, int height) { TheDocument().stampOption(form, width, height); }

// ---- batches --------------------------------------------------------------------------------------------------------

struct DocumentBatch::State {
  int medium = Medium::printer; // the medium that the user has chosen
  int preview = 0;              // the window that shows the pages, 0: none
  bool asks = false, ended = false, showsProgress = false;
  std::optional<desk::PageSetup> printer; // the printer settings that the user chose in the dialog
  bool holdsPrintJob = false, holdsTextFile = false;
  std::vector<std::function<void()>> whenComplete;
  std::set<int> toTell;
  std::string first, last; // titles of the first and last printed document, for the log
  int printed = 0;
  std::shared_ptr<void> common;

  void log() const {
    if (printed == 0) return;
    const std::string all = first == last ? first : first + " ... " + last;
    M4Log(texts::Log::Printed, printed == 1 ? all : all + " (" + std::to_string(printed) + ")");
  }
};

// Calls the functions in groups of 100, and commits what each group stores. A commit for every function would take
// longer than the printing. One commit for all would need as much memory as all their records.
static void DoInHolds(std::span<const std::function<void()>> works) {
  constexpr std::size_t together = 100;
  for (std::size_t first = 0; first < works.size(); first += together) {
    const DbUpdate hold;
    for (const auto &work : works.subspan(first, std::min(together, works.size() - first))) work();
  }
}

DocumentBatch::DocumentBatch(bool askPrinter, int medium) {
  if (open) return; // this batch joins the one that exists
  own_ = std::make_unique<State>(State{.medium = medium, .asks = askPrinter});
  open = own_.get();
  userBreak = false;
}

DocumentBatch::~DocumentBatch() {
  if (!own_) return;
  open = nullptr;
  if (own_->holdsPrintJob) FinishPrinting();
  if (own_->preview) ShowDocument(own_->preview);
  if (own_->holdsTextFile) {
    outputFile.finish(!userBreak);
    CloseOutputFile();
  }
  // If the batch was broken off, its incomplete file is deleted, so none of its documents was printed.
  if (userBreak && (own_->holdsPrintJob || own_->holdsTextFile)) own_->printed = 0;
  if (!userBreak) DoInHolds(own_->whenComplete);
  if (own_->showsProgress) CloseProgressWindow();
  own_->log();
  if (!userBreak || own_->printed)
    for (const int message : own_->toTell) ShowLangMessage(message);
}

std::shared_ptr<void> &DocumentBatch::Common() { return open->common; }

void DocumentBatch::NotePrinted(std::string_view title) {
  if (open->medium == Medium::window) return;
  if (open->printed++ == 0) open->first = title;
  open->last = title;
}

void DocumentBatch::end() const { open->ended = true; }
bool DocumentBatch::hasEnded() const { return open->ended || userBreak; }

void DocumentBatch::WhenPrinted(std::function<void()> work) {
  if (open && open->medium == Medium::window) return;
  // Work that needs the finished print job or file waits until the batch ends.
  if (open && (open->holdsPrintJob || open->holdsTextFile)) return open->whenComplete.push_back(std::move(work));
  work();
}

void DocumentBatch::TellAtEnd(int message) {
  if (open->medium != Medium::window) open->toTell.insert(message);
}

bool StartPrinting(std::string_view title, bool ask, bool isDocument) {
  const auto start = isDocument ? StartDocPrintJob : StartReportPrintJob;
  DocumentBatch::State *batch = DocumentBatch::open;
  if (!batch) return start(title, pageSetupOfRun, ask);
  if (batch->holdsPrintJob) return ContinuePrintJob(isDocument), true;
  if (batch->printer) return start(title, *batch->printer, false);
  if (!start(title, pageSetupOfRun, ask || batch->asks)) return false;
  batch->printer = PrinterChosen();
  return true;
}

void EndPrinting() {
  DocumentBatch::State *batch = DocumentBatch::open;
  // A file gets all documents of the batch. On paper, each document is a print job of its own.
  const bool wasHeld = batch && std::exchange(batch->holdsPrintJob, IsPrintingToFile() && !userBreak);
  if (batch && batch->holdsPrintJob) return;
  // After Esc, the file is not written. So its documents must not be marked as printed, which `whenComplete` would do.
  if (batch) batch->whenComplete.clear();
  if (wasHeld) batch->printed = 0;
  FinishPrinting();
}

// ---- destinations ---------------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view ports[] = {"LPT1", "LPT2", "LPT3", "LPT4", "COM1", "COM2", "COM3", "COM4", "1", "5"};

// Replaces each backslash and digit, such as \7, by the control byte of that number.
std::string Decoded(std::string_view text) {
  std::string bytes;
  for (std::size_t i = 0; i < text.size(); i++) {
    if (text[i] != '\\')
      bytes += text[i];
    else if (i + 1 < text.size() && IsDigit(text[i + 1]))
      bytes += static_cast<char>(text[++i] - '0');
  }
  return bytes;
}

struct Destination {
  int medium;
  str255 port;       // the port of a line printer
  std::string first; // bytes to send to the line printer before each page
  bool cashRegister = false;
};

Destination DestinationOf(std::string_view text) {
  const bool cashRegister = text.starts_with('K');
  if (cashRegister) text.remove_prefix(1);
  if (currentRun.Media == replyText || text == "F") return {replyText};
  if (currentRun.Media == Medium::textFile && outputFile.isOpen()) return {Medium::textFile};
  const int chosen = DocumentBatch::open ? DocumentBatch::open->medium : int(Medium::printer);
  if (chosen == Medium::window) return {Medium::window};
  if (text.empty() && chosen == Medium::linePrinter) return {Medium::linePrinter, PrinterPortChoice().name, {}};
  if (text.empty() || text == "P") return {Medium::printer};
  if (text == "S") return {Medium::window};
  if (text == "0") return {documentFile};
  for (const std::string_view port : ports) {
    if (!text.starts_with(port)) continue;
    std::string_view rest = text.substr(port.size());
    // The text only begins like the port's name: LPT10 is not LPT1.
    if (!rest.empty() && std::isalnum(static_cast<unsigned char>(rest[0]))) continue;
    // Control bytes for the printer may follow the port's name, such as `LPT1 \7`. A blank or another character may
    // separate them.
    if (!rest.starts_with('\\')) rest = rest.substr(std::min<std::size_t>(rest.size(), 1));
    return {Medium::linePrinter, port, Decoded(rest), cashRegister};
  }
  return {currentRun.Media, text, {}, cashRegister};
}

// Writes a page to a text file: texts at the same height become the fields of one line.
class PageOfTexts {
public:
  void put(const FormBox &box, std::string_view text) {
    const desk::Box place = box.pixels();
    lines_[place.top].emplace(place.left, text);
  }
  void write() {
    for (const auto &[top, texts] : std::exchange(lines_, {})) {
      for (const auto &[left, text] : texts) outputFile.field(text);
      outputFile.endLine();
    }
    outputFile.endLine();
  }

private:
  std::map<int, std::multimap<int, std::string>> lines_;
};

class Local final : public DocumentCalls {
public:
  bool open(int, bool ask, std::string_view coded, std::string_view destination) override {
    userBreak = false;
    DocumentBatch::State *batch = DocumentBatch::open;
    const str255 title = ExpandCodedText(coded);
    const Destination chosen = DestinationOf(destination);
    currentRun.Media = static_cast<std::int16_t>(chosen.medium);
    firstBytes_ = chosen.first;
    if (chosen.medium == Medium::linePrinter) printerPort = {chosen.port, chosen.cashRegister};
    switch (chosen.medium) {
    case Medium::printer:
      ShowProgressText(GetLangText(texts::Program::PreparingTheOutput));
      if (!StartPrinting(title, ask, true)) userBreak = true;
      return !userBreak;
    case Medium::window:
      SetDocumentOrigin(0, 0);
      preview_ = batch && batch->preview ? batch->preview : OpenDocumentWindow(title);
      if (batch) batch->preview = preview_;
      return preview_ != 0;
    case Medium::linePrinter: SetDocumentOrigin(0, 0); [[fallthrough]];
    case documentFile: ShowProgressText(title); return true;
    default: return true;
    }
  }
  void close(const DocumentRecipient &) override {
    DocumentBatch::State *batch = DocumentBatch::open;
    if (batch) {
      batch->holdsTextFile |= currentRun.Media == Medium::textFile;
      batch->showsProgress = true;
    }
    if (currentRun.Media == Medium::printer) EndPrinting();
    if (preview_ && !batch) ShowDocument(preview_);
    preview_ = 0;
    printerPort.cashRegister = false;
    if (!batch) CloseProgressWindow();
    formats.grouping = false;
  }

  void startPage(std::string_view) override {
    if (currentRun.Media == Medium::printer) PrintStartPage();
    if (preview_) AddDocumentPage(preview_);
    if (currentRun.Media != Medium::linePrinter) return;
    OpenLinePrinter();
    if (!firstBytes_.empty()) WriteToLinePrinter(firstBytes_);
    page_.emplace(GetCountryCode() == Country::iceland ? 130 : 120, lines_.lines);
  }
  void endPage() override {
    if (currentRun.Media == Medium::printer) PrintEndPage();
    if (currentRun.Media == Medium::textFile) texts_.write();
    if (!page_) return;
    for (int line = 0; line < page_->lines(); line++) {
      WritePrinterLine(page_->line(line), 0);
      WriteToLinePrinter("\r\n");
    }
    if (lines_.formFeed) WriteToLinePrinter("\f");
    page_.reset();
    ClosePrinterPort();
  }
  void pageLines(const LinePrinterPage &page) override {
    lines_ = page;
    if (page_) page_->setLines(page.lines);
  }

  void text(std::string_view coded, const FormBox &box, const StyleVc &style, FormRow row, int alignment,
            bool clip) override {
    const str255 text = ExpandCodedText(coded);
    const std::string face = style.Font2.str();
    const DocFont font{.face = face, .size = style.FontSize2, .style = style.FontStyle2};
    const FormBox place = box.moved(0, row.row * row.height);
    if (currentRun.Media == Medium::printer) PrintDocText(text, place, font, alignment, clip);
    if (currentRun.Media == Medium::textFile) texts_.put(place, text);
    if (currentRun.Media == Medium::window)
      show(place, [=, size = font.size](const FormBox &box) {
        PrintDocTextAligned(text, box, {.face = face, .size = size}, alignment);
      });
    if (page_) putText(box.moved(-DocumentOrigin().x, -DocumentOrigin().y), row.row, alignment, text);
  }
  void line(const FormBox &box, const m4val &width) override {
    if (currentRun.Media == Medium::printer) PrintFormLine(box, width);
    if (currentRun.Media == Medium::window) show(box, FormDrawLine);
  }
  void frame(const FormBox &box, const m4val &width) override {
    if (currentRun.Media == Medium::printer) PrintFrameRect(box, width);
    if (currentRun.Media == Medium::window) show(box, [](const FormBox &box) { FormDrawFrame(box, 1); });
  }
  void picture(Handle bitmap, const FormBox &box, bool stretch, int medium) override {
    if (currentRun.Media != Medium::window) return DrawPicture(bitmap, box, stretch, medium);
    const auto copy = std::make_shared<OwnedHandle>(bitmap);
    M4DuplicateHandle(copy->variable());
    show(box, [=](const FormBox &box) { DrawPicture(copy->get(), box, stretch, Medium::window); });
  }
  void eps(Handle, const FormBox &, const FormBox &, std::string_view) override {}
  void stamp(int languageText) override {
    if (currentRun.Media == Medium::printer) PrintWatermark(languageText);
  }
  void stampOption(int, int, int) override {}

private:
  // Forms are shown in two windows. The preview window stores each text, line and picture, and draws it whenever
  // needed. The form designer stores nothing: it calls this while it paints its window.
  void show(const FormBox &box, std::function<void(const FormBox &box)> draw) {
    const FormBox place = box.moved(-DocumentOrigin().x, -DocumentOrigin().y);
    if (preview_)
      AddToDocument(preview_, place, std::move(draw));
    else
      draw(place);
  }
  void putText(const FormBox &box, int row, int alignment, std::string_view text) {
    const auto [left, top, right, bottom] = box.pixels();
    switch (alignment) {
    case alignRight: return page_->put(right - 2, top - 18, row, CharacterPage::right, text);
    case alignCentre: return page_->put((left + right) / 2, top - 18, row, CharacterPage::centre, text);
    default: return page_->put(left + 2, top - 18, row, CharacterPage::left, text);
    }
  }

  int preview_ = 0; // the window of the preview
  LinePrinterPage lines_;
  std::string firstBytes_;            // bytes to send to the line printer before each page
  std::optional<CharacterPage> page_; // for the line printer
  PageOfTexts texts_;
};

} // namespace

DocumentCalls &LocalDocument() {
  static Local local;
  return local;
}

// ---- drawing in a window --------------------------------------------------------------------------------------------

void FormDrawFrame(const FormBox &box, const m4val &width) {
  const auto [left, top, right, bottom] = box.pixels();
  PortFrameRect(InitRect(left, top, right + 1, bottom + 1), std::max(M4ValToInt(width), 1));
}
void FormDrawLine(const FormBox &box) {
  const auto [left, top, right, bottom] = box.pixels();
  PortPenKind(Pen::black);
  PortMoveTo(left, top);
  PortLineTo(right, bottom);
}
