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
      {"a\vb\rc", {{"a"}, {"b"}, {"c"}}}, // other ends of lines, and none
      {"a\nb\r\n", {{"ab"}}},             // a line feed alone means nothing ...
      {"a\tb\nc\n", {{"a", "b"}, {"c"}}}, // ... unless they end all lines
      {x + y + "\tz\r\n", {{x, y, "z"}}}, // too long for a field
      {x + "\tz\r\n", {{x, "z"}}},        // just fits
      {"\xEF\xBB\xBF"
       "a\r\nb\x1A",
       {{"a"}, {"b"}}}, // marks of other editors and of DOS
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
