// Compares the calculation of formulas with SQLite. Both compile them to byte code.
#include "definitions/script/script.h"
#include "definitions/compiler/vocabulary.h"
#include "definitions/language.h"
#include "definitions/script/compiler.h"
#include "definitions/script/machine.h"
#include "support/bench.h"

#include <sqlite3.h>

namespace {

// Times one formula in ScriptMachine and in SQLite: first compiled once and run a million times,
// then compiled again for each result. main puts the language with its vocabulary in use before
// anything is compiled, and both comparisons share one database in memory.
constexpr std::size_t count = 1'000'000;
// Both sides get this same text. Its value is 441.25: 105.50 * 3 is 316.50, 1000 / 8 adds 125, and
// 0.25 goes off.
constexpr const char *formula = "(125.50 - 20) * 3 + 1000 / 8 - 0.25";
const std::string query = std::string("SELECT ") + formula;

void CompareRuns(sqlite3 *database) {
  const CodeBlock code = Compiler(formula).formula();
  const auto ours = [&code] {
    for (std::size_t i = 0; i < count; i++) {
      // Each run gets a new machine, so nothing is left on the stack from the run before.
      ScriptMachine machine;
      machine.run(code);
      Keep(machine.stack.real(0));
    }
  };
  sqlite3_stmt *statement = nullptr;
  sqlite3_prepare_v2(database, query.c_str(), -1, &statement, nullptr);
  const auto theirs = [statement] {
    for (std::size_t i = 0; i < count; i++) {
      sqlite3_step(statement);
      Keep(sqlite3_column_double(statement, 0));
      // Without the reset, the next step would report the end of the query instead of working out
      // the row again.
      sqlite3_reset(statement);
    }
  };
  Compare("work out a compiled formula / SQLite", count, ours, theirs);
  sqlite3_finalize(statement);
}

// Works out a formula as if it was typed into an amount field: compiles it, runs it, and writes the result as text.
void CompareTexts(sqlite3 *database) {
  constexpr std::size_t some = count / 10;
  const auto ours = [] {
    for (std::size_t i = 0; i < some; i++) Keep(EvalExprStr(formula));
  };
  const auto theirs = [database] {
    for (std::size_t i = 0; i < some; i++) {
      sqlite3_stmt *statement = nullptr;
      sqlite3_prepare_v2(database, query.c_str(), -1, &statement, nullptr);
      sqlite3_step(statement);
      // The text belongs to the statement, so it is used before sqlite3_finalize frees it.
      Keep(sqlite3_column_text(statement, 0));
      sqlite3_finalize(statement);
    }
  };
  Compare("work out the text of a formula / SQLite", some, ours, theirs);
}

} // namespace

int main() {
  Language language;
  language.symbols = VocabularyTable();
  UseLanguage(std::move(language));

  sqlite3 *database = nullptr;
  sqlite3_open(":memory:", &database);
  CompareRuns(database);
  CompareTexts(database);
  sqlite3_close(database);
}
