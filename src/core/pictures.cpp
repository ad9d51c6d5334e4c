#include "core/pictures.h"

#include "core/drawing.h"
#include "core/services.h"

#include <bit>
#include <cmath>
#include <fstream>
#include <sstream>

namespace {

// The bitmap header in a BMP file. It follows the file's own header of 14 bytes.
struct BitmapHeader {
  std::uint32_t size;
  std::int32_t width, height; // height below 0: the top row comes first
  std::uint16_t planes, bits;
  std::uint32_t compression, imageSize;
  std::int32_t dotsPerMetreX, dotsPerMetreY;
  std::uint32_t colours, importantColours;
};
static_assert(sizeof(BitmapHeader) == 40);

constexpr std::size_t fileHeaderSize = 14, colourSize = 4, dataOffsetPlace = 10;
constexpr std::int32_t largestSide = 1 << 15;
constexpr std::size_t mostPixels = 1 << 26; // a sheet of A4 with 600 dots an inch has half of that
constexpr int printer = 1, window = 6;      // values of DrawPicture's parameter `medium`

// The sizes of the parts of a bitmap. LayoutOf returns nothing when the header is not valid.
struct Layout {
  std::size_t colours, rowSize, rows;

  std::size_t paletteSize() const { return colours * colourSize; }
  std::size_t imageSize() const { return rowSize * rows; }
  std::size_t size() const { return sizeof(BitmapHeader) + paletteSize() + imageSize(); }
};

std::optional<Layout> LayoutOf(const BitmapHeader &header) {
  const bool known = header.bits == 1 || header.bits == 4 || header.bits == 8 || header.bits == 24;
  if (!known || header.compression != 0 || header.width <= 0 || header.width > largestSide || header.height == 0 ||
      header.height > largestSide || header.height < -largestSide)
    return {};
  const std::size_t most = header.bits == 24 ? 256 : std::size_t(1) << header.bits;
  const std::size_t colours = header.colours ? header.colours : header.bits == 24 ? 0 : most;
  const std::size_t rows = static_cast<std::size_t>(std::abs(header.height));
  if (colours > most || rows * header.width > mostPixels) return {};
  const std::size_t rowSize = (static_cast<std::size_t>(header.bits) * header.width + 31) / 32 * 4;
  return Layout{colours, rowSize, rows};
}

template <class T> T At(std::string_view data, std::size_t place) {
  T value;
  std::memcpy(&value, data.data() + place, sizeof value);
  return value;
}

std::optional<std::string> Content(const std::filesystem::path &path, std::uintmax_t limit) {
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path, error);
  std::ifstream file(path, std::ios::binary);
  if (error || size > limit || !file) return {};
  std::string content(size, '\0');
  file.read(content.data(), static_cast<std::streamsize>(size));
  content.resize(static_cast<std::size_t>(file.gcount()));
  return content;
}

} // namespace

// ---- bitmaps -------------------------------------------------------------------------------------------------------

namespace {

enum Compression { none, runs8, runs4, masks, masksWithAlpha = 6 };

// One colour of a pixel, such as red. `mask` has the bits of the pixel in which this colour is stored.
class Channel {
public:
  explicit Channel(std::uint32_t mask) : mask_(mask), shift_(mask ? std::countr_zero(mask) : 0) {}

