#include "definitions/layouts.h"

#include <algorithm>
#include <charconv>
#include <set>

namespace {

std::set<std::pair<bool, std::int16_t>> ofScripts;

struct PlaceType {
  char letter;
  std::int32_t size, alignment; // in bytes; size 0 for texts, as they differ in length
};
constexpr PlaceType placeTypes[] = {{'i', 2, 2},  {'n', 4, 4}, {'d', 6, 2}, {'s', 14, 4},
                                    {'a', 16, 4}, {'t', 0, 2}, {'h', 4, 4}};

char LetterOf(const FieldDesc &field) {
  if (IsTextType(field.type)) return 't';
  if (IsAmountType(field.type)) return 'a';
  if (IsHandleType(field.type)) return 'h';
  const auto type = std::ranges::find(placeTypes, field.storage(), &PlaceType::size);
  return type == std::end(placeTypes) ? 0 : type->letter;
}

BytesLayout LayoutOf(std::int32_t size, int kinds, const std::vector<FieldDesc> &fields) {
  BytesLayout layout{size, std::vector<std::vector<StoredField>>(std::max(kinds, 1))};
  for (const FieldDesc &field : fields)
    if (const std::int32_t bytes = field.storage();
        bytes > 0 && field.kind >= 1 && field.kind <= std::ssize(layout.kinds))
      layout.kinds[field.kind - 1].push_back({LetterOf(field), field.offset, bytes});
  for (std::vector<StoredField> &kind : layout.kinds) std::ranges::sort(kind, {}, &StoredField::offset);
  return layout;
}
BytesLayout LayoutOf(const std::optional<RowDesc> &rows) {
  return rows ? LayoutOf(rows->size, rows->kinds, rows->fields) : BytesLayout();
}

KeyLayout LayoutOf(const KeyDesc &key) {
  KeyLayout layout{key.name, key.length};
  for (const KeySegment &segment : key.segments) {
    if (!layout.fields.empty()) layout.fields += ',';
    layout.fields += std::to_string(segment.offset) + '+' + std::to_string(segment.length);
  }
  return layout;
}

std::int32_t Aligned(std::int32_t end, const PlaceType &type) {
  return (end + type.alignment - 1) / type.alignment * type.alignment;
}

// Writes the offset of a field (@20) only if the field does not begin where the one before it ends.
std::string Text(const BytesLayout &layout) {
  std::string text = std::to_string(layout.size);
  for (const std::vector<StoredField> &fields : layout.kinds) {
    text += &fields == &layout.kinds.front() ? ':' : '/';
    std::int32_t end = 0;
    for (const StoredField &field : fields) {
      const PlaceType &type = *std::ranges::find(placeTypes, field.type, &PlaceType::letter);
      text += field.type;
      if (!type.size) text += std::to_string(field.size);
      if (field.offset != Aligned(end, type)) text += '@' + std::to_string(field.offset);
      end = field.end();
    }
  }
  return text;
}

constexpr std::int32_t longestKey = 4096; // in bytes; some keys consist of all fields of the record

// Reads the parts of a line one after another. Once a part is missing, failed() is true and stays so.
class Reader {
public:
  explicit Reader(std::string_view text) : text_(text) {}

  bool failed() const { return failed_; }
  bool atEnd() const { return text_.empty(); }
  bool take(std::string_view wanted) {
    if (!text_.starts_with(wanted)) return false;
    text_.remove_prefix(wanted.size());
    return true;
  }
  void need(std::string_view wanted) { failed_ |= !take(wanted); }
  char letter() {
    const char letter = text_.empty() ? 0 : text_.front();
    text_.remove_prefix(std::min<std::size_t>(text_.size(), 1));
    return letter;
  }
  std::int32_t number(std::int32_t most) {
    std::int32_t number = -1;
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), number);
    text_.remove_prefix(end - text_.data());
    failed_ |= error != std::errc() || number < 0 || number > most;
    return failed_ ? 0 : number;
  }
  std::string word(std::string_view ends = " ") {
    const std::string word(text_.substr(0, text_.find_first_of(ends)));
    text_.remove_prefix(word.size());
    failed_ |= word.empty();
    return word;
  }

  BytesLayout bytes() {
    constexpr std::int32_t largest = 1 << 20;
    BytesLayout layout{.size = number(largest), .kinds = {}};
    need(":");
    do layout.kinds.push_back(fields(layout.size));
    while (!failed_ && take("/"));
    return layout;
  }

  KeyLayout key() {
    KeyLayout key{.name = word("?=")};
    key.isWhole = !take("?");
    need("=");
    key.length = number(longestKey);
    need(":");
    key.fields = word();
    return key;
  }

