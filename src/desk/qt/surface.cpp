/*
 * Draws boxes, lines, texts, pictures and icons through whatever painter the virtual painter()
 * supplies, and tells changed() which rectangle was touched. Without a painter the drawing
 * functions return early, while measuring still works. For a window, the painter belongs to an
 * image in memory. It is started at the first drawing and stays active between calls, so a clip or
 * a mode set on it lasts until something resets it. resize() replaces the image and has to end
 * that painter first, whereas scroll() moves the bytes of the image directly.
 */
#include "desk/qt/surface.h"

#include "desk/qt/icons.h"

#include <QFontMetricsF>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace desk {
namespace {

QRect RectOf(const Box &box) { return {box.left, box.top, box.width(), box.height()}; }
// Rounds up, but forgives an excess of 0.01 pixel from inexact arithmetic: 40.005 stays 40, and
// 40.5 becomes 41.
int WholePixels(qreal width) { return static_cast<int>(std::ceil(width - 0.01)); }

} // namespace

void PainterSurface::fill(const Box &box, Colour colour) {
  // An empty box has to be stopped here, because at a fractional scale FillEven makes a line at
  // least one pixel thick.
  if (QPainter *p = painter(); p && box.width() > 0 && box.height() > 0) {
    FillEven(*p, RectOf(box), ColourOf(colour, medium_));
    changed(RectOf(box));
  }
}

void PainterSurface::invert(const Box &box) {
  QPainter *p = painter();
  if (!p || medium_ == Medium::paper) return;
  // This mode ignores the colour and flips the pixels that are there, so a second call with the
  // same box restores them. The normal mode is set again afterwards because the painter is kept
  // for later drawings.
  p->setCompositionMode(QPainter::RasterOp_NotDestination);
  FillEven(*p, RectOf(box), Qt::black);
  p->setCompositionMode(QPainter::CompositionMode_SourceOver);
  changed(RectOf(box));
}

// Horizontal and vertical lines are filled as boxes, so that their pixels are exact at any scale.
void PainterSurface::line(Point from, Point to, int width, Colour colour) {
  QPainter *p = painter();
  if (!p) return;
  // Spreads the width around the line, with the larger part below or to the right. Width 4 gives 1
  // before and 3 after, so a horizontal line at y = 10 covers rows 9 to 12. Widths below 1 count
  // as 1. Both end points are covered.
  const int before = std::max(width - 1, 0) / 2, after = std::max(width, 1) - before;
  const Box box{std::min(from.x, to.x) - before, std::min(from.y, to.y) - before, std::max(from.x, to.x) + after,
                std::max(from.y, to.y) + after};
  if (from.x == to.x || from.y == to.y) return fill(box, colour);
  p->setPen(QPen(ColourOf(colour, medium_), std::max(width, 1), Qt::SolidLine, Qt::SquareCap));
  p->drawLine(from.x, from.y, to.x, to.y);
  changed(RectOf(box));
}

void PainterSurface::write(QPointF at, Bytes bytes, const Font &font, Colour ink, std::optional<Colour> ground,
                           std::optional<qreal> knownWidth) {
  QPainter *p = painter();
  if (!p || bytes.empty()) return;
  // The size of the text is needed to fill its background, and to update this part of the screen. On paper without a
  // background, the text is not measured.
  const bool measured = ground || medium_ != Medium::paper;
  const int width = measured ? WholePixels(knownWidth ? *knownWidth : exactWidth(bytes, font)) : 0;
  const int height = measured ? textHeight(font) : 0;
  // textUpTo() passes a fractional left edge. For a text 40.5 wide that ends at 100, it is 59.5:
  // rounding down to 59 and the width up to 41 makes the background end exactly at 100.
  const int left = static_cast<int>(std::floor(at.x())), top = static_cast<int>(at.y());
  if (ground) fill({left, top, left + width, top + height}, *ground);
  p->setFont(FontOf(font, medium_));
  p->setPen(ColourOf(ink, medium_));
  const QString text = TextOf(bytes);
  if (font.angle == 0) {
    p->drawText(at + QPointF(0, baseline(font.height)), text);
    changed(QRect(left, top, width, height).adjusted(-3, -height, 3, height)); // accents and slanted letters stick out
    return;
  }
  // The transformation is saved and put back because later drawings use the same painter. Qt turns
  // clockwise for positive angles, hence the minus: Font::angle counts anticlockwise.
  const QTransform before = p->worldTransform();
  p->translate(at);
  p->rotate(-font.angle);
  p->drawText(QPoint(0, baseline(font.height)), text);
  p->setWorldTransform(before);
  changed(QRect(left - width, top - width, 2 * width, 2 * width));
}

void PainterSurface::text(Point at, Bytes bytes, const Font &font, Colour ink, std::optional<Colour> ground) {
  write(QPointF(at.x, at.y), bytes, font, ink, ground);
}

