// Pictures on printed forms: bitmap files, which are drawn, and EPS files, which are read but never drawn.
//
// A bitmap has three parts, in memory and in messages from a server to its client: the 40 bytes of its header, its
// colours with 4 bytes each, and its rows from the bottom up, each padded to a multiple of 4 bytes. The sizes in the
// header may be wrong, as they come from a file or a server. So they are checked before use.
#pragma once

#include "core/handle.h"
#include "core/printing.h"

#include <filesystem>

// Converts bitmaps with 16 or 32 bits per pixel to 24 bits, and expands compressed ones. Returns an empty Handle if the
// file is damaged or not a bitmap.
Handle ReadBmpFile(const std::filesystem::path &file);

std::optional<desk::Picture> PictureOf(Handle bitmap);

// Draws on the page being printed (medium 1) or in the current window (6); does nothing for other media. Without
// `stretch`, draws the picture as a square, in the top left corner of the box.
void DrawPicture(Handle bitmap, const FormBox &box, bool stretch, int medium);

// Returns the text of an EPS file, with a zero byte at its end. Returns an empty Handle if the file cannot be read or
// is larger than largestEps.
constexpr std::uintmax_t largestEps = 16 << 20;
Handle ReadEpsFile(const std::filesystem::path &file);
std::optional<FormBox> EpsBoundingBox(Handle eps);
