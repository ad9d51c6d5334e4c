#include "documents/forms/drawing.h"

#include "core/barcodes.h"
#include "core/services.h"
#include "core/wrapping.h"
#include "database/network/readahead.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "definitions/valuelists.h"
#include "desk/paths.h"
#include "documents/forms/choice.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/runs.h"
#include "texts/Documents.h"
#include "texts/Program.h"

#include <limits>
#include <ranges>

FormBox BoxOf(const DocVc::Row &element) { return {element.Top, element.Left, element.Bottom, element.Right}; }

m4val PenWidthOf(const DocVc::Row &element) {
  const m4val width = M4ValRound(TextToM4Val(element.Style), 2);
  return width.isBlank() || width < 0 || width > 10 ? 1 : width;
}

StyleVc LoadDocStyle(std::string_view name) {
  if (const auto style = Find<StyleVc>(AsCode(name))) return *style;
  for (auto &first : Walk<StyleVc>()) return *first;
  const str255 face = GetLangText(texts::Program::DocumentFont);
  return {.Code = "(dummy)",
          .Font1 = "Helvetica",
          .FontSize1 = 12,
          .Font2 = face.empty() ? "Times New Roman" : face.view(),
          .FontSize2 = 12};
}

namespace {

bool IsEps(std::string_view file) { return UpcasePStr(file).view().ends_with("EPS"); }

// Returns the path of a picture, or an empty path if the form must not show this file.
std::filesystem::path PictureFile(std::string_view name) {
  const std::filesystem::path file = desktop->machine.localPath(name);
  const bool isPicture = desk::LiesBelow(file, desk::ProgramFolder()) && IsEps(file.filename().string()) == IsEps(name);
  // A client's form could name any file of the server, so only pictures in the program's folder are allowed.
  return ServingClient() && !isPicture ? std::filesystem::path() : file;
}

// Passes an EPS file on to the output, as this program cannot draw EPS itself. If the file is missing, shows a message.
void DrawEps(std::string_view file, const FormBox &box) {
  const OwnedHandle eps(ReadEpsFile(PictureFile(file)));
  if (!eps.get()) return ShowErrorMessage(msg::CannotFindOrOpen, file);
  RepDocEps(eps.get(), box, EpsBoundingBox(eps.get()).value_or(box), file);
}

std::shared_ptr<const OwnedHandle> BitmapOf(std::string_view file) {
  if (file.empty() || IsEps(file)) return {};
  auto bitmap = std::make_shared<const OwnedHandle>(ReadBmpFile(PictureFile(file)));
  if (bitmap->get()) return bitmap;
  ShowErrorMessage(msg::PictureNotDrawn, file);
  return {};
}

void DrawStamp(Stamp stamp) {
  if (stamp == Stamp::none) return;
  const bool isDraft = stamp == Stamp::draft;
  RepDocStamp(isDraft ? texts::Documents::DRAFT : texts::Documents::COPY);
  isDraft ? RepDocStampOption(5000, 100, 100) : RepDocStampOption(5001, 150, 150);
}

// Whether a field has a value in this document. A text, line or frame can name a field: it is then printed only if the
// field has a value, as an empty field needs no caption.
bool HasValue(const DocValues &document, int code, const DocPage &page) {
  const DocValue value = DocFieldValue(document, code, {}, page);
  return !value.isKnown() || std::ranges::any_of(value.lines(), [](const std::string &line) { return !line.empty(); });
}

bool IsCode(int field) {
  switch (field) {
  case FormField::item:
  case FormField::itemWithBlanks:
  case FormField::supplierItem:
  case FormField::serialNumber:
  case FormField::assetSerialNumber:
  case FormField::rowLocation:
  case FormField::paidInvoiceNumber:
  case FormField::projectCode:
  case FormField::customerCode:
  case FormField::supplierCodeOrDeliveryNumber: return true;
  default: return false;
  }
}

// Takes from a code as many characters as fit on the line. It is broken without a hyphen: the reader would think that
// the hyphen belongs to the code.
template <class Fits> str255 TakeLineOfCode(str255 &code, Fits fits) {
  const std::string all = code.str();
  std::size_t length = all.size();
  while (length > 1 && !fits(all.substr(0, length))) length--;
  code = all.substr(length);
  return all.substr(0, length);
}

// Breaks the value of a field into lines that fit into `room`, a width in points.
std::vector<std::string> Wrapped(int field, const str255 &text, const StyleVc &style, double room) {
  // A text file is read by other programs, which need each value in one line.
  if (text.empty() || currentRun.Media == Medium::textFile) return {text.str()};
  const DocFont font{style.Font2, style.FontSize2, style.FontStyle2};
  const auto fits = [&](std::string_view line) { return DocTextFits(line, font, room); };
  std::vector<std::string> lines;
  for (str255 rest = text; !rest.empty();)
    lines.push_back((IsCode(field) ? TakeLineOfCode(rest, fits) : TakeLine(rest, fits)).str());
  return lines;
}

struct Block {
  std::vector<std::string> lines;
  StyleVc style;
  int step;
};

// Breaks lines that are too long for the box, and uses a smaller font if there are then too many lines.
Block FitInto(const FormBox &box, int field, const Block &whole) {
  constexpr int smallest = 7; // font size in points
  const double width = M4ValToReal(box.right - box.left), height = M4ValToReal(box.bottom - box.top);
  for (Block block{{}, whole.style, whole.step};; block.lines.clear()) {
    for (const std::string &line : whole.lines)
      std::ranges::move(Wrapped(field, line, block.style, width), std::back_inserter(block.lines));
    const bool fits = static_cast<int>(block.lines.size()) * block.step <= height;
    // The font does not shrink in a box for one or two lines: in many forms, a long address continues below the box.
    const bool mayShrink = height > 2 * whole.step && block.style.FontSize2 > smallest;
    if (fits || block.lines.size() == whole.lines.size() || !mayShrink) return block;
    block.style.FontSize2--;
    block.step = whole.step * block.style.FontSize2 / whole.style.FontSize2;
  }
}

bool Contains(const FormBox &outer, const FormBox &inner) {
  return outer.left <= inner.left && outer.top <= inner.top && inner.right <= outer.right &&
         inner.bottom <= outer.bottom;
}

} // namespace

