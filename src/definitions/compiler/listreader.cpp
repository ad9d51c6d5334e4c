/*
 * Turns the files of the folder `lists` into entries of the Language, line by line. `read` checks
 * the first word of a line and hands the rest to a function for that kind, which takes piece after
 * piece off its front. Registers, settings, jobs and form fields also store a `Choice`, and
 * `values` later picks from these to fill value lists. So the order in `readAll` matters:
 * constants and choices have to exist before a line refers to them. After a mistake, reading goes
 * on with 0 or an empty text, so one run can show several mistakes.
 */
#include "definitions/compiler/listreader.h"

#include "definitions/compiler/format.h"
#include "definitions/compiler/sourcefile.h"

#include <algorithm>

namespace {

// Describes a file whose lines are read by `job`. The pointer to a member says which list of the
// Language its entries go to.
struct JobList {
  std::string_view file, word;
  std::vector<JobEntry> Language::*entries;
  bool named = false; // each entry also has the name of a C++ constant
};
constexpr JobList JobLists[] = {
    {"reports", "report", &Language::reports},
    {"documents", "document", &Language::documents, true},
    {"exports", "export", &Language::exports},
    {"imports", "import", &Language::imports},
    {"maintenances", "maintenance", &Language::maintenances},
};

// Stored among a field's documents when its line says `all`. It is compared like any other number:
// a field marked just `all` is found by `fields all`, but not by `fields -50`.
constexpr int EveryDocument = 0;

class ListReader {
public:
  ListReader(const std::filesystem::path &folder, LanguageBuilder &builder, std::span<const WindowSource> windows,
             Faults &faults)
      : folder_(folder), builder_(builder), language_(builder.language), windows_(windows), faults_(faults) {}

  // Modules come first because registers, settings and jobs name their module by its constant.
  // Value lists come after everything that fills `choices_`, or they would find nothing to offer.
  ListNames readAll() {
    read("modules", "module", [&](std::string_view rest) { module(rest); });
    read("registers", "register", [&](std::string_view rest) { registerOrSettings(rest, true); });
    read("settings", "settings", [&](std::string_view rest) { registerOrSettings(rest, false); });
    for (const JobList &list : JobLists) read(list.file, list.word, [&](std::string_view rest) { job(rest, list); });
    for (const JobEntry &report : language_.reports) // any report can become a user's favourite
      language_.favourites.push_back({report.specification, report.number, report.opens});
    read("form-fields", "field", [&](std::string_view rest) { formField(rest); });
    read("value-lists", "values", [&](std::string_view rest) { values(rest); });
    readMenus();
    read("backup", "backup", [&](std::string_view rest) {
      while (!rest.empty()) {
        // `constant` removes the name from `rest`, so a copy is kept to read the name itself from.
        // An unknown name is reported but still listed.
        std::string_view name = rest;
        constant(rest);
        backup_.emplace_back(TakeWord(name));
      }
    });
    return {{std::move(documentNames_), std::move(fieldNames_)}, std::move(backup_)};
  }

private:
  // A numbered entry of a named list, such as a report in the list "reports".
  struct Choice {
    // A view is enough, since callers pass a literal or a name from `JobLists`, and both outlive
    // the reader.
    std::string_view list;
    int code;
    // Still in UTF-8 and untranslated, since `value` of the builder expects UTF-8 and `text` would
    // already have changed the character set.
    std::string name;
    // For a field on printed forms: the kinds of document that can print it, such as invoices and orders.
    std::vector<int> documents;
  };

  template <class Use> void read(std::string_view file, std::string_view word, Use use) {
    ReadSource(folder_ / Format("{}.txt", file), faults_, [&](std::string_view line, const std::string &) {
      if (TakeWord(line) != word)
        faults_.add(Format("a line begins with `{}`", word));
      else
        use(line);
    });
  }

