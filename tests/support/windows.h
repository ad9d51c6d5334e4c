// Windows of a company on a desktop without a screen:
//
//   class Receipts : public testing::Test {
//     OpenWindows windows;
//   };
//   const Window window = windows.open(test::receipt);
//   windows.screen.type("Thanks\t"); // the window handles the keys as in the program
//   EXPECT_TRUE(windows.shows(window, "Thanks"));
//
// The window classes in test:: are small, and together have a field or control of every kind.
#pragma once

#include "support/company.h"
#include "windows/window/window.h"

namespace test {
constexpr int receipt = 741;    // ReceiptVc: fields, controls, and rows of two kinds on two tabs
constexpr int customer = 742;   // CustVc: four pages; below the first there is room for two others
constexpr int customers = 743;  // CustVc: a list, which opens `customer`
constexpr int choices = 744;    // a pop-up with a list of texts
constexpr int accounts = 745;   // AccConvBlock: a settings block with rows
constexpr int everything = 746; // ReceiptVc: a field or control of every kind
constexpr int bar = 747;        // stays open when its owner closes
} // namespace test

class OpenWindows {
public:
  OpenWindows();
  ~OpenWindows();

  Window open(int windowClass); // with an empty record
  void settle();                // handles all waiting events, and paints the windows
  desk::ScreenlessSurface &picture(Window window);
  bool shows(Window window, std::string_view text) { return picture(window).shows(text); }
  std::string title(Window window);
  std::string editorText(Window window);             // "none" when no field is being edited
  void retype(Window window, std::string_view text); // replaces the text of the field being edited

  Company company;
  TestDesktop &screen = company.screen;
};
