// A register of the tests: articles with rows, a unique number, groups that many share, and a key that closed ones
// leave.
#pragma once

#include "database/engine/engine.h"
#include "definitions/record.h"

#include <optional>
#include <string>

struct Article {
  static constexpr Register number = 7;

  std::int32_t serial = 0;
  Str<20> group;
  std::int16_t closed = 0;
  std::int16_t spare = 0;
  Handle rows;
};
static_assert(sizeof(Article) == 36);

void DefineArticles();
void DefineTexts(Register number); // one that lives in its key, a text of 200 characters

extern int rawExports; // how often the user was offered one; he breaks it off
extern bool runsAsServer;

Recid Store(std::int32_t serial, std::string_view group, std::string_view rows = {}, bool closed = false);
bool Replace(Recid id, std::int32_t serial, std::string_view group, std::string_view rows = {}, bool closed = false);

// "serial group rows", as one text; nothing for no record.
std::string Read(Recid id);
std::string ReadNth(std::string_view key, std::int32_t n);
// What a search finds, "serial group rows", and its place: "2: 7 B rows". Without a record just the place.
std::string Find(std::string_view key, std::int32_t serial, std::string_view group, int fields, bool exact,
                 Search search = Search::forward);
