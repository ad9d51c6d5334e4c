#include "desk/qt/icons.h"

#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

static void LoadIcons() { Q_INIT_RESOURCE(icons); } // has to stand outside every namespace

namespace desk {
namespace {

QSvgRenderer &Sheet() {
  static QSvgRenderer sheet = (LoadIcons(), QSvgRenderer(QStringLiteral(":/icons.svg")));
  return sheet;
}

// Icons 21 to 43 are buttons. With 50 added, the number stands for the same button while it is pressed: 71 is the
// pressed button 21. Both are drawn from one picture.
constexpr int firstOfBar = 21, lastOfBar = 43, pressed = 50;
bool IsPressed(int number) { return number >= firstOfBar + pressed && number <= lastOfBar + pressed; }

QString NameOf(int number) { return QStringLiteral("i%1").arg(number); }

} // namespace

QSize IconSize(int number) {
  if (IsPressed(number)) number -= pressed;
  const QString name = NameOf(number);
  return Sheet().elementExists(name) ? Sheet().boundsOnElement(name).size().toSize() : QSize();
}

void DrawIcon(QPainter &painter, int number, const QRect &box) {
  if (IsPressed(number)) {
    painter.fillRect(box, QColor(QRgb(0xC9D8EA)));
    return DrawIcon(painter, number - pressed, box.translated(1, 1));
  }
  const QString name = NameOf(number);
  if (!Sheet().elementExists(name)) return;
  const qreal scale = painter.device()->devicePixelRatioF();
  const QString key = QStringLiteral("%1@%2x%3").arg(name).arg(scale).arg(box.width());
  QPixmap pixels;
  if (!QPixmapCache::find(key, &pixels)) {
    pixels = QPixmap(box.size() * scale);
    pixels.fill(Qt::transparent);
    QPainter in(&pixels);
    Sheet().render(&in, name, QRectF(QPointF(0, 0), box.size() * scale));
    in.end();
    pixels.setDevicePixelRatio(scale);
    QPixmapCache::insert(key, pixels);
  }
  painter.drawPixmap(box.topLeft(), pixels);
}

QIcon IconOf(int number) {
  QIcon icon;
  for (const int size : {16, 32, 64, 128}) {
    QPixmap pixels(size, size);
    pixels.fill(Qt::transparent);
    QPainter painter(&pixels);
    DrawIcon(painter, number, QRect(0, 0, size, size));
    painter.end();
    icon.addPixmap(pixels);
  }
  return icon;
}

} // namespace desk
