#include "exchange/text/reader.h"
#include "support/folder.h"
#include "support/fuzz.h"

#include <gmock/gmock.h>

namespace {

using Lines = std::vector<std::vector<std::string>>;

Lines LinesOf(ImportReader &file) {
  Lines lines;
  while (file.nextLine()) {
    lines.emplace_back();
    while (!file.atLineEnd()) lines.back().emplace_back(file.field());
  }
  return lines;
}

TEST(TextFiles, AreLinesOfFields) {
  const std::string x(255, 'x'), y(45, 'y');
  const struct {
    std::string text;
    Lines lines;
  } cases[] = {
      {"a\t\tb\r\n", {{"a", "", "b"}}},
      {"a\t\tb\t\r\n\r\n\t\t\r\n", {{"a", "", "b"}, {}, {"", ""}}},
      {"a\vb\rc", {{"a"}, {"b"}, {"c"}}},                 // other line ends, and no line end
      {"a\nb\r\n\n\tc\n", {{"a"}, {"b"}, {}, {"", "c"}}}, // users join parts of different files
      {x + y + "\tz\r\n", {{x, y, "z"}}},                 // too long for one field
      {x + "\tz\r\n", {{x, "z"}}},                        // just fits
      {"\xEF\xBB\xBF"
       "a\r\nb\x1A",
       {{"a"}, {"b"}}}, // marks that editors and DOS add
      {"", {}},
  };
  for (const auto &[text, lines] : cases) {
    TestFolder folder;
    ImportReader file;
    ASSERT_TRUE(file.open(folder.write("A.TXT", text)));
    EXPECT_EQ(LinesOf(file), lines) << text;
  }
  ImportReader file;
  EXPECT_FALSE(file.open("/nowhere"));
  file.openText("a\r\r");
  EXPECT_TRUE(file.nextRecord());
  EXPECT_EQ(file.field(), "a");
  EXPECT_EQ(file.field(), "") << "the line has no more";
  EXPECT_FALSE(file.nextRecord());
  file.openText("a\nb");
  EXPECT_EQ(LinesOf(file), (Lines{{"a"}, {"b"}}));
}

// Lines that this program has written end in a TAB. Quotation marks in them belong to the text, as this program quotes
// no fields.
TEST(TextFiles, OfSpreadsheetsHaveQuotedFields) {
  const Lines quoted = {{"say \"yes\"", "Mill Lane 1 Town", "", "a b"}, {"20\" wheel", "\"a\" or \"b\""}, {"\xE5ker"}};
  constexpr std::string_view text = "\"say \"\"yes\"\"\"\t\"Mill Lane 1\nTown\"\t\"\"\t\"a\tb\"\r\n"
                                    "20\" wheel\t\"a\" or \"b\"\r\n\xC3\xA5ker";
  TestFolder folder;
  ImportReader file;
  ASSERT_TRUE(file.open(folder.write("A.TXT", text)));
  file.readAsOthersWrite();
  EXPECT_EQ(LinesOf(file), quoted);

  ASSERT_TRUE(file.open(folder.write("A.TXT", "\"Best\"\t\r\n\r\n")));
  file.readAsOthersWrite();
  EXPECT_EQ(LinesOf(file), (Lines{{"\"Best\""}, {}}));
  ASSERT_TRUE(file.open(folder.write("A.TXT", std::string_view("\xFF\xFE"
                                                               "a\0",
                                                               4))));
  EXPECT_TRUE(file.isUtf16());
}

TEST(TextFiles, OfAnyLengthAreReadInPieces) {
  TestFolder folder;
  std::string text;
  for (int i = 0; i < 50000; i++) text += std::to_string(i) + "\t\r\n";
  ImportReader file;
  ASSERT_TRUE(file.open(folder.write("A.TXT", text)));
  int count = 0;
  while (file.nextRecord()) ASSERT_EQ(file.field(), std::to_string(count++));
  EXPECT_EQ(count, 50000);
  EXPECT_EQ(file.position(), file.size());
}

} // namespace
