// The register that the engine tests use: articles with rows. Each has its own `serial`, many share a `group`, and the
// key "Open" has only those that are not `closed`.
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
void DefineTexts(Register number); // its records, texts of up to 200 characters, are stored only in the key

extern int rawExports; // how often the engine has offered a raw export; the tests always decline
extern bool runsAsServer;

Recid Store(std::int32_t serial, std::string_view group, std::string_view rows = {}, bool closed = false);
bool Replace(Recid id, std::int32_t serial, std::string_view group, std::string_view rows = {}, bool closed = false);

// The record as the text "serial group rows"; empty when there is none.
std::string Read(Recid id);
std::string ReadNth(std::string_view key, std::int32_t n);
// Searches a key, and returns the position and the record that was found, such as "2: 7 B rows". Without a record it
// returns only the position.
std::string Find(std::string_view key, std::int32_t serial, std::string_view group, int fields, bool exact,
                 Search search = Search::forward);
