#include "desk/qt/canvas.h"

#include "desk/qt/controls.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

namespace desk {

Canvas::Canvas(QtLoop &loop, WindowId which, Colour ground)
    : id(which), picture(
                     ground,
                     [this](const QRect &area) {
                       // Collects many small drawings into one update of the screen.
                       if (changed_.isEmpty())
                         QMetaObject::invokeMethod(
                             this, [this] { update(std::exchange(changed_, QRegion())); }, Qt::QueuedConnection);
                       changed_ = changed_.boundingRect() | area;
                     },
                     [this] { loop_.post(Repaint{id}); }),
      loop_(loop) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_InputMethodEnabled);
  setMouseTracking(true);
  setFocusPolicy(Qt::ClickFocus);
}

void Canvas::paintEvent(QPaintEvent *) {
  if (picture.scale() != devicePixelRatioF()) { // the window was moved to another screen
    picture.resize(size(), devicePixelRatioF());
    loop_.post(Repaint{id});
  }
  // The picture already has the pixels of the screen. This undoes Qt's scaling.
  QPainter painter(this);
  painter.scale(1 / picture.scale(), 1 / picture.scale());
  painter.drawImage(0, 0, picture.pixels());
}

void Canvas::resizeEvent(QResizeEvent *) {
  picture.resize(size(), devicePixelRatioF());
  loop_.post(Resized{id});
  loop_.post(Repaint{id});
}

void Canvas::tell(Mouse::Kind kind, const QMouseEvent &event) {
  const QPoint at = event.position().toPoint();
  const bool shift = event.modifiers() & Qt::ShiftModifier, ctrl = event.modifiers() & Qt::ControlModifier;
  loop_.post(Mouse{id, kind, {at.x(), at.y()}, shift, ctrl});
}

void Canvas::mousePressEvent(QMouseEvent *event) {
  if (event->button() == Qt::LeftButton) tell(Mouse::press, *event);
  if (event->button() == Qt::RightButton) tell(Mouse::rightPress, *event);
}
void Canvas::mouseReleaseEvent(QMouseEvent *event) {
  if (event->button() == Qt::LeftButton) tell(Mouse::release, *event);
}
void Canvas::mouseDoubleClickEvent(QMouseEvent *event) {
  if (event->button() == Qt::LeftButton) tell(Mouse::doubleClick, *event);
}
void Canvas::mouseMoveEvent(QMouseEvent *event) { tell(Mouse::move, *event); }

// Each notch of the mouse wheel scrolls three lines. If the window has several scroll bars, the one beside the mouse
// pointer moves.
void Canvas::wheelEvent(QWheelEvent *event) {
  const int y = static_cast<int>(event->position().y());
  for (QObject *child : children()) {
    auto *bar = dynamic_cast<ScrollBar *>(child);
    if (!bar || !bar->isEnabled() || y < bar->y() || y >= bar->y() + bar->height()) continue;
    const int lines = std::clamp(event->angleDelta().y() / 40, -9, 9);
    for (int i = 0; i < std::abs(lines); i++) bar->step(lines > 0 ? ScrollStep::lineUp : ScrollStep::lineDown);
    return;
  }
}

void Canvas::focusInEvent(QFocusEvent *) {
  if (id > 0) loop_.post(Focused{id});
}

QVariant Canvas::inputMethodQuery(Qt::InputMethodQuery query) const {
  return query == Qt::ImEnabled ? QVariant(true) : QWidget::inputMethodQuery(query);
}

} // namespace desk
