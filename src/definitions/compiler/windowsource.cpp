#include "definitions/compiler/windowsource.h"

#include "definitions/compiler/descriptionreader.h"
#include "definitions/compiler/format.h"
#include "definitions/compiler/sourcefile.h"

#include <algorithm>
#include <span>
#include <utility>

namespace {

struct TypeWord {
  std::string_view word;
  WindowType type;
};
constexpr TypeWord TypeWords[] = {{"plain", wtPlain},   {"bar", wtBar},       {"list", wtList},
                                  {"picklist", wtPick}, {"record", wtRecord}, {"settings", wtBlock},
                                  {"report", wtReport}, {"form", wtForm}};
// In the source of a window, the line `for report` says that the user starts a report in it.
constexpr TypeWord Runs[] = {{"report", wtReportSpec}, {"export", wtExportSpec}, {"maintenance", wtMaintSpec}};

// Takes everything before the first of `signs` off the front of the text. Signs inside quotes or brackets are skipped.
std::string_view TakeUpTo(std::string_view &text, std::string_view signs) {
  int depth = 0;
  bool quoted = false;
  std::size_t at = 0;
  for (; at < text.size(); at++) {
    const char c = text[at];
    if (c == '"') quoted = !quoted;
    if (quoted) continue;
    if (depth == 0 && signs.find(c) != signs.npos) break;
    if (c == '[') depth++;
    if (c == ']') depth--;
  }
  const std::string_view part = Trimmed(text.substr(0, at));
  text.remove_prefix(std::min(at, text.size()));
  return part;
}

// `0 By number, 1 By customer, with prices` has two choices: a comma begins a new one only if a number follows.
std::vector<ChoiceSource> ReadChoices(std::string_view text, Faults &faults) {
  std::vector<ChoiceSource> choices;
  while (!text.empty()) {
    std::string_view part = text.substr(0, text.find(','));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    std::string_view rest = part;
    if (const auto value = TakeNumber(rest); value && !rest.empty())
      choices.push_back({*value, std::string(rest)});
    else if (!choices.empty())
      choices.back().text += "," + std::string(part);
    else
      faults.add("choices are written `[0 By number, 1 By name]`");
  }
  return choices;
}

PlaceSource ReadPlace(std::string_view text, Faults &faults) {
  PlaceSource place;
  if (text.starts_with('(')) { // a field in brackets, such as (Total), is only shown: the user cannot change it
    place.editable = Editable::never;
    const std::string_view inside = text.substr(1, text.find(')') - 1);
    std::string whole(inside);
    whole += " " + std::string(text.substr(std::min(text.size(), inside.size() + 2)));
    PlaceSource shown = ReadPlace(Trimmed(whole), faults);
    shown.editable = Editable::never;
    return shown;
  }
  if (!text.starts_with('"')) {
    std::string_view name = TakeWord(text);
    if (const auto sort = name.find('^'); sort != name.npos) {
      place.field = name.substr(0, sort);
      place.key = name.size() > sort + 1 ? name.substr(sort + 1) : name.substr(0, sort);
    } else {
      if (name.ends_with('!')) place.editable = Editable::newOnly;
      place.number = name.ends_with('#');
      place.field = name.substr(0, name.size() - (name.ends_with('!') || name.ends_with('#')));
    }
  }
  while (!text.empty()) {
    if (text.starts_with('"')) {
      place.caption = TakeText(text, faults);
      if (!place.caption) break;
    } else if (text.starts_with('[')) {
      place.choices = ReadChoices(text.substr(1, text.find(']') - 1), faults);
      text = Trimmed(text.substr(std::min(text.size(), text.find(']')) + 1));
    } else if (const std::string_view word = TakeWord(text); word == "choice") {
      place.list = TakeNumber(text).value_or(0);
      if (place.list == 0) faults.add("`choice` is followed by the number of a value list");
    } else if (word == "as") {
      const auto type = std::ranges::find(FieldTypeWords, TakeWord(text), &FieldTypeWord::word);
      if (type == FieldTypeWords.end())
        faults.add("`as` is followed by a type");
      else
        place.as = type->type;
      place.length = TakeNumber(text).value_or(0);
    } else {
      faults.add(Format("`{}` is not understood", word));
    }
  }
  return place;
}

} // namespace

