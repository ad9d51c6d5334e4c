#include "core/printing.h"

#include "core/barcodes.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int reportFontSize = 9, smallFontSize = 7, watermarkSize = 80; // points
constexpr int documentWidth = 600;                                       // points
// PrintTextAtLine draws the top of a text this many points above its `y`.
constexpr int textRise = 10;
constexpr int indent = 2; // from the edge of a box to its text, in points

struct Job {
  std::unique_ptr<desk::PrintJob> job;
  int width = 0; // width of the documents, in points; 0: the job prints a report
  desk::Point origin;
  desk::Font font;
} printing;
std::string refusal; // why the printer refused the last job

bool Start(std::string_view title, const desk::PageSetup &setup, bool ask, int width) {
  printing = {};
  printing.job = desktop->printers.start(title, setup, ask, width ? desk::Margins::same : desk::Margins::ofPrinter);
  printing.width = width;
  SelectPrintFont(false);
  return IsPrinting();
}

desk::Surface &Page() { return printing.job->page(); }

int PenWidth(const m4val &points) { return std::max(PointsToDeviceY(M4ValToReal(points)), 1); }

desk::Font FontOf(const DocFont &font, int height) {
  return {.face = font.face.empty() ? PaperFace() : std::string(font.face),
          .height = height,
          .bold = font.style == boldStyle || font.style == boldItalicStyle,
          .italic = font.style == italicStyle || font.style == boldItalicStyle};
}

// The x at which a text of this width begins when it is aligned between `left` and `right`.
int AlignedX(int left, int right, int width, int alignment, int indent) {
  switch (alignment) {
  case alignRight: return right - width - indent;
  case alignCentre: return (left + right - width) / 2;
  default: return left + indent;
  }
}

// Draws bars as high as the font. The thinnest bar is a whole number of dots wide, and the others are multiples of it:
// a scanner compares their widths.
void DrawBars(std::string_view widths, const desk::Box &place, int size, int alignment) {
  constexpr int modulesInHeight = 32;
  const int module = std::max((size * printing.job->dotsPerInchX() / 72 + modulesInHeight / 2) / modulesInHeight, 1);
  int modules = 2 * quietZone;
  for (const char width : widths) modules += width - '0';
  int x = AlignedX(place.left, place.right, modules * module, alignment, 0);
  const int top = place.top + PointsToDeviceY(indent), bottom = top + PointsToDeviceY(size);
  Page().fill({x, top, x + modules * module, bottom}, desk::Colour::white);
  x += quietZone * module;
  bool bar = true;
  for (const char width : widths) {
    const int left = std::exchange(x, x + (width - '0') * module);
    if (std::exchange(bar, !bar)) Page().fill({left, top, x, bottom}, desk::Colour::black);
  }
}

} // namespace

// ---- the job -------------------------------------------------------------------------------------------------------

bool StartReportPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask) {
  return Start(title, setup, ask, 0);
}

bool StartDocPrintJob(std::string_view title, const desk::PageSetup &setup, bool ask) {
  return IsPrinting() || Start(title, setup, ask, documentWidth);
}

void ContinuePrintJob(bool withDocument) { printing.width = withDocument ? documentWidth : 0; }

bool EndPrintJob() {
  const bool written = !IsPrinting() || printing.job->finish();
  refusal = written ? "" : printing.job->refusal();
  printing = {};
  return written;
}
std::string_view WhyNotPrinted() { return refusal; }

void CancelPrintJob() {
  if (IsPrinting()) printing.job->cancel();
  printing = {};
}

bool IsPrinting() { return printing.job != nullptr; }
bool IsPrintingToFile() { return IsPrinting() && printing.job->isFile(); }
std::optional<desk::PageSetup> PrinterChosen() { return IsPrinting() ? printing.job->answer() : std::nullopt; }

void PrintStartPage() {
  if (!IsPrinting()) return;
  printing.job->beginPage();
  SelectPrintFont(false);
}

void PrintEndPage() {
  if (IsPrinting()) printing.job->endPage();
}

int PaperWidth() { return IsPrinting() ? printing.job->printable().x : 0; }

int PaperHeight() { return IsPrinting() ? printing.job->printable().y / printing.job->dotsPerInchY() * 72 : 0; }

int PointsToDeviceX(double points) {
  if (!IsPrinting()) return 0;
  const std::int64_t dots = static_cast<std::int64_t>(points * printing.job->dotsPerInchX() / 72);
  if (printing.width == 0) return static_cast<int>(dots);
  // A document is `printing.width` points wide. Its horizontal positions are scaled so that this width fills the paper.
  return static_cast<int>(dots * PaperWidth() * 72 / (std::int64_t(printing.width) * printing.job->dotsPerInchX()));
}

int PointsToDeviceY(double points) {
  return IsPrinting() ? static_cast<int>(points * printing.job->dotsPerInchY() / 72) : 0;
}

// ---- report texts --------------------------------------------------------------------------------------------------

void SelectPrintFont(bool bold, bool small) {
  if (!IsPrinting()) return;
  printing.font = {
      .face = PaperFace(), .height = PointsToDeviceY(small ? smallFontSize : reportFontSize), .bold = bold};
}