void FormDrawPicture(std::string_view file, const FormBox &box, bool stretch) {
  if (IsEps(file)) return;
  const OwnedHandle bitmap(ReadBmpFile(PictureFile(file)));
  if (bitmap.get()) RepDocPicture(bitmap.get(), box, stretch, Medium::window);
}

FormDrawing::FormDrawing(const DocVc &form) {
  constexpr int fieldNames = 101; // number of the list that has the names of all form fields
  for (const DocVc::Row &row : RowsOf(form))
    if (row.Kind == FormElement::text || row.Kind == FormElement::field) Expect<StyleVc>(AsCode(row.Style));
  for (const DocVc::Row &row : RowsOf(form) | std::views::reverse) {
    Element element{.row = row, .box = BoxOf(row), .code = row.FieldCode, .parameter = row.Text};
    if (row.Kind == FormElement::text || row.Kind == FormElement::field) {
      const auto [style, isNew] = styles_.try_emplace(row.Style.str());
      if (isNew) style->second = LoadDocStyle(row.Style);
      element.style = &style->second;
    }
    if (row.Kind == FormElement::picture) element.bitmap = BitmapOf(row.Style);
    // A field without FieldCode: the text of the element begins with the name or code of the field. What follows the
    // first word is its parameter.
    if (row.Kind == FormElement::field && row.FieldCode == 0) {
      element.code = ValueListCode(fieldNames, row.Text).code;
      TextReader words(row.Text);
      words.token();
      words.skipSpaces();
      element.parameter = words.rest();
    }
    elements_.push_back(element);
  }
}

