// The receipt printer of the cash register.
#include "modules/cashregister/printer.h"

#include "core/files.h"
#include "core/needs.h"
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

TEST(CashRegisterPrinter, IsToldByShortSequencesOfBytes) {
  using namespace std::string_literals;
  TestDesktop screen;
  const auto written = [&](auto write) {
    screen.machine.ports.clear();
    EXPECT_TRUE(OpenPrinterPort("COM1"));
    write();
    ClosePrinterPort();
    return screen.machine.ports["COM1"];
  };
  EXPECT_EQ(written(CashRegisterInit), "\x1BG\x1BR5\x1BS\x17\x04\x01I5\x17\x04\x01\x43\x31X\x17");
  EXPECT_EQ(written([] {
              for (const int step : {0, 1, 2, 3, 1}) CashRegisterTest(step);
            }),
            "J\xD1ttebra testutskrift \n\x1BG\x1C\x1BP\0\x1BS\x17\x04\x01\x43\x31X\x17"s);
  EXPECT_EQ(cashRegisterPrinterType, 6);
  EXPECT_EQ(ShowCashRegisterError(1), -1);
  EXPECT_EQ(screen.dialogs.errors.back(), "CashRegister error:Could not open the COM port!");
}
