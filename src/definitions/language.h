// All that the language file tells: registers, settings blocks, windows, menus, lists and texts of the system.
//
// Nothing of it is compiled into the program. languagefile.h reads it, languagewriter.h writes it, and the
// program works with the one that LoadDefinitions loaded.
#pragma once

#include "core/characters.h"
#include "definitions/descriptions.h"
#include "definitions/symbols.h"
#include "definitions/windowdesc.h"

// Something that users start from a list: a report, document, export, import or maintenance.
struct JobEntry {
  std::string name;
  std::int16_t specification = 0; // window class that starts it; 0: it runs at once
  std::int16_t number = 0;
  std::int16_t opens = 0;  // window class behind "Open settings"
  std::int16_t module = 0; // 0: every module
};

struct FavouriteEntry {
  std::int16_t specification = 0, report = 0, opens = 0;
};

// A register in the list of registers, or a module in the list of modules. Both serve as value lists too.
struct NamedEntry {
  std::string name, shortName; // up to 40 characters; the short one stands under icons
  std::int16_t number = 0;     // window class of the register's list; number of the module
  std::int16_t module = 0;     // to which a register belongs, 0: every one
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
    std::int16_t code = 0, text = 0; // number of its language text
  };
  std::int16_t number = 0;
  std::vector<Value> values;
};

struct MenuItemEntry {
  std::string text; // "(-" draws a line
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
  std::vector<RecordDesc> records = std::vector<RecordDesc>(LastRegister + 1); // by number, 0 is none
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
  std::vector<WindowDesc> windows = std::vector<WindowDesc>(windowClasses); // by class
  SymbolTable symbols;
};

// The language of the program.
const Language &TheLanguage();
// Takes the place of the one before; everything that was got from that is gone. Tests make small ones.
void UseLanguage(Language language);
// For scripts that add to it. Registers and blocks go through DefineRecord and DefineBlock.
Language &EditLanguage();

// The text of that number, empty when there is none. Also declared in core/needs.h, for the core's own use.
str255 GetLangText(int number);
// The description of a window class; an undefined one for a class that the language file does not describe.
const WindowDesc &GetWindowDef(int windowClass);
// The program has a single module then. Also declared in core/needs.h.
bool IsSmallEdition();
