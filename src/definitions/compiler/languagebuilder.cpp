/*
 * Fills a Language with texts, value lists and constants for scripts, converting each text from
 * UTF-8 to the character set of the program. Translations must be given first, because a text is
 * looked up among them at the moment it is added. The functions that tell about unused
 * translations and taken numbers come last: they need the complete lists, and they leave `faults_`
 * at the place of an earlier line.
 */
#include "definitions/compiler/languagebuilder.h"

#include "core/text.h"
#include "definitions/compiler/format.h"
#include "desk/charset.h"

#include <algorithm>

namespace {

constexpr int LastCalledByNumber = 10000; // a text without a number in the source gets a number above this

} // namespace

LanguageBuilder::LanguageBuilder(Language &language, Faults &faults)
    : language(language), faults_(faults), lastNumber_(LastCalledByNumber) {
  // The texts are sorted by number, so the last one has the highest. Counting goes on behind it,
  // or behind 10000 if that is higher.
  if (!language.texts.empty()) lastNumber_ = std::max<int>(lastNumber_, language.texts.back().number);
}

// Converts at once, so that a mistake in the letters is reported at the line of the translation.
// If there are two for the same text, the first one stays.
void LanguageBuilder::translate(std::string_view english, std::string_view utf8) {
  if (!translations_.try_emplace(std::string(english), Translation{std::string(utf8), convert(utf8), faults_.place()})
           .second)
    faults_.add(Format("\"{}\" is translated twice", english));
}

void LanguageBuilder::tellUnusedTranslations() {
  for (const auto &[english, translation] : translations_) {
    if (translation.used) continue;
    faults_.at(translation.place);
    faults_.add(Format("there is no text \"{}\"", english));
  }
}

std::string LanguageBuilder::translated(std::string_view english) {
  if (const auto translation = translations_.find(english); translation != translations_.end()) {
    translation->second.used = true;
    return translation->second.utf8;
  }
  // The result is dropped, since the caller gets UTF-8 here, unlike from text().
  convert(english); // only to report mistakes in the text
  return std::string(english);
}

std::string LanguageBuilder::text(std::string_view utf8) {
  if (const auto translation = translations_.find(utf8); translation != translations_.end()) {
    translation->second.used = true;
    return translation->second.text;
  }
  return convert(utf8);
}

std::string LanguageBuilder::convert(std::string_view utf8) {
  std::string text = desk::FromUtf8(utf8);
  // More question marks than before mean that letters were replaced by them. Those of the source
  // do not count: "Why?" has one before and after.
  if (std::ranges::count(text, '?') > std::ranges::count(utf8, '?')) {
    const std::string lacks = Format("\"{}\" has a letter that the character set of the language lacks", utf8);
    isTranslated ? faults_.addNote(lacks) : faults_.add(lacks);
  }
  // Measured after the conversion, as a letter can take several bytes in UTF-8.
  if (text.size() > str255::capacity) faults_.add(Format("a text can have {} characters", int(str255::capacity)));
  return text;
}

void LanguageBuilder::constant(std::string_view name, int value) {
  const str255 capitals = UpcasePStr(name);
  // Names are compared in capitals. A symbol of kind skNew is known but has no meaning yet, so it
  // may still become a constant.
  if (const int symbol = language.symbols.find(capitals); symbol >= 0 && language.symbols.entries[symbol].kind != skNew)
    return faults_.add(Format("the name {} is taken", name));
  if (!language.symbols.define(capitals, skConstant, value)) faults_.add("there are too many names for scripts");
}

std::optional<int> LanguageBuilder::constant(std::string_view name) const {
  const int symbol = language.symbols.find(UpcasePStr(name));
  if (symbol < 0 || language.symbols.entries[symbol].kind != skConstant) return {};
  return language.symbols.entries[symbol].value;
}

void LanguageBuilder::langText(int number, std::string_view utf8) {
  if (number < 1 || number > LastCalledByNumber)
    return faults_.add(Format("texts have the numbers 1 to {}", LastCalledByNumber));
  insert(number, text(utf8));
}

// Returns the same number for the same source text, and 0 for an empty one. From 10000 on, the
// first new text gets 10001; using it again returns 10001 and adds nothing.
int LanguageBuilder::langText(std::string_view utf8) {
  if (utf8.empty()) return 0;
  const auto [entry, added] = numbers_.try_emplace(std::string(utf8), lastNumber_ + 1);
  // Numbers are stored in 16 bits, so 32767 is the last one.
  if (lastNumber_ == INT16_MAX)
    faults_.add("there are too many texts");
  else if (added)
    insert(++lastNumber_, text(utf8));
  return entry->second;
}

void LanguageBuilder::insert(int number, std::string text) {
  const auto place = std::ranges::lower_bound(language.texts, number, {}, &LangText::number);
  // The first text keeps the number. The report waits for tellTakenNumbers(), because only then is
  // it known which numbers are free.
  if (place != language.texts.end() && place->number == number) return taken_.push_back({number, faults_.place()});
  language.texts.insert(place, {static_cast<std::int16_t>(number), std::move(text)});
}

void LanguageBuilder::tellTakenNumbers() {
  for (const TakenNumber &taken : taken_) {
    faults_.at(taken.place);
    faults_.add(Format("text {} is there twice{}", taken.number,
                       NextFree(taken.number, LastCalledByNumber - 1, [this](int number) {
                         // Binary search works because insert() keeps the texts sorted.
                         return std::ranges::binary_search(language.texts, number, {}, &LangText::number);
                       })));
  }
  taken_.clear();
}

void LanguageBuilder::beginValues(int list) {
  if (std::ranges::count(language.valueLists, list, &ValueList::number))
    faults_.add(Format("value list {} is there twice", list));
  // Added even if the number is taken, so that the values that follow do not end up in the list
  // before it.
  language.valueLists.push_back({.number = static_cast<std::int16_t>(list)});
}

void LanguageBuilder::value(int code, std::string_view utf8) {
  // Belongs to the list begun last, so beginValues() must come first.
  ValueList &list = language.valueLists.back();
  if (std::ranges::count(list.values, code, &ValueList::Value::code))
    faults_.add(Format("the value {} is there twice", code));
  list.values.push_back({static_cast<std::int16_t>(code), static_cast<std::int16_t>(langText(utf8))});
}
