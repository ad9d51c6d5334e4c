// The receipt printer of the cash register.
#include "core/files.h"
#include "support/desktop.h"

#include <gtest/gtest.h>

TEST(CashRegisterPrinter, OnAParallelPortIsToldThatTheReceiptEnds) {
  TestDesktop screen;
  for (const char *port : {"LPT1", "COM1"}) {
    ASSERT_TRUE(OpenPrinterPort(port, true));
    PrinterPortWrite("receipt");
    ClosePrinterPort();
  }
  EXPECT_EQ(screen.machine.ports["LPT1"], std::string("receipt\x1C\x1B\x50") + '\0');
  EXPECT_EQ(screen.machine.ports["COM1"], "receipt");
}
