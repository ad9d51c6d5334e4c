// The bytes of a window's description in the language file: first a head with position and length of each list, then
// the lists. For each structure, one function Layout both writes and reads it, as in languageformat.h.
#pragma once

#include "definitions/languageformat.h"
#include "definitions/windowdesc.h"

// Writes the entries of a window's description, such as its fields and texts. Fills each up with zeros to a multiple of
// 4 bytes.
class WindowOutput : public LanguageOutput {
public:
  // Leaves room for the length of an entry, which is not known yet: add() writes it there.
  void length() {
    lengthAt_ = bytes.size();
    numbers(std::uint16_t());
  }
  template <class Entry> void add(Entry &entry) {
    const std::size_t begin = bytes.size();
    lengthAt_ = std::string::npos;
    Layout(*this, entry);
    align();
    const auto length = static_cast<std::uint16_t>(bytes.size() - begin);
    if (lengthAt_ != std::string::npos) std::memcpy(bytes.data() + lengthAt_, &length, sizeof length);
  }
  void align() { bytes.resize((bytes.size() + 3) / 4 * 4); }

private:
  std::size_t lengthAt_ = 0;
};

class WindowInput : public LanguageInput {
public:
  using LanguageInput::LanguageInput;

  void length() { numbers(length_); }
  template <class Entry> void add(Entry &entry) {
    const std::size_t before = left();
    length_ = 0;
    Layout(*this, entry);
    const std::size_t taken = before - left();
    if (length_ && length_ < taken) throw LanguageFileDamaged{"an entry of a window is longer than it says"};
    if (length_) take(length_ - taken);
  }

private:
  std::uint16_t length_ = 0;
};

// A flag is stored in one byte, followed by an unused byte.
void LayoutFlag(auto &io, bool &flag) {
  std::uint8_t byte = flag, unused = 0;
  io.numbers(byte, unused);
  flag = byte;
}

void Layout(auto &io, FieldItem &field) {
  std::int16_t unused = 0;
  io.length();
  io.numbers(unused, field.box, field.offset, field.type, field.editable, field.length, unused);
  LayoutFlag(io, field.right);
  io.numbers(field.pick, field.page, field.linked);
  io.text(field.caption);
}
void Layout(auto &io, TextItem &text) {
  std::int16_t right = text.right;
  io.length();
  io.numbers(text.y, text.x, right, text.page);
  io.text(text.text);
  text.right = right;
}
void Layout(auto &io, ControlItem &control) {
  std::uint8_t unused = 0;
  io.numbers(control.box);
  io.length();
  io.numbers(control.offset, control.kind, control.value, control.low, control.high, control.step, control.mnemonic,
             unused, control.mnemonicPosition, control.page);
  io.text(control.caption);
}
void Layout(auto &io, ListArea &area) {
  std::int16_t unused = 0;
  io.numbers(area.box, area.scrollBar, unused);
}
void Layout(auto &io, MatrixColumn &column) {
  std::int16_t unused = 0;
  io.length();
  io.numbers(column.rowKind, column.offset, column.x, column.type, column.editable, column.length);
  LayoutFlag(io, column.right);
  io.numbers(column.pick, column.tab, unused);
  io.text(column.heading);
}
void Layout(auto &io, MatrixArea &matrix) {
  io.numbers(matrix.box, matrix.rowSize, matrix.cellsPerRow, matrix.firstCell, matrix.kindOffset, matrix.closedOffset,
             matrix.mostRows, matrix.page, matrix.scrollBar);
}
void Layout(auto &io, ListColumn &column) {
  std::int16_t unused = 0;
  std::uint8_t unusedByte = 0;
  io.numbers(column.offset);
  io.length();
  io.numbers(column.x, column.headingX, unused, column.typed, column.type, column.length);
  LayoutFlag(io, column.right);
  io.numbers(column.mnemonic, unusedByte, column.mnemonicPosition);
  io.text(column.key, 32);
  io.text(column.heading);
}
void Layout(auto &io, GroupFrame &frame) {
  io.numbers(frame.box);
  io.length();
  io.numbers(frame.page);
  io.text(frame.caption);
}
void Layout(auto &io, IconItem &icon) {
  std::int16_t unused = 0;
  io.length();
  io.numbers(icon.icon, icon.pressedIcon, icon.x, icon.y, unused, icon.command, icon.argument, icon.page);
  io.text(icon.caption);
}
void Layout(auto &io, WindowPage &page) {
  std::int16_t toBottom = page.toBottom, unused = 0;
  io.numbers(page.height, toBottom, page.focus, unused);
  page.toBottom = toBottom;
}
void Layout(auto &io, WindowMenuItem &item) {
  std::int16_t unused = 0;
  io.length();
  io.numbers(unused, item.shortcut, item.item);
  io.text(item.text);
}

// Calls `use` for each list of the window. The numbers are the indexes in WindowHead::places and counts.
template <class Window> void WithWindowLists(Window &window, auto use) {
  use(0, window.fields);
  use(1, window.texts);
  use(2, window.controls);
  use(3, window.listAreas);
  use(4, window.columns);
  use(5, window.matrices);
  use(6, window.listColumns);
  use(7, window.frames);
  use(8, window.icons);
  use(9, window.pages);
  use(10, window.menu);
}

struct WindowHead {
  WindowDesc &window;
  // A window has 11 lists, such as its fields and its texts. For each list: the byte where it begins, and the number of
  // its entries.
  std::array<std::int32_t, 11> places{};
  std::array<std::int16_t, 11> counts{};
};
void Layout(auto &io, WindowHead &head) {
  WindowDesc &window = head.window;
  std::int16_t resizable = window.resizable, unused = 0;
  io.numbers(head.places, head.counts, unused, window.place, window.listBox, window.limits, window.type,
             window.detailClass, window.recordSize, window.note, window.record, window.block, resizable, unused,
             window.placement, window.windowClass);
  io.text(window.name);
  window.resizable = resizable;
}

inline std::string WriteWindow(WindowDesc window) {
  WindowOutput to;
  WindowHead head{window};
  Layout(to, head);
  to.align();
  WithWindowLists(window, [&](int list, auto &items) {
    head.places[list] = static_cast<std::int32_t>(to.bytes.size());
    head.counts[list] = CountOf(items);
    for (auto &item : items) to.add(item);
  });
  WindowOutput places;
  Layout(places, head);
  return places.bytes + to.bytes.substr(places.bytes.size());
}

inline WindowDesc ReadWindow(std::string_view bytes) {
  WindowDesc window;
  WindowHead head{window};
  WindowInput from(bytes);
  Layout(from, head);
  WithWindowLists(window, [&](int list, auto &items) {
    Resize(items, head.counts[list]);
    if (items.empty()) return;
    if (head.places[list] < 0) throw LanguageFileDamaged{"a window lacks a list"};
    WindowInput from(bytes);
    from.take(static_cast<std::size_t>(head.places[list]));
    for (auto &item : items) from.add(item);
  });
  return window;
}
