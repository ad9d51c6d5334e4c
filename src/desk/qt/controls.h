// The controls in a window: text editors, lists, scroll bars and buttons. They report to the program what the user does
// with them.
#pragma once

#include "desk/qt/loop.h"

#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollBar>
#include <QStringListModel>

namespace desk {

// The editor that lies over a field while the user types. Its text stands exactly where the field is drawn, so that
// nothing moves when the editor opens.
class Editor final : public QLineEdit {
public:
  Editor(QWidget *parent, const Font &font, bool masked);
  void alignRight();
  static constexpr int roomAbove = 1; // the editor begins one pixel above the field, so that accents on capitals fit

  void key(const KeyDown &, const Typed *); // gets a key that the program has not handled itself

protected:
  void focusOutEvent(QFocusEvent *) override;
  // These functions handle only the left button. With the middle button, Qt would paste a text that the program has not
  // checked.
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
  void set(int largest, int position); // -1 for either: unchanged
  void step(ScrollStep step);          // posts a Scrolled event
  // The program confirms a drag by calling set(). If it has not, this moves the bar back.
  void settle();

private:
  void acted(int action);

  QtLoop &loop_;
  WindowId window_;
  int before_ = -1; // where the bar stood before the user dragged it; -1: no drag to handle
};

class Button final : public QPushButton {
public:
  Button(QWidget *parent, const QString &label);
};

} // namespace desk