  std::uint32_t of(std::uint32_t pixel) const { // for example, how much red the pixel has: 0 to 255
    const std::uint64_t most = mask_ >> shift_;
    return most ? static_cast<std::uint32_t>(((pixel & mask_) >> shift_) * std::uint64_t(255) / most) : 0;
  }
  bool exists() const { return mask_ != 0; }

private:
  std::uint32_t mask_;
  int shift_;
};

// Converts a bitmap with 16 or 32 bits per pixel to 24 bits. Transparent pixels are mixed with white.
std::optional<std::string> WithoutMasks(std::string_view file, BitmapHeader &header, std::string_view pixels) {
  constexpr std::size_t masksPlace = fileHeaderSize + sizeof(BitmapHeader), alphaPlace = masksPlace + 12;
  constexpr std::uint32_t headerWithAlpha = 56;
  const bool is16 = header.bits == 16, hasMasks = header.compression != none;
  if (hasMasks &&
      (file.size() < alphaPlace + 4 || (header.compression != masks && header.compression != masksWithAlpha)))
    return {};
  const auto channel = [&](int number, std::uint32_t usual) {
    return Channel(hasMasks ? At<std::uint32_t>(file, masksPlace + number * 4) : usual);
  };
  const Channel red = channel(0, is16 ? 0x7C00 : 0xFF0000), green = channel(1, is16 ? 0x3E0 : 0xFF00),
                blue = channel(2, is16 ? 0x1F : 0xFF);
  const bool hasAlpha = hasMasks && (header.size >= headerWithAlpha || header.compression == masksWithAlpha);
  const Channel alpha(hasAlpha ? At<std::uint32_t>(file, alphaPlace) : 0);

  const std::size_t bytes = header.bits / 8, from = (bytes * header.width + 3) / 4 * 4;
  header.bits = 24, header.compression = none, header.colours = 0;
  const auto layout = LayoutOf(header);
  if (!layout || pixels.size() / from < layout->rows) return {};
  std::string rows(layout->imageSize(), '\0');
  for (std::size_t y = 0; y < layout->rows; y++)
    for (int x = 0; x < header.width; x++) {
      const std::size_t place = y * from + x * bytes;
      const std::uint32_t pixel = is16 ? At<std::uint16_t>(pixels, place) : At<std::uint32_t>(pixels, place);
      const std::uint32_t opaque = alpha.exists() ? alpha.of(pixel) : 255;
      char *to = &rows[y * layout->rowSize + x * 3];
      for (const Channel &colour : {blue, green, red})
        *to++ = static_cast<char>((colour.of(pixel) * opaque + 255 * (255 - opaque)) / 255);
    }
  return rows;
}

// Expands compressed rows. These are pairs of bytes: a count and a colour, or 0 and a command.
std::optional<std::string> WithoutRuns(BitmapHeader &header, std::string_view runs) {
  // Commands in the compressed data.
  enum { endOfRow, endOfPicture, move };
  const int bits = header.compression == runs8 ? 8 : 4;
  if (header.bits != bits || header.height < 0) return {};
  header.compression = none;
  const auto layout = LayoutOf(header);
  if (!layout) return {};
  std::string rows(layout->imageSize(), '\0');
  std::size_t x = 0, y = 0;
  const auto put = [&](int colour) {
    if (x < static_cast<std::size_t>(header.width) && y < layout->rows) {
      char &byte = rows[y * layout->rowSize + x * bits / 8];
      byte = static_cast<char>(bits == 8 ? colour : x % 2 ? (byte & 0xF0) | colour : colour << 4);
    }
    x++;
  };
  // With 4 bits per pixel, two pixels share a byte.
  const auto pixelOf = [&](int byte, int number) { return bits == 8 ? byte : number % 2 ? byte & 15 : byte >> 4; };
  const auto at = [&](std::size_t place) { return place < runs.size() ? static_cast<std::uint8_t>(runs[place]) : 0; };
  for (std::size_t place = 0; place + 1 < runs.size();) {
    const int count = at(place), what = at(place + 1);
    place += 2;
    if (count > 0) {
      for (int i = 0; i < count; i++) put(pixelOf(what, i));
    } else if (what == endOfPicture) {
      break;
    } else if (what == endOfRow) {
      x = 0, y++;
    } else if (what == move) {
      x += at(place), y += at(place + 1);
      place += 2;
    } else {
      // Pixels that are not compressed: `what` is their number.
      for (int i = 0; i < what; i++) put(pixelOf(at(place + i * bits / 8), i));
      place += (static_cast<std::size_t>(what) * bits + 15) / 16 * 2;
    }
  }
  return rows;
}

} // namespace

