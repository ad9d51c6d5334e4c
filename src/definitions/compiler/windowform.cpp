#include "definitions/compiler/windowform.h"

#include "definitions/compiler/letterwidths.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int mark = 20; // a check box or radio button before its text
constexpr int choiceHeight = 16, frameSide = 7, frameTop = 9, frameBottom = 7, frameGap = 12;
constexpr int choiceGap = 10, longestLine = 250; // of choices beside each other
constexpr int baseline = 12;                     // of a line, below its top

bool SameButNumber(std::string_view field, std::string_view other) {
  return !field.empty() && field.substr(0, field.size() - 1) == other.substr(0, other.size() - 1);
}

} // namespace

WindowForm::WindowForm(WindowDraft &draft, std::span<const PlaceSource> places, Style style)
    : draft_(draft), style_(style) {
  for (const PlaceSource &place : places) add(place);
  // Where nothing else stands, long texts are seen whole.
  constexpr int wholeText = 380;
  const auto isText = [](const Piece &piece) { return piece.field->type == ftText && piece.length >= longText; };
  if (style_ != Style::run && std::ranges::all_of(pieces_, isText))
    for (std::size_t i = 0; i < pieces_.size(); i++) pieces_[i].width = places_[i].width = wholeText;
}

void WindowForm::add(const PlaceSource &place) {
  const FieldDesc *field = draft_.builder.findField(place.field);
  if (!field) return;
  Piece piece{.source = &place, .field = field, .caption = draft_.caption(place), .options = draft_.choices(place)};
  FormPlace room{
      .caption = TextWidth(piece.caption), .height = formLine, .breaks = place.breaks, .beside = place.beside};
  if (place.isChosen() && place.as == ftNone) {
    measureChoices(piece, room);
  } else if (field->type == ftInt && !place.number && place.as == ftNone) {
    piece.kind = Piece::checkBox;
    room.width = mark + std::exchange(room.caption, 0);
  } else {
    measureBox(piece, room);
  }
  pieces_.push_back(std::move(piece));
  places_.push_back(room);
}

// Below one another, in records also beside each other when they are short.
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
  room.height *= piece.inLine ? 1 : count;
}

void WindowForm::measureBox(Piece &piece, FormPlace &room) const {
  constexpr int selection = 170; // of a run, as wide as its period
  const PlaceSource &place = *piece.source;
  const FieldType type = place.as == ftNone ? piece.field->type : place.as;
  piece.length = place.length ? place.length : piece.field->length;
  piece.width = style_ == Style::run && IsTextType(type) ? selection : TypicalWidth(type, piece.length);
  room.width = piece.width;
  // The last line of an address has a caption again.
  const bool endsAddress =
      !places_.empty() && places_.back().goesOn && SameButNumber(place.field, pieces_.back().field->name);
  room.goesOn = piece.caption.empty() || endsAddress;
}

void WindowForm::put(int x, int y) {
  if (style_ == Style::run) alignFrames();
  for (std::size_t i = 0; i < pieces_.size(); i++) {
    const Piece &piece = pieces_[i];
    const int left = x + places_[i].x, top = y + places_[i].y;
    if (piece.kind == Piece::box)
      putBox(piece, left, top);
    else if (piece.kind == Piece::checkBox)
      draft_.builder.checkBox(left - 2, top - 1, 1, draft_.withLetter(piece.caption), piece.field->name);
    else
      putChoices(piece, left, top);
  }
}

// Frames below one another are equally wide.
void WindowForm::alignFrames() {
  std::map<int, int> widest; // by the left edge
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
  const int pick = draft_.pick(place, field, piece.caption);
  const FieldType type = draft_.selectionType(place.as == ftNone ? field.type : place.as, pick);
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