void FormDrawing::draw(const DocValues &document, const DocPage &page) const {
  DrawStamp(document.stamp);
  const auto isNeeded = [&](const DocVc::Row &row) {
    return row.Kind == FormElement::field || !row.FieldCode || HasValue(document, row.FieldCode, page);
  };
  // A frame can belong to a field of the document. If this field is empty, the frame is not printed, and nothing inside
  // it.
  std::vector<FormBox> leftOut;
  for (const Element &element : elements_)
    if (element.row.Kind == FormElement::frame && !isNeeded(element.row)) leftOut.push_back(element.box);
  for (const Element &element : elements_) {
    const DocVc::Row &row = element.row;
    const auto isInside = [&](const FormBox &frame) { return Contains(frame, element.box); };
    if (!isNeeded(row) || std::ranges::any_of(leftOut, isInside)) continue;
    switch (row.Kind) {
    case FormElement::text: RepDocText(row.Text, element.box, *element.style, {}, row.Align, false); break;
    case FormElement::line: RepDocLine(element.box, PenWidthOf(row)); break;
    case FormElement::frame: RepDocFrame(element.box, PenWidthOf(row)); break;
    case FormElement::picture:
      if (element.bitmap)
        RepDocPicture(element.bitmap->get(), element.box, row.Align != 0, Medium::printer);
      else if (IsEps(row.Style))
        DrawEps(row.Style, element.box);
      break;
    case FormElement::field:
      if (!document.labels.empty())
        DrawLabels(element, document, page);
      else if (mayBeLong(element, document))
        drawLongTexts(element, document, page);
      else
        DrawField(element, document, page, element.box);
    }
  }
}

// ---- fields ---------------------------------------------------------------------------------------------------------

void FormDrawing::DrawField(const Element &field, const DocValues &document, const DocPage &page, const FormBox &box) {
  const DocVc::Row &row = field.row;
  DocValue value = DocFieldValue(document, field.code, field.parameter, page);
  if (!value.isKnown()) value = (row.FieldCode ? " X " : " ") + row.Text.str();
  // On labels, an address is printed with all its lines only if the form sets the distance between lines (RowStep).
  const bool onlyFirst = !document.labels.empty() && row.RowStep == 0;
  // Instead of being cut off (Clip), a long value continues on further lines if the form sets their distance (RowStep).
  // Values in the rows of a document are still cut off.
  const bool goesOn = row.RowStep > 0 && row.Clip > 0 && row.Align == alignLeft &&
                      (!document.labels.empty() || !document.row(field.code, 0).isKnown());
  const Block whole{value.lines(), *field.style, row.RowStep};
  const Block block = goesOn ? FitInto(box, field.code, whole) : whole;
  for (int i = 0; const std::string &line : block.lines) {
    if (!line.empty()) RepDocText(line, box, block.style, {i, block.step}, row.Align, row.Clip > 0);
    if (onlyFirst) break;
    i++;
  }
}

// Makes a bar code smaller until it fits on its label. The narrowest bar is 1/32 of the font size wide. Below 14
// points, scanners cannot read the bar code.
static StyleVc NarrowedTo(double width, const StyleVc &style, std::string_view bars) {
  constexpr int smallest = 14, modulesInHeight = 32;
  int modules = 2 * quietZone;
  for (const char bar : bars) modules += bar - '0';
  StyleVc narrowed = style;
  while (narrowed.FontSize2 > smallest && modules * narrowed.FontSize2 > width * modulesInHeight) narrowed.FontSize2--;
  return narrowed;
}

void FormDrawing::DrawLabels(const Element &field, const DocValues &sheet, const DocPage &page) {
  const LabelGrid &grid = sheet.grid;
  for (int cell = 0; const DocValues *label : sheet.labels) {
    Element own = field;
    StyleVc style = *field.style;
    if (grid.columns > 1 && IsBarCodeFace(style.Font2)) {
      const DocValue code = DocFieldValue(*label, field.code, field.parameter, page);
      style = NarrowedTo(grid.across, style, BarWidths(style.Font2.str(), code.text()));
    }
    own.style = &style;
    DrawField(own, *label, page, field.box.moved(cell % grid.columns * grid.across, cell / grid.columns * grid.down));
    cell++;
  }
}

