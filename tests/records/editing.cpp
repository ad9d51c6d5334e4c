// A user edits a record while others change it: what is stored in the end.
#include "support/company.h"

#include "database/records/needs.h"
#include "messages/Common.h"
#include "registers/RecipeVc.h"

#include <gmock/gmock.h>

#include <sstream>

namespace {

// Makes rows from a text such as "BOLT 2 5, NUT 1 3": item, quantity, cost. In these tests the user who edits the
// recipe changes quantities, and others change costs.
std::vector<RecipeVc::Row> Rows(const std::string &text) {
  std::vector<RecipeVc::Row> rows;
  std::stringstream all(text);
  for (std::string each; std::getline(all, each, ',');) {
    std::stringstream row(each);
    std::string item;
    int quantity = 0, cost = 0;
    row >> item >> quantity >> cost;
    rows.push_back({.ItemCode = item == "-" ? "" : item, .Spec = item, .UseQty = quantity, .UnitCost = cost});
  }
  return rows;
}

std::string Text(const RecipeVc &recipe) {
  std::string text;
  for (const RecipeVc::Row &row : RowsOf(recipe))
    text += (text.empty() ? "" : ", ") + row.Spec.str() + ' ' + M4ValToText(row.UseQty, 0).str() + ' ' +
            M4ValToText(row.UnitCost, 0).str();
  return text;
}

class Editing : public testing::Test {
protected:
  // Stores a change by another user, who has just read the record and does not lock it.
  void store(std::string_view name, const std::string &rows) {
    Record<RecipeVc> changed;
    ReadRecordById(RecipeVc::number, id, changed.buffer());
    changed.id = id;
    fill(changed, name, rows);
    StoreRecord(changed);
    id = changed.id;
  }
  static void fill(Record<RecipeVc> &recipe, std::string_view name, const std::string &rows) {
    recipe->Code = "BENCH", recipe->Name = name;
    FreeRecordRows(RecipeVc::number, recipe.buffer());
    for (const auto &row : Rows(rows)) AddRow(*recipe, row);
  }
  Record<RecipeVc> lock() const {
    Record<RecipeVc> recipe;
    EXPECT_TRUE(LockAndReadRecord(RecipeVc::number, id, recipe.buffer()));
    recipe.id = id;
    return recipe;
  }
  std::string stored() const {
    const auto recipe = Find<RecipeVc>("BENCH");
    return recipe->Name.str() + ": " + Text(*recipe);
  }

