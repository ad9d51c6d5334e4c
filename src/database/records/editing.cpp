#include "database/records/editing.h"

#include "definitions/buffers.h"
#include "definitions/samevalue.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

// ---- fields -------------------------------------------------------------------------------------------------------

void TakeOverFields(const std::vector<FieldDesc> &fields, int kind, const char *given, const char *stored,
                    char *edited) {
  for (const FieldDesc &field : fields)
    if (field.kind == kind && !IsHandleType(field.type) &&
        IsSameValue(field, given + field.offset, edited + field.offset))
      std::memcpy(edited + field.offset, stored + field.offset, field.storage());
}

// ---- rows ---------------------------------------------------------------------------------------------------------
// To merge the changes of two users, this code has to know which rows belong together. Rows have no ids, so it compares
// their fields.

struct Rows {
  const RowDesc &description;
  std::string bytes;

  int count() const { return static_cast<int>(bytes.size()) / description.size; }
  std::string_view at(int row) const { return {&bytes[row * description.size], std::size_t(description.size)}; }
  char *place(int row) { return &bytes[row * description.size]; }
  void insert(int row, std::string_view data) { bytes.insert(row * description.size, data); }
  void remove(int row) { bytes.erase(row * description.size, description.size); }
};

// What InCommon returns for two equal rows. It is so large that one pair of equal rows counts more than any number of
// pairs that are only similar.
constexpr std::int64_t Everything = 1'000'000'000;

// How many fields two rows have in common. 0 if they are about different items, accounts or persons.
std::int64_t InCommon(const RowDesc &rows, std::string_view a, std::string_view b) {
  if (a == b) return Everything;
  const int kind = rows.kindOf(a.data());
  if (kind != rows.kindOf(b.data())) return 0;
  int same = 1, others = 0;
  bool isNamed = false;
  for (const FieldDesc &field : rows.fields) {
    if (field.kind != kind) continue;
    const char *left = &a[field.offset], *right = &b[field.offset];
    const bool isSame = IsSameValue(field, left, right);
    // Compares the first code that both rows have, such as the item. If it differs, these are different rows.
    if (field.type == ftCode && !isNamed && *left && *right) {
      if (!isSame) return 0;
      isNamed = true;
    }
    ++(isSame ? same : others);
  }
  return others == 0 ? Everything : same;
}

enum : int { gone = -1, unclear = -2 };
using Places = std::vector<int>; // for each row: its number in the other copy of the record, `gone` or `unclear`

// Matches the rows of two copies of a record, so that the pairs have as many fields in common as possible.
class Matching {
public:
  Matching(const Rows &from, const Rows &to)
      : from_(from), to_(to), width_(to.count() + 1), best_(static_cast<std::size_t>(from.count() + 1) * width_) {
    for (int i = from.count(); i-- > 0;)
      for (int j = to.count(); j-- > 0;)
        best(i, j) = std::max({best(i + 1, j), best(i, j + 1), best(i + 1, j + 1) + inCommon(i, j)});
  }

  Places places() {
    // Matches the old rows with the new ones twice, in different ways. Only pairs that are found both times are
    // certain.
    Places places = walk(true);
    const Places others = walk(false);
    // Whether it is possible that no row was added, deleted or moved, and only fields in the rows were changed.
    const bool mayAllStand = from_.count() == to_.count() && [&] {
      for (int i = 0; i < from_.count(); i++)
        if (inCommon(i, i) == 0) return false;
      return true;
    }();
    for (int i = 0; i < from_.count(); i++)
      if (places[i] != others[i] || (mayAllStand && places[i] != i)) places[i] = unclear;
    return places;
  }

private:
  std::int64_t &best(int i, int j) { return best_[static_cast<std::size_t>(i) * width_ + j]; }
  std::int64_t inCommon(int i, int j) const { return InCommon(from_.description, from_.at(i), to_.at(j)); }

  Places walk(bool passesFirst) {
    Places places(from_.count(), gone);
    for (int i = 0, j = 0; i < from_.count() && j < to_.count();) {
      const bool mayPass = best(i + passesFirst, j + !passesFirst) == best(i, j);
      const std::int64_t common = mayPass ? 0 : inCommon(i, j);
      if (common > 0 && best(i + 1, j + 1) + common == best(i, j))
        places[i++] = j++;
      else
        ++(mayPass == passesFirst ? i : j);
    }
    return places;
  }

  const Rows &from_, &to_;
  int width_;
  // For every i and j: how well the rows from i on in `from_` match the rows from j on in `to_`.
  std::vector<std::int64_t> best_;
};

