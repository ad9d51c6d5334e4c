/*
 * Defines the registers of the engine tests, supplies functions that the engine calls, and wraps
 * storing, reading and searching so that tests deal only in plain values and texts. A Buffer holds
 * one record on its way to or from the engine. It is converted to the byte order of the file
 * before a call that takes its fields, and back before its text is made.
 */
#include "engine/sample.h"

#include "core/needs.h"
#include "database/engine/needs.h"
#include "definitions/convert.h"
#include "definitions/language.h"

#include <cstddef>

// Only closed articles are left out, and only from the key "Open".
bool IsKeyMaintained(Register number, std::string_view key, const void *record) {
  return number != Article::number || key != "Open" || !static_cast<const Article *>(record)->closed;
}

bool runsAsServer = false;
// Returns a variable, so a test can switch the answer.
bool RunsAsServer() { return runsAsServer; }

int rawExports = 0;
bool OfferRawExport() {
  rawExports++;
  return false;
}

namespace {

// Must be called after the fields are set and before the key is added: it reads record.fields, and
// the first key of a record becomes the main one.
KeyDesc MakeKey(const RecordDesc &record, std::string name, std::int16_t slot, std::initializer_list<int> fields) {
  KeyDesc key{.name = std::move(name), .slot = slot, .main = record.keys.empty()};
  for (const int index : fields) {
    const FieldDesc &field = record.fields[index];
    const auto length = static_cast<std::int16_t>(field.storage());
    // The fields are packed one after the other, so the length so far is the offset of the next.
    // For "Open" the group takes 22 bytes at 0 and the serial 4 bytes at 22, 26 in all.
    key.segments.push_back({static_cast<std::int16_t>(index), length, field.offset, key.length, field.type});
    key.length += length;
  }
  // A key of 26 bytes gives 496 / 38 = 13 entries. One of 202 bytes would give 2, so the minimum
  // of 3 applies and the node grows to 650 bytes.
  key.entriesPerNode = static_cast<std::int16_t>(std::max(496 / (key.length + 12), 3));
  key.nodeSize = std::max(504, 8 + 3 * (key.length + 12));
  return key;
}

struct Buffer : Article {
  Buffer(std::int32_t serial, std::string_view group, std::string_view data, bool closed) {
    this->serial = serial;
    this->group = group;
    this->closed = closed;
    if (!data.empty()) rows = M4HandleFrom(data.data(), static_cast<std::int32_t>(data.size()));
  }
  // Frees the rows made by the constructor as well as those that a read has put here.
  ~Buffer() { M4DisposeHandle(rows); }

  // The engine expects and returns records in the byte order of the file, so these tests have to convert them.
  void convert(Way way) {
    if (foreignFile) ConvertRecordByteOrder(number, this, way);
  }
};

std::string Text(const Article &article) {
  const std::string_view rows(static_cast<const char *>(M4HandleData(article.rows)), M4GetHandleSize(article.rows));
  return std::to_string(article.serial) + " " + article.group.str() + " " + std::string(rows);
}

} // namespace

void DefineArticles() {
  RecordDesc record{.number = Article::number, .name = "Articles", .variable = "ArticleVc", .size = sizeof(Article)};
  record.fields = {{"Serial", ftNumber, offsetof(Article, serial)},
                   {"Group", ftCode, offsetof(Article, group), 20},
                   {"Closed", ftInt, offsetof(Article, closed)},
                   {"Rows", ftRows, offsetof(Article, rows)}};
  record.rowsOffset = record.handleOffset = offsetof(Article, rows);
  // With rows of one byte, a text of any length is a whole number of rows.
  record.rows = RowDesc{.name = "Rows", .size = 1};
  record.keys.push_back(MakeKey(record, "Serial", 2, {0}));
  record.keys.push_back(MakeKey(record, "Group", 3, {1}));
  // Group first, then serial, unlike the order of the fields in the record.
  record.keys.push_back(MakeKey(record, "Open", 4, {1, 0}));
  DefineRecord(record);
}

void DefineTexts(Register number) {
  RecordDesc record{.number = number, .name = "Texts", .variable = "TextVc", .size = 202, .simple = true};
  record.fields = {{"Text", ftText, 0, 200}};
  // The key is as long as the whole record, 202 bytes, so nothing is lost by keeping the record
  // only there.
  record.keys.push_back(MakeKey(record, "Text", 5, {0}));
  DefineRecord(record);
}

Recid Store(std::int32_t serial, std::string_view group, std::string_view rows, bool closed) {
  Buffer article(serial, group, rows, closed);
  article.convert(Way::toForeign);
  return D4RecordInsert(Article::number, &article);
}

bool Replace(Recid id, std::int32_t serial, std::string_view group, std::string_view rows, bool closed) {
  Buffer article(serial, group, rows, closed);
  article.convert(Way::toForeign);
  return RecordIDUpdate(Article::number, id, &article);
}

std::string Read(Recid id) {
  Buffer article(0, {}, {}, false);
  if (!D4RecordReadRecid(Article::number, id, &article)) return {};
  article.convert(Way::fromForeign);
  return Text(article);
}

std::string ReadNth(std::string_view key, std::int32_t n) {
  Recid id;
  Buffer article(0, {}, {}, false);
  // Takes only the id from the key and reads the record again by it, so an entry with a wrong id
  // shows up as a wrong text.
  return D4KeyReadNth(Article::number, key, n, &article, &id) ? Read(id) : std::string();
}

std::string Find(std::string_view key, std::int32_t serial, std::string_view group, int fields, bool exact,
                 Search search) {
  Buffer article(serial, group, {}, false);
  article.convert(Way::toForeign);
  const Found found = D4RecordSearch(Article::number, key, &article, fields, exact, search);
  // Converts back even when nothing was found; the buffer is then simply not used.
  article.convert(Way::fromForeign);
  return std::to_string(found.position) + (found.id == NoRecord ? "" : ": " + Text(article));
}
