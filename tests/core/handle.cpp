/*
 * Checks handles, which name blocks of memory that can be resized, through disposal, growth,
 * impossible sizes and searching.
 */
#include "core/handle.h"

#include "support/desktop.h"

#include <gmock/gmock.h>

TEST(Handle, StaleOnesAreNone) {
  Handle first = M4NewHandle(8);
  const Handle copy = first;
  M4DisposeHandle(first);
  EXPECT_EQ(first, Handle{});
  // Many new handles follow, so that a reused place would show: the old copy must neither equal
  // one of them nor reach its bytes.
  for (int i = 0; i < 1000; i++) {
    Handle next = M4NewHandle(4);
    EXPECT_NE(next, copy);
    EXPECT_EQ(M4HandleData(copy), nullptr);
    EXPECT_EQ(M4GetHandleSize(copy), 0);
    M4DisposeHandle(next);
  }
}

TEST(Handle, KeepsItsNameAndBytesWhenResized) {
  OwnedHandle text(M4HandleFrom("abcdef", 6));
  for (int i = 0; i < 3; i++) M4LockHandle(text.get());
  ASSERT_TRUE(OM2SetSize(text.variable(), 100000));
  // Resizing through `OM2SetSize` drops all three locks.
  EXPECT_EQ(M4HandleLockCount(text.get()), 0);
  ASSERT_TRUE(M4SetHandleSize(text.get(), 4));
  EXPECT_EQ(std::string_view(static_cast<char *>(M4HandleData(text.get())), 4), "abcd");
}

TEST(Handle, ImpossibleSizesAreShownAndChangeNothing) {
  TestDesktop screen;
  OwnedHandle text(M4HandleFrom("abcdef", 6));
  EXPECT_FALSE(M4SetHandleSize(text.get(), -1));
  EXPECT_EQ(M4GetHandleSize(text.get()), 6);
  EXPECT_FALSE(M4NewHandle(LargestHandle + 1));
  EXPECT_THAT(screen.dialogs.errors,
              testing::ElementsAre("GlobalReAlloc failed (b==NULL): -1", "GlobalAlloc failed: 1073741825"));
}

TEST(Handle, FindsPatternsUpToTheLastByte) {
  const OwnedHandle text(M4HandleFrom("say net", 7));
  // Places count from 0, so "net" is found at 4. "nets" would need an eighth byte, and the search
  // must not look at it.
  EXPECT_EQ(M4HandleFind(text.get(), "net"), 4);
  EXPECT_EQ(M4HandleFind(text.get(), "nets"), 0);
  EXPECT_EQ(M4HandleFind(text.get(), ""), 0);
}
