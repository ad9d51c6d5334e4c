// A settings block in a text file: one or more lines of fields. A block that consists of rows has a line for each row.
#pragma once

#include "core/handle.h"
#include "exchange/text/columns.h"

class BlockForm {
public:
  explicit BlockForm(const BlockDesc &block);

  // Writes the settings block into the file of the export. Every line gets a line end, also the last one.
  void write(const void *data, std::int32_t size) const;
  // Reads the settings block from the next lines of the file. Fields that the file does not have keep the company's
  // current values. If the block is a list of rows, such fields are empty instead.
  OwnedHandle read(ImportReader &file) const;

  const std::vector<TextLine> &lines() const { return lines_; }

private:
  const BlockDesc &block_;
  std::vector<TextLine> lines_;
  std::size_t alwaysThere_; // number of lines that all versions write; older files lack the rest
};
