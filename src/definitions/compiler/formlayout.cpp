#include "definitions/compiler/formlayout.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>
#include <vector>

namespace {

constexpr int columnGap = 20, besideGap = 12;

bool HasBreaks(std::span<const FormPlace> places) { return std::ranges::any_of(places, &FormPlace::breaks); }

// Returns how many of the fields fit into a column of this height. Fields that belong together stay in one column, even
// if that makes the column too high.
std::size_t ColumnLength(std::span<const FormPlace> places, int height) {
  std::size_t end = 0; // how many fit so far
  int used = 0;
  for (std::size_t i = 0; i < places.size(); i++) {
    if (i > 0 && !places[i].beside && !places[i].goesOn) end = i;
    used += places[i].beside ? 0 : places[i].height;
    if (end > 0 && (used > height || places[end].breaks)) return end;
  }
  return places.size();
}

int ColumnsOfHeight(std::span<const FormPlace> places, int height) {
  int columns = 0;
  for (; !places.empty(); columns++) places = places.subspan(ColumnLength(places, height));
  return columns;
}

// Gives the `nth` field of each line the same x. Returns the right edge of the widest one; 0: no line has so many
// fields.
int PlaceNth(std::span<FormPlace> column, int nth, std::vector<int> &lines) {
  int line = -1, at = 0, left = 0, caption = 0, edge = 0;
  std::vector<std::pair<int, FormPlace *>> found;
  for (FormPlace &place : column) {
    at = place.beside ? at + 1 : 0;
    line += !place.beside;
    if (at != nth) continue;
    found.emplace_back(line, &place);
    // `lines` has the x at which the next field of each line can begin.
    left = std::max(left, lines[line]);
    caption = std::max(caption, place.caption ? place.caption + captionGap : 0);
  }
  for (const auto &[line, place] : found) {
    place->x = left + caption;
    lines[line] = place->x + place->width + besideGap;
    edge = std::max(edge, place->x + place->width);
  }
  return edge;
}

FormSize Place(std::span<FormPlace> places, int height) {
  FormSize size;
  for (; !places.empty(); size.width += columnGap) {
    const auto column = places.first(ColumnLength(places, height));
    places = places.subspan(column.size());
    int y = 0;
    for (FormPlace &place : column) {
      if (!place.beside) y += place.height;
      place.y = y - place.height;
    }
    size.height = std::max(size.height, y);
    std::vector<int> lines(column.size(), size.width);
    for (int nth = 0, edge = 1; (edge = PlaceNth(column, nth, lines)) > 0; nth++)
      size.width = std::max(size.width, edge);
  }
  size.width -= size.width ? columnGap : 0;
  return size;
}

} // namespace

FormSize ArrangeForm(std::span<FormPlace> places, int columns) {
  if (HasBreaks(places)) return Place(places, std::numeric_limits<int>::max());
  const auto heights = [](int sum, const FormPlace &place) { return sum + (place.beside ? 0 : place.height); };
  const int all = std::accumulate(places.begin(), places.end(), 0, heights);
  int height = all / std::max(columns, 1);
  while (height < all && ColumnsOfHeight(places, height) > columns) height++;
  return Place(places, height);
}

FormSize FitForm(std::span<FormPlace> places, int width) {
  for (int columns = static_cast<int>(places.size()); columns > 1; columns--)
    if (const FormSize size = ArrangeForm(places, columns); size.width <= width) return size;
  return ArrangeForm(places, 1);
}

FormSize StackForm(std::span<FormPlace> places, int height) {
  for (int columns = 1; columns < static_cast<int>(places.size()); columns++)
    if (const FormSize size = ArrangeForm(places, columns); size.height <= height) return size;
  return ArrangeForm(places, static_cast<int>(places.size()));
}
