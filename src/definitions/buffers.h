// Records in memory: their fixed part, and their rows in a Handle of their own.
#pragma once

#include "core/handle.h"
#include "core/rect.h"
#include "definitions/descriptions.h"

// A zero-filled record, without rows.
void *NewRecordBuffer(Register number, Handle &buffer);
void DisposeRecordBuffer(Register number, Handle &buffer);
void FreeRecordRows(Register number, void *record);                 // the record then has no rows
void ResetRecordRows(Register number, void *record);                // frees the rows; later reads skip the rows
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
// Prepares a row that is filled with zeros: amounts become blank, and fields of type ftNumber become -1 (empty).
void BeginRow(const RowDesc &rows, int kind, void *row);

void GrowHandleZeroed(Handle &handle, int size);
void DeleteArrayElem(Handle handle, int index, int size);
