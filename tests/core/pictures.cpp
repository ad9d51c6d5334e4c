/*
 * Builds bitmap and EPS files, some of them damaged, and checks what can be read from them.
 * `BitmapFile` makes the bytes, the fixture writes them to a file in the test folder and reads
 * them back into a handle, and `PictureOf` turns that into pixels, top row first. Other tests draw
 * such a handle into a window and onto a printed page and compare the recorded boxes.
 */
#include "core/pictures.h"
#include "core/drawing.h"
#include "core/services.h"
#include "support/desktop.h"
#include "support/fuzz.h"

#include <gmock/gmock.h>

namespace {

// Gives the first bytes of the number as they lie in memory, so `size` may be 4 at most. Bitmap
// files want the lowest byte first, which holds only on a little-endian machine.
std::string Number(std::uint32_t value, int size = 4) {
  return {reinterpret_cast<const char *>(&value), static_cast<std::size_t>(size)};
}

// The defaults describe a picture of 2 by 2 pixels with 24 bits. `palette` also takes the colour
// masks, since they lie at the same place before the rows.
struct BitmapFile {
  int width = 2, height = 2, bits = 24;
  std::uint32_t colours = 0, headerSize = 40;
  std::string palette, rows;
  std::uint32_t compression = 0;

  std::string content() const {
    // The rows begin after 14 bytes of file header, the picture header and the palette: with four
    // colours at 14 + 40 + 16 = 70.
    const std::uint32_t offset = 14 + headerSize + static_cast<std::uint32_t>(palette.size());
    const std::string header = Number(headerSize) + Number(width) + Number(height) + Number(1, 2) + Number(bits, 2) +
                               Number(compression) + Number(0) + Number(0) + Number(0) + Number(colours) + Number(0);
    // `headerSize` must be at least 40, as the subtraction has no sign. The question marks stand
    // in fields of longer headers, so a reader that used them would show wrong pixels.
    return "BM" + Number(0) + Number(0) + Number(offset) + header + std::string(headerSize - 40, '?') + palette + rows;
  }
};

struct Pictures : testing::Test {
  TestDesktop screen;

  OwnedHandle read(const std::string &content) {
    return OwnedHandle(ReadBmpFile(screen.folder.write("a.bmp", content)));
  }
  std::optional<desk::Picture> picture(const BitmapFile &file) { return PictureOf(read(file.content()).get()); }
};

using Pixels = std::vector<std::uint32_t>;
const std::string blackWhite = Number(0) + Number(0xFFFFFF);

} // namespace

