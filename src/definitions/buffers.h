// Records in memory. Their rows are in a separately allocated block of memory (Handle).
#pragma once

#include "core/handle.h"
#include "core/rect.h"
#include "definitions/descriptions.h"

// Returns a new record without rows, filled with zeros. DisposeRecordBuffer frees it.
void *NewRecordBuffer(Register number, Handle &buffer);
void DisposeRecordBuffer(Register number, Handle &buffer);
// Both functions remove the rows from a record in memory. After ResetRecordRows, the next record that is read from the
// database into `record` also comes without its rows. This is faster.
void FreeRecordRows(Register number, void *record);
void ResetRecordRows(Register number, void *record);
void CopyRecordBuffer(Register number, const void *from, void *to); // with a copy of the rows

// A record of any register, with its rows, for the length of a scope.
class RecordBuffer {
public:
  explicit RecordBuffer(Register number) : number_(number), record_(NewRecordBuffer(number, buffer_)) {}
  ~RecordBuffer() { DisposeRecordBuffer(number_, buffer_); }
  RecordBuffer(const RecordBuffer &) = delete;
  RecordBuffer &operator=(const RecordBuffer &) = delete;

  void *get() const { return record_; }

private:
  Register number_;
  Handle buffer_;
  void *record_;
};

int MatRowSize(Register number);
int MatRowCount(Register number, const void *record);
bool MatRowGet(Register number, const void *record, int row, void *out);  // false: no such row
void MatRowPut(Register number, void *record, int row, const void *data); // adds missing rows up to this one
void MatRowInsert(Register number, void *record, int row, const void *data);
void MatRowDelete(Register number, void *record, int row);
// Makes the amounts and numbers of a new row blank. All other bytes of `row` have to be zero already.
void BeginRow(const RowDesc &rows, int kind, void *row);

void GrowHandleZeroed(Handle &handle, int size);
void DeleteArrayElem(Handle handle, int index, int size);
