// Payment references and their check digits.
#include "ledger/money/paymentreferences.h"

#include "blocks/BankFileBlock.h"
#include "support/company.h"
#include "support/values.h"

#include <gtest/gtest.h>

TEST(PaymentReferences, AreMadeAsTheSettingsWant) {
  Company company;
  EXPECT_EQ(PaymentReference(1234, "567"), "123 40000 05676");
  EXPECT_EQ(PaymentReference(1233, "NEW"), "123 30000 00009") << "nobody can quote a letter";
  EXPECT_EQ(PaymentReference(1234, "123456789"), "");
  RememberedSettings<BankFileBlock>() = {.FormatKind = 1, .RefPrefix = "12345"};
  EXPECT_EQ(PaymentReference(1234, "567"), "00000 12345 00000 12347");
  RememberedSettings<BankFileBlock>().FormatKind = 2;
  EXPECT_EQ(PaymentReference(1234, "567"), "");
}

TEST(PaymentReferences, FindMistakes) {
  for (const char *valid : {"", "0", "1232", "123 40000 05676", "1111111111111111111111112"})
    EXPECT_TRUE(IsValidCheckDigit731(valid)) << valid;
  for (const char *wrong : {"1233", "2132", "5", ";232"}) EXPECT_FALSE(IsValidCheckDigit731(wrong)) << wrong;

  for (const char *valid : {"", "59", "596", "1230", "1236", "6-", "140"})
    EXPECT_TRUE(IsValidCheckDigitMod10Mod11(valid)) << valid;
  for (const char *wrong : {"58", "1231", "5-"}) EXPECT_FALSE(IsValidCheckDigitMod10Mod11(wrong)) << wrong;
}
