#include "output/lineprinter.h"

#include "core/characters.h"
#include "core/files.h"
#include "core/userbreak.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "output/pages.h"

PrinterPortChoice printerPort;

static void ExpectPrinter(bool answers) {
  if (answers) return;
  userBreak = true;
  ShowErrorMessage(msg::CannotFindOrOpen, printerPort.name);
}
void OpenLinePrinter() { ExpectPrinter(OpenPrinterPort(printerPort.name, printerPort.cashRegister)); }
void WriteToLinePrinter(std::string_view bytes) {
  if (!userBreak) ExpectPrinter(PrinterPortWrite(bytes));
}

void WritePrinterLine(std::string_view line, int indentation) {
  const str255 text = PStrTrimRight(line);
  const std::string blanks(indentation, ' ');
  if (!text.empty()) WriteToLinePrinter(blanks + PStrTranslateWith(text, characters.linePrinter).str());
  const str255 accents = PStrTrimRight(PStrTranslateWith(text, characters.linePrinterAccents));
  if (!accents.empty()) WriteToLinePrinter("\r" + blanks + accents.str());
}

namespace {

constexpr int pageLines = 66, pageWidth = 120, leftMargin = 8, heightOfLine = 15;
constexpr char formFeed = '\f';

class LinePrinter final : public PagedMedium {
public:
  bool start(std::string_view) override {
    length = pageLines;
    columns_.width = pageWidth;
    OpenLinePrinter();
    return !userBreak;
  }
  void setColumns(const RcVc &spec) override { columns_ = ReportColumnLayout(spec, pageWidth); }

protected:
  void openLine(int height) override {
    needRoom(std::max(height / heightOfLine, 1));
    clear();
  }
  void endLine(int) override {
    needRoom();
    printLine();
    needRoom();
  }
  void putText(const Place &place, std::string_view text) override {
    if (text.empty()) return;
    needRoom();
    put(columns_.x(place.column), place.alignment == 1, place.struck, text);
  }
  void drawRule(int, int pen) override { drawRuleBetween(0, ColumnLayout::pageWidth, pen); }
  void drawRuleBetween(int column, int lastColumn, int pen) override {
    needRoom(1);
    putRule(columns_.x(column), columns_.x(lastColumn), pen);
    endLine(1);
  }

  void beginPage() override {
    clear();
    const auto lines = header();
    for (const auto &[left, right] : lines) {
      put(0, false, false, left);
      put(pageWidth, true, false, right);
      printLine();
      y++; // a line of the header counts as two lines of the page
    }
    if (lines.empty()) return;
    putRule(0, pageWidth, doubleRule);
    printLine();
    printLine();
    y++;
  }
  void endPage(bool) override { WriteToLinePrinter({&formFeed, 1}); }
  void close() override {
    if (userBreak) PrinterPortWrite({&formFeed, 1});
    ClosePrinterPort();
  }

private:
  void clear() {
    line_.assign(pageWidth, ' ');
    strikes_.assign(pageWidth, ' ');
    lineEnd_ = 0;
    written_ = false;
  }
  // A right-aligned text that is too long begins at the left edge. What goes past the right edge is cut off.
  void put(int x, bool rightAligned, bool struck, std::string_view text) {
    if (text.empty()) return;
    const int start = std::max(rightAligned ? x - static_cast<int>(text.size()) : x, 0);
    if (lineEnd_ > 0 && start <= lineEnd_) endLine(1); // no room for a blank between the texts
    written_ = true;
    lineEnd_ = start + static_cast<int>(text.size());
    text = text.substr(0, std::max(pageWidth - start, 0));
    if (text.empty()) return;
    line_.replace(start, text.size(), text);
    if (struck) strikes_.replace(start, text.size(), text.size(), '-');
  }
  void putRule(int from, int to, int pen) {
    clear();
    written_ = true;
    from = std::max(from - 1, 0);
    to = std::min(to, pageWidth);
    if (from < to) line_.replace(from, to - from, to - from, pen == doubleRule ? '=' : '-');
  }
  void printLine() {
    if (written_) {
      WritePrinterLine(line_, leftMargin);
      WriteToLinePrinter("\r");
    }
    if (strikes_.find('-') != strikes_.npos) WriteToLinePrinter(std::string(leftMargin, ' ') + strikes_ + "\r");
    WriteToLinePrinter("\n");
    y++;
    clear();
  }

  ColumnLayout columns_;
  std::string line_, strikes_;
  int lineEnd_ = 0;
  bool written_ = false;
};

} // namespace

std::unique_ptr<ReportMedium> NewLinePrinterMedium() { return std::make_unique<LinePrinter>(); }