TEST_F(Pictures, AllDepthsShowTheSameRows) {
  // Two pixels of three bytes make 6, and rows are filled up to a multiple of 4, so each has 8.
  // Blue comes first: 1, 2, 3 is 0x030201. The lengths are given because the strings contain null
  // bytes.
  const std::string upper("\7\x8\x9\xA\xB\xC\0\0", 8), lower("\1\2\3\4\5\6\0\0", 8);
  const std::string palette = Number(0x030201) + Number(0x060504) + Number(0x090807) + Number(0x0C0B0A);
  // Each file describes the same four pixels, with the lower row first unless the height is
  // negative. In the last compressed one, 2 and 0x01 mean two pixels with colours 0 and 1, and 0,
  // 3 announces three single pixels: 2, 3 and one beyond the width, which is dropped.
  const BitmapFile files[] = {
      {.bits = 24, .rows = lower + upper},
      {.height = -2, .bits = 24, .rows = upper + lower}, // rows from top to bottom
      {.bits = 24, .headerSize = 124, .rows = lower + upper},
      {.bits = 8, .colours = 4, .palette = palette, .rows = {"\0\1\0\0\2\3\0\0", 8}},
      {.bits = 4, .colours = 4, .headerSize = 108, .palette = palette, .rows = {"\x01\0\0\0\x23\0\0\0", 8}},
      {.bits = 8, .colours = 4, .palette = palette, .rows = {"\1\0\1\1\0\0\1\2\1\3\0\1", 12}, .compression = 1},
      {.bits = 4, .colours = 4, .palette = palette, .rows = {"\2\x01\0\0\0\3\x23\x20\0\1", 10}, .compression = 2},
      {.bits = 32, .rows = Number(0x030201) + Number(0x060504) + Number(0x090807) + Number(0x0C0B0A)},
  };
  for (const BitmapFile &file : files) {
    const auto shown = picture(file);
    ASSERT_TRUE(shown) << file.bits;
    EXPECT_EQ(shown->pixels, (Pixels{0x090807, 0x0C0B0A, 0x030201, 0x060504})) << file.bits;
  }
  // First a picture with 16 bits for each pixel: 5 for blue, 6 for green and 5 for red. Then a logo that is partly
  // transparent.
  const std::string masks = Number(0xF800) + Number(0x7E0) + Number(0x1F) + Number(0);
  // The lower half of the number comes first in the file: 0x001F is full blue, then 0xF800 is full
  // red.
  const auto bright =
      picture({.height = 1, .bits = 16, .palette = masks, .rows = Number(0xF800001F), .compression = 3});
  ASSERT_TRUE(bright);
  EXPECT_EQ(bright->pixels, (Pixels{0x0000FF, 0xFF0000}));
  // The masks name the bits for red, green and blue, and the one added below those for opacity.
  // The first pixel has opacity 0 and shows the white ground. The second is black with 128 of 255,
  // which leaves 127 or 0x7F of the white.
  BitmapFile logo{.height = 1, .bits = 32, .palette = Number(0xFF0000) + Number(0xFF00) + Number(0xFF)};
  logo.palette += Number(0xFF000000), logo.rows = Number(0x00123456) + Number(0x80000000), logo.compression = 6;
  const auto transparent = picture(logo);
  ASSERT_TRUE(transparent);
  EXPECT_EQ(transparent->pixels, (Pixels{0xFFFFFF, 0x7F7F7F}));

  // The highest bit is the leftmost pixel: 0x81 makes pixels 0 and 7 white, 0x40 makes pixel 9
  // white.
  const auto dots = picture({.width = 10, .height = 1, .bits = 1, .palette = blackWhite, .rows = {"\x81\x40\0\0", 4}});
  ASSERT_TRUE(dots);
  EXPECT_EQ(dots->pixels, (Pixels{0xFFFFFF, 0, 0, 0, 0, 0, 0, 0xFFFFFF, 0, 0xFFFFFF}));
}

TEST_F(Pictures, OthersAreRefused) {
  // The sound file is read first, to prove that those below fail for their own faults.
  const std::string good = BitmapFile{.rows = std::string(16, 0)}.content();
  ASSERT_TRUE(read(good).get());
  const std::string rows(16, 0);
  // Rows one byte short are refused rather than filled up. The huge width and height multiply to
  // 2^60, which would overflow in 32 bits, and 257 colours are one more than 8 bits can name.
  const BitmapFile bad[] = {
      {.rows = rows.substr(1)},
      {.bits = 32, .rows = rows.substr(1)},
      {.bits = 32, .rows = rows, .compression = 4}, // a JPEG inside
      {.width = 0},
      {.height = 0},
      {.width = -2, .rows = rows},
      {.width = 1 << 30, .height = 1 << 30, .bits = 8},
      {.bits = 8, .colours = 257, .palette = std::string(1028, 0), .rows = rows},
  };
  for (const BitmapFile &file : bad)
    EXPECT_FALSE(read(file.content()).get()) << file.width << " " << file.bits << " " << file.colours;
  EXPECT_FALSE(read("BA" + good.substr(2)).get());
  EXPECT_FALSE(ReadBmpFile(screen.folder / "none.bmp"));
  EXPECT_FALSE(ReadBmpFile(screen.folder.path()));
}

