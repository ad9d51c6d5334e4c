// A settings block in a text file: one or more lines of fields. A block that consists of rows has a line for each row.
#pragma once

#include "core/handle.h"
#include "exchange/text/columns.h"

class BlockForm {
public:
  explicit BlockForm(const BlockDesc &block);

  // Writes the block into the file of the export. Every line gets a line end, also the last one.
  void write(const void *data, std::int32_t size) const;
  // Reads from the next line up to an empty one. Fields that are missing in the lines keep the company's current
  // values; in a block of rows they are empty.
  OwnedHandle read(ImportReader &file) const;

  const std::vector<TextLine> &lines() const { return lines_; }

private:
  const BlockDesc &block_;
  std::vector<TextLine> lines_;
  std::size_t alwaysThere_; // number of lines that all versions write; older files lack the rest
};