void PainterSurface::textUpTo(Point at, Bytes bytes, const Font &font, Colour ink, std::optional<Colour> ground) {
  const qreal width = exactWidth(bytes, font);
  // Hands the measured width on, so that write() does not measure the text again.
  write(QPointF(at.x - width, at.y), bytes, font, ink, ground, width);
}

qreal PainterSurface::exactWidth(Bytes bytes, const Font &font) const {
  return QFontMetricsF(FontOf(font, medium_)).horizontalAdvance(TextOf(bytes));
}

int PainterSurface::textWidth(Bytes bytes, const Font &font) { return WholePixels(exactWidth(bytes, font)); }

void PainterSurface::picture(const Box &box, const Picture &picture) {
  QPainter *p = painter();
  // The number of pixels must match the size exactly, otherwise the image would read past the end
  // of the data. Negative sizes count as 0, and nothing is drawn.
  const auto pixels = static_cast<std::size_t>(std::max(picture.width, 0)) * std::max(picture.height, 0);
  if (!p || pixels == 0 || pixels != picture.pixels.size()) return;
  // The image uses the caller's pixels without copying them, so it must not outlive this call.
  const QImage image(reinterpret_cast<const uchar *>(picture.pixels.data()), picture.width, picture.height,
                     picture.width * 4, QImage::Format_RGB32);
  p->setRenderHint(QPainter::SmoothPixmapTransform, false);
  p->setRenderHint(QPainter::LosslessImageRendering); // keeps the sharp edges of logos
  p->drawImage(RectOf(box), image);
  changed(RectOf(box));
}

void PainterSurface::icon(int number, Point at) {
  const QRect box(QPoint(at.x, at.y), IconSize(number));
  QPainter *p = painter();
  if (!p || box.isEmpty()) return;
  DrawIcon(*p, number, box);
  changed(box);
}

void PainterSurface::clip(std::optional<Box> box) {
  // The clip belongs to the painter. When resize() ends that painter, the clip is gone and has to
  // be set again.
  if (QPainter *p = painter()) box ? p->setClipRect(RectOf(*box)) : p->setClipping(false);
}

// ---- windows ------------------------------------------------------------------------------------------------------

void WindowPicture::resize(QSize size, qreal scale) {
  // The image has at least one pixel, and partial pixels are rounded up: a width of 101 at scale
  // 1.5 needs 152.
  const QSizeF exact = QSizeF(size.expandedTo({1, 1})) * scale;
  const QSize pixels(static_cast<int>(std::ceil(exact.width())), static_cast<int>(std::ceil(exact.height())));
  if (pixels == image_.size() && scale == image_.devicePixelRatio()) return;
  // A painter must not stay active on an image that is being replaced. The next call of painter()
  // starts it on the new one.
  if (painter_.isActive()) painter_.end();
  QImage grown(pixels, QImage::Format_RGB32);
  grown.setDevicePixelRatio(scale);
  grown.fill(ColourOf(ground_, Medium::screen));
  // The old image still has its own scale, so after a change of scale its contents keep their size
  // in the program's coordinates.
  if (!image_.isNull()) QPainter(&grown).drawImage(0, 0, image_);
  image_ = std::move(grown);
}

QImage WindowPicture::pixels() const {
  // Shares the memory of image_ instead of copying it. The result is valid only until resize()
  // replaces that image.
  return {image_.constBits(), image_.width(), image_.height(), image_.bytesPerLine(), image_.format()};
}

QPainter *WindowPicture::painter() {
  if (image_.isNull()) return nullptr;
  if (!painter_.isActive()) painter_.begin(&image_);
  return &painter_;
}

void WindowPicture::scroll(const Box &box, int dy) {
  const auto pixel = [&](int at) { return static_cast<int>(std::lround(at * scale())); };
  // Clamping keeps the moved area inside the image, and right and bottom never come before left
  // and top.
  const int left = std::clamp(pixel(box.left), 0, image_.width()),
            right = std::clamp(pixel(box.right), left, image_.width());
  const int top = std::clamp(pixel(box.top), 0, image_.height());
  const int bottom = std::clamp(pixel(box.bottom), top, image_.height());
  // A positive step moves the picture down. Of 100 rows moved by 30, 70 remain; if none remain,
  // nothing is moved or reported. The uncovered rows keep their old pixels until they are painted.
  const int step = pixel(dy), rows = bottom - top - std::abs(step);
  if (step == 0 || rows <= 0 || left == right) return;
  const auto stride = static_cast<std::ptrdiff_t>(image_.bytesPerLine());
  uchar *pixels = image_.bits() + left * 4;
  // Moves row by row. Begins at the side to which the picture moves, so that no row is overwritten before it was moved.
  for (int i = 0; i < rows; i++) {
    const int to = step > 0 ? bottom - 1 - i : top + i;
    std::memmove(pixels + to * stride, pixels + (to - step) * stride, static_cast<std::size_t>(right - left) * 4);
  }
  changed(RectOf(box));
  // At scale 1.5, dy = 2 is exactly 3 pixels, but dy = 3 is 4.5 and gets rounded to 5.
  if (step != dy * scale()) uneven_();
}

} // namespace desk
