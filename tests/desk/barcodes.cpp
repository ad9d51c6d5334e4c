// Prints bar codes and reads them back with an independent scanner program.
#include "documents/values/barcodes.h"
#include "core/printing.h"
#include "core/services.h"
#include "desk/screen.h"
#include "support/folder.h"

namespace {

class BarCodes : public desk::Screened {
protected:
  BarCodes() { ::desktop = &desktop; }
  ~BarCodes() override { ::desktop = nullptr; }

  // Prints a text in a box that is far too small and clips, and returns what the scanner reads.
  std::string scanned(std::string_view face, std::string_view text) {
    std::filesystem::remove(folder / "bars.pdf");
    EXPECT_TRUE(StartDocPrintJob("Bars", desk::PrintToFile(folder / "bars.pdf"), false));
    PrintStartPage();
    PrintDocText(text, {.top = 40, .left = 20, .bottom = 50, .right = 30}, {.face = face, .size = 28}, alignLeft, true);
    PrintEndPage();
    EXPECT_TRUE(EndPrintJob());
    const std::string command = "cd '" + folder.path().string() +
                                "' && pdftoppm -r 300 -gray -H 500 -singlefile bars.pdf bars"
                                " && zbarimg -q --oneshot bars.pgm >read 2>/dev/null";
    return std::system(command.c_str()) == 0 ? folder.read("read") : "nothing";
  }

  TestFolder folder;
};

TEST_F(BarCodes, GiveBackEveryCharacterThatTheyHave) {
  for (const std::string code : {"0123456789ABCDEFGHIJKL", "MNOPQRSTUVWXYZ-. $/+%"})
    EXPECT_EQ(scanned("Code 39", Code39Text(code)), "CODE-39:" + code + "\n");
  for (const std::string code : {"1234567890128", "9876543210982", "7310865004703"})
    EXPECT_EQ(scanned("EAN-13", Ean13Text(code)), "EAN-13:" + code + "\n");
  for (int first = 0; first < 100; first += 25) {
    std::string digits;
    for (int pair = first; pair < first + 25; pair++) digits += std::to_string(100 + pair).substr(1);
    EXPECT_EQ(scanned("Code 128", Code128Text(digits)), "CODE-128:" + digits + "\n");
  }
  EXPECT_EQ(scanned("Code 39", Code39Text("A_B")), "nothing") << "never the code of something else";
}

} // namespace
