/*
 * Checks that a list of codes is split, cut to five characters and sorted, and that lists compare
 * whatever their order, case and spaces.
 */
#include "output/codelists.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(CodeLists, AreCompared) {
  const CodeList codes = ParseCodeList("C,A,,B.TOOLONG");
  EXPECT_THAT(std::vector(codes.begin(), codes.begin() + 5), ElementsAre("A", "B", "C", "TOOLO", ""));
  EXPECT_TRUE(CodeListContainsAll(ParseCodeList("b, a "), "B,C,A"));
  EXPECT_FALSE(CodeListContainsAll(ParseCodeList("A,D"), "B,C,A"));
  EXPECT_TRUE(CodeListContainsAll({}, "A"));
  // Ten codes are kept; sorted as text they are 1, 10, 2 and so on, so 9 comes last.
  EXPECT_EQ(ParseCodeList("1,2,3,4,5,6,7,8,9,10,11,12")[9], "9");
}
