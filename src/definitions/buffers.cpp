#include "definitions/buffers.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <string>

namespace {

// Returns an empty Handle if `offset` is -1: then records of this type have none.
Handle HandleAt(const void *record, int offset) {
  Handle handle;
  if (offset >= 0) std::memcpy(&handle, static_cast<const char *>(record) + offset, sizeof handle);
  return handle;
}
void SetHandleAt(void *record, int offset, Handle handle) {
  if (offset >= 0) std::memcpy(static_cast<char *>(record) + offset, &handle, sizeof handle);
}

struct Rows {
  int offset, size; // offset of the rows' Handle in the record; bytes in one row
  Handle handle;
  int count = 0;

  Rows(Register number, const void *record)
      : offset(DescribeRecord(number).rowsOffset), size(MatRowSize(number)), handle(HandleAt(record, offset)) {
    if (size > 0) count = M4GetHandleSize(handle) / size;
  }
  char *at(int row) const { return static_cast<char *>(M4HandleData(handle)) + row * size; }
  // Lengthens the record's list of rows, or begins one if there is none yet. Returns false if that is not possible.
  bool grow(void *record, int rows) {
    if (size <= 0 || rows > LargestHandle / size) return false;
    if (!M4HandleData(handle)) {
      handle = M4NewHandle(rows * size);
      SetHandleAt(record, offset, handle);
    } else {
      GrowHandleZeroed(handle, rows * size);
    }
    return M4GetHandleSize(handle) >= rows * size;
  }
};

} // namespace

void *NewRecordBuffer(Register number, Handle &buffer) {
  buffer = M4NewHandle(RecordTypeSize(number));
  return M4LockHandle(buffer);
}

void DisposeRecordBuffer(Register number, Handle &buffer) {
  if (void *record = M4HandleData(buffer)) FreeRecordRows(number, record);
  M4DisposeHandle(buffer);
}

void FreeRecordRows(Register number, void *record) {
  const int offset = DescribeRecord(number).handleOffset;
  Handle rows = HandleAt(record, offset);
  M4DisposeHandle(rows);
  SetHandleAt(record, offset, {});
}

void ResetRecordRows(Register number, void *record) {
  FreeRecordRows(number, record);
  SetHandleAt(record, DescribeRecord(number).handleOffset, DetachedRows);
}

void CopyRecordBuffer(Register number, const void *from, void *to) {
  if (from == to) return;
  FreeRecordRows(number, to);
  std::memcpy(to, from, RecordTypeSize(number));
  const int offset = DescribeRecord(number).handleOffset;
  Handle rows = HandleAt(to, offset);
  if (offset < 0 || rows == DetachedRows) return; // no rows, or rows that were not read
  M4DuplicateHandle(rows);
  SetHandleAt(to, offset, rows);
}

int MatRowSize(Register number) {
  const RecordDesc &record = DescribeRecord(number);
  return record.rows && record.rowsOffset >= 0 ? record.rows->size : 0;
}

int MatRowCount(Register number, const void *record) { return Rows(number, record).count; }

bool MatRowGet(Register number, const void *record, int row, void *out) {
  const Rows rows(number, record);
  if (row < 0 || row >= rows.count) return false;
  std::memcpy(out, rows.at(row), rows.size);
  return true;
}

void MatRowPut(Register number, void *record, int row, const void *data) {
  Rows rows(number, record);
  if (row < 0 || rows.size <= 0) return;
  if (row < rows.count) {
    std::memmove(rows.at(row), data, rows.size);
    return;
  }
  // `data` may be one of the record's own rows, which may move in memory when a row is added.
  const auto *begin = static_cast<const char *>(data);
  const bool isOwn =
      rows.count > 0 && std::less_equal<>()(rows.at(0), begin) && std::less<>()(begin, rows.at(rows.count));
  const std::ptrdiff_t place = isOwn ? begin - rows.at(0) : 0;
  if (rows.grow(record, row + 1)) std::memcpy(rows.at(row), isOwn ? rows.at(0) + place : begin, rows.size);
}

void MatRowInsert(Register number, void *record, int row, const void *data) {
  Rows rows(number, record);
  if (row >= rows.count) return MatRowPut(number, record, row, data);
  if (row < 0) return;
  const std::string copy(static_cast<const char *>(data), rows.size);
  if (!rows.grow(record, rows.count + 1)) return;
  std::memmove(rows.at(row + 1), rows.at(row), static_cast<std::size_t>(rows.count - row) * rows.size);
  std::memcpy(rows.at(row), copy.data(), rows.size);
}

void MatRowDelete(Register number, void *record, int row) {
  const Rows rows(number, record);
  DeleteArrayElem(rows.handle, row, rows.size);
}

void BeginRow(const RowDesc &rows, int kind, void *row) {
  // A kind of row that has no fields of its own uses those of kind 1.
  if (std::ranges::find(rows.fields, kind, &FieldDesc::kind) == rows.fields.end()) kind = 1;
  for (const FieldDesc &field : rows.fields)
    if (field.kind == kind && (IsAmountType(field.type) || field.type == ftNumber))
      ClearField(static_cast<std::byte *>(row) + field.offset, field.type, field.length);
}

void GrowHandleZeroed(Handle &handle, int size) {
  if (!M4HandleData(handle)) {
    handle = M4NewHandle(size);
    return;
  }
  const int before = M4GetHandleSize(handle);
  if (size > before && OM2SetSize(handle, size))
    std::memset(static_cast<char *>(M4HandleData(handle)) + before, 0, size - before);
}

void DeleteArrayElem(Handle handle, int index, int size) {
  const int total = M4GetHandleSize(handle);
  if (size <= 0 || index < 0 || index >= total / size) return;
  char *element = static_cast<char *>(M4HandleData(handle)) + index * size;
  std::memmove(element, element + size, total - (index + 1) * size);
  M4SetHandleSize(handle, total - size);
}
