#include "exchange/text/sentrecords.h"

#include "database/records/numbering.h"
#include "definitions/samevalue.h"
#include "exchange/text/fields.h"
#include "ledger/records/documentkinds.h"
#include "registers/traits.h"

#include <algorithm>
#include <cstring>

namespace {

// ---- values ---------------------------------------------------------------------------------------------------------

bool IsEmpty(const FieldDesc &field, const std::byte *value) {
  static const m4val blank = m4val::blank();
  static constexpr std::int32_t none = -1;
  if (IsTextType(field.type)) return *value == std::byte(0); // its length
  if (IsAmountType(field.type) && std::memcmp(value, &blank, sizeof blank) == 0) return true;
  if (field.type == ftNumber && std::memcmp(value, &none, sizeof none) == 0) return true;
  return std::all_of(value, value + field.storage(), [](std::byte part) { return part == std::byte(0); });
}

// What was read and is sent back may have lost decimals that no text has.
bool IsUnchanged(const FieldDesc &field, const std::byte *sent, const std::byte *stored) {
  if (IsSameValue(field, sent, stored)) return true;
  std::vector<std::byte> asRead(static_cast<std::size_t>(field.storage()));
  FieldFromFile(field, asRead.data(), FieldToFile(field, stored));
  return IsSameValue(field, sent, asRead.data()) || (IsEmpty(field, sent) && IsEmpty(field, asRead.data()));
}

// ---- typing them ----------------------------------------------------------------------------------------------------

constexpr int header = -1; // in place of a row

class SentRecord {
public:
  SentRecord(Register number, void *record, const SentFields &filled)
      : number_(number), desc_(DescribeRecord(number)), listed_(TypedFields(number)), sent_(record), filled_(filled),
        stored_(number), typed_(number), before_(number) {}

  // An approved one was worked out, and posted, where it comes from. One that is stored is closed, or left alone.
  bool isOpen() {
    if (textImportRuns && IsApproved(number_, sent_)) return false;
    if (const std::int32_t *serial = SerialNumberIn(number_, sent_); serial && *serial == -1) return true;
    if (!RecordExists(number_, sent_)) return true;
    if (textImportRuns && std::ranges::count(RegisterTrait::fixed, number_) > 0) return false;
    CopyRecordBuffer(number_, sent_, stored_.get());
    replaces_ = FindRecord(number_, stored_.get(), 0, true);
    return !IsApproved(number_, stored_.get());
  }

  void type() {
    begin();
    const Fields given = givenIn(header);
    for (const FieldDesc *field : given)
      if (!isListed(*field, header)) put(*field, header);
    bool afterRows = false;
    for (const FieldPlace &place : listed_) {
      if (place.inRows && !std::exchange(afterRows, true)) typeRows();
      if (!place.inRows) typeField(given, place, header);
    }
    if (!afterRows) typeRows();
    for (const FieldDesc *field : given) put(*field, header);
    for (int row = 0; row < std::ssize(givenInRows_); row++)
      for (const FieldDesc *field : givenInRows_[row]) put(*field, row);
    for (int last = MatRowCount(number_, typed_.get()) - 1; last >= std::ssize(givenInRows_) && isEmptyRow(last);
         last--)
      MatRowDelete(number_, typed_.get(), last); // as windows leave out those below that nobody has filled in
    SumUpRecord(number_, typed_.get());
    std::swap_ranges(bytes(sent_, header), bytes(sent_, header) + desc_.size, bytes(typed_.get(), header));
  }

private:
  using Fields = std::vector<const FieldDesc *>;

  // The bytes of a row, or of the record itself.
  std::byte *bytes(void *record, int row) const {
    auto *begin = static_cast<std::byte *>(record);
    if (row == header) return begin;
    Handle rows;
    std::memcpy(&rows, begin + desc_.rowsOffset, sizeof rows);
    return static_cast<std::byte *>(M4HandleData(rows)) + row * desc_.rows->size;
  }
  // Those of unknown kinds are described as those of kind 1.
  int kindOf(int row) const {
    if (row == header) return 1;
    const int kind = desc_.rows->kindOf(bytes(sent_, row));
    return kind == 1 || std::ranges::count(desc_.rows->fields, kind, &FieldDesc::kind) > 0 ? kind : 1;
  }

  // ---- what was sent
  bool isListed(const FieldDesc &field, int row) const {
    const FieldRef ref{.offset = field.offset, .row = row};
    return std::ranges::any_of(listed_, [&](const FieldPlace &place) { return place.holds(ref); });
  }

  Fields givenIn(int row) const {
    const std::byte *sent = bytes(sent_, row);
    const int storedRow = row != header && replaces_ ? storedRows_[row] : row;
    const std::byte *stored =
        replaces_ && (row == header || storedRow >= 0) ? bytes(stored_.get(), storedRow) : nullptr;
    const auto isGiven = [&](const FieldDesc &field) {
      if (stored) return !IsUnchanged(field, sent + field.offset, stored + field.offset);
      return !IsEmpty(field, sent + field.offset) || filled_.has(field, row) ||
             (isListed(field, row) && IsMeantBlank(number_, sent_, {.offset = field.offset, .row = row}));
    };
    Fields given;
    const int kind = kindOf(row);
    for (const FieldDesc &field : row == header ? desc_.fields : desc_.rows->fields)
      if (field.kind == kind && !IsHandleType(field.type) && field.type != ftSecondName && field.storage() > 0 &&
          isGiven(field))
        given.push_back(&field);
    return given;
  }