TEST_F(Pictures, FillTheirBoxOrTheSquareInIt) {
  const OwnedHandle bitmap = read(BitmapFile{.rows = std::string(16, 0)}.content());
  const FormBox box{10, 20, 110, 220};
  const int window = screen.windows.open({.place = {0, 0, 300, 300}});
  {
    const DrawOn port(window);
    DrawPicture(bitmap.get(), box, false, 6);
    DrawPicture(bitmap.get(), box, true, 2); // draws nothing: this medium has no pictures
  }
  ASSERT_EQ(screen.windows.surface(window).pictures.size(), 1u);
  // The form box is 200 wide and 100 high, and the picture takes the square of 100 at its left.
  EXPECT_EQ(screen.windows.surface(window).pictures[0].box, (desk::Box{20, 10, 120, 110}));

  screen.printers.printable = {600, 800};
  StartDocPrintJob("Invoice", {}, false);
  PrintStartPage();
  SetDocumentOrigin(10, 5);
  DrawPicture(bitmap.get(), box, true, 1);
  DrawPicture({}, box, true, 1);
  const auto &page = *screen.printers.jobs[0]->pages[0];
  ASSERT_EQ(page.pictures.size(), 1u);
  // Here the whole box is filled, moved by the origin: 20 - 10 = 10 and 10 - 5 = 5. The empty
  // handle adds no picture.
  EXPECT_EQ(page.pictures[0].box, (desk::Box{10, 5, 210, 105}));
  EndPrintJob();
}

TEST_F(Pictures, EpsFilesTellTheirBox) {
  const OwnedHandle eps(ReadEpsFile(screen.folder.write("a.eps", "%!PS\r%%BoundingBox: 1 2 30 40\r%%End")));
  const auto box = EpsBoundingBox(eps.get());
  ASSERT_TRUE(box);
  // EPS gives left, bottom, right and top with y going upwards, so 40 becomes the top. Its lines
  // may end in a carriage return alone.
  EXPECT_EQ(box->pixels(), (desk::Box{1, 40, 30, 2}));
  const OwnedHandle cut(ReadEpsFile(screen.folder.write("a.eps", "%!PS\r%%BoundingBox:")));
  EXPECT_TRUE(EpsBoundingBox(cut.get()));
  const OwnedHandle none(ReadEpsFile(screen.folder.write("a.eps", "")));
  EXPECT_FALSE(EpsBoundingBox(none.get()));
  std::filesystem::resize_file(screen.folder / "a.eps", largestEps + 1);
  EXPECT_FALSE(ReadEpsFile(screen.folder / "a.eps"));
}

// Pictures come from files and servers, which may be damaged. They are never read beyond their end: the sanitizers
// would report it.
TEST_F(Pictures, AnyBytesAreReadWithinTheirBounds) {
  Fuzz fuzz;
  const auto below = [&](std::size_t limit) { return fuzz.below(limit); };
  // The seeds differ in depth and compression, so that changes reach different ways of reading.
  // Their rows have the right size: 7 pixels take 21 bytes, filled up to 24, and five rows 120.
  const std::string seeds[] = {
      BitmapFile{.width = 7, .height = 5, .rows = std::string(120, 1)}.content(),
      BitmapFile{.width = 9, .height = 3, .bits = 1, .palette = blackWhite, .rows = std::string(12, 7)}.content(),
      BitmapFile{.width = 9, .height = 3, .bits = 4, .palette = std::string(64, 2), .rows = std::string(24, 7)}
          .content(),
      BitmapFile{.bits = 32, .rows = std::string(16, 9)}.content(),
      BitmapFile{.width = 9, .bits = 8, .palette = std::string(1024, 2), .rows = std::string(40, 3), .compression = 1}
          .content()};
  const std::uint32_t edges[] = {0, 1, 8, 24, 255, 256, 0x7FFF, 0x8000, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
  int shown = 0;
  while (fuzz.goesOn()) {
    std::string file = seeds[below(std::size(seeds))];
    for (std::size_t changes = below(4); changes > 0; changes--) {
      const std::string edge = Number(edges[below(std::size(edges))], below(2) ? 4 : 2);
      // The first 54 bytes are the headers. Cutting the file comes after this, as replacing beyond
      // its end would throw.
      file.replace(below(54), edge.size(), edge);
    }
    if (below(3) == 0) file.resize(below(file.size() + 1));
    OwnedHandle bitmap = read(file);
    shown += PictureOf(bitmap.get()).has_value();
    // The same picture without its file header, as a server sends it.
    OwnedHandle sent(M4HandleFrom(file.data() + std::min<std::size_t>(14, file.size()),
                                  static_cast<std::int32_t>(file.size() - std::min<std::size_t>(14, file.size()))));
    // The results do not matter here, only that reading stays within the bytes.
    PictureOf(sent.get());
    EpsBoundingBox(sent.get());
  }
  // If every file were refused, the pixels would never be read and the test would prove nothing.
  EXPECT_GT(shown, 0);
}
