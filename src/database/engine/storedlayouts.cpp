/*
 * Converts stored records and settings blocks from one layout to another, and keeps the list of
 * known layouts, which is read from lines of text and written back in the same form. The searches
 * pick the layout of a piece of data by its `seqnr` and, where that can mislead, also by its
 * length; `Widened` can then rebuild the data. They rely on the order of `all`: for the same
 * record or block, older layouts come before newer ones.
 */
#include "database/engine/storedlayouts.h"

#include "core/characters.h"
#include "core/m4val.h"
#include "database/engine/bytes.h"
#include "database/engine/firstlayouts.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr std::int32_t LengthSize = 4; // the rows of a stored record begin with their length, in 4 bytes

bool Describes(const StoredLayout &stored, bool isBlock, std::int16_t number) {
  return stored.layout.number == number && stored.layout.isBlock == isBlock;
}

// With a fixed part of 100 bytes and rows of 20, a record of 144 bytes fits if its stored length
// is 40. A negative length counts as 0. `rows >= 0` is tested first, because shorter data may end
// before the length.
bool Fits(const Layout &layout, const std::vector<std::uint8_t> &data) {
  const auto size = static_cast<std::int32_t>(data.size());
  // A row size of 0 becomes 1, so that the remainder can be computed and any length passes.
  const std::int32_t row = std::max(layout.rows.size, 1);
  if (layout.isBlock) return layout.fixed.size ? size == layout.fixed.size : size % row == 0;
  const std::int32_t rows = size - layout.fixed.size - LengthSize;
  return rows >= 0 && std::max(Get32(&data[layout.fixed.size]), 0) == rows && rows % row == 0;
}

// Copies the fields of a record, of settings or of a row to their positions in the new layout.
void Copy(const BytesLayout &from, const BytesLayout &to, const std::uint8_t *data, std::int32_t size,
          std::uint8_t *widened) {
  // Only a layout with several kinds has the kind in its first two bytes, counted from 1. Data of
  // an unknown kind is copied as it is, so the new layout must not be smaller than the old one.
  const int kind = from.kinds.size() > 1 ? Get16(data) : 1;
  const bool isKnown = kind >= 1 && kind <= std::ssize(from.kinds) && !from.kinds[kind - 1].empty();
  if (!isKnown) return void(std::copy_n(data, std::min(from.size, size), widened));
  // New amount fields begin as blank, not as zero.
  const m4val blank = m4val::blank();
  for (const StoredField &field : to.kinds[kind - 1])
    if (field.type == 'a') std::ranges::copy(blank.bytes, widened + field.offset);
  // This must follow the blanks, as it overwrites those of amounts that already existed. Data may
  // end early: with 14 bytes, a field of 8 bytes at offset 10 gets only 4.
  for (const StoredField &field : from.kinds[kind - 1])
    std::copy_n(data + field.offset, std::clamp(size - field.offset, 0, field.size), widened + field.offset);
}

void AddRows(const BytesLayout &from, const BytesLayout &to, const std::uint8_t *rows, std::int32_t size,
             std::vector<std::uint8_t> &data) {
  if (!from.size || !to.size) { // not rows but, for example, one long text
    data.insert(data.end(), rows, rows + size);
    return;
  }
  // An incomplete row at the end is dropped: 50 bytes with rows of 20 give two rows.
  for (; size >= from.size; rows += from.size, size -= from.size) {
    data.resize(data.size() + to.size);
    Copy(from, to, rows, from.size, &data[data.size() - to.size]);
  }
}

} // namespace

std::vector<std::uint8_t> Widened(const std::vector<std::uint8_t> &data, const Layout &from, const Layout &to) {
  std::vector<std::uint8_t> widened;
  const auto size = static_cast<std::int32_t>(data.size());
  if (from.fixed.size && size > 0) {
    widened.resize(to.fixed.size);
    Copy(from.fixed, to.fixed, data.data(), size, widened.data());
  }
  if (from.isBlock) {
    if (!from.fixed.size) AddRows(from.rows, to.rows, data.data(), size, widened);
    return widened;
  }
  // If the fixed part grows from 100 to 120 bytes and rows from 20 to 24, a record with two rows
  // grows from 144 to 172 bytes.
  const std::int32_t begin = from.fixed.size + LengthSize, head = to.fixed.size + LengthSize;
  widened.resize(head);
  const bool hasRows = size >= begin && Get32(&data[from.fixed.size]) >= 0;
  if (hasRows) AddRows(from.rows, to.rows, &data[0] + begin, size - begin, widened);
  // The length is known only now that the rows are added. No rows at all (-1) stays distinct from
  // an empty list (0).
  Put32(&widened[to.fixed.size], hasRows ? static_cast<std::int32_t>(widened.size()) - head : -1);
  return widened;
}