// Reads fields such as `A, B + C | D`. `+`: B and C stand in one line. `|`: D begins a new column of the form.
std::vector<PlaceSource> ReadPlaces(std::string_view text, Faults &faults) {
  std::vector<PlaceSource> places;
  char before = ',';
  for (text = Trimmed(text); !text.empty(); text = Trimmed(text)) {
    if (const std::string_view part = TakeUpTo(text, ",+|"); !part.empty()) {
      places.push_back(ReadPlace(part, faults));
      places.back().breaks = before == '|';
      places.back().beside = before == '+';
    }
    if (text.empty()) break;
    before = text[0];
    text.remove_prefix(1);
  }
  return places;
}

// ---- lines ----------------------------------------------------------------------------------------------------------

const WindowSources::Word WindowSources::words[] = {
    {"caption", &WindowSources::caption, false},
    {"pick", &WindowSources::pick, false},
    {"window", &WindowSources::window, false},
    {"fields", &WindowSources::fields},
    {"page", &WindowSources::page},
    {"columns", &WindowSources::rows}, // for lists; has the same form as `rows`
    {"rows", &WindowSources::rows},
    {"tab", &WindowSources::tab},
    {"kind", &WindowSources::kind},
    {"rowkind", &WindowSources::rowKind},
    {"rowclosed", &WindowSources::rowClosed},
    {"is", &WindowSources::trait},
    {"size", &WindowSources::size},
    {"button", &WindowSources::button},
    {"icon", &WindowSources::icon},
    {"menu", &WindowSources::menu},
};

WindowSources::WindowSources(const std::filesystem::path &language, Faults &faults) : faults_(faults) {
  for (const std::filesystem::path &path : SourcesIn(language / "windows")) read(path);
  std::ranges::stable_sort(windows, {}, &WindowSource::number);
}

void WindowSources::read(const std::filesystem::path &path) {
  inWindow_ = false;
  std::string whole; // a line that ends in a comma or the like goes on in the next one
  ReadSource(path, faults_, [&](std::string_view line, const std::string &) {
    whole += (whole.empty() ? "" : " ") + std::string(line);
    if (line.ends_with(',') || line.ends_with('+') || line.ends_with('|')) return;
    const std::string complete = std::exchange(whole, "");
    std::string_view rest = complete;
    const std::string_view first = TakeWord(rest);
    const auto word = std::ranges::find(words, first, &Word::word);
    if (word == std::end(words))
      type(first, rest);
    else if (word->ofWindow && !inWindow_)
      faults_.add("this belongs to no window");
    else
      (this->*word->read)(rest);
  });
}

int WindowSources::number(std::string_view &rest) {
  const auto number = TakeNumber(rest);
  if (!number) faults_.add("a number is missing");
  return number.value_or(0);
}

void WindowSources::end(std::string_view rest) {
  if (!rest.empty()) faults_.add(Format("`{}` is not understood", rest));
}

// Reads a line such as `caption InvDate "Date"`.
void WindowSources::caption(std::string_view rest) {
  const std::string field(TakeWord(rest));
  if (!habits.captions.emplace(field, TakeText(rest, faults_).value_or("")).second)
    faults_.add(Format("{} has a caption already", field));
  end(rest);
}

// Reads a line such as `pick 700 CustCode, InvCustCode, "Customer"`: the user chooses the value of these fields from
// the list in window 700. A text in quotes stands for all fields with that caption.
void WindowSources::pick(std::string_view rest) {
  const int window = number(rest);
  for (const PlaceSource &place : ReadPlaces(rest, faults_)) {
    auto &picks = !inWindow_ ? habits.picks : windows.back().picks;
    picks[place.field.empty() ? '"' + place.caption.value_or("") : place.field] = window;
  }
}

// Reads a line such as `window 41 ReceiptClass "Receipt"`.
void WindowSources::window(std::string_view rest) {
  WindowSource window;
  window.place = faults_.place();
  window.number = number(rest);
  window.className = TakeWord(rest);
  if (!window.className.ends_with("Class")) faults_.add("the name of a window ends in `Class`");
  window.title = TakeText(rest, faults_).value_or("");
  end(rest);
  windows.push_back(std::move(window));
  inWindow_ = true;
  kind_ = 1;
  tab_ = 0;
}

