/*
 * Writes byte code into a vector that the caller owns, and finds the source line for a position in
 * it. A jump first gets a zero operand, and its label remembers where that is. finish() fills
 * these operands in, so it has to come after the last place() and jump().
 */
#include "definitions/script/code.h"

#include <algorithm>
#include <cstring>

int CodeBlock::lineAt(std::size_t position) const {
  // `lines` must be sorted by position. With entries at 0 and 12, position 11 gives the first and
  // 12 the second.
  const auto after = std::ranges::upper_bound(lines, position, {}, &Line::position);
  return after == lines.begin() ? 0 : after[-1].line;
}

void CodeWriter::word(int value) {
  byte(value & 0xFF);
  byte(value >> 8 & 0xFF);
}

void CodeWriter::text(std::string_view text) {
  byte(static_cast<int>(text.size()));
  bytes_.insert(bytes_.end(), text.begin(), text.end());
}

void CodeWriter::real(double value) {
  const auto at = bytes_.size();
  bytes_.resize(at + sizeof value);
  std::memcpy(&bytes_[at], &value, sizeof value);
}

Label CodeWriter::newLabel() {
  labels_.emplace_back();
  return {static_cast<int>(labels_.size()) - 1};
}

void CodeWriter::jump(Op op, Label label) {
  this->op(op);
  labels_[label.number].jumps.push_back(bytes_.size());
  word(0);
}

bool CodeWriter::isMissing(Label label) const {
  const Place &place = labels_[label.number];
  return place.position < 0 && !place.jumps.empty();
}

void CodeWriter::finish() {
  for (const Place &place : labels_)
    for (const std::size_t operand : place.jumps) {
      bytes_[operand] = place.position & 0xFF;
      bytes_[operand + 1] = place.position >> 8 & 0xFF;
    }
}
