// A database file keeps the byte order and the character set of the machine that made it. RecordInFileForm and
// BlockInFileForm convert a record or settings for a call of the database engine, and convert them back at the end of
// their scope.
#pragma once

#include "database/engine/engine.h"
#include "definitions/convert.h"

class RecordInFileForm {
public:
  RecordInFileForm(Register number, void *record) : number_(number), record_(record) { convert(Way::toForeign); }
  ~RecordInFileForm() { convert(Way::fromForeign); }
  RecordInFileForm(const RecordInFileForm &) = delete;
  RecordInFileForm &operator=(const RecordInFileForm &) = delete;

private:
  void convert(Way way) {
    if (foreignFile) ConvertRecordByteOrder(number_, record_, way);
  }
  Register number_;
  void *record_;
};

inline void ConvertBlockIfForeign(const BlockDesc &block, void *data, std::int32_t size, Way way) {
  if (!foreignFile) return;
  if (!block.fixed())
    ConvertRows(*block.rows, data, size, way);
  else if (size >= block.size)
    ConvertBlockByteOrder(block.number, data, way);
}

class BlockInFileForm {
public:
  BlockInFileForm(const BlockDesc &block, void *data, std::int32_t size) : block_(block), data_(data), size_(size) {
    ConvertBlockIfForeign(block_, data_, size_, Way::toForeign);
  }
  ~BlockInFileForm() { ConvertBlockIfForeign(block_, data_, size_, Way::fromForeign); }
  BlockInFileForm(const BlockInFileForm &) = delete;
  BlockInFileForm &operator=(const BlockInFileForm &) = delete;

private:
  const BlockDesc &block_;
  void *data_;
  std::int32_t size_;
};
