// A settings block in a text file: one or more lines of fields. A block that consists of rows has a line for each row.
#pragma once

#include "core/handle.h"
#include "exchange/text/columns.h"

class BlockForm {
public:
  explicit BlockForm(const BlockDesc &block);

  // Writes the settings block into the file of the export. Every line gets a line end, also the last one.
  void write(const void *data, std::int32_t size) const;
  // Reads the settings block from the file. Single settings that are missing there keep their current values.
  OwnedHandle read(ImportReader &file) const;

  const std::vector<TextLine> &lines() const { return lines_; }

private:
  const BlockDesc &block_;
  std::vector<TextLine> lines_;
  // Files of older program versions have only the first `alwaysThere_` lines of the settings block.
  std::size_t alwaysThere_;
};
