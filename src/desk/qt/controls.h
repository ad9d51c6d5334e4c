// The controls that lie on a window's picture. A control does not change by itself: it reports to the program what the
// user does with it, and the program then sets the control.
#pragma once

#include "desk/qt/loop.h"

#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollBar>
#include <QStringListModel>

namespace desk {

// The editor over a field. Its text stands where text() would draw it one pixel from the left of the box, or textUpTo()
// one pixel from the right, so nothing moves when a field is opened.
class Editor final : public QLineEdit {
public:
  Editor(QWidget *parent, const Font &font, bool masked);
  void alignRight();
  static constexpr int roomAbove = 1; // pixels above its box, for the accents of capitals

  void key(const KeyDown &, const Typed *); // gets only the keys that the program has not taken

protected:
  void focusOutEvent(QFocusEvent *) override;
  // Handle only the left button: the middle one would paste without the program's checks.
  void mousePressEvent(QMouseEvent *) override;
  void mouseReleaseEvent(QMouseEvent *) override;
  void mouseDoubleClickEvent(QMouseEvent *) override;
};

class List final : public QListView {
public:
  List(QWidget *parent, const Font &font);

  QStringListModel lines;

  void key(const KeyDown &);

protected:
  void keyboardSearch(const QString &) override {}
};

class ScrollBar final : public QScrollBar {
public:
  ScrollBar(QtLoop &loop, WindowId window, QWidget *parent);

  ControlId id = 0;
  void set(int largest, int position); // -1: unchanged
  void step(ScrollStep step);          // posts a Scrolled event
  void settle();                       // call it when the program has handled a drag

private:
  void acted(int action);

  QtLoop &loop_;
  WindowId window_;
  int before_ = -1; // position before a drag, until the program sets the bar; -1: none
};

class Button final : public QPushButton {
public:
  Button(QWidget *parent, const QString &label);
};

} // namespace desk
