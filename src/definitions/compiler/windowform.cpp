#include "definitions/compiler/windowform.h"

#include "definitions/compiler/letterwidths.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int mark = 20; // width of a check box or radio button, without its text
constexpr int choiceHeight = 16, frameSide = 7, frameTop = 9, frameBottom = 7, frameGap = 12;
constexpr int choiceGap = 10, longestLine = 250; // for radio buttons that stand in one line
constexpr int belowChoices = 8;                  // gap between radio buttons and what stands below them
constexpr int baseline = 12;                     // of a text: distance from the top of its line

bool SameButNumber(std::string_view field, std::string_view other) {
  return !field.empty() && field.substr(0, field.size() - 1) == other.substr(0, other.size() - 1);
}

// Whether `next` has to stay below `field`: a name below its code (VECode and VEName, Recipe and RecipeName), an
// address below its name, and the further lines of an address.
bool BelongTogether(const FieldDesc &field, const FieldDesc &next) {
  constexpr std::string_view name = "Name";
  const std::string_view code = field.name, after = next.name;
  if (after.ends_with(name)) {
    const std::string_view whose = after.substr(0, after.size() - name.size());
    return field.type == ftCode && (whose.empty() ? code == "Code" : code.find(whose) != code.npos);
  }
  if (after.ends_with("Addr0")) return code.ends_with("CustCode");
  return after.find("Addr") != after.npos && SameButNumber(after, code);
}

} // namespace

WindowForm::WindowForm(WindowDraft &draft, std::span<const PlaceSource> places, Style style)
    : draft_(draft), style_(style) {
  for (const PlaceSource &place : places) add(place);
  // A form that has only long texts gets wider text boxes.
  constexpr int wholeText = 380;
  const auto isText = [](const Piece &piece) {
    return piece.kind == Piece::box && piece.field->type == ftText && piece.length >= longText;
  };
  if (style_ != Style::run && std::ranges::all_of(pieces_, isText))
    for (std::size_t i = 0; i < pieces_.size(); i++) pieces_[i].width = places_[i].width = wholeText;
}

void WindowForm::add(const PlaceSource &place) {
  if (place.field.empty()) return addFrame(place);
  const FieldDesc *field = draft_.builder.findField(place.field);
  if (!field) return;
  Piece piece{.source = &place, .field = field, .caption = draft_.caption(place), .options = draft_.choices(place)};
  FormPlace room{
      .caption = TextWidth(piece.caption), .height = formLine, .breaks = place.breaks, .beside = place.beside};
  constexpr std::size_t mostButtons = 6; // a field with more values gets a list instead
  const bool isList = style_ == Style::record && piece.options.size() > mostButtons;
  if (place.isChosen() && place.as == ftNone && !isList) {
    measureChoices(piece, room);
  } else if (field->type == ftInt && !place.number && !place.isChosen() && place.as == ftNone) {
    piece.kind = Piece::checkBox;
    room.width = mark + std::exchange(room.caption, 0);
  } else {
    measureBox(piece, room);
  }
  pieces_.push_back(std::move(piece));
  places_.push_back(room);
}

// A text without a field is the title of a frame around the fields below it in the same column.
void WindowForm::addFrame(const PlaceSource &place) {
  constexpr int indent = 2, titleHeight = 18; // indent of the fields inside the frame
  pieces_.push_back({.kind = Piece::frame, .source = &place, .caption = draft_.text(place.caption.value_or(""))});
  places_.push_back({.caption = indent,
                     .width = TextWidth(pieces_.back().caption) + 2 * frameSide,
                     .height = titleHeight,
                     .breaks = place.breaks});
}

void WindowForm::putFrame(std::size_t number, int x, int y) const {
  int right = places_[number].x + places_[number].width, bottom = 0;
  for (std::size_t i = number + 1; i < places_.size() && !places_[i].breaks; i++) {
    right = std::max(right, places_[i].x + places_[i].width);
    bottom = places_[i].y + places_[i].height;
  }
  const int left = x + places_[number].x - captionGap - 2, top = y + places_[number].y + frameSide;
  draft_.builder.frame(left, top, x + right + frameSide, y + bottom + 2, pieces_[number].caption);
}