// Reads the line that says what a window shows: one receipt (`record ReceiptVc`), all receipts (`list ReceiptVc`) or
// the options of a report (`for report`).
void WindowSources::type(std::string_view word, std::string_view rest) {
  const bool runs = word == "for";
  const std::span<const TypeWord> types = runs ? std::span<const TypeWord>(Runs) : TypeWords;
  const auto type = std::ranges::find(types, runs ? TakeWord(rest) : word, &TypeWord::word);
  if (!inWindow_ || type == types.end()) return faults_.add(Format("a line cannot begin with `{}`", word));
  WindowSource &window = windows.back();
  window.type = type->type;
  while (!rest.empty()) {
    const std::string_view option = TakeWord(rest);
    if (option == "opens")
      window.opens = number(rest);
    else if (option == "listbox")
      window.listBox = true;
    else if (option == "codes")
      window.listsCodes = true;
    else if (option == "below")
      window.listBoxTop = number(rest);
    else if (option == "popup")
      window.popUp = true;
    else if (option == "printer")
      window.printerOnly = true;
    else if (window.record.empty() && (option.ends_with("Vc") || option.ends_with("Block")))
      window.record = option;
    else
      faults_.add(Format("`{}` is not understood", option));
  }
}

// ---- what a window shows ----------------------------------------------------------------------------------------------

void WindowSources::fields(std::string_view rest) {
  if (!windows.back().pages.empty()) return faults_.add("`fields` stands once, and above the pages");
  windows.back().pages.push_back({"", ReadPlaces(rest, faults_)});
}

// Reads a line such as `page "Terms" PayDeal, PayDate`.
void WindowSources::page(std::string_view rest) {
  if (windows.back().pages.empty()) return faults_.add("`fields` has to stand above the pages");
  const std::string caption = TakeText(rest, faults_).value_or("");
  windows.back().pages.push_back({caption, ReadPlaces(rest, faults_)});
}

// Adds columns to the table of the window. If `tab` is not 0, they are visible only on the tab with this number.
void WindowSources::columns(std::string_view rest, int kind, int tab) {
  kind_ = kind;
  tab_ = tab;
  for (PlaceSource &place : ReadPlaces(rest, faults_)) windows.back().columns.push_back({std::move(place), kind, tab});
}

// Reads a line such as `kind 4 Spec, Sum`: the columns for rows of kind 4.
void WindowSources::kind(std::string_view rest) {
  const int kind = number(rest);
  columns(rest, kind, 0);
}

void WindowSources::trait(std::string_view rest) {
  if (std::ranges::find(WindowTraits, rest, &Trait::word) == std::end(WindowTraits))
    return faults_.add(Format("`is {}` is not understood", rest));
  windows.back().traits.emplace_back(rest);
}

void WindowSources::size(std::string_view rest) {
  windows.back().width = number(rest);
  windows.back().height = number(rest);
  end(rest);
}

// Reads a line such as `button "OK" 8`: the caption, and the number of the command.
void WindowSources::button(std::string_view rest) {
  const std::string caption = TakeText(rest, faults_).value_or("");
  windows.back().buttons.push_back({caption, number(rest)});
  end(rest);
}

// Reads a line such as `icon 25 "Customers" 10 1`: the picture, the caption below it, the command and its argument.
void WindowSources::icon(std::string_view rest) {
  IconSource icon{.icon = number(rest)};
  icon.caption = TakeText(rest, faults_).value_or("");
  icon.command = TakeNumber(rest).value_or(0);
  icon.argument = TakeNumber(rest).value_or(0);
  end(rest);
  windows.back().icons.push_back(icon);
}

// Reads a line such as `menu 1 "Approve"`: an item of the window's own menu. Without a text it is a separator line. The
// code knows items by number.
void WindowSources::menu(std::string_view rest) {
  std::vector<std::string> &menu = windows.back().menu;
  if (number(rest) != static_cast<int>(menu.size()) + 1) faults_.add("the items of a menu are numbered from 1");
  menu.push_back(rest.empty() ? "" : TakeText(rest, faults_).value_or(""));
  end(rest);
}
