// Drawing with Qt, on a picture in memory or on paper.
#pragma once

#include "desk/qt/theme.h"

#include <QImage>
#include <QPainter>

#include <functional>

namespace desk {

// A surface without a painter can only measure texts, and draws nothing.
class PainterSurface : public Surface {
public:
  explicit PainterSurface(Medium medium) : medium_(medium) {}

  void fill(const Box &, Colour) override;
  void invert(const Box &) override;
  void line(Point from, Point to, int width, Colour) override;
  void text(Point topLeft, Bytes, const Font &, Colour ink, std::optional<Colour> ground) override;
  void textUpTo(Point topRight, Bytes, const Font &, Colour ink, std::optional<Colour> ground) override;
  int textWidth(Bytes, const Font &) override;
  int textHeight(const Font &font) override { return TextHeight(font.height); }
  void picture(const Box &, const Picture &) override;
  void icon(int number, Point topLeft) override;
  void clip(std::optional<Box>) override;
  void scroll(const Box &, int) override {}

protected:
  virtual QPainter *painter() { return nullptr; }
  virtual void changed(const QRect &) {}

private:
  qreal exactWidth(Bytes, const Font &) const;
  void write(QPointF topLeft, Bytes, const Font &, Colour ink, std::optional<Colour> ground,
             std::optional<qreal> knownWidth = {});

  Medium medium_;
};

// The picture of a window in memory. It keeps its pixels when the size changes; new area gets the background colour.
class WindowPicture final : public PainterSurface {
public:
  // `uneven` is called after scrolling by a fraction of a screen pixel, which makes the picture inexact: it has to be
  // painted again.
  WindowPicture(
      Colour ground, std::function<void(const QRect &)> changed, std::function<void()> uneven = [] {})
      : PainterSurface(Medium::screen), ground_(ground), changed_(std::move(changed)), uneven_(std::move(uneven)) {}

  void resize(QSize size, qreal scale); // scale 2: a pixel of the program covers 2 x 2 pixels of the screen
  qreal scale() const { return image_.devicePixelRatio(); }
  const QImage &image() const { return image_; }
  // Returns the picture as an image whose devicePixelRatio is 1, so that Qt copies its pixels to the screen unchanged.
  QImage pixels() const;

  void scroll(const Box &, int dy) override;

private:
  QPainter *painter() override;
  void changed(const QRect &area) override { changed_(area); }

  Colour ground_;
  std::function<void(const QRect &)> changed_;
  std::function<void()> uneven_;
  QImage image_;
  QPainter painter_;
};

} // namespace desk