// ---- the layouts as text -------------------------------------------------------------------------------------------

constexpr std::string_view letters = "letters ", formerly = "former ", after = "after ";

std::uint32_t OrderOfLetters() {
  return MarkOf({reinterpret_cast<const char *>(characters.order.data()), characters.order.size()});
}

// If the line begins with `word`, removes the word and the number behind it. Returns false if no number follows the
// word.
template <class Number> static bool TakeNumber(std::string_view &line, std::string_view word, Number &number) {
  // A missing word is no error: `number` then keeps its value.
  if (!line.starts_with(word)) return true;
  line.remove_prefix(word.size());
  const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
  // Also removes the space behind the number, unless the line ends there.
  line.remove_prefix(std::min<std::size_t>(end - line.data() + 1, line.size()));
  return error == std::errc();
}

// One unreadable line makes the whole result empty. Without a line for the letters, the first
// order applies.
std::optional<StoredLayouts> StoredLayouts::read(std::string_view text) {
  StoredLayouts layouts{.order = FirstOrderOfLetters, .all = {}};
  while (!text.empty()) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    if (line.starts_with(letters)) {
      if (!TakeNumber(line, letters, layouts.order)) return {};
      continue;
    }
    StoredLayout stored;
    if ((stored.former = line.starts_with(formerly))) line.remove_prefix(formerly.size());
    if (!TakeNumber(line, after, stored.since)) return {};
    auto layout = ReadLayout(line);
    if (!layout) return {};
    stored.layout = std::move(*layout);
    layouts.all.push_back(std::move(stored));
  }
  return layouts;
}

const StoredLayouts &StoredLayouts::first() {
  static const StoredLayouts layouts = read(FirstLayouts).value();
  return layouts;
}

std::string StoredLayouts::text() const {
  std::string text = std::string(letters) + std::to_string(order) + '\n';
  for (const StoredLayout &stored : all) {
    if (stored.former) text += formerly;
    // `read` expects this sequence, as in "former after 120 " before the layout. A `since` of 0 is
    // left out.
    if (stored.since) text.append(after).append(std::to_string(stored.since)) += ' ';
    text += LayoutText(stored.layout) + '\n';
  }
  return text;
}

// ---- finding ----------------------------------------------------------------------------------------------------------

StoredLayout *StoredLayouts::newest(bool isBlock, std::int16_t number) {
  for (auto stored = all.rbegin(); stored != all.rend(); ++stored)
    if (Describes(*stored, isBlock, number)) return &*stored;
  return nullptr;
}

// Goes from new to old. If layouts begin after 0, 100 and 200, `seqnr` 150 gives the second, and
// so does 200, as the comparison is strict. If none is old enough, the oldest is returned.
const StoredLayout *StoredLayouts::ofVersion(bool isBlock, std::int16_t number, std::int32_t seqnr) const {
  const StoredLayout *oldest = nullptr;
  for (auto stored = all.rbegin(); stored != all.rend(); ++stored) {
    if (stored->former || !Describes(*stored, isBlock, number)) continue;
    oldest = &*stored;
    if (stored->since < seqnr) break;
  }
  return oldest;
}

const StoredLayout *StoredLayouts::ofAnyVersion(bool isBlock, std::int16_t number, std::int32_t seqnr,
                                                const std::vector<std::uint8_t> &data) const {
  const StoredLayout *fits = nullptr;
  for (const StoredLayout &stored : all) {
    // `seqnr` shows when a record was stored, and so which layout it has. But an imported record can have the `seqnr`
    // of another file. So the length of the data must fit as well.
    if (!Describes(stored, isBlock, number) || !Fits(stored.layout, data)) continue;
    // The first layout that fits is kept even if its `since` is too high, so a wrong `seqnr` still
    // gives a result. Former layouts count here, too.
    if (!fits || stored.since < seqnr) fits = &stored;
  }
  return fits;
}

// True while some record or block has two layouts that are not marked as former.
bool StoredLayouts::unfinished() const {
  for (std::size_t i = 0; i < all.size(); i++)
    for (std::size_t j = i + 1; j < all.size(); j++)
      if (!all[i].former && !all[j].former && Describes(all[j], all[i].layout.isBlock, all[i].layout.number))
        return true;
  return false;
}