Handle ReadBmpFile(const std::filesystem::path &path) {
  auto file = Content(path, LargestHandle);
  if (!file || file->size() < fileHeaderSize + sizeof(BitmapHeader) || !file->starts_with("BM")) return {};
  BitmapHeader header = At<BitmapHeader>(*file, fileHeaderSize);
  if (const bool hasRuns = header.compression == runs8 || header.compression == runs4;
      hasRuns || header.bits == 16 || header.bits == 32) {
    const std::size_t place = At<std::uint32_t>(*file, dataOffsetPlace);
    if (place < fileHeaderSize + sizeof header || place > file->size() || header.width <= 0 ||
        header.width > largestSide)
      return {};
    const std::string_view pixels = std::string_view(*file).substr(place);
    const auto rows = hasRuns ? WithoutRuns(header, pixels) : WithoutMasks(*file, header, pixels);
    if (!rows) return {};
    file->replace(place, file->npos, *rows);
  }
  const auto layout = LayoutOf(header);
  if (header.size < sizeof header || !layout) return {};
  // The header can be longer than BitmapHeader, and the palette follows it. The file header says where the rows start.
  const std::size_t palette = fileHeaderSize + header.size;
  std::size_t rows = At<std::uint32_t>(*file, dataOffsetPlace);
  if (rows == 0) rows = palette + layout->paletteSize();
  if (palette > file->size() || layout->paletteSize() > file->size() - palette || rows > file->size() ||
      layout->imageSize() > file->size() - rows)
    return {};
  header.size = sizeof header;
  header.colours = static_cast<std::uint32_t>(layout->colours);
  header.imageSize = static_cast<std::uint32_t>(layout->imageSize());
  const Handle bitmap = M4NewHandle(static_cast<std::int32_t>(layout->size()));
  if (char *to = static_cast<char *>(M4HandleData(bitmap))) {
    std::memcpy(to, &header, sizeof header);
    std::memcpy(to + sizeof header, file->data() + palette, layout->paletteSize());
    std::memcpy(to + sizeof header + layout->paletteSize(), file->data() + rows, layout->imageSize());
  }
  return bitmap;
}

std::optional<desk::Picture> PictureOf(Handle bitmap) {
  const auto bytes = HandleItems<char>(bitmap);
  if (bytes.size() < sizeof(BitmapHeader)) return {};
  const std::string_view data(bytes.data(), bytes.size());
  const BitmapHeader header = At<BitmapHeader>(data, 0);
  const auto layout = LayoutOf(header);
  if (header.size != sizeof header || !layout || layout->size() > data.size()) return {};

  std::vector<std::uint32_t> palette(256); // colours that the bitmap does not define are black
  for (std::size_t i = 0; i < layout->colours; i++)
    palette[i] = At<std::uint32_t>(data, sizeof header + i * colourSize) & 0xFFFFFF;

  desk::Picture picture{header.width, static_cast<int>(layout->rows), {}};
  picture.pixels.reserve(layout->rows * static_cast<std::size_t>(header.width));
  const std::string_view rows = data.substr(sizeof header + layout->paletteSize());
  for (std::size_t y = 0; y < layout->rows; y++) {
    const std::size_t stored = header.height > 0 ? layout->rows - 1 - y : y;
    const auto *row = reinterpret_cast<const std::uint8_t *>(rows.data()) + stored * layout->rowSize;
    for (int x = 0; x < header.width; x++) {
      if (header.bits == 24) {
        picture.pixels.push_back(row[3 * x] | row[3 * x + 1] << 8 | row[3 * x + 2] << 16);
      } else {
        const int bit = x * header.bits; // the first pixel has the highest bits of its byte
        picture.pixels.push_back(palette[row[bit / 8] >> (8 - header.bits - bit % 8) & ((1 << header.bits) - 1)]);
      }
    }
  }
  return picture;
}

void DrawPicture(Handle bitmap, const FormBox &box, bool stretch, int medium) {
  if (medium != printer && medium != window) return;
  desk::Box place = medium == printer ? PrintedBox(box) : box.pixels();
  if (!stretch) {
    const int side = std::min(place.width(), place.height());
    place.right = place.left + side;
    place.bottom = place.top + side;
  }
  const auto picture = PictureOf(bitmap);
  if (!picture || place.width() <= 0 || place.height() <= 0) return;
  if (medium == printer)
    PrintPicture(place, *picture);
  else
    PortDrawPicture(place, *picture);
}

// ---- EPS -----------------------------------------------------------------------------------------------------------

Handle ReadEpsFile(const std::filesystem::path &path) {
  const auto text = Content(path, largestEps);
  return text ? M4HandleFrom(text->c_str(), static_cast<std::int32_t>(text->size()) + 1) : Handle{};
}

std::optional<FormBox> EpsBoundingBox(Handle eps) {
  const auto bytes = HandleItems<char>(eps);
  const std::string_view text(bytes.data(), bytes.size());
  constexpr std::string_view keyword = "%%BoundingBox:";
  const std::size_t found = text.find(keyword);
  if (found == text.npos) return {};
  const std::string_view line = text.substr(found + keyword.size(), 255);
  std::istringstream numbers{std::string(line.substr(0, line.find_first_of("\r\n")))};
  double left = 0, bottom = 0, right = 0, top = 0;
  numbers >> left >> bottom >> right >> top;
  return FormBox{m4val(top), m4val(left), m4val(bottom), m4val(right)};
}
