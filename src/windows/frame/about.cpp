#include "windows/frame/about.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "texts/Program.h"

static void PaintAbout(Window) {
  constexpr int left = 3, picture = 1, smallPicture = 2;
  // The small edition has another picture, and its text starts further right, at 339 instead of
  // 268.
  const int x = IsSmallEdition() ? 339 : 268;
  desktop->windows.surface(WindowOnDesktop(M4GetPort())).icon(IsSmallEdition() ? smallPicture : picture, {left, left});
  const auto line = [x](int y, int text, bool bold = false) {
    PortSetTextStyle({.bold = bold, .transparent = true});
    PortDrawText(x, y, GetLangText(text));
  };
  line(28, texts::Program::Name, true);
  line(44, texts::Program::Version);
  line(183, texts::Program::BusinessAdministration);
  line(199, texts::Program::Copyright);
}

const WindowContents AboutContents{.type = wtPlain, .windowClass = AboutClass, .paintStatics = PaintAbout};