  // A missing number gives 0, so the rest of the line is still checked.
  int number(std::string_view &line, std::string_view of) {
    const auto number = TakeNumber(line);
    if (!number) faults_.add(Format("the number of the {} is missing", of));
    return number.value_or(0);
  }
  std::string text(std::string_view &line) { return builder_.text(TakeText(line, faults_).value_or("")); }

  // Reads the name of a constant, such as modSales or InvoiceVc, from the beginning of `line`. Returns its value.
  std::int16_t constant(std::string_view &line) {
    const std::string_view name = TakeWord(line);
    const auto value = builder_.constant(name);
    if (!value) faults_.add(Format("{} is not known", name));
    return static_cast<std::int16_t>(value.value_or(0));
  }

  // If `line` begins with words such as `window 47`, removes them from it and returns 47. Otherwise returns 0.
  std::int16_t window(std::string_view &line, std::string_view word = "window") {
    // Works on a copy, so a line without this part is left as it was for the next reader. That
    // makes `window 47` and `opens 12` optional.
    std::string_view rest = line;
    if (TakeWord(rest) != word) return 0;
    line = rest;
    const auto number = TakeNumber(line);
    if (!number)
      faults_.add(Format("`{}` is followed by the number of a window", word));
    else if (std::ranges::find(windows_, *number, &WindowSource::number) == windows_.end())
      faults_.add(Format("there is no window {}", *number));
    return static_cast<std::int16_t>(number.value_or(0));
  }
  void end(std::string_view line) {
    if (!line.empty()) faults_.add(Format("`{}` is not understood", line));
  }

  // The first entry with a code is kept and a later one is reported. Codes have to differ within
  // one list only: report 5 and export 5 can both exist.
  void choice(std::string_view list, int code, std::string name, std::vector<int> documents = {}) {
    for (const Choice &other : choices_)
      if (other.list == list && other.code == code) return faults_.add(Format("{} is there twice", code));
    choices_.push_back({list, code, std::move(name), std::move(documents)});
  }

  // Reads a text in quotes from the beginning of `line`, and returns it without translating it.
  std::string sourceText(std::string_view &line) { return TakeText(line, faults_).value_or(""); }

  void name(TextGroup &group, int number, const std::string &name, const std::string &text) {
    // With the name left out, as in `document 3 "Invoice"`, the next word starts with the quote of
    // the text.
    if (name.empty() || name.front() == '"') faults_.add("a name for the program is missing behind the number");
    if (std::ranges::count(group.texts, name, &NamedText::name))
      faults_.add(Format("there are two with the name {}", name));
    group.texts.push_back({number, name, text, ""});
  }

  void module(std::string_view line) {
    const int number = this->number(line, "module");
    builder_.constant(TakeWord(line), number);
    NamedEntry &entry = language_.modules.emplace_back();
    entry.number = static_cast<std::int16_t>(number);
    entry.name = text(line);
    entry.shortName = text(line);
    end(line);
  }

  void registerOrSettings(std::string_view line, bool isRegister) {
    constant(line);
    const std::string source = sourceText(line), name = builder_.text(source);
    const std::string shortName = isRegister ? text(line) : "";
    // Declarators run from left to right, so the module is taken off the line before the window.
    // Swapping them would look for `window` where the module stands.
    const std::int16_t module = constant(line), window = this->window(line);
    if (isRegister) language_.registers.push_back({name, shortName, window, module});
    language_.windowList.push_back({name, window, module});
    // The code is the number of the window, so two registers with the same window are reported as
    // a duplicate.
    choice(isRegister ? "registers" : "settings", window, source);
    end(line);
  }

  void job(std::string_view line, const JobList &list) {
    const int number = this->number(line, list.word);
    const std::string name(list.named ? TakeWord(line) : "");
    const std::string source = sourceText(line);
    if (list.named) this->name(documentNames_, number, name, source);
    const std::int16_t module = constant(line), specification = window(line), opens = window(line, "opens");
    (language_.*list.entries)
        .push_back({builder_.text(source), specification, static_cast<std::int16_t>(number), opens, module});
    choice(list.file, number, source);
    end(line);
  }