  // ---- the record that is typed
  void begin() {
    if (replaces_) return CopyRecordBuffer(number_, stored_.get(), typed_.get());
    NewRecord(number_, typed_.get());
    if (const std::int32_t *serial = SerialNumberIn(number_, sent_)) *SerialNumberIn(number_, typed_.get()) = *serial;
  }

  void put(const FieldDesc &field, int row) {
    std::memcpy(bytes(typed_.get(), row) + field.offset, bytes(sent_, row) + field.offset,
                static_cast<std::size_t>(field.storage()));
  }

  void typeField(const Fields &given, const FieldPlace &place, int row) {
    const auto field = std::ranges::find(given, place.offset, &FieldDesc::offset);
    if (field == given.end()) return;
    remember(row);
    put(**field, row);
    FollowTyped(number_, typed_.get(), before_.get(), {.offset = place.offset, .row = row});
  }

  // For the rules. While one row is typed the others stay as they are.
  void remember(int row) {
    if (row == header) return CopyRecordBuffer(number_, typed_.get(), before_.get());
    std::byte *rows = bytes(before_.get(), header) + desc_.rowsOffset;
    Handle own;
    std::memcpy(&own, rows, sizeof own);
    std::memcpy(before_.get(), typed_.get(), static_cast<std::size_t>(desc_.size));
    std::memcpy(rows, &own, sizeof own);
    MatRowPut(number_, before_.get(), row, bytes(typed_.get(), row));
  }

  // ---- its rows
  void typeRows() {
    if (MatRowSize(number_) == 0) return;
    const RecordBuffer earlier(number_); // the stored ones, with what the fields of the record have changed in them
    if (replaces_) findStoredRows();
    if (!rowsStay()) {
      CopyRecordBuffer(number_, typed_.get(), earlier.get());
      FreeRecordRows(number_, typed_.get());
    }
    std::vector<std::byte> data(static_cast<std::size_t>(desc_.rows->size));
    for (int row = 0; row < MatRowCount(number_, sent_); row++) {
      if (row >= MatRowCount(number_, typed_.get())) {
        if (!replaces_ || !MatRowGet(number_, earlier.get(), storedRows_[row], data.data())) beginRow(row, data);
        MatRowPut(number_, typed_.get(), row, data.data());
      }
      const Fields &given = givenInRows_.emplace_back(givenIn(row));
      for (const FieldDesc *field : given)
        if (!isListed(*field, row)) put(*field, row);
      for (const FieldPlace &place : listed_)
        if (place.inRows) typeField(given, place, row);
    }
  }

  bool isEmptyRow(int row) const {
    const std::byte *data = bytes(typed_.get(), row);
    return std::ranges::all_of(desc_.rows->fields, [&](const FieldDesc &field) {
      return field.kind != 1 || IsEmpty(field, data + field.offset);
    });
  }

  // A new record may begin with rows, as a budget does with the months of its year. Of a stored one they stay when none has
  // come or gone.
  bool rowsStay() const {
    if (!replaces_) return true;
    for (int row = 0; row < std::ssize(storedRows_); row++)
      if (storedRows_[row] != row) return false;
    return std::ssize(storedRows_) == MatRowCount(number_, stored_.get());
  }

  // Whoever sends no kind means the usual one.
  void beginRow(int row, std::vector<std::byte> &data) const {
    const auto kind = static_cast<std::int16_t>(desc_.rows->kindOf(bytes(sent_, row)));
    std::ranges::fill(data, std::byte(0));
    BeginRow(*desc_.rows, kind, data.data());
    if (const FieldDesc *field = desc_.rows->find("RowKind", kindOf(row)))
      std::memcpy(data.data() + field->offset, &kind, sizeof kind);
  }

  // A row stays the one that is stored as long as it is about the same, such as the item. Others may have come or gone.
  void findStoredRows() {
    const int count = MatRowCount(number_, sent_), stored = MatRowCount(number_, stored_.get());
    storedRows_.assign(static_cast<std::size_t>(count), -1);
    int next = 0;
    for (int row = 0; row < count; row++) {
      const int first = count == stored ? row : next, last = count == stored ? row + 1 : stored;
      for (int other = first; other < last && storedRows_[row] < 0; other++)
        if (isAboutTheSame(row, other)) storedRows_[row] = other, next = other + 1;
    }
  }
  bool isAboutTheSame(int row, int stored) const {
    const std::byte *sent = bytes(sent_, row), *other = bytes(stored_.get(), stored);
    const auto subject = std::ranges::find(listed_, true, &FieldPlace::inRows);
    return desc_.rows->kindOf(sent) == desc_.rows->kindOf(other) &&
           std::ranges::all_of(desc_.rows->fields, [&](const FieldDesc &field) {
             const bool isSubject = subject != listed_.end() && field.offset == subject->offset;
             return !isSubject || field.kind != kindOf(row) ||
                    IsSameValue(field, sent + field.offset, other + field.offset);
           });
  }

  const Register number_;
  const RecordDesc &desc_;
  const std::span<const FieldPlace> listed_;
  void *const sent_;
  const SentFields &filled_;
  const RecordBuffer stored_, typed_, before_;
  bool replaces_ = false;           // one that is stored
  std::vector<int> storedRows_;     // for each row, -1 for a new one
  std::vector<Fields> givenInRows_; // that were sent
};

} // namespace

bool TypeSentRecord(Register number, void *record, const SentFields &sent) {
  SentRecord typing(number, record, sent);
  const bool isOpen = typing.isOpen();
  if (isOpen) typing.type();
  return isOpen;
}
