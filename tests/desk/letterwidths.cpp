// Windows are laid out with a table of letter widths, without fonts. These widths have to be the same as on the screen.
#include "definitions/compiler/letterwidths.h"
#include "desk/screen.h"

class LetterWidths : public desk::Screened {};

TEST_F(LetterWidths, AreThoseOfTheScreen) {
  desk::Surface &surface = windows.surface(openWindow());
  for (const char *text :
       {"Customer's order", "Invoices and payments locked until", "VAT code", "12 345 678.90", "WAIL"}) {
    EXPECT_NEAR(TextWidth(text), surface.textWidth(text, {.bold = true}), 2) << text;
    EXPECT_GE(TextWidth(text), surface.textWidth(text, {})) << text;
  }
}