  // Reads the numbers of documents from the beginning of `line`, such as `-50 -36`. `all` stands for every document.
  std::vector<int> documents(std::string_view &line) {
    std::vector<int> documents;
    while (const auto document = TakeNumber(line)) documents.push_back(*document);
    // Read from a copy, so another word, such as the name of the next list in a `values` line,
    // stays in place.
    if (std::string_view rest = line; TakeWord(rest) == "all") {
      documents.push_back(EveryDocument);
      line = rest;
    }
    return documents;
  }

  void formField(std::string_view line) {
    const int code = number(line, "field");
    const std::string name(TakeWord(line)), source = sourceText(line);
    this->name(fieldNames_, code, name, source);
    choice("fields", code, source, documents(line));
    end(line);
  }

  // Reads a line such as `values 6 reports exports`: value list 6 then offers all reports and all exports.
  void values(std::string_view line) {
    builder_.beginValues(number(line, "value list"));
    while (!line.empty()) {
      const std::string_view list = TakeWord(line);
      const std::vector<int> documents = this->documents(line);
      // `fields -50 -36` picks the fields that list at least one of the two documents; a list
      // without numbers is offered whole.
      const auto wanted = [&](const Choice &choice) {
        const auto knows = [&](int document) { return std::ranges::count(choice.documents, document) > 0; };
        return choice.list == list && (documents.empty() || std::ranges::any_of(documents, knows));
      };
      // Also catches a misspelt list name, which matches no choice.
      if (std::ranges::none_of(choices_, wanted)) faults_.add(Format("{} gives no values", list));
      for (const Choice &choice : choices_)
        if (wanted(choice)) builder_.value(choice.code, choice.name);
    }
  }

  // Reads lines such as `menu 2 "&File"`, `item 1 "&Open..." ctrl O` and `item 2 "&Next" key "PgDn"`. An item without a
  // text is a separator line.
  void readMenus() {
    ReadSource(folder_ / "menus.txt", faults_, [&](std::string_view line, const std::string &) {
      const std::string_view word = TakeWord(line);
      const auto number = static_cast<std::int16_t>(this->number(line, word));
      if (word == "menu") {
        language_.menus.push_back({text(line), number, {}});
      } else if (word == "item" && !language_.menus.empty()) {
        MenuItemEntry item{.text = line.empty() ? "(-" : text(line), .item = number};
        std::string_view rest = line;
        // A word that is neither `ctrl` nor `key` stays in `line`, where `end` reports it.
        const std::string_view shortcut = TakeWord(rest);
        if (shortcut == "ctrl") {
          item.shortcut = static_cast<std::int16_t>(rest.empty() ? 0 : rest[0]);
          // `ctrl O` stores the code of O and leaves nothing over. With no letter behind `ctrl`
          // the minimum is 0, as `substr` throws for a start beyond the end.
          line = rest.substr(std::min<std::size_t>(rest.size(), 1));
        } else if (shortcut == "key") { // the menu shows a key such as "PgDn" behind the text of the item
          line = rest;
          item.text += '\t' + text(line);
        }
        language_.menus.back().items.push_back(item);
      } else {
        faults_.add("menus are written `menu 2 \"Title\"` and their items `item 1 \"Text\" ctrl O`");
      }
      end(line);
    });
  }

  std::filesystem::path folder_;
  LanguageBuilder &builder_;
  Language &language_;
  std::span<const WindowSource> windows_;
  Faults &faults_;
  std::vector<Choice> choices_;
  std::vector<std::string> backup_;
  TextGroup documentNames_{"documents", "Kinds of printed documents, and the batches that print many of them"};
  TextGroup fieldNames_{"form-fields", "What a form can print"};
};

} // namespace

ListNames ReadLists(const std::filesystem::path &language, LanguageBuilder &builder,
                    std::span<const WindowSource> windows, Faults &faults) {
  return ListReader(language / "lists", builder, windows, faults).readAll();
}
