// The content of the language file: registers, settings blocks, windows, menus, lists and texts of the system.
//
// None of this is compiled into the program. languagefile.h reads the file, languagewriter.h writes it, and the
// program works with the file that LoadDefinitions has loaded.
#pragma once

#include "core/characters.h"
#include "definitions/descriptions.h"
#include "definitions/symbols.h"
#include "definitions/windowdesc.h"

// Something that users start from a list: a report, document, export, import or maintenance.
struct JobEntry {
  std::string name;
  std::int16_t specification = 0; // class of the window in which the user starts the job; 0: none, it starts at once
  std::int16_t number = 0;
  std::int16_t opens = 0;  // class of the window that "Open settings" opens
  std::int16_t module = 0; // 0: every module
};

struct FavouriteEntry {
  std::int16_t specification = 0, report = 0, opens = 0;
};

// An entry in the list of registers or in the list of modules. A field can also offer one of these lists as its values.
struct NamedEntry {
  std::string name, shortName; // up to 40 characters; icons show the short name
  std::int16_t number = 0;     // what the entry opens: a module, or the window that lists the records of a register
  std::int16_t module = 0;     // the module to which the register belongs, 0: all modules
};

struct WindowEntry {
  std::string name;
  std::int16_t windowClass = 0, module = 0;
};

struct NumberEntry {
  std::string name;
  std::int16_t number = 0;
};

struct ValueList {
  struct Value {
    std::int16_t code = 0, text = 0; // `text`: its number in Language::texts
  };
  std::int16_t number = 0;
  std::vector<Value> values;
};

struct MenuItemEntry {
  std::string text; // "(-": a separator line
  std::int16_t first = 0, shortcut = 0, item = 0;
};
struct MenuEntry {
  std::string title;
  std::int16_t number = 0;
  std::vector<MenuItemEntry> items;
};

struct LangText {
  std::int16_t number = 0;
  std::string text;
};

struct Language {
  static constexpr std::int32_t currentVersion = 3233;
  static constexpr int windowClasses = 751;

  std::int32_t version = currentVersion;
  std::vector<RecordDesc> records = std::vector<RecordDesc>(LastRegister + 1); // by register number
  std::vector<BlockDesc> blocks;

  std::vector<JobEntry> reports, documents, exports, imports, maintenances;
  std::vector<FavouriteEntry> favourites;
  std::vector<NamedEntry> registers, modules;
  std::vector<WindowEntry> windowList;
  std::vector<NumberEntry> numberList;
  std::vector<ValueList> valueLists;
  std::vector<MenuEntry> menus;
  std::vector<LangText> texts; // in the order of their numbers

  CharacterTables characters;
  std::vector<WindowDesc> windows = std::vector<WindowDesc>(windowClasses); // by window class
  SymbolTable symbols;
};

// The language file that the program has loaded.
const Language &TheLanguage();
// Replaces the loaded language file. References and pointers into the old one are invalid afterwards.
void UseLanguage(Language language);
// Only for scripts, which can add lists, texts and windows to the loaded language file. To add a register or settings
// block, they use DefineRecord or DefineBlock.
Language &EditLanguage();

// The text with this number in the loaded language file, empty when there is none.
str255 GetLangText(int number);
// The description of a window class. If the language file has none, defined() is false in the result.
const WindowDesc &GetWindowDef(int windowClass);
// Whether the program runs as the small edition, for one person (docs/language.md).
bool IsSmallEdition();