// Radio buttons stand below one another. In the windows of records they stand beside each other if they are short.
void WindowForm::measureChoices(Piece &piece, FormPlace &room) const {
  piece.kind = Piece::choices;
  int line = -choiceGap;
  for (const ChoiceSource &option : piece.options) {
    piece.width = std::max(piece.width, mark + TextWidth(option.text));
    line += mark + TextWidth(option.text) + choiceGap;
  }
  const int count = static_cast<int>(piece.options.size());
  if (style_ == Style::run) {
    piece.width = std::max(piece.width, std::exchange(room.caption, 0) + frameSide);
    room.width = piece.width + 2 * frameSide;
    room.height = frameTop + choiceHeight * count + frameBottom + frameGap;
    return;
  }
  piece.inLine = line <= longestLine;
  room.width = piece.inLine ? line : piece.width;
  if (!piece.inLine) room.height = room.height * count + belowChoices;
}

FieldType WindowForm::typeOf(const Piece &piece) const {
  return piece.source->as != ftNone ? piece.source->as : piece.source->isChosen() ? ftValue : piece.field->type;
}

void WindowForm::measureBox(Piece &piece, FormPlace &room) const {
  constexpr int selection = 170; // width of a text field in windows that start a report
  const PlaceSource &place = *piece.source;
  const FieldType type = typeOf(piece);
  piece.length = type == ftValue ? draft_.choiceList(place) : place.length ? place.length : piece.field->length;
  piece.width = style_ == Style::run && IsTextType(type) ? selection : TypicalWidth(type, piece.length);
  room.width = piece.width;
  // Whether this is one more line of the address above. Then it must not begin a new column of the form.
  const bool endsAddress =
      !places_.empty() && places_.back().goesOn && SameButNumber(place.field, pieces_.back().field->name);
  const bool follows = !pieces_.empty() && pieces_.back().field && BelongTogether(*pieces_.back().field, *piece.field);
  room.goesOn = piece.caption.empty() || endsAddress || follows;
}

void WindowForm::lowerLastColumn() {
  if (places_.empty()) return;
  auto first = places_.end() - 1;
  while (first != places_.begin() && (first - 1)->y <= first->y) --first;
  const int by = size.height - places_.back().y - places_.back().height;
  std::for_each(first, places_.end(), [by](FormPlace &place) { place.y += by; });
}

void WindowForm::put(int x, int y) {
  if (style_ == Style::run) alignFrames();
  for (std::size_t i = 0; i < pieces_.size(); i++) {
    const Piece &piece = pieces_[i];
    const int left = x + places_[i].x, top = y + places_[i].y;
    if (piece.kind == Piece::frame)
      putFrame(i, x, y);
    else if (piece.kind == Piece::box)
      putBox(piece, left, top);
    else if (piece.kind == Piece::checkBox)
      draft_.builder.checkBox(left - 2, top - 1, 1, draft_.withLetter(piece.caption, piece.field->name),
                              piece.field->name, piece.source->editable == Editable::never);
    else
      putChoices(piece, left, top);
  }
}

// Makes frames that stand below one another equally wide.
void WindowForm::alignFrames() {
  std::map<int, int> widest; // for each x, the width of the widest frame that begins there
  const auto each = [&](auto use) {
    for (std::size_t i = 0; i < pieces_.size(); i++)
      if (pieces_[i].kind == Piece::choices) use(widest[places_[i].x], pieces_[i].width);
  };
  each([](int &most, int width) { most = std::max(most, width); });
  each([](int most, int &width) { width = most; });
}

void WindowForm::putBox(const Piece &piece, int x, int y) const {
  const FieldDesc &field = *piece.field;
  if (field.name == "Period2Str") return draft_.builder.periodField(x, y, piece.caption);
  const PlaceSource &place = *piece.source;
  const int pick = draft_.pick(place, field);
  const FieldType type = draft_.selectionType(typeOf(piece), pick);
  draft_.builder.typedField(x, y, piece.width, piece.caption, type, place.editable, piece.length, field.name,
                            EndsAtEdge(type), pick);
}

void WindowForm::putChoices(const Piece &piece, int x, int y) const {
  const int count = static_cast<int>(piece.options.size());
  int step = formLine;
  if (style_ == Style::run) {
    x += frameSide;
    y += frameTop;
    step = choiceHeight;
    draft_.builder.radioGroup(x, y, piece.width, count, piece.caption);
  } else {
    draft_.builder.text(x - captionGap, y + baseline, piece.caption, true);
    x -= 2;
    y -= 1;
  }
  for (const ChoiceSource &option : piece.options) {
    draft_.builder.radioButton(x, y, option.value, 0, draft_.withLetter(option.text), piece.field->name);
    (piece.inLine ? x : y) += piece.inLine ? mark + TextWidth(option.text) + choiceGap : step;
  }
}
