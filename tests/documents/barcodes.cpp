/*
 * Checks the texts made for bar codes, the lines and references that carry a check digit, and the
 * parting of a postal code from its town. The tests compare whole results, except for the long
 * bank code, which is first turned back into digits so that its parts can be read. Input that
 * cannot be coded must give an empty text.
 */
#include "documents/values/barcodes.h"

#include "blocks/BankFileBlock.h"
#include "documents/values/lookups.h"
#include "support/company.h"

#include <gtest/gtest.h>

TEST(BarCodes, Ean13TakesDigitsOnly) {
  // Short codes are filled with zeros to twelve digits before the check digit is added. For 12 the
  // weighted sum is 1 * 1 + 2 * 3 = 7, so the check digit is 3 and the right half 000123 becomes
  // aaabcd.
  const std::pair<const char *, const char *> cases[] = {
      {"12", ".000000-aaabcd."},
      {"400638133393", ".0@63HA-dddjdb."},  // 4 puts the second, fifth and sixth digit into set B
      {"4006381333939", ".0@63HA-dddjdj."}, // a wrong check digit is printed as it was typed
      {"", ""},
      {"12A", ""},
      {"40063813339310", ""},
  };
  for (const auto &[code, text] : cases) EXPECT_EQ(Ean13Text(code).str(), text) << code;
}

TEST(BarCodes, TheBanksHasAccountAmountReferenceAndDate) {
  Company company;
  const tLongDate due{5, 3, 2005};
  const auto digitsOf = [](std::string_view text) {
    std::string digits;
    // Leaves out the start symbol, the check symbol and the two characters of the stop. The text
    // must not be empty, as substr would throw, so refused input is compared directly below.
    for (const char symbol : text.substr(1, text.size() - 4)) {
      int value = 0;
      while (value < 106 && Code128Char(value) != symbol) value++;
      // Each symbol holds two digits, so the value 5 has to come back as 05.
      digits += PStrPadLeft(IntToText(value), '0', 2);
    }
    return digits;
  };
  // The account is filled with zeros after its sixth digit, and the amount 1234.5 is written in
  // hundredths.
  EXPECT_EQ(digitsOf(BankBarCode("123456-785", m4val("1234.5"), "12 34561", due)).substr(0, 53), "1"
                                                                                                 "12345600000785"
                                                                                                 "00123450"
                                                                                                 "00000000000001234561"
                                                                                                 "050305"
                                                                                                 "0000");
  // This account is filled after its seventh digit instead. A million has nine digits in
  // hundredths, too many for the eight places, and is written as zeros.
  EXPECT_EQ(digitsOf(BankBarCode("423456-78", 1'000'000, "13", due)).substr(0, 23), "1"
                                                                                    "42345670000008"
                                                                                    "00000000");
  EXPECT_EQ(BankBarCode("", 10, "13", due), "");
  EXPECT_EQ(BankBarCode("123456-785", -10, "13", due), "");
  EXPECT_EQ(BankBarCode("123456-785", 10, "1A3", due), "");

  // Start, 12, 34, 50, the check symbol (105 + 12 + 68 + 150) mod 103, stop.
  EXPECT_EQ(Code128Text("12345"), "\xCE,BR:\xCB\xF7");
}

TEST(BarCodes, LinesForMachinesEndWithTheirCheckDigit) {
  Company company;
  const struct {
    std::int16_t longForm, mod11;
    const char *customer, *line;
  } cases[] = {{0, 0, "1001", "10015700007<"},
               {0, 0, "10015", "100155700006<"},
               {0, 1, "10015", "100155700003>"},
               {1, 0, "1001", "9432100000100100000057002<"},
               {1, 1, "1001", "9432100000100100000057001>"}};
  // In the first case every second digit of 1001570000 is doubled, starting from the right, and
  // the digits add up to 13. The check digit 7 makes that 20.
  for (const auto &[longForm, mod11, customer, line] : cases) {
    RememberedSettings<BankFileBlock>() = {.OCRForm = longForm, .OCRCode = "43215", .OCRCheck = mod11};
    EXPECT_EQ(OcrLine(customer, 57).str(), line);
  }
  EXPECT_EQ(OrderReference(123456), " 929 123 456 6");
  // Digits stand in groups of three, and a hyphen fills the place that 12 leaves open.
  EXPECT_EQ(OrderReference(12), " 929 12- 1");
}

TEST(AddressLines, AreSplitBeforeTheTown) {
  // Blanks between the digits stay, and the one before the town goes. A line of digits alone
  // counts as a town.
  const std::array<std::string_view, 3> cases[] = {
      {"123 45 Town", "123 45", "Town"}, {"0150OSLO", "0150", "OSLO"}, {"Town", "", "Town"}, {"12345", "", "12345"}};
  for (const auto &[line, code, town] : cases) {
    EXPECT_EQ(SplitLeadingDigits(line).postalCode, code);
    EXPECT_EQ(SplitLeadingDigits(line).town, town);
  }
}