// Comparing more pairs of rows than this would keep other users waiting.
constexpr std::int64_t MostPairs = 1'000'000;

Places Match(const Rows &from, const Rows &to) {
  if (std::int64_t{from.count()} * to.count() > MostPairs) return Places(from.count(), unclear);
  return Matching(from, to).places();
}

// While this user was editing the record, others may have added or deleted rows in it. Makes the same changes in his
// copy, `edited`.
void TakeOverNumber(const Rows &given, const Rows &stored, Rows &edited, const Places &inStored,
                    const Places &inEdited) {
  const auto deleted = std::ranges::count(inStored, gone);
  const auto added = stored.count() - (given.count() - deleted);
  // If it is not clear which rows other users have added or deleted, adds and removes none. A deleted and an added
  // row may be one row whose item was replaced.
  if (std::ranges::count(inStored, unclear) > 0 || (deleted > 0 && added > 0)) return;
  // Removes the rows that others have deleted, except those that this user has changed.
  for (int row = given.count(); deleted > 0 && row-- > 0;)
    if (const int place = inEdited[row]; inStored[row] == gone && place >= 0 && edited.at(place) == given.at(row))
      edited.remove(place);
  // Inserts the rows that others have added, each behind the row that it follows in the stored record.
  int end = 0, inserted = 0;
  for (int place = 0, row = 0; added > 0 && place < stored.count(); place++)
    if (row == given.count() || inStored[row] != place)
      edited.insert(end++, stored.at(place)), inserted++;
    else if (const int before = inEdited[row++]; before >= 0)
      end = before + 1 + inserted;
}

void TakeOverRows(const Rows &given, const Rows &stored, Rows &edited) {
  const Places inStored = Match(given, stored), inEdited = Match(given, edited);
  for (int row = 0; row < given.count(); row++)
    if (inStored[row] >= 0 && inEdited[row] >= 0)
      TakeOverFields(given.description.fields, given.description.kindOf(given.at(row).data()), given.at(row).data(),
                     stored.at(inStored[row]).data(), edited.place(inEdited[row]));
  TakeOverNumber(given, stored, edited, inStored, inEdited);
}

Handle &RowsIn(Register number, void *record) {
  return *reinterpret_cast<Handle *>(static_cast<std::byte *>(record) + DescribeRecord(number).rowsOffset);
}
std::string BytesOfRows(Register number, const void *record) {
  if (MatRowSize(number) == 0) return {};
  const auto bytes = HandleItems<const char>(RowsIn(number, const_cast<void *>(record)));
  return {bytes.begin(), bytes.end()};
}

} // namespace

GivenRecord::GivenRecord(Register number, const void *record)
    : number_(number), fields_(static_cast<const char *>(record), RecordTypeSize(number)),
      rows_(BytesOfRows(number, record)) {}

// Settings that were never stored have no data. They are filled up with zeros to their full size.
static std::string Filled(const BlockDesc &block, std::string_view data) {
  std::string all(data);
  if (block.fixed()) all.resize(block.size);
  return all;
}

GivenSettings::GivenSettings(BlockNumber number, std::string_view stored)
    : number_(number), given_(Filled(*FindBlockDesc(number), stored)) {}

std::string GivenSettings::withChanges(std::string_view stored, std::string_view edited) const {
  const BlockDesc &block = *FindBlockDesc(number_);
  const std::string now = Filled(block, stored);
  std::string merged = Filled(block, edited);
  if (now == given_) return merged;
  if (block.fixed()) {
    TakeOverFields(block.fields, 1, given_.data(), now.data(), merged.data());
    return merged;
  }
  if (merged == given_) return now;
  Rows rows{*block.rows, merged};
  TakeOverRows({*block.rows, given_}, {*block.rows, now}, rows);
  return rows.bytes;
}

void GivenRecord::takeOverChanges(const void *stored, void *edited) const {
  const RecordDesc &description = DescribeRecord(number_);
  TakeOverFields(description.fields, 1, fields_.data(), static_cast<const char *>(stored), static_cast<char *>(edited));
  const std::string now = BytesOfRows(number_, stored);
  if (now == rows_) return;
  Rows rows{*description.rows, BytesOfRows(number_, edited)};
  if (rows.bytes == rows_)
    rows.bytes = now;
  else
    TakeOverRows({*description.rows, rows_}, {*description.rows, now}, rows);
  Handle &merged = RowsIn(number_, edited);
  M4DisposeHandle(merged);
  merged = M4HandleFrom(rows.bytes.data(), static_cast<std::int32_t>(rows.bytes.size()));
}
