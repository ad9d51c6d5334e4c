// A settings block in a text file: a line of fields, or several; of a block of rows, a line for each of them.
#pragma once

#include "core/handle.h"
#include "exchange/text/columns.h"

class BlockForm {
public:
  explicit BlockForm(const BlockDesc &block);

  // With the calls of output/writer.h, each line ended.
  void write(const void *data, std::int32_t size) const;
  // From the line that follows up to an empty one. Fields that the lines do not have are as the company has them; in rows they are empty.
  OwnedHandle read(ImportReader &file) const;

  const std::vector<TextLine> &lines() const { return lines_; }

private:
  const BlockDesc &block_;
  std::vector<TextLine> lines_;
  std::size_t alwaysThere_; // so many lines; older files end before the others
};
