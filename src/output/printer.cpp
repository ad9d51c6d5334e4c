// Reports on paper. Columns and widths are in dots, heights in points.
#include "core/printing.h"
#include "core/userbreak.h"
#include "core/wrapping.h"
#include "definitions/language.h"
#include "messages/Program.h"
#include "output/needs.h"
#include "output/pages.h"
#include "output/runs.h"
#include "texts/Program.h"
#include "texts/ReportPages.h"

using namespace texts;

namespace {

constexpr int headerLineHeight = 15, headerRuleRoom = 23, ruleHeight = 8;
// In points: the height of the footer, and how far its text is below the top of the footer.
constexpr int footerRoom = 24, footerPlace = 20;

str255 TakeLine(str255 &text, int width) {
  return ::TakeLine(text, [width](std::string_view line) { return PrintTextWidth(line) <= width; });
}

class Printer final : public PagedMedium {
public:
  bool start(std::string_view title) override {
    if (!StartPrinting(title, currentRun.AskPrinter == 1, false)) return false;
    const int width = PaperWidth(), height = PaperHeight();
    left_ = width / 10;
    top_ = width > height ? height / 20 : 0;
    length = height - 2 * top_ - footerRoom;
    columns_.width = width - left_ - width / 40;
    return true;
  }
  void setColumns(const RcVc &spec) override { columns_ = ReportColumnLayout(spec, columns_.width); }

protected:
  void openLine(int height) override {
    needRoom(height);
    lineHeight_ = height;
  }
  void endLine(int height) override {
    needRoom();
    putRests();
    y += height;
    lineEnd_ = 0;
    needRoom();
  }
  void putText(const Place &place, std::string_view text) override {
    if (text.empty()) return;
    needRoom();
    const int width = PrintTextWidth(text), x = xOf(place.column) - (place.alignment == 1 ? width : 0);
    // Moves down a line if the new text would touch the text before it.
    if (lineEnd_ > 0 && x < lineEnd_ + blank_) endLine(lineHeight_);
    if (place.lastColumn < 0) {
      lineEnd_ = x + width;
      return put(x, text, place.struck);
    }
    Rest rest = {text, x, xOf(place.lastColumn) - xOf(place.column), place.struck};
    const str255 first = TakeLine(rest.text, rest.room);
    put(x, first, place.struck);
    lineEnd_ = x + PrintTextWidth(first);
    if (!rest.text.empty()) rests_.push_back(rest);
  }
  // On paper all rules are thin and black.
  void drawRule(int, int) override {
    needRoom(ruleHeight);
    line(0, ColumnLayout::pageWidth, y - 8);
    endLine(ruleHeight);
  }
  void drawRuleBetween(int column, int lastColumn, int) override {
    needRoom(1);
    line(column, lastColumn, y - 11);
    endLine(1);
  }

  void beginPage() override {
    PrintStartPage();
    SelectPrintFont(true);
    const auto lines = header();
    for (const auto &[left, right] : lines) {
      y += headerLineHeight;
      atEdges(left, right);
    }
    if (!lines.empty()) {
      y += headerLineHeight;
      line(0, ColumnLayout::pageWidth, y - 8);
      y += headerRuleRoom;
    }
    SelectPrintFont(false, columns_.columns.smallPrint);
    blank_ = PrintTextWidth(" ");
    lineEnd_ = 0;
  }
  void endPage(bool last) override {
    if (!userBreak && !header().empty()) {
      SelectPrintFont(true);
      y = length + footerPlace;
      std::string name = GetLangText(Program::Name).str();
      if (last || page() == 1)
        name += " (" + GetLangText(last ? ReportPages::LastPage : ReportPages::Continues).str() + ") ";
      atEdges(name, GetLangText(ReportPages::Page).str() + std::to_string(page()));
    }
    PrintEndPage();
  }
  void close() override { EndPrinting(); }

private:
  int xOf(int column) const { return left_ + columns_.x(column); }

  // The rest of a text that is too long for its column. It is printed below, when the line is complete. So the amounts
  // of the line are beside the first part of the text.
  struct Rest {
    str255 text;
    int x, room;
    bool struck;
  };
  void putRests() {
    std::vector<Rest> rests = std::exchange(rests_, {}); // emptied first: needRoom() may call this again
    for (const int height = lineHeight_; !rests.empty();) {
      y += height;
      needRoom(height);
      for (Rest &rest : rests) put(rest.x, TakeLine(rest.text, rest.room), rest.struck);
      std::erase_if(rests, [](const Rest &rest) { return rest.text.empty(); });
    }
  }

  void put(int x, std::string_view text, bool struck) {
    PrintTextAtLine(top_ + y, x, text);
    if (!struck) return;
    const int middle = PointsToDeviceY(top_ + y - 10) + PrintTextHeight() / 2;
    PrintLine({x, middle}, {x + PrintTextWidth(text), middle});
  }
  void atEdges(std::string_view left, std::string_view right) {
    put(left_, left, false);
    put(left_ + columns_.width - PrintTextWidth(right), right, false);
  }
  void line(int column, int lastColumn, int height) {
    const int dots = PointsToDeviceY(top_ + height);
    PrintLine({xOf(column), dots}, {xOf(lastColumn), dots});
  }

  ColumnLayout columns_;
  std::vector<Rest> rests_;
  int left_ = 0, top_ = 0; // margins
  int lineHeight_ = 0;
  int lineEnd_ = 0; // where the last text on the line ends
  int blank_ = 0;   // the width of a blank
};

} // namespace

void FinishPrinting() {
  if (userBreak) return CancelPrintJob();
  if (EndPrintJob()) return;
  userBreak = true;
  const std::string_view reason = WhyNotPrinted();
  FailRun(reason.empty() ? msg::FileIncomplete : msg::PrinterRefused, reason);
}

std::unique_ptr<ReportMedium> NewPrinterMedium() { return std::make_unique<Printer>(); }
