// Drawing with Qt, on a picture in memory or on paper.
#pragma once

#include "desk/qt/theme.h"

#include <QImage>
#include <QPainter>

#include <functional>

namespace desk {

// Without a painter it measures texts and draws nothing.
class PainterSurface : public Surface {
public:
  explicit PainterSurface(Medium medium) : medium_(medium) {}

  void fill(const Box &, Colour) override;
  void invert(const Box &) override;
  void line(Point from, Point to, int width, Colour) override;
  void text(Point topLeft, Bytes, const Font &, Colour ink, std::optional<Colour> ground) override;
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
  Medium medium_;
};

// What a window shows. It keeps its pixels when the size changes; new room has the colour of the ground.
class WindowPicture final : public PainterSurface {
public:
  WindowPicture(Colour ground, std::function<void(const QRect &)> changed)
      : PainterSurface(Medium::screen), ground_(ground), changed_(std::move(changed)) {}

  void resize(QSize size, qreal scale); // scale: device pixels to a pixel of the program
  qreal scale() const { return image_.devicePixelRatio(); }
  const QImage &image() const { return image_; }

  void scroll(const Box &, int dy) override;

private:
  QPainter *painter() override;
  void changed(const QRect &area) override { changed_(area); }

  Colour ground_;
  std::function<void(const QRect &)> changed_;
  QImage image_;
  QPainter painter_;
};

} // namespace desk
