// Fixture of the engine tests: a new database with the register `Article`, in a temporary folder. At the end of each
// test the whole file is checked.
#pragma once

#include "engine/filecheck.h"
#include "engine/sample.h"
#include "engine/tape.h"
#include "support/desktop.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

class DatabaseTest : public testing::Test {
protected:
  void SetUp() override {
    DefineArticles();
    ASSERT_EQ(D4CreateDatabase(file), 0);
  }
  void TearDown() override {
    D4CloseDatabase();
    expectWhole(content());
  }

  std::string content() const { return desktop.folder.read("test.odb"); }
  void reopen() {
    D4CloseDatabase();
    ASSERT_EQ(D4OpenDatabase(file), 0);
  }

  static FileContent check(const std::string &content) {
    return CheckFile(content, {{"Articles:Group", 22}, {"Articles:Open", 26}, {"Texts:Text", 202}});
  }
  static void expectWhole(const std::string &content) { EXPECT_THAT(check(content).faults, testing::IsEmpty()); }

  TestDesktop desktop;
  Tape disk;
  const std::filesystem::path file = desktop.folder / "test.odb";
};