int PrintTextWidth(std::string_view text) { return IsPrinting() ? Page().textWidth(text, printing.font) : 0; }

int PrintTextHeight() { return IsPrinting() ? Page().textHeight(printing.font) : 0; }

void PrintTextAtLine(int y, int x, std::string_view text) {
  if (IsPrinting()) Page().text({x, PointsToDeviceY(y - textRise)}, text, printing.font, desk::Colour::black, {});
}

void PrintLine(desk::Point from, desk::Point to) {
  if (IsPrinting()) Page().line(from, to, 1, desk::Colour::black);
}

// ---- documents -----------------------------------------------------------------------------------------------------

desk::Box FormBox::pixels() const { return {M4ValToInt(left), M4ValToInt(top), M4ValToInt(right), M4ValToInt(bottom)}; }

FormBox FormBox::moved(int x, int y) const { return {top + y, left + x, bottom + y, right + x}; }

void SetDocumentOrigin(int x, int y) { printing.origin = {x, y}; }
desk::Point DocumentOrigin() { return printing.origin; }

desk::Box PrintedBox(const FormBox &box) {
  const auto x = [](const m4val &place) { return PointsToDeviceX(M4ValToReal(place) - printing.origin.x); };
  const auto y = [](const m4val &place) { return PointsToDeviceY(M4ValToReal(place) - printing.origin.y); };
  return {x(box.left), y(box.top), x(box.right), y(box.bottom)};
}

void PrintFrameRect(const FormBox &box, const m4val &width) {
  if (!IsPrinting()) return;
  const auto [left, top, right, bottom] = PrintedBox(box);
  const desk::Point corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
  for (int i = 0; i < 4; i++) Page().line(corners[i], corners[i + 1], PenWidth(width), desk::Colour::black);
}

void PrintFormLine(const FormBox &box, const m4val &width) {
  if (!IsPrinting()) return;
  const auto [left, top, right, bottom] = PrintedBox(box);
  Page().line({left, top}, {right, bottom}, PenWidth(width), desk::Colour::blue);
}

void PrintDocText(std::string_view text, const FormBox &box, const DocFont &description, int alignment, bool clip) {
  if (!IsPrinting()) return;
  const desk::Box place = PrintedBox(box);
  if (const std::string bars = BarWidths(description.face, text); !bars.empty())
    return DrawBars(bars, place, description.size, alignment);
  // If a bar code cannot show the text, the text is printed in letters, in the size of report texts.
  const int height = PointsToDeviceY(IsBarCodeFace(description.face) ? reportFontSize : description.size);
  if (clip && place.top + height >= place.bottom) return;
  const desk::Font font = FontOf(description, height);
  // Left-aligned text is not measured, as that is slow.
  const int width = alignment == alignLeft ? 0 : Page().textWidth(text, font);
  const int x = AlignedX(place.left, place.right, width, alignment, PointsToDeviceX(indent));
  if (clip) Page().clip(place);
  Page().text({x, place.top + PointsToDeviceY(indent)}, text, font, desk::Colour::black, {});
  if (clip) Page().clip({});
}

bool DocTextFits(std::string_view text, const DocFont &font, double width) {
  // No character is taken to be narrower than this, in points: a line printer has 120 characters in a line, and a
  // document is 600 points wide.
  constexpr double character = 5;
  if (!IsPrinting()) return indent + static_cast<double>(text.size()) * std::max(font.size / 2.0, character) <= width;
  const int room = PointsToDeviceX(width) - PointsToDeviceX(indent);
  return Page().textWidth(text, FontOf(font, PointsToDeviceY(font.size))) <= room;
}

double DocPageHeight() {
  constexpr double a4 = 842 - 2 * 12;
  return IsPrinting() ? printing.origin.y + printing.job->printable().y * 72.0 / printing.job->dotsPerInchY() : a4;
}

void PrintDocTextAligned(std::string_view text, const FormBox &box, const DocFont &description, int alignment,
                         bool beginsInside) {
  PortSetFont(FontOf({.face = description.face}, description.size));
  const desk::Box place = box.pixels();
  int x = AlignedX(place.left, place.right, PortTextWidth(text), alignment, indent);
  if (beginsInside) x = std::max(x, place.left + indent);
  PortDrawText(x, place.top + 14, text);
}

void PrintPicture(const desk::Box &box, const desk::Picture &picture) {
  if (IsPrinting()) Page().picture(box, picture);
}

void PrintWatermark(int languageText) {
  if (!IsPrinting()) return;
  const desk::Font font{.face = "Times New Roman", .height = PointsToDeviceY(watermarkSize), .bold = true, .angle = 45};
  const desk::Box box{0, 0, PointsToDeviceX(560), PointsToDeviceY(800)};
  const str255 text = GetLangText(languageText);
  // The text runs diagonally across the page. Its position is that of its top left corner, so half of its length is
  // subtracted from the middle of the page.
  const int half = static_cast<int>(Page().textWidth(text, font) / 2 * std::sqrt(0.5));
  Page().clip(box);
  Page().text({box.right / 2 - half, box.bottom / 2 + half}, text, font, desk::Colour::paleGrey, {});
  Page().clip({});
}
