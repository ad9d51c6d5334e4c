// The functions of QtWindows for the controls in windows.
#include "desk/qt/windows.h"

#include <algorithm>

namespace desk {

static QRect RectOf(const Box &box) { return {box.left, box.top, box.width(), box.height()}; }

// Registers a control under a new number. Numbers count up and are not used again after remove(),
// so an old number does not reach a newer control. show() is needed because Qt does not show a
// child by itself when its parent is already visible.
ControlId QtWindows::add(QWidget *control, const Box &box) {
  control->setGeometry(RectOf(box));
  control->show();
  controls_[++lastControl_] = control;
  return lastControl_;
}

ControlId QtWindows::addEditor(WindowId id, const Box &box, const Font &font, bool masked) {
  Canvas *canvas = this->canvas(id);
  // The editor begins higher than the box by roomAbove, while its lower edge stays, so it is
  // taller than the box that was asked for.
  const Box place{box.left, box.top - Editor::roomAbove, box.right, box.bottom};
  // The window is checked before the editor is made, so no control is created without a parent. 0
  // tells the caller that there is no such window.
  return canvas ? add(new Editor(canvas, font, masked), place) : 0;
}

void QtWindows::alignRight(ControlId editor) {
  if (auto *control = this->control<Editor>(editor)) control->alignRight();
}

ControlId QtWindows::addList(WindowId id, const Box &box, const Font &font) {
  Canvas *canvas = this->canvas(id);
  return canvas ? add(new List(canvas, font), box) : 0;
}

ControlId QtWindows::addScrollBar(WindowId id, const Box &box) {
  Canvas *canvas = this->canvas(id);
  if (!canvas) return 0;
  auto *bar = new ScrollBar(loop_, id, canvas);
  // The number exists only after add(), so the bar gets it afterwards.
  return bar->id = add(bar, box);
}

ControlId QtWindows::addButton(WindowId id, const Box &box, Bytes label) {
  Canvas *canvas = this->canvas(id);
  if (!canvas) return 0;
  auto *button = new Button(canvas, TextOf(label));
  const ControlId control = add(button, box);
  // The button is also the context of this connection, which therefore ends when the button is
  // deleted. The click is posted as an event instead of being handled inside Qt's signal.
  connect(button, &QPushButton::clicked, button, [this, id, control] { loop_.post(Pressed{id, control}); });
  return control;
}

// If the control has the focus, the window gets it first. Otherwise Qt would give the focus to some other control,
// perhaps in another window.
void QtWindows::remove(ControlId id) {
  auto *widget = control<QWidget>(id);
  if (widget && widget->hasFocus()) widget->parentWidget()->setFocus();
  // The number is forgotten first, then the widget is deleted. For an unknown number both steps do
  // nothing.
  controls_.erase(id);
  delete widget;
}

void QtWindows::move(ControlId id, const Box &box) {
  if (auto *widget = control<QWidget>(id)) widget->setGeometry(RectOf(box));
}

void QtWindows::enable(ControlId id, bool on) {
  if (auto *widget = control<QWidget>(id)) widget->setEnabled(on);
}

void QtWindows::focus(ControlId id) {
  if (auto *widget = control<QWidget>(id)) widget->setFocus();
}

void QtWindows::focusWindow(WindowId id) {
  if (Canvas *canvas = this->canvas(id)) canvas->setFocus();
}

std::string QtWindows::text(ControlId id) {
  const auto *editor = control<Editor>(id);
  return editor ? BytesOf(editor->text()) : std::string();
}

void QtWindows::setText(ControlId id, Bytes text) {
  if (auto *editor = control<Editor>(id)) editor->setText(TextOf(text));
}

std::pair<int, int> QtWindows::selection(ControlId id) {
  const auto *editor = control<Editor>(id);
  if (!editor) return {0, 0};
  // Without a selection, both numbers are the position of the cursor, so the caller still learns
  // where it is.
  if (!editor->hasSelectedText()) return {editor->cursorPosition(), editor->cursorPosition()};
  return {editor->selectionStart(), editor->selectionEnd()};
}

void QtWindows::select(ControlId id, int from, int to) {
  auto *editor = control<Editor>(id);
  if (!editor) return;
  const int length = static_cast<int>(editor->text().size());
  // Positions outside the text are moved to its ends, and a negative `to` means the end. In a text
  // of 5 characters, 2 and -1 select from 2 to 5, while 4 and 1 just put the cursor at 4.
  from = std::clamp(from, 0, length);
  to = to < 0 ? length : std::clamp(to, from, length);
  editor->deselect();
  from == to ? editor->setCursorPosition(from) : editor->setSelection(from, to - from);
}

void QtWindows::replaceSelection(ControlId id, Bytes text) {
  // insert() first deletes the selected text. Without a selection, it inserts at the cursor.
  if (auto *editor = control<Editor>(id)) editor->insert(TextOf(text));
}

void QtWindows::setLines(ControlId id, const std::vector<std::string> &lines) {
  QStringList texts;
  for (const std::string &line : lines) texts << TextOf(line);
  if (auto *list = control<List>(id)) list->lines.setStringList(texts);
}

void QtWindows::insertLine(ControlId id, int at, Bytes text) {
  auto *list = control<List>(id);
  if (!list) return;
  // A position outside the list is moved to its nearest end: in a list of 3 lines, 99 appends the
  // text and -1 puts it first.
  const int row = std::clamp(at, 0, list->lines.rowCount());
  list->lines.insertRow(row);
  list->lines.setData(list->lines.index(row), TextOf(text));
}

std::string QtWindows::line(ControlId id, int n) {
  const auto *list = control<List>(id);
  // A line that does not exist has an invalid index, which yields an empty text.
  return list ? BytesOf(list->lines.data(list->lines.index(n), Qt::DisplayRole).toString()) : std::string();
}

int QtWindows::selectedLine(ControlId id) {
  const auto *list = control<List>(id);
  // The current row can outlive the selection, for example after selectLine() with -1. So the
  // selection is checked before the row is used.
  return list && list->selectionModel()->hasSelection() ? list->currentIndex().row() : -1;
}

void QtWindows::selectLine(ControlId id, int line) {
  auto *list = control<List>(id);
  if (!list) return;
  // A negative line removes the selection but leaves Qt's current row as it is.
  line < 0 ? list->clearSelection() : list->setCurrentIndex(list->lines.index(line));
}

void QtWindows::setScroll(ControlId id, int largest, int position) {
  if (auto *bar = control<ScrollBar>(id)) bar->set(largest, position);
}

} // namespace desk
