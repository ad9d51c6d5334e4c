/*
 * Paints the fixed contents of two plain windows, one about the program and one with the state of
 * the database. The constants at the end tie each paint function to its window class, and are the
 * only way to reach these static functions.
 */
#include "windows/about.h"

#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/session.h"
#include "texts/Program.h"
#include "windows/classes.h"
#include "windows/modules.h"

static void PaintAbout(Window) {
  constexpr int left = 3, picture = 1, smallPicture = 3;
  // The text starts further right in the small edition, which shows a different picture.
  const int x = IsSmallEdition() ? 339 : 268;
  desktop->windows.surface(WindowOnDesktop(M4GetPort())).icon(IsSmallEdition() ? smallPicture : picture, {left, left});
  const auto line = [x](int y, int text, bool bold = false) {
    // The style is set for each line, so the bold of the name does not carry over to the next one.
    PortSetTextStyle({.bold = bold, .transparent = true});
    PortDrawText(x, y, GetLangText(text));
  };
  line(28, texts::Program::Name, true);
  line(44, texts::Program::Version);
  line(183, texts::Program::BusinessAdministration);
  line(199, texts::Program::Copyright);
}

static void PaintServerStatus(Window) {
  // Leaves the window empty unless this program itself has the database open, before the engine is
  // asked for its figures.
  if (!DatabaseIsOpen() || IsClient()) return;
  constexpr int label = 20, value = 120;
  PortSetTextStyle({.transparent = true});
  PortDrawText(value, 20, GetLangText(texts::Program::Name));
  PortDrawText(value, 40, CompanyName());
  PortDrawText(value, 60, PStrRemoveChar(ModuleName(CurrentModule()), '&'));
  PortDrawText(label, 80, "DB Free sectors:");
  PortDrawText(value, 80, IntToText(D4FreeSectors()));
  PortDrawText(label, 100, "DB Master count:");
  PortDrawText(value, 100, IntToText(D4SnapshotCount()));
}

const WindowContents AboutContents{.type = wtPlain, .windowClass = AboutClass, .paintStatics = PaintAbout};
const WindowContents ServerContents{.type = wtPlain, .windowClass = ServStatClass, .paintStatics = PaintServerStatus};
