#include "documents/forms/drawing.h"

#include "core/services.h"
#include "database/network/readahead.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "definitions/valuelists.h"
#include "documents/forms/choice.h"
#include "messages/Common.h"
#include "output/runs.h"
#include "texts/Documents.h"
#include "texts/Program.h"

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

// Pictures lie in the program's folder or on its drives. A client has no business with the other files of its server.
std::filesystem::path PictureFile(std::string_view name) {
  const bool isElsewhere = name.starts_with('/') || name.starts_with('\\') || name.find("..") != name.npos;
  return ServingClient() && isElsewhere ? std::filesystem::path() : desktop->machine.localPath(name);
}

void LoadPictureFile(std::string_view file, const FormBox &box, int medium) {
  if (medium == Medium::window) return;
  const OwnedHandle eps(ReadEpsFile(PictureFile(file)));
  if (!eps.get()) return ShowErrorMessage(msg::CannotFindOrOpen, file);
  RepDocEps(eps.get(), box, EpsBoundingBox(eps.get()).value_or(box), file);
}

void DrawStamp(Stamp stamp) {
  if (stamp == Stamp::none) return;
  const bool isDraft = stamp == Stamp::draft;
  RepDocStamp(isDraft ? texts::Documents::DRAFT : texts::Documents::COPY);
  isDraft ? RepDocStampOption(5000, 100, 100) : RepDocStampOption(5001, 150, 150);
}

} // namespace

void DocDrawPicture(std::string_view file, const FormBox &box, bool stretch, int medium) {
  if (UpcasePStr(file).view().ends_with("EPS")) return LoadPictureFile(file, box, medium);
  const OwnedHandle bitmap(ReadBmpFile(PictureFile(file)));
  if (bitmap.get()) RepDocPicture(bitmap.get(), box, stretch, medium);
}

FormDrawing::FormDrawing(const DocVc &form) {
  constexpr int fieldNames = 101; // the value list
  for (const DocVc::Row &row : RowsOf(form))
    if (row.Kind == FormElement::text || row.Kind == FormElement::field) Expect<StyleVc>(AsCode(row.Style));
  for (const DocVc::Row &row : RowsOf(form) | std::views::reverse) {
    Element element{row, BoxOf(row), nullptr, row.FieldCode, row.Text};
    if (row.Kind == FormElement::text || row.Kind == FormElement::field) {
      const auto [style, isNew] = styles_.try_emplace(row.Style.str());
      if (isNew) style->second = LoadDocStyle(row.Style);
      element.style = &style->second;
    }
    // Without a code the text names the field, or begins with its code; the parameter follows the first word.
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
  for (const Element &element : elements_) {
    const DocVc::Row &row = element.row;
    switch (row.Kind) {
    case FormElement::text: RepDocText(row.Text, element.box, *element.style, {}, row.Align, false); break;
    case FormElement::line: RepDocLine(element.box, PenWidthOf(row)); break;
    case FormElement::frame: RepDocFrame(element.box, PenWidthOf(row)); break;
    case FormElement::picture: DocDrawPicture(row.Style, element.box, row.Align != 0, Medium::printer); break;
    case FormElement::field:
      if (!document.labels.empty())
        DrawLabels(element, document, page);
      else
        DrawField(element, document, page, element.box, rowsWithNeighbours(element, document, page));
    }
  }
}

// A description may go on to the edge of the page in a row that is only a text. Before a figure it ends with its box: of
// the two nobody could read either.
std::vector<bool> FormDrawing::rowsWithNeighbours(const Element &field, const DocValues &document,
                                                  const DocPage &page) const {
  const DocVc::Row &own = field.row;
  std::vector<bool> rows(own.RowStep > 0 && own.Clip == 0 && own.Align == alignLeft ? page.rows : 0);
  for (const Element &other : elements_) {
    if (std::ranges::count(rows, false) == 0) break;
    const DocVc::Row &row = other.row;
    if (row.Kind != FormElement::field || row.Top != own.Top || row.RowStep != own.RowStep || row.Left < own.Right)
      continue;
    const DocValue beside = DocFieldValue(document, other.code, other.parameter, page);
    for (std::size_t i = 0; i < std::min(rows.size(), beside.lines().size()); i++)
      if (!beside.lines()[i].empty()) rows[i] = true;
  }
  return rows;
}

void FormDrawing::DrawField(const Element &field, const DocValues &document, const DocPage &page, const FormBox &box,
                            const std::vector<bool> &endsAtBox) {
  const DocVc::Row &row = field.row;
  DocValue value = DocFieldValue(document, field.code, field.parameter, page);
  if (!value.isKnown()) value = (row.FieldCode ? " X " : " ") + row.Text.str();
  // On a label the lines of an address only stand below each other when the form gives them room.
  const bool onlyFirst = !document.labels.empty() && row.RowStep == 0;
  const FormBox column{box.top, box.left, box.top + 100, box.right}; // so high that only its width counts
  for (int i = 0; const std::string &line : value.lines()) {
    const bool ends = i < std::ssize(endsAtBox) && endsAtBox[i];
    if (!line.empty())
      RepDocText(line, ends ? column : box, *field.style, {i, row.RowStep}, row.Align, ends || row.Clip > 0);
    if (onlyFirst) break;
    i++;
  }
}

void FormDrawing::DrawLabels(const Element &field, const DocValues &sheet, const DocPage &page) {
  const LabelGrid &grid = sheet.grid;
  for (int cell = 0; const DocValues *label : sheet.labels) {
    DrawField(field, *label, page, field.box.moved(cell % grid.columns * grid.across, cell / grid.columns * grid.down));
    cell++;
  }
}
