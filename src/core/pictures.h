// Pictures of printed forms: bitmap files, which are drawn, and EPS files, which only ever reach a PostScript device.
//
// A bitmap lives in a Handle, as it is sent to a client that prints: the 40 bytes of the bitmap's header, its colours
// with 4 bytes each, its rows from the bottom up, each filled up to 4 bytes. Whatever a file or a server put there is
// measured before it is believed.
#pragma once

#include "core/handle.h"
#include "core/printing.h"

#include <filesystem>

// One of 16 or 32 bits, or told in runs, is read as a plain one. None when the file is no bitmap, or is damaged.
Handle ReadBmpFile(const std::filesystem::path &file);

std::optional<desk::Picture> PictureOf(Handle bitmap);

// On the page being printed (medium 1) or, in whole pixels, on the port (6); nothing on other media. A picture fills
// its box or, unless stretched, the square at the top left of it.
void DrawPicture(Handle bitmap, const FormBox &box, bool stretch, int medium);

// The text of an EPS file with a zero after it; none when it cannot be read or is larger than largestEps.
constexpr std::uintmax_t largestEps = 16 << 20;
Handle ReadEpsFile(const std::filesystem::path &file);
std::optional<FormBox> EpsBoundingBox(Handle eps);
