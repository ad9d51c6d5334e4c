// Amounts in words, as cheques have them.
#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "documents/values/lookups.h"
#include "support/company.h"
#include "support/values.h"
#include "values/Country.h"

#include <gtest/gtest.h>

TEST(AmountsInWords, AreWrittenAsTheCountryOfTheCompanyHasIt) {
  // The loop takes these members apart by position, so their order must match the names there. The
  // last two have defaults that a row may leave out.
  const struct {
    std::int16_t country;
    const char *amount, *words;
    FieldType type = ftAmount;
    const char *currency = "";
  } cases[] = {
      {Country::sweden, "21000.05", "Twenty one thousand and 05/100"},
      {Country::sweden, "3001234519.89",
       "Three billion one million two hundred thirty four thousand five hundred nineteen and 89/100"},
      {Country::sweden, "1000000000000", ""},
      {Country::sweden, "12", "", ftDec1},
      {Country::lithuania, "110", "One hundred ten and 00/100"},
      {Country::poland, "-12.07", "twelve and 7/100"},
      {Country::hungary, "22", "Twenty-two Forint"},
      {Country::hungary, "2000", "Two thousand Forint"},
      {Country::hungary, "2025.50", "Two thousand-twenty-five Forint"},
      {Country::estonia, "15.50", "EUR fifteen ja 50 senti"},
      {Country::estonia, "15.05", "fifteen EUR 5 senti", ftDec3},
      {Country::latvia, "11", "Eleven eiro 00 centi"},
      {Country::latvia, "40.5", "Forty eiro 50 centi"},
      {Country::estonia, "500", "SEK five hundred ja 0 senti", ftAmount, "SEK"},
      {Country::latvia, "40.5", "Forty SEK 50 centi", ftAmount, "SEK"},
      {Country::hungary, "22.50", "Twenty-two SEK and 50/100", ftAmount, "SEK"},
  };
  Company company;
  for (const auto &[country, amount, words, type, currency] : cases) {
    CompanyBlock block{.CountryCode = country};
    // The block is stored anew for each case because AmountInWords is not given a country. The
    // rows then show its limits: a million millions gives no words in Sweden, nor does the type
    // ftDec1, and for Poland the minus sign of -12.07 is dropped.
    StoreBlock(CompanyBlock::number, &block, sizeof block);
    EXPECT_EQ(AmountInWords(m4val(amount), type, currency).str(), words) << amount;
  }
  // Hungary was stored last and still applies here. A blank amount gives an empty text, not the
  // words for zero.
  EXPECT_EQ(AmountInWords(Blank, ftAmount).str(), "");
}
