#include "windows/records/typedfields.h"

#include "database/records/rules.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"

#include <algorithm>

TypedField::TypedField(Window window, FieldRef field) : window_(window), field_(field) {
  const Register number = WindowRegister(window);
  const auto isIt = [&](const FieldPlace &place) { return place.holds(field); };
  if (!IsChanging(window) || std::ranges::none_of(TypedFields(number), isIt)) return;
  before_.emplace(number);
  CopyRecordBuffer(number, WindowRecordBuffer(window), before_->get());
}

void TypedField::follow() const {
  const bool isThere = !field_.isCell() || field_.row < MatrixRowCount(window_);
  if (!before_ || !isThere) return;
  FollowTyped(WindowRegister(window_), WindowRecordBuffer(window_), before_->get(), field_);
  SumUpShown(window_);
}

void FollowAgain(Window window, FieldRef field) { TypedField(window, field).follow(); }

void SumUpShown(Window window) {
  if (!IsChanging(window)) return;
  SumUpRecord(WindowRegister(window), WindowRecordBuffer(window));
  InvalidateWindowRecord(window);
}
