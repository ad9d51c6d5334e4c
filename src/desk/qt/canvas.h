// The widget that the program draws on. It also receives the mouse events.
#pragma once

#include "desk/qt/loop.h"
#include "desk/qt/surface.h"

#include <QWidget>

namespace desk {

// The area of a window, or of a bar, that the program draws on.
class Canvas final : public QWidget {
public:
  Canvas(QtLoop &loop, WindowId id, Colour ground);

  const WindowId id;
  WindowPicture picture;

protected:
  void paintEvent(QPaintEvent *) override;
  void resizeEvent(QResizeEvent *) override;
  void mousePressEvent(QMouseEvent *) override;
  void mouseReleaseEvent(QMouseEvent *) override;
  void mouseDoubleClickEvent(QMouseEvent *) override;
  void mouseMoveEvent(QMouseEvent *) override;
  void wheelEvent(QWheelEvent *) override;
  void focusInEvent(QFocusEvent *) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery) const override;

private:
  void tell(Mouse::Kind kind, const QMouseEvent &event);

  QtLoop &loop_;
  QRegion changed_;
};

} // namespace desk
