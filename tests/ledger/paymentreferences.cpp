// Payment references and their check digits.
#include "ledger/money/paymentreferences.h"

#include "blocks/BankFileBlock.h"
#include "blocks/CompanyBlock.h"
#include "support/company.h"
#include "support/values.h"
#include "values/Country.h"

#include <gtest/gtest.h>

TEST(PaymentReferences, AreMadeAsTheSettingsWant) {
  Company company;
  EXPECT_EQ(PaymentReference(1234, "567"), "123 40000 05676");
  EXPECT_EQ(PaymentReference(1233, "NEW"), "123 30000 00009") << "nobody can quote a letter";
  EXPECT_NE(PaymentReference(1234, "12345678"), "");
  EXPECT_EQ(PaymentReference(1234, "123456789"), "");
  RememberedSettings<BankFileBlock>() = {.FormatKind = 1, .RefPrefix = "12345"};
  EXPECT_EQ(PaymentReference(1234, "567"), "00000 12345 00000 12347");
  RememberedSettings<BankFileBlock>().FormatKind = 2;
  EXPECT_EQ(PaymentReference(1234, "567"), "");

  CompanyBlock norway{.CountryCode = Country::norway};
  StoreSettings(norway);
  for (const std::int16_t check : {0, 1}) {
    RememberedSettings<BankFileBlock>().OCRCheck = check;
    EXPECT_TRUE(IsValidCheckDigitMod10Mod11(PaymentReference(1234, "56789")));
  }
}

TEST(BankAccounts, AreFoundInWhatPeopleWrite) {
  const struct {
    const char *text, *iban, *digits14;
  } cases[] = {
      {"123456-785", "", "12345600000785"},
      {"Nordea FI21 1234 5600 0007 85", "FI2112345600000785", "12345600000785"},
      {"fi2112345600000785, Nordea", "FI2112345600000785", "12345600000785"},
      {"EE38 2200 2210 2014 5685 Bank", "EE382200221020145685", "EE382200221020145685"},
      {"NO93 8601 1117 947", "NO9386011117947", "NO9386011117947"},
      {"Bankgiro 555-0001", "", "55500010000000"},
      {"EE38 2200 2210 2014 5686", "", "38220022102014 5686"}, // mistyped
  };
  for (const auto &[text, iban, digits14] : cases) {
    EXPECT_EQ(IbanIn(text), iban);
    EXPECT_EQ(BankAccountTo14Digits(text), PStrRemoveSpaces(digits14));
  }
}

TEST(PaymentReferences, FindMistakes) {
  for (const char *valid : {"", "0", "1232", "123 40000 05676", "1111111111111111111111112"})
    EXPECT_TRUE(IsValidCheckDigit731(valid)) << valid;
  for (const char *wrong : {"1233", "2132", "5", ";232"}) EXPECT_FALSE(IsValidCheckDigit731(wrong)) << wrong;

  for (const char *valid : {"", "59", "596", "1230", "1236", "6-", "140"})
    EXPECT_TRUE(IsValidCheckDigitMod10Mod11(valid)) << valid;
  for (const char *wrong : {"58", "1231", "5-"}) EXPECT_FALSE(IsValidCheckDigitMod10Mod11(wrong)) << wrong;
}