private:
  std::vector<StoredField> fields(std::int32_t size) {
    std::vector<StoredField> fields;
    for (std::int32_t end = 0; !failed_ && !text_.empty() && text_.front() != ' ' && text_.front() != '/';) {
      const char letter = this->letter();
      const auto type = std::ranges::find(placeTypes, letter, &PlaceType::letter);
      if ((failed_ |= type == std::end(placeTypes))) break;
      const std::int32_t bytes = type->size ? type->size : number(size);
      const std::int32_t offset = take("@") ? number(size) : Aligned(end, *type);
      failed_ |= offset < end || offset + bytes > size;
      end = offset + bytes;
      fields.push_back({letter, offset, bytes});
    }
    return fields;
  }

  std::string_view text_;
  bool failed_ = false;
};

bool HasPlacesOf(const BytesLayout &now, const BytesLayout &before) {
  const auto holdsAll = [](const std::vector<StoredField> &now, const std::vector<StoredField> &before) {
    return std::ranges::all_of(before, [&](const StoredField &field) {
      const auto found = std::ranges::find(now, field.offset, &StoredField::offset);
      return found != now.end() && found->type == field.type && found->size >= field.size;
    });
  };
  return now.size >= before.size && now.kinds.size() >= before.kinds.size() &&
         std::equal(before.kinds.begin(), before.kinds.end(), now.kinds.begin(),
                    [&](auto &kind, auto &other) { return holdsAll(other, kind); });
}

} // namespace

void NoteOfScript(bool isBlock, std::int16_t number) { ofScripts.emplace(isBlock, number); }
bool IsOfScript(bool isBlock, std::int16_t number) { return ofScripts.contains({isBlock, number}); }

Layout LayoutOf(const RecordDesc &record) {
  Layout layout{.number = record.number, .name = record.name, .inKeys = record.simple};
  layout.ofScript = IsOfScript(false, record.number);
  layout.fixed = LayoutOf(record.size, 1, record.fields);
  if (record.handleOffset == record.rowsOffset) layout.rows = LayoutOf(record.rows);
  for (const KeyDesc &key : record.keys) layout.keys.push_back(LayoutOf(key));
  return layout;
}

Layout LayoutOf(const BlockDesc &block) {
  Layout layout{.isBlock = true, .number = block.number, .name = block.name};
  layout.ofScript = IsOfScript(true, block.number);
  if (block.fixed()) layout.fixed = LayoutOf(block.size, 1, block.fields);
  layout.rows = LayoutOf(block.rows);
  return layout;
}

std::vector<Layout> AllLayouts(const Language &language) {
  std::vector<Layout> layouts;
  for (const RecordDesc &record : language.records)
    if (record.size > 0) layouts.push_back(LayoutOf(record));
  for (const BlockDesc &block : language.blocks) layouts.push_back(LayoutOf(block));
  return layouts;
}

std::string LayoutText(const Layout &layout) {
  std::string text = (layout.isBlock ? "block " : "register ") + std::to_string(layout.number) + ' ' + layout.name;
  if (layout.ofScript) text += " script";
  if (layout.inKeys) text += " inkeys";
  for (const BytesLayout *bytes : {&layout.fixed, &layout.rows}) text += ' ' + (bytes->size ? Text(*bytes) : "-");
  for (const KeyLayout &key : layout.keys)
    text += ' ' + key.name + (key.isWhole ? "=" : "?=") + std::to_string(key.length) + ':' + key.fields;
  return text;
}

std::optional<Layout> ReadLayout(std::string_view line) {
  Reader reader(line);
  Layout layout{.isBlock = reader.take("block ")};
  if (!layout.isBlock) reader.need("register ");
  layout.number = static_cast<std::int16_t>(reader.number(32767));
  reader.need(" ");
  layout.name = reader.word();
  layout.ofScript = reader.take(" script");
  layout.inKeys = reader.take(" inkeys");
  for (BytesLayout *bytes : {&layout.fixed, &layout.rows})
    if (!reader.take(" -")) {
      reader.need(" ");
      *bytes = reader.bytes();
    }
  while (!reader.failed() && !reader.atEnd()) {
    reader.need(" ");
    layout.keys.push_back(reader.key());
  }
  return reader.failed() ? std::nullopt : std::optional(layout);
}

bool HasPlacesOf(const Layout &now, const Layout &before) {
  return now.inKeys >= before.inKeys && HasPlacesOf(now.fixed, before.fixed) && HasPlacesOf(now.rows, before.rows);
}

std::uint32_t MarkOf(std::string_view layouts) {
  std::uint32_t mark = 0;
  for (const char letter : layouts) mark = (mark ^ static_cast<std::uint8_t>(letter)) * 16777619;
  return mark;
}

std::uint32_t LayoutMark(const Language &language) {
  std::string layouts;
  for (const Layout &layout : AllLayouts(language)) layouts += LayoutText(layout) + '\n';
  return MarkOf(layouts);
}
