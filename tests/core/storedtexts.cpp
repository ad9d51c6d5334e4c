// Amounts and dates that were stored as texts mean the same after the formats have changed.
#include "core/storedtexts.h"

#include "core/date.h"

#include <gtest/gtest.h>

namespace {

// Puts other formats in use for as long as the object lives. `before` is initialised ahead of the
// constructor's body, so it holds the old settings, and the destructor brings them back even when
// a test stops early.
struct Formats {
  Formats(const char *decimal, const char *thousands, int dateOrder = 0) {
    formats.decimalSeparator = decimal;
    formats.thousandsSeparator = thousands;
    formats.dateOrder = static_cast<std::int16_t>(dateOrder);
  }
  ~Formats() { formats = before; }
  const FormatSettings before = formats;
};

// Where two different separators occur, the last one is the decimal sign; one that is repeated
// parts thousands. In "1234,500" four digits stand before the comma, so it cannot part thousands,
// and neither can the one after the single 0 of "0,125".
TEST(StoredTexts, AmountsMeanTheSameInAllFormats) {
  const struct {
    const char *text, *amount;
  } cases[] = {
      {"8,5", "8.5"},
      {"8.5", "8.5"},
      {"24500,50", "24500.5"},
      {"12 500", "12500"},
      {"12\xA0"
       "500,25",
       "12500.25"},
      {"1.234,5", "1234.5"},
      {"1,234.5", "1234.5"},
      {"1.234.567", "1234567"},
      {"1,234,567.89", "1234567.89"},
      {"-2,5%", "-2.5"},
      {" - 7", "-7"},
      {",5", "0.5"},
      {"0,125", "0.125"},
      {"1234,500", "1234.5"},
      {"12x34", "12"},
  };
  for (const char *decimal : {",", "."})
    for (const char *thousands : {".", ",", " ", ""})
      for (const auto &[text, amount] : cases) {
        const Formats today(decimal, thousands);
        EXPECT_EQ(StoredAmount(text), m4val(std::string_view(amount))) << text << " with " << decimal << thousands;
      }
  // A text without digits gives a blank amount, which is not the same as zero.
  for (const char *nothing : {"", "%", "abc", ",", "-"}) EXPECT_TRUE(StoredAmount(nothing).isBlank()) << nothing;
}

TEST(StoredTexts, TodaysThousandsSeparatorPartsThreeDigits) {
  // One separator before exactly three digits can be read both ways, and only the current settings
  // decide: 24.5 here, but 24500 once the point parts thousands.
  EXPECT_EQ(StoredAmount("24.500"), m4val("24.5"));
  const Formats today(",", ".");
  EXPECT_EQ(StoredAmount("24.500"), 24500);
  EXPECT_EQ(StoredAmount("24.50"), m4val("24.5"));
  EXPECT_EQ(StoredAmount("8,125"), m4val("8.125"));
}

TEST(StoredTexts, AreStoredWithoutThousandsSeparators) {
  // "8,125" gets a fourth decimal, because the comma may part thousands later and the text would
  // then mean 8125. "0,125 %" needs none, as its leading 0 already rules that out.
  const struct {
    const char *typed, *stored;
  } cases[] = {{"24.500", "24500"},
               {"1.234,5", "1234,5"},
               {"12 500*1,25+(3)", "12500*1,25+(3)"},
               {"1 000%", "1000%"},
               {"8,125", "8,1250"},
               {"=", "="},
               {"0,125 %", "0,125 %"},
               {"", ""}};
  for (const auto &[typed, stored] : cases) {
    str255 text;
    {
      const Formats swapped(",", ".");
      text = TextToStore(typed);
      EXPECT_EQ(text, stored);
      EXPECT_EQ(StoredAmount(text), StoredAmount(typed));
    }
    // The first formats are back in use here, since the block has ended. The amount read now must
    // survive the change to English separators.
    const m4val then = StoredAmount(text);
    const Formats english(".", ",");
    EXPECT_EQ(StoredAmount(text), then) << typed;
  }
}

} // namespace
