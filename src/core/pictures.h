// Pictures of printed forms: bitmap files, which are drawn, and EPS files, which are only sent to PostScript printers.
//
// A bitmap is kept in a Handle, in the form in which a server sends it to a client that prints: the 40 bytes of the
// bitmap's header, its colours with 4 bytes each, and its rows from the bottom up, each padded to a multiple of 4
// bytes. Sizes in that data come from a file or a server, so they are checked before use.
#pragma once

#include "core/handle.h"
#include "core/printing.h"

#include <filesystem>

// Bitmaps with 16 or 32 bits per pixel are converted to 24 bits, and compressed ones are expanded. Returns no Handle
// when the file is not a bitmap, or is damaged.
Handle ReadBmpFile(const std::filesystem::path &file);

std::optional<desk::Picture> PictureOf(Handle bitmap);

// Draws on the page being printed (medium 1) or in the current window (6); does nothing for other media. Without
// `stretch` the picture fills only a square at the top left of the box.
void DrawPicture(Handle bitmap, const FormBox &box, bool stretch, int medium);

// The text of an EPS file with a zero byte at its end; no Handle when the file cannot be read or is larger than
// largestEps.
constexpr std::uintmax_t largestEps = 16 << 20;
Handle ReadEpsFile(const std::filesystem::path &file);
std::optional<FormBox> EpsBoundingBox(Handle eps);
