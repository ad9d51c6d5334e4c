#include "definitions/build/formlayout.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

constexpr int columnGap = 20;

bool HasBreaks(std::span<const FormPlace> places) { return std::ranges::any_of(places, &FormPlace::breaks); }

// How many places from the front fill a column of this height.
std::size_t ColumnLength(std::span<const FormPlace> places, int height) {
  std::size_t count = 0;
  for (int used = 0; count < places.size(); count++) {
    used += places[count].height;
    if (count > 0 && (used > height || places[count].breaks)) break;
  }
  return count;
}

int ColumnsOfHeight(std::span<const FormPlace> places, int height) {
  int columns = 0;
  for (; !places.empty(); columns++) places = places.subspan(ColumnLength(places, height));
  return columns;
}

FormSize Place(std::span<FormPlace> places, int height) {
  FormSize size;
  for (; !places.empty(); size.width += columnGap) {
    const auto column = places.first(ColumnLength(places, height));
    places = places.subspan(column.size());
    const int caption = std::ranges::max(column, {}, &FormPlace::caption).caption;
    const int left = size.width + (caption ? caption + captionGap : 0);
    int y = 0;
    for (FormPlace &place : column) {
      place.x = left;
      place.y = y;
      y += place.height;
      size.width = std::max(size.width, left + place.width);
    }
    size.height = std::max(size.height, y);
  }
  size.width -= size.width ? columnGap : 0;
  return size;
}

} // namespace

FormSize ArrangeForm(std::span<FormPlace> places, int columns) {
  if (HasBreaks(places)) return Place(places, std::numeric_limits<int>::max());
  const auto heights = [&](int sum, const FormPlace &place) { return sum + place.height; };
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