// ---- long texts -----------------------------------------------------------------------------------------------------
// Texts in rows are printed in full, over several lines if they are too long for their column. If the form sets Clip
// for a field, its texts are cut off instead.

// Whether long values of this field continue on the next line. Texts and codes do, dates and amounts do not.
bool GoesOnBelow(int code) {
  switch (code) {
  case FormField::description:
  case FormField::comment:
  case FormField::text:
  case FormField::textLines:
  case FormField::planTextOrInvoiceComment: return true;
  default: return IsCode(code);
  }
}

bool FormDrawing::mayBeLong(const Element &field, const DocValues &document) const {
  const DocVc::Row &row = field.row;
  return row.Kind == FormElement::field && GoesOnBelow(field.code) && !IsBarCodeFace(field.style->Font2) &&
         row.RowStep > 0 && row.Clip == 0 && row.Align == alignLeft && document.row(field.code, 0).isKnown();
}

// Returns how wide a value in a row may become, in points.
double FormDrawing::roomOf(const Element &field, const DocValues &document, int row) const {
  constexpr int gap = 5, pageWidth = 600;
  const DocVc::Row &own = field.row;
  m4val end = own.Right, next = m4val::blank();
  for (const Element &other : elements_) {
    const DocVc::Row &beside = other.row;
    if (beside.Kind != FormElement::field || beside.Top != own.Top || beside.RowStep != own.RowStep ||
        beside.Left < own.Right)
      continue;
    end = std::max(end, beside.Right);
    const bool isFilled = !document.row(other.code, row).text().empty();
    if (isFilled && (next.isBlank() || beside.Left < next)) next = beside.Left;
  }
  if (IsCode(field.code))
    // A code, such as an item number, may fill the line up to the next value, so that it need not be broken.
    end = next.isBlank() ? m4val(pageWidth) : std::max(own.Right, next - gap);
  else if (!next.isBlank())
    // A text may leave its column only if all fields to its right are empty in this row.
    end = own.Right;
  return M4ValToReal(end - own.Left);
}

std::vector<std::string> FormDrawing::partsOf(const Element &field, const DocValues &document, int row) const {
  const str255 text = document.row(field.code, row).text();
  return text.empty() ? std::vector{text.str()} : Wrapped(field.code, text, *field.style, roomOf(field, document, row));
}

std::vector<DocLine> FormDrawing::linesOf(const DocValues &document) const {
  if (!document.labels.empty()) return OneLineEach(std::min(document.rowCount, 1));
  std::vector<const Element *> longTexts;
  for (const Element &element : elements_)
    if (mayBeLong(element, document)) longTexts.push_back(&element);
  std::vector<DocLine> lines;
  for (int row = 0; row < document.rowCount; row++) {
    std::size_t parts = 1;
    for (const Element *text : longTexts) parts = std::max(parts, partsOf(*text, document, row).size());
    for (int part = 0; part < static_cast<int>(parts); part++) lines.push_back({row, part});
  }
  return lines;
}

int FormDrawing::linesOnPaper(const DocValues &document) const {
  int lines = std::numeric_limits<int>::max();
  if (currentRun.Media == Medium::textFile) return lines; // a text file has no pages
  for (const Element &element : elements_) {
    const DocVc::Row &row = element.row;
    if (row.Kind != FormElement::field || row.RowStep <= 0 || !document.row(element.code, 0).isKnown()) continue;
    const double below = DocPageHeight() - M4ValToReal(row.Top) - element.style->FontSize2;
    lines = std::min(lines, static_cast<int>(std::max(below, 0.0)) / row.RowStep + 1);
  }
  return lines;
}

void FormDrawing::drawLongTexts(const Element &field, const DocValues &document, const DocPage &page) const {
  std::vector<std::string> parts;
  for (int i = 0; const DocLine &line : page.lines) {
    if (i == 0 || line.part == 0) parts = partsOf(field, document, line.row);
    if (line.part < std::ssize(parts) && !parts[line.part].empty())
      RepDocText(parts[line.part], field.box, *field.style, {i, field.row.RowStep}, alignLeft, false);
    i++;
  }
}