  Company company;
  Recid id = NoRecord;
};

TEST_F(Editing, RowsKeepWhatOthersHaveChangedInThem) {
  struct Case {
    const char *what, *given, *stored, *edited, *merged;
  };
  for (const auto &[what, given, stored, edited, merged] : {
           Case{"both change one row", "BOLT 1 5, NUT 1 3", "BOLT 1 6, NUT 1 3", "BOLT 2 5, NUT 1 3",
                "BOLT 2 6, NUT 1 3"},
           Case{"both change one field", "BOLT 1 5", "BOLT 1 6", "BOLT 1 7", "BOLT 1 7"},
           Case{"the editor deletes a row, and changes and adds another", "BOLT 1 5, NUT 1 3, PIN 1 2",
                "BOLT 1 6, NUT 1 4, PIN 1 3", "NUT 1 3, PIN 2 2, CAP 1 1", "NUT 1 4, PIN 2 3, CAP 1 1"},
           Case{"the editor inserts a row", "BOLT 1 5, NUT 1 3", "BOLT 1 5, NUT 1 4", "CAP 1 1, BOLT 1 5, NUT 2 3",
                "CAP 1 1, BOLT 1 5, NUT 2 4"},
           Case{"the editor puts another item in its place", "BOLT 1 5, NUT 1 3", "BOLT 1 6, NUT 1 4",
                "SCREW 1 5, NUT 1 3", "SCREW 1 5, NUT 1 4"},
           Case{"others add rows", "BOLT 1 5, NUT 1 3, PIN 1 2",
                "CAP 1 1, BOLT 1 5, NUT 1 3, LID 1 1, PIN 1 2, RIM 1 1", "BOLT 2 5, PIN 1 2, SCREW 1 9",
                "CAP 1 1, BOLT 2 5, LID 1 1, PIN 1 2, RIM 1 1, SCREW 1 9"},
           Case{"others delete rows", "BOLT 1 5, NUT 1 3, PIN 1 2", "PIN 1 2", "BOLT 1 5, NUT 2 3, PIN 2 2",
                "NUT 2 3, PIN 2 2"},
           Case{"only others change them", "BOLT 1 5, BOLT 1 5", "BOLT 1 5", "BOLT 1 5, BOLT 1 5", "BOLT 1 5"},
           // Here it is unclear which row was changed or deleted, so the rows of the user who edits the record are
           // stored.
           Case{"one of two that are the same is deleted", "BOLT 1 5, BOLT 1 5, NUT 1 3", "BOLT 1 6, BOLT 1 5, NUT 1 4",
                "BOLT 1 5, NUT 1 3", "BOLT 1 5, NUT 1 4"},
           Case{"rows without an item may have moved or changed", "- 1 5, - 2 5, - 3 5", "- 1 5, - 2 6, - 3 5",
                "- 2 5, - 3 5, - 4 5", "- 2 5, - 3 5, - 4 5"},
       }) {
    store("Bench", given);
    auto recipe = lock();
    store("Bench", stored);
    fill(recipe, "Bench", edited);
    EXPECT_EQ(UpdateRecord(recipe), 0);
    EXPECT_EQ(Text(*recipe), merged) << what;
    EXPECT_EQ(this->stored(), std::string("Bench: ") + merged) << what;
  }
}

int RefuseBadNames(RecipeVc &recipe, const RecipeVc *, Occasion) {
  return recipe.Name == "bad" ? SetFieldError(msg::EnterValue, &RecipeVc::Name) : 0;
}

TEST_F(Editing, ARefusedEditorGoesOnWithWhatHasComeMeanwhile) {
  const RegisterRules rules[] = {Rules<RecipeVc>{.validate = RefuseBadNames}};
  AddRules(rules);
  store("Bench", "BOLT 1 5");
  auto recipe = lock();
  store("Bench", "BOLT 1 6");
  recipe->Name = "bad";
  EXPECT_EQ(UpdateRecord(recipe), -1);
  EXPECT_EQ(Text(*recipe), "BOLT 1 6");
  store("Bench", "BOLT 1 5"); // back to the rows that the user was given with the lock
  recipe->Name = "Table";
  EXPECT_EQ(UpdateRecord(recipe), 0);
  EXPECT_EQ(stored(), "Table: BOLT 1 5");
}

// Changes are merged only for the window that holds the lock. A job of the same user (`DbUpdate`) replaces what is
// there, and so does a store after the lock has ended.
TEST_F(Editing, OnlyTheEditorIsTakenForOne) {
  store("Bench", "BOLT 1 5");
  auto recipe = lock();
  store("Table", "BOLT 1 6");
  {
    const DbUpdate job;
    auto changed = Find<RecipeVc>("BENCH");
    changed->Name = "Bench";
    EXPECT_EQ(UpdateRecord(changed), 0);
  }
  EXPECT_EQ(stored(), "Bench: BOLT 1 6");
  recipe.rows()[0].UseQty = 2;
  EXPECT_EQ(UpdateRecord(recipe), 0);
  EXPECT_EQ(stored(), "Bench: BOLT 2 6");
  store("Bench", "BOLT 3 7");
  EXPECT_EQ(UpdateRecord(recipe), 0);
  EXPECT_EQ(stored(), "Bench: BOLT 2 6");
}

} // namespace
